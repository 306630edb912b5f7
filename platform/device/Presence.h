#pragma once

#include <QObject>
#include <QPointer>

#include <optional>
#include <vector>

class QWidget;

/// Whether the student is at the window: the one answer for messages that count as read, notices, cameras and lessons.
/// A desktop that does not say whether it is locked counts as unlocked.
class Presence : public QObject
{
    Q_OBJECT

public:
    static Presence &instance();

    /// The client's window.
    void watch(QWidget &window);

    /// The window can be seen: it is not minimised, the machine is awake and its screen unlocked. Another window may
    /// stand before it.
    bool isSeen() const;
    /// It is seen and in front, or another window of ours is. What comes while it is not counts as unseen, so also
    /// behind the desktop's own choice of files, which covers the window.
    bool isActive() const;

signals:
    /// For cameras, microphones and lessons.
    void seenChanged(bool isSeen);
    /// For what counts as read or is told by a notice.
    void activeChanged(bool isActive);

protected:
    bool eventFilter(QObject *window, QEvent *event) override;

private slots:
    void askDesktop();

private:
    Presence();
    void followDesktop();
    void look();

    QPointer<QWidget> window;
    std::vector<std::optional<bool>> answers; // of the desktop, in the order of its questions
    bool wasSeen = true, wasActive = false;
};
