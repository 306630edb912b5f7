/*
 * Shows one participant's video from four kinds of source and picks the scaling that suits the
 * latest. Frames, images and the camera preview are set up on the widget's thread, while H.264 may
 * be decoded on any other. What those threads touch therefore lives in Shared, which is held by
 * shared pointer and may outlast the view. A decoding thread only records the new source and
 * passes the image to the inlet; the next paint brings the scaling into line.
 */
#include "classroom/ui/media/BKVideoView.h"

#include "classroom/ui/media/BKCameraEngine.h"
#include "media/H264Decoder.h"

// What other threads use, also when the view has gone.
struct BKVideoView::Shared {
    explicit Shared(std::function<void(const QImage &)> show) : show(std::move(show)) {}

    void receivedRawVideoFrame(media::ByteSpan frame)
    {
        // Held through decoding and showing, so that frames from several threads use the decoder
        // one at a time and appear in the order in which they were decoded.
        const std::scoped_lock lock(mutex);
        // The decoder is made at the first frame that carries parameter sets. Frames before that
        // could not be decoded and are dropped with a warning.
        if (!decoder && media::h264::ParameterSets::fromUnits(media::h264::splitAtStartCodes(frame)))
            decoder = media::H264Decoder::create();
        if (!decoder)
            return qWarning("Video error: Frame is not an I Frame and format description is null");
        const auto decoded = decoder->decode(frame);
        if (!decoded)
            return qWarning("Decompressed error: a frame of %zu bytes", frame.size());
        // Decoding can succeed without yielding a picture; what is on show then stays.
        if (decoded->picture.empty())
            return;
        source = Source::h264;
        show(imageOf(decoded->picture, media::Range::Video));
    }

    const std::function<void(const QImage &)> show;
    std::atomic<Source> source = Source::frames;
    std::mutex mutex;
    std::unique_ptr<media::H264Decoder> decoder;
};

BKVideoView::BKVideoView(QWidget *parent) : BKMovieGLView(parent), shared(std::make_shared<Shared>(inlet()))
{
    // appliedMode starts as fit and contentMode as stretch, so this first call does reach
    // setMode().
    applyMode();
}

void BKVideoView::setVideoViewContentMode(Mode mode)
{
    contentMode = mode;
    applyMode();
}

void BKVideoView::renderVideoFrame(const BKVideoFrame &frame)
{
    if (frame.empty())
        return;
    showFrom(Source::frames);
    render(frame);
}

void BKVideoView::renderAsVideoByImage(const QImage &image)
{
    if (image.isNull())
        return;
    showFrom(Source::image);
    showFrame(image);
}

void BKVideoView::hardwareAccelerateRender(media::ByteSpan frame) { shared->receivedRawVideoFrame(frame); }

std::function<void(media::ByteSpan)> BKVideoView::hardwareInlet() const
{
    // The bound copy of the shared pointer keeps the decoder alive for a caller that goes on after
    // the view is gone.
    return std::bind_front(&Shared::receivedRawVideoFrame, shared);
}

void BKVideoView::setUpPreviewLayer()
{
    showFrom(Source::camera);
    BKCameraEngine::shareInstance().setPreview(inlet());
}

void BKVideoView::reMovePreviewLayer()
{
    BKCameraEngine::shareInstance().setPreview({});
    cleanRender();
}

void BKVideoView::paintEvent(QPaintEvent *event)
{
    // A decoding thread may have changed the source since the last paint, and it must not touch
    // the widget itself.
    applyMode();
    BKMovieGLView::paintEvent(event);
}

void BKVideoView::showFrom(Source source)
{
    shared->source = source;
    applyMode();
}

void BKVideoView::applyMode()
{
    // contentMode keeps the caller's wish, and only the local copy is overruled. With fill chosen,
    // an image is fitted, yet the next plain frame fills again.
    Mode mode = contentMode;
    const Source source = shared->source;
    if (source == Source::h264 || (source == Source::image && mode == Mode::fill))
        mode = Mode::fit;
    if (source == Source::camera)
        mode = Mode::fill;
    // As this runs at every paint, setMode() is called only on a real change.
    if (std::exchange(appliedMode, mode) != mode)
        setMode(mode);
}
