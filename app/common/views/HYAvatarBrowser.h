#pragma once

#include <QVariantAnimation>
#include <QWidget>

class PictureView;
class ZoomView;

/// Shows the picture of a view over the whole window, where it can be looked at closely. A tap puts it back to its
/// place.
class HYAvatarBrowser : public QWidget
{
    Q_OBJECT

public:
    static void showImage(const PictureView &imageView);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    explicit HYAvatarBrowser(const PictureView &imageView);
    void hideImage();

    ZoomView *photo;
    QRect source;              // where the picture came from
    QVariantAnimation opening; // from 0 to 1, and back
};
