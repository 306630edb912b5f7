#pragma once

#include "platform/ui/Theme.h"

#include <QAbstractButton>

/// How a button looks at rest; what it becomes when pressed or disabled follows from that.
struct ButtonLook {
    QColor text = theme::white;
    QColor fill = theme::accent;
    QColor border = theme::clear;
    int size = theme::body;
    int radius = theme::radius;
};

inline const ButtonLook filledButton;
inline const ButtonLook outlinedButton{.text = theme::accent, .fill = theme::white, .border = theme::accent};
inline const ButtonLook plainButton{.text = theme::accent, .fill = theme::clear};

/// A button with a text, a picture, or both.
class Button : public QAbstractButton
{
    Q_OBJECT

public:
    explicit Button(QWidget *parent = nullptr);
    Button(const QString &text, const ButtonLook &look, QWidget *parent);

    void setLook(const ButtonLook &look);

    /// A picture by name, as large as the size says, else as the button has room for. It stands left of the text.
    void setPicture(const QString &name, QSize size = {});
    void setPictureAbove(bool above);
    QString picture() const { return pictureName; }

    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    QSize pictureExtent() const;
    void paintGround(QPainter &painter) const;
    void paintContent(QPainter &painter) const;

    ButtonLook look;
    QString pictureName;
    QSize pictureSize;
    bool pictureAbove = false;
};
