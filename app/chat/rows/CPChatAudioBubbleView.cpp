/*
 * Paints a voice message by hand: its length, a speaker picture and, on a received one not yet
 * played, a red dot. setModel() starts the timer when the model is playing; each tick advances the
 * frame and repaints, and the tick that finds isPlaying cleared is the last. All state is read
 * from the shared model at paint time, so a change in it shows at the next repaint.
 */
#include "app/chat/rows/CPChatAudioBubbleView.h"

#include "platform/ui/pictures/Pictures.h"

#include <QPainter>

namespace {

constexpr int frames = 4;
constexpr int speakerSide = 21;

}

CPChatAudioBubbleView::CPChatAudioBubbleView(QWidget *parent) : CPChatBaseBubbleView(parent)
{
    routeTaps(this, RouterEvent::AudioBubbleTap);
    // 1000 / 4 gives 250 ms for each picture, so one round takes a second.
    animation.setInterval(1000 / frames);
    connect(&animation, &QTimer::timeout, this, [this] {
        frame = (frame + 1) % frames;
        update();
        // A bubble that has scrolled out of view is not told of the end.
        if (!model->isPlaying)
            animation.stop();
    });
}

void CPChatAudioBubbleView::setModel(const MessageModelPtr &next)
{
    CPChatBaseBubbleView::setModel(next);
    // A timer that runs already is left alone: start() would begin its interval again, and a row
    // set often enough would never reach the next frame.
    if (model->isPlaying && !animation.isActive())
        animation.start();
}

QString CPChatAudioBubbleView::speakerPicture() const
{
    // At frame 2 the names are chat_sender_audio_playing_002 and chat_receiver_audio_playing002.
    // At rest both end in _full, but the underscore comes from the stem on one side and from the
    // suffix on the other.
    const QString stem = model->isSender ? "chat_sender_audio_playing_" : "chat_receiver_audio_playing";
    return stem + (model->isPlaying ? QString("00%1").arg(frame) : model->isSender ? "full" : "_full");
}

void CPChatAudioBubbleView::paintEvent(QPaintEvent *event)
{
    CPChatBaseBubbleView::paintEvent(event);
    const QRect content = contentFrame();
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setFont(theme::font(14, true));
    painter.setPen(theme::text);
    painter.drawText(content.adjusted(3, 0, -3, 0),
                     Qt::AlignVCenter | (model->isSender ? Qt::AlignLeft : Qt::AlignRight),
                     QString("%1'").arg(std::clamp<qint64>(model->time, 0, 999)));
    if (!model->isSender && !model->isPlayed) {
        painter.setPen(Qt::NoPen);
        painter.setBrush(theme::danger);
        painter.drawEllipse(width() - 9, 0, 9, 9);
    }
    // The speaker stands at the tail, and sounds away from it.
    if (model->isSender)
        painter.setTransform({-1, 0, 0, 1, double(width()), 0});
    // This comes last because the mirroring would turn the text round as well. It maps x to
    // width() - x: in a bubble 81 wide the speaker covers 13 to 34 when received and 47 to 68 when
    // sent.
    painter.drawPixmap(tail + padding, (height() - speakerSide) / 2,
                       pictures::named(speakerPicture(), {speakerSide, speakerSide}));
}
