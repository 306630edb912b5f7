#pragma once

#include <QElapsedTimer>
#include <QLineEdit>
#include <QPointer>
#include <QStringList>

#include <functional>
#include <memory>

class AlertView;

/// A question over the window that the student must answer. It never stops the event loop: the answer comes to
/// chosen(), with the index of the button and what stands in the text fields.
///
/// Alerts, sheets and pickers close unanswered when their owner is deleted or its screen is removed.
struct Alert {
    struct Field {
        QString placeholder = {};
        QString text = {};
        QLineEdit::EchoMode echo = QLineEdit::Normal;
        int limit = 32767;
    };

    QString title = {};
    QString message = {};
    QStringList buttons = {};
    std::function<void(int button, const QStringList &fields)> chosen = {};
    QList<Field> fields = {};
    bool mayBeLeft = false; // each button does something for good: Escape leaves the question unanswered
    bool isUnasked = false; // it comes by itself, so that a press may be meant for what it covers

    void show(QObject *owner) const;

    /// A notice whose answer nobody waits for; it stays whichever screens come and go.
    void show() const;
};

/// For what comes unasked and may come often, or be caused by anybody: the newest alert takes the last one's place.
class LatestAlert
{
public:
    /// Belongs to no screen unless one is given, with which it then waits and goes.
    explicit LatestAlert(QObject *screen = nullptr) : screen(screen) {}

    void show(Alert alert);
    void close();

private:
    QObject *screen;
    std::unique_ptr<QObject> owner;
    QPointer<AlertView> latest;
    QElapsedTimer burst;
};

/// An alert that comes by itself, without title, with the message and one button "OK".
void ShowAlertMessage(const QString &message);

/// Choices that slide up from the window's bottom, with a cancel button below; chosen() hears only a choice.
struct ActionSheet {
    QString title = {};
    QStringList choices = {};
    std::function<void(int choice)> chosen = {};
    int destructive = -1; // the choice shown in red

    void show(QObject *owner) const;
};

/// Wheels of values that slide up from the bottom, one column each.
struct Picker {
    QString title = {};
    QList<QStringList> columns = {};
    QList<int> selected = {};
    std::function<void(const QList<int> &rows)> chosen = {};

    void show(QObject *owner) const;
};
