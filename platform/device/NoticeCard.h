#pragma once

#include <QObject>
#include <QPointer>

#include <chrono>
#include <functional>

class Panel;
class Window;

/// Tells of every notice that the desktop does not show, on one card below the window's bar: of a call that rings, else
/// of the last that came, and how many more there are. It leaves once the student has had time to read it.
class NoticeCard : public QObject
{
public:
    struct Notice {
        QObject *shown; // stands for it: its end takes the notice back
        QString text;
        std::function<void()> tapped;
        bool isUrgent;
    };

    static NoticeCard &of(Window &window);

    void add(const Notice &notice);

private:
    explicit NoticeCard(Window &window);
    void tellLast();
    void look();
    void putAway();

    Window &window;
    QList<Notice> notices; // the last is told
    QPointer<Panel> panel;
    std::chrono::milliseconds read{}; // for how long, without a break
};
