#pragma once

#include <QImage>
#include <QWidget>

#include <functional>
#include <memory>

/// Shows moving pictures. They may come from any thread, and faster than the window paints: the newest is shown.
/// QImage::Format_RGB32 is painted fastest.
class VideoView : public QWidget
{
public:
    /// In the order of the numbers that the engines use for them.
    enum class Mode { stretch, fit, fill };

    explicit VideoView(QWidget *parent = nullptr);
    ~VideoView() override;

    /// From any thread, while the view lives. A null picture leaves only the background.
    void showFrame(const QImage &frame);

    /// The same for a caller that may outlive the view.
    std::function<void(const QImage &frame)> inlet() const;

    /// The newest frame; null before the first.
    QImage picture() const;

    /// Where a frame of this size is painted; beyond the view's edges when it fills.
    QRectF placeOf(QSize frame) const;

    void setMode(Mode mode);
    void setMirrored(bool mirrored);
    void setBackground(const QColor &colour);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    struct Newest;

    std::shared_ptr<Newest> newest;
    Mode mode = Mode::fit;
    bool mirrored = false;
    QColor background = Qt::black;
};
