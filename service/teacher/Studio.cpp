/*
 * Makes the teacher's two moving pictures by painting over still images. The camera is pushed:
 * joining the video opens it, an opened camera is made active, and a started capture lets a timer
 * film frame after frame into the sink. The screen is pulled: each request paints the triangle as
 * it stands at that moment.
 */
#include "service/teacher/Studio.h"

#include "classroom/room/routine/IRoutine.h"
#include "media/conversions.h"

#include <QPainter>

#include <cmath>

namespace service::teacher {

Studio::Studio(const Voice &voice) : voice(voice) { clock.start(); }

void Studio::OnVideoJoinConfirm(bool isReady)
{
    if (isReady)
        RoutineInstance()->VideoOpenCamera();
}

void Studio::OnCameraOpened() { RoutineInstance()->VideoActive(RoutineInstance()->UserQueryMyInfo().userId, true); }

bool Studio::GetCaptureDeviceName(int index, std::string &name, std::string &uniqueName)
{
    name = uniqueName = "Studio";
    return index == 0;
}

bool Studio::StartCaptureVideo(IVideoDataSink &sink, const std::string &, int width, int height, int frameRate)
{
    // Drops the callback of an earlier capture, whose sink would otherwise go on getting frames.
    // The new callback holds the sink by reference, so the sink must live until the capture stops.
    shutter.disconnect();
    shutter.callOnTimeout([=, this, &sink] { film(sink, {width, height}); });
    // A rate of 15 gives 66 ms; the lower bound of 1 prevents a division by zero.
    shutter.start(1000 / std::max(frameRate, 1));
    return true;
}

void Studio::film(IVideoDataSink &sink, QSize size) const
{
    QImage picture = face.convertToFormat(QImage::Format_RGB32);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0xa8, 0x4a, 0x44));
    // The radii are 12 by 1.5 in silence and 9 by 8.5 at full loudness: the mouth narrows as it
    // opens.
    painter.drawEllipse(QPointF(160, 150), 12 - 3 * voice.loudness(), 1.5 + 7 * voice.loudness());
    painter.end();

    const media::Picture whole = media::fromPixels({.width = picture.width(),
                                                    .height = picture.height(),
                                                    .first = {picture.constBits(), int(picture.bytesPerLine())}});
    media::Bytes bytes;
    media::filled(whole, size.width(), size.height()).view().packInto(bytes);
    sink.OnVideoData({.width = size.width(), .height = size.height(), .format = VIDEO_FORMAT_I420}, bytes);
}

// The corner of a right triangle runs along the half circle over its longest side.
bool Studio::GetAsCaptureFrame(media::Bytes &pixels, int &width, int &height)
{
    QImage picture = screen.convertToFormat(QImage::Format_RGB32);
    // The angle swings one radian to either side of upright, about 33 to 147 degrees, so the
    // corner never reaches the ends of the base. At time 0 it is at (320, 120).
    const double angle = M_PI / 2 + std::sin(double(clock.elapsed()) / 1200);
    const QPointF corner(320 + 280 * std::cos(angle), 400 - 280 * std::sin(angle));
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(0xf5, 0xa0, 0x00), 10, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(QColor(0xff, 0xf3, 0xdc));
    painter.drawPolygon(QPolygonF{{40, 400}, {600, 400}, corner});
    painter.end();

    // The frame goes out bottom row first, as blue, green, red, with rows padded to a multiple of
    // four bytes as QImage stores them.
    picture = picture.mirrored().convertToFormat(QImage::Format_BGR888);
    pixels.assign(picture.constBits(), picture.constBits() + picture.sizeInBytes());
    width = picture.width();
    height = picture.height();
    return true;
}

}
