#pragma once

#include "platform/ui/Theme.h"

#include <QLineEdit>

#include <functional>

/// One line of text that a person types. The Return key is returnPressed(), each change by typing textEdited(); a
/// limit is setMaxLength(), secure entry setSecure().
class TextField : public QLineEdit
{
    Q_OBJECT

public:
    explicit TextField(QWidget *parent = nullptr);
    TextField(const QString &placeholder, QWidget *parent);

    /// Asked before something typed or pasted takes effect: it would stand in place of `length` characters from
    /// `start` on. The answer no leaves the text as it is.
    std::function<bool(int start, int length, const QString &typed)> accepts;

    /// What somebody means by what he writes, such as a number by groups of digits: text() tells that, and what is
    /// pasted stands here so from the start.
    std::function<QString(const QString &written)> reads;
    QString text() const { return reads ? reads(QLineEdit::text()) : QLineEdit::text(); }

    /// What the program sets is not asked about.
    void setText(const QString &text);
    void clear() { setText({}); }

    void setSecure(bool secure);

    /// Takes digits alone, as a number pad does; also the broad ones of an input method.
    void setDigitsOnly(bool digits);
    void setBorder(const QColor &colour, int radius = theme::radius);

protected:
    void inputMethodEvent(QInputMethodEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void dropEvent(QDropEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QString tidied(const QString &copied) const;
    bool pastesTidied(const QString &copied);

    class Rule;
    bool allows(const QString &before, const QString &after) const;

    QColor border = theme::line;
    int radius = theme::radius;
    bool digitsOnly = false;
    bool settingText = false;
    bool isComposing = false;
};
