#include "platform/ui/screens/Layout.h"

#include "platform/ui/Placement.h"
#include "platform/ui/screens/NavigationBar.h"
#include "platform/ui/screens/Window.h"

QSize screenSize()
{
    const Window *window = Window::key();
    return window ? window->phone().size() : QSize(320, 568);
}

QRectF AdapterModel::myRectWithX(double x, double y, double width, double height)
{
    const QSize screen = screenSize();
    const double across = screen.width() / 320.0;
    const double down = screen.height() / 568.0;
    return {x * across, y * down, width * across, height * down};
}

double AdapterModel::returnnavheight() { return myRectWithX(0, 0, 0, NavigationBar::itemHeight).height(); }

void place(QWidget *view, const QRectF &designFrame)
{
    place(view, [designFrame] {
        const QRectF frame =
            AdapterModel::myRectWithX(designFrame.x(), designFrame.y(), designFrame.width(), designFrame.height());
        // Edges are rounded, not sizes, so that neighbours still touch.
        return QRect(frame.topLeft().toPoint(), frame.bottomRight().toPoint() - QPoint(1, 1));
    });
}

void place(QWidget *view, std::function<QRect()> frame) { Placement::of(view).follow(std::move(frame)); }

void cover(QWidget *view)
{
    place(view, [view] {
        const auto *window = qobject_cast<Window *>(view->parentWidget());
        return window ? window->phone() : view->parentWidget()->rect();
    });
}

QRect placeOnPhone(const QWidget &view)
{
    const QPoint phone = Window::key()->phone().topLeft();
    return {view.mapTo(view.window(), QPoint()) - phone, view.size()};
}
