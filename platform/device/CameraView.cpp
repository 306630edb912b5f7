/*
 * Runs the default camera into a video sink; each new frame schedules a repaint, which draws the
 * sink's latest frame.
 */
#include "platform/device/CameraView.h"

#include <QPainter>

CameraView::CameraView(QWidget *parent) : QWidget(parent)
{
    session.setCamera(&camera);
    session.setVideoSink(&sink);
    connect(&sink, &QVideoSink::videoFrameChanged, this, qOverload<>(&QWidget::update));
    connect(&camera, &QCamera::errorOccurred, this,
            [this](QCamera::Error, const QString &reason) { emit failed(reason); });
    camera.start();
}

void CameraView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), Qt::black);
    const QImage frame = picture();
    // The whole frame fits inside, with black around it: 1280x720 in a 400x400 view becomes
    // 400x225.
    QRect place(QPoint(), frame.size().scaled(size(), Qt::KeepAspectRatio));
    place.moveCenter(rect().center());
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(place, frame);
}
