/*
 * Shows a column of letters, centred in height, and turns a touch into a section number. Sections
 * with an empty letter are left out, so a letter's place in the strip is looked up in a list of
 * section numbers. Painting and touch both measure by area(), which keeps them in step.
 */
#include "platform/ui/lists/ListLetters.h"

#include "platform/ui/Drag.h"
#include "platform/ui/Theme.h"

#include <QPainter>

namespace {

constexpr int tallestLetter = 16;

}

ListLetters::ListLetters(QWidget *list) : QWidget(list)
{
    hide();
    setFont(theme::font(theme::small));
    auto *finger = new Drag(this, Drag::Axis::Any);
    connect(finger, &Drag::touched, this, [=, this](QPoint at) {
        finger->claim();
        choose(at);
    });
    connect(finger, &Drag::moved, this, [this](QPoint, QPoint at) { choose(at); });
}

void ListLetters::setLetters(const QStringList &wanted)
{
    letters = wanted;
    sections.clear();
    for (int section = 0; section < letters.size(); ++section)
        if (!letters[section].isEmpty())
            sections.append(section);
    setVisible(!sections.isEmpty());
    update();
}

void ListLetters::stepAside(bool aside)
{
    isAside = aside;
    setAttribute(Qt::WA_TransparentForMouseEvents, aside);
    update();
}

QRect ListLetters::area() const
{
    // With little height the letters move closer together instead of running out of the strip.
    const int tall = std::min(height(), int(sections.size()) * tallestLetter);
    return {0, (height() - tall) / 2, width(), tall};
}

void ListLetters::choose(QPoint at)
{
    if (sections.isEmpty())
        return;
    // With 10 letters on 160 pixels, a touch 35 below the top gives 35 * 10 / 160 = 2, the third
    // letter. A finger beyond either end gets the nearest one.
    const int letter = (at.y() - area().top()) * int(sections.size()) / std::max(1, area().height());
    emit chosen(sections[qBound(0, letter, int(sections.size()) - 1)]);
}

void ListLetters::paintEvent(QPaintEvent *)
{
    if (isAside)
        return;
    QPainter painter(this);
    painter.setPen(theme::text);
    const QRectF all = area();
    const double step = all.height() / sections.size();
    for (int index = 0; index < sections.size(); ++index)
        painter.drawText(QRectF(0, all.top() + index * step, width(), step), Qt::AlignCenter | Qt::TextDontClip,
                         letters[sections[index]]);
}
