#pragma once

#include "classroom/ui/media/BKMovieGLView.h"

/// Where a participant's video appears. It shows what came last: a frame, H.264 or an image.
class BKVideoView : public BKMovieGLView
{
public:
    explicit BKVideoView(QWidget *parent = nullptr);

    /// Frames follow it. An image is never cropped, and H.264 always fits.
    void setVideoViewContentMode(Mode mode);
    Mode videoViewContentMode() const { return contentMode; }

    /// Both ignore what is empty.
    void renderVideoFrame(const BKVideoFrame &frame);
    void renderAsVideoByImage(const QImage &image);

    /// Decodes one frame with start codes, on any thread, while the view lives. A key frame has its parameter sets in
    /// front; nothing is shown before the first.
    void hardwareAccelerateRender(media::ByteSpan frame);
    /// The same for a caller that may outlive the view.
    std::function<void(media::ByteSpan frame)> hardwareInlet() const;

    /// Shows the own camera as it runs, until it is removed or another view takes it.
    void setUpPreviewLayer();
    void reMovePreviewLayer();

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    enum class Source { frames, image, h264, camera };
    struct Shared;

    void showFrom(Source source);
    void applyMode();

    const std::shared_ptr<Shared> shared;
    Mode contentMode = Mode::stretch;
    Mode appliedMode = Mode::fit;
};
