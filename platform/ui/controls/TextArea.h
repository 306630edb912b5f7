#pragma once

#include <QPlainTextEdit>

#include <functional>

/// Several lines of text that a person types.
class TextArea : public QPlainTextEdit
{
    Q_OBJECT

public:
    explicit TextArea(QWidget *parent = nullptr);
    TextArea(const QString &placeholder, QWidget *parent);

    QString text() const { return toPlainText(); }
    void setText(const QString &text);

    /// As the text is broken at the present width.
    int lineCount() const;

    /// Asked before something typed or pasted takes effect; the answer no leaves the text as it is.
    std::function<bool(const QString &typed)> accepts;

signals:
    /// The student changed the text.
    void edited(const QString &text);

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void insertFromMimeData(const QMimeData *source) override;

private:
    void followFinger();

    bool settingText = false;
    int grabbed = 0; // the first line in view when a finger began to scroll
};
