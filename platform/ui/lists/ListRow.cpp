/*
 * Moves a cell sideways over action buttons and tells a tap from a mere press. The sliding
 * position is kept by a Kinetic, made when actions are first shown; each of its moves runs
 * arrange(), which places cell and buttons from that one number. A press lights the ground only
 * after a short delay, and its release inside the row emits tapped().
 */
#include "platform/ui/lists/ListRow.h"

#include "platform/ui/controls/Button.h"

#include <QMouseEvent>
#include <QPainter>

#include <algorithm>
#include <numeric>

namespace {

constexpr int highlightDelay = 60;
constexpr int narrowestAction = 72;

}

ListRow::ListRow(ListView *list, int rowKind) : QWidget(list), kind(rowKind)
{
    highlight.setSingleShot(true);
    highlight.setInterval(highlightDelay);
    connect(&highlight, &QTimer::timeout, this, qOverload<>(&QWidget::update));
}

void ListRow::setLook(const ListView::Look &wanted)
{
    look = wanted;
    // Qt may skip clearing what lies behind only if paintEvent() covers it fully, which a
    // translucent colour does not.
    setAttribute(Qt::WA_OpaquePaintEvent, look.row.alpha() == 255);
    arrange();
}

void ListRow::setMargin(int width)
{
    if (std::exchange(margin, width) != width)
        arrange();
}

void ListRow::showActions(const QList<ListView::RowAction> &wanted)
{
    qDeleteAll(std::exchange(actions, {}));
    for (const ListView::RowAction &action : wanted) {
        auto *button = new Button(action.title,
                                  {.fill = action.colour.isValid() ? action.colour : theme::danger, .radius = 0}, this);
        connect(button, &Button::clicked, this, [this, run = action.tapped] {
            // The index is copied first, so that the action gets the row that was clicked even if
            // closing gives this widget another one.
            const ListIndex at = index;
            close(true);
            if (run)
                run(at.section, at.row);
        });
        button->show();
        actions.append(button);
    }
    if (!swipe) {
        swipe = new Kinetic(this);
        connect(swipe, &Kinetic::moved, this, &ListRow::arrange);
    }
    isClosed = false;
    const int width = actionsWidth();
    swipe->setRange(0, width, this->width());
    // Let go past half, it opens, otherwise it closes: with a width of 144, an end at 73 rests at
    // 144 and one at 72 at 0.
    swipe->rest = [width](double end) { return end > width / 2.0 ? width : 0; };
    arrange();
}

// The order matters: isClosed stays true until showActions() has made the Kinetic, so a null one
// is not reached.
bool ListRow::isOpen() const { return !isHidden() && !isClosed && swipe->position() > 0; }

bool ListRow::offers(const QList<ListView::RowAction> &wanted) const
{
    return std::ranges::equal(actions, wanted, {}, &Button::text, &ListView::RowAction::title);
}

bool ListRow::hasActionAt(QPoint at) const { return geometry().contains(at) && at.x() >= x() + actionsStart(); }

int ListRow::actionsStart() const { return width() - (swipe ? qRound(swipe->position()) : 0); }

int ListRow::actionsWidth() const
{
    return std::accumulate(actions.begin(), actions.end(), 0, [](int width, const Button *button) {
        return width + std::max(narrowestAction, button->sizeHint().width());
    });
}

// Needs showActions() with at least one action before it, for both the Kinetic and the first
// button.
void ListRow::uncover()
{
    swipe->moveTo(actionsWidth(), true);
    actions.first()->setFocus(Qt::TabFocusReason);
}

// Nobody must press what has gone out of sight, or stands for another row from now on: neither a key, nor the second
// click of a double click while the row closes.
void ListRow::close(bool animated)
{
    isClosed = true;
    for (const Button *action : actions)
        action->disconnect(this);
    if (isAncestorOf(window()->focusWidget()))
        parentWidget()->setFocus();
    if (swipe)
        swipe->moveTo(0, animated);
}

void ListRow::arrange()
{
    const int shifted = swipe ? qRound(swipe->position()) : 0;
    // The signal goes out only when the cell leaves or regains its closed position, not at every
    // step between.
    if (isUncovered != (shifted > 0)) {
        isUncovered = !isUncovered;
        emit uncovered(isUncovered);
    }
    if (cell) // it has a margin of its own
        cell->setGeometry(-shifted, 0, std::min(width(), width() - margin + theme::gap),
                          height() - (look.lines ? 1 : 0));
    // The actions follow the cell's end; pulled further than they are wide, the first one stretches.
    int right = width() + std::max(0, actionsWidth() - shifted);
    // Goes from the last button to the first. In a row of 400 with two actions of 72, a shift of
    // 50 puts the last at 422 to 494, still outside, and the first at 350 to 422. A shift of 200
    // leaves the last at 328 to 400 and stretches the first from 200 to 328.
    for (auto button = actions.rbegin(); button != actions.rend(); ++button) {
        const int wide = (*button)->sizeHint().width();
        const int left = *button == actions.first() ? actionsStart() : right - std::max(narrowestAction, wide);
        (*button)->setGeometry(left, 0, right - left, height());
        right = left;
    }
}

void ListRow::resizeEvent(QResizeEvent *) { arrange(); }

void ListRow::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    // While the timer runs the row stays unlit; its timeout calls update(), which brings the
    // painting here again.
    const bool lit = down && look.highlights && !highlight.isActive();
    painter.fillRect(rect(), lit ? theme::background.darker(104) : look.row);
    if (look.lines)
        theme::paintLine(painter, {theme::margin, height() - 1, width() - theme::margin, 1});
}

void ListRow::mousePressEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton)
        return;
    down = true;
    highlight.start();
}

void ListRow::mouseReleaseEvent(QMouseEvent *event)
{
    // A release counts only after a press that this row took, and clears it before tapped() is
    // sent.
    if (!std::exchange(down, false))
        return;
    highlight.stop();
    update();
    if (rect().contains(event->position().toPoint()))
        emit tapped();
}
