#pragma once

#include <QBasicTimer>
#include <QWidget>

class Button;
class TextField;

/// The strip above a list that searches it. While the student types, a button beside the field ends the search.
class SearchBar : public QWidget
{
    Q_OBJECT

public:
    explicit SearchBar(const QString &placeholder, QWidget *parent = nullptr);

    QString text() const;
    void setText(const QString &text);
    void setCancelButtonTitle(const QString &title);
    void setGround(const QColor &colour);
    TextField *field() const { return input; }

signals:
    void began();
    void edited(const QString &text);
    void searched(const QString &text); // the Return key
    void cancelled();

protected:
    void resizeEvent(QResizeEvent *event) override;
    bool eventFilter(QObject *object, QEvent *event) override;
    void timerEvent(QTimerEvent *event) override;

private:
    void begin();
    void tell();
    void end();
    void arrange();

    TextField *input;
    Button *cancel;
    QBasicTimer untold;
};
