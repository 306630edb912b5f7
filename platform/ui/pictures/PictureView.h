#pragma once

#include <QPixmap>
#include <QUrl>
#include <QWidget>

/// Shows a picture: one of our own by its name, or any other. It may be rounded, as heads are.
class PictureView : public QWidget
{
    Q_OBJECT

public:
    enum class Fit { Inside, Filling, Stretched };

    explicit PictureView(QWidget *parent = nullptr);
    PictureView(const QString &name, QWidget *parent);

    void setPicture(const QString &name);
    void setPicture(const QPixmap &picture);
    void setFit(Fit fit);

    /// Rounds the corners; half the view's side makes a circle.
    void setRadius(int radius);
    void setBorder(const QColor &colour, int width);

    /// Where the picture comes from that is shown or on its way; forgotten as soon as another picture is set.
    void setAddress(const QUrl &address) { source = address; }
    const QUrl &address() const { return source; }

    QString name() const { return pictureName; }
    QPixmap picture() const { return pixmap; }
    int heightForWidth(int width) const override;

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QPixmap reducedFor(double width);

    QString pictureName;
    QPixmap pixmap;
    QPixmap smaller; // what is drawn of it
    QUrl source;
    Fit fit = Fit::Inside;
    int radius = 0;
    QColor borderColour;
    int borderWidth = 0;
};
