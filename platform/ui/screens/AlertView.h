#pragma once

#include "platform/ui/screens/Alert.h"

#include <QWidget>

class Button;
class Label;
class Panel;
class TextField;

/// An alert on the window: a card on a dimmed ground that blocks everything below until a button is chosen.
class AlertView : public QWidget
{
    Q_OBJECT

public:
    explicit AlertView(const Alert &alert);

    /// Closes it unanswered, as what it tells is over.
    void withdraw();

protected:
    void resizeEvent(QResizeEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    void addFields(const QList<Alert::Field> &wanted);
    void addButtons(QStringList titles);
    void choose(int button);
    int arrangeButtons(int y);

    std::function<void(int, const QStringList &)> chosen;
    Panel *card;
    Label *title;
    Label *message;
    QList<TextField *> fields;
    QList<Button *> buttons;
    QList<Panel *> lines; // one before each button
};
