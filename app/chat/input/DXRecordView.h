#pragma once

#include <QTimer>
#include <QWidget>

/// Floats over the chat while the student holds the record button: how loud the microphone hears, and how to cancel.
class DXRecordView : public QWidget
{
    Q_OBJECT

public:
    static constexpr int levels = 20;

    explicit DXRecordView(QWidget *parent);

    void recordButtonTouchDown();
    void recordButtonTouchUp();
    void recordButtonDragOutside() { setCancelling(true); }
    void recordButtonDragInside() { setCancelling(false); }

    QString hint() const;
    /// From 1, for silence, to levels.
    static int levelOf(double meter);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void setCancelling(bool now);
    void setVoiceImage();
    void paintLevel(QPainter &painter) const;

    QTimer timer;
    int level = 1;
    bool cancelling = false;
};
