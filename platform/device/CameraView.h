#pragma once

#include <QCamera>
#include <QImage>
#include <QMediaCaptureSession>
#include <QVideoSink>
#include <QWidget>

/// Shows what the camera sees, for as long as the view lives.
class CameraView : public QWidget
{
    Q_OBJECT

public:
    explicit CameraView(QWidget *parent = nullptr);

    /// The picture of this moment, as large as the camera gives it; null before the first.
    QImage picture() const { return sink.videoFrame().toImage(); }

signals:
    void failed(const QString &reason);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QCamera camera;
    QVideoSink sink;
    QMediaCaptureSession session;
};
