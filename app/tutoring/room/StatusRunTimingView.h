#pragma once

#include <QPointer>
#include <QTimer>
#include <QWidget>

class HintPanel;

/// The one status hint of the tutoring room: a spinner that leaves after 30 s, if not told otherwise, and may have a
/// cancel button, or an icon that leaves after 2 s. A new one takes the place of the one before.
class StatusRunTimingView : public QWidget
{
    Q_OBJECT

public:
    /// How long a hint stays. The second is for a state whose end is told.
    static constexpr std::chrono::seconds usual{30}, untilDismissed = std::chrono::hours(24);

    /// All but None keep touches from the window. The last two have no cancel button.
    enum class Mask { None = 1, Clear, Black, Gradient, Fixed, FixedOnItsSide };

    static void showWithStatus(const QString &status = {}, Mask maskType = Mask::None,
                               std::function<void()> closeShowTapAction = {}, std::chrono::seconds stays = usual);
    static void showImage(const QString &picture, const QString &status);
    static void showErrorWithStatus(const QString &status) { showImage("error", status); }
    static void dismiss();
    /// Nothing while no hint is seen.
    static std::optional<QString> status();

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    StatusRunTimingView(const QString &picture, const QString &status, Mask maskType, std::chrono::seconds stays);
    void addCancelButton(std::function<void()> action);

    static inline QPointer<StatusRunTimingView> sharedView;
    Mask maskType;
    HintPanel *hudView;
    QPointer<QWidget> cancleBtn;
};
