/*
 * Lays out one round button for each question in a strip and scrolls the current one to the
 * middle, as far as the ends allow. A tap is only reported: look and position change when the
 * owner calls setCurrent().
 */
#include "app/homework/answer/QuestionTabs.h"

#include "platform/ui/controls/Button.h"

#include <QPainter>

namespace {

constexpr int tabWidth = 96;
constexpr int firstTab = 36;
constexpr int side = 42;
constexpr QColor ground(0xff, 0xfb, 0xe8);
const ButtonLook other{
    .text = Qt::black, .fill = theme::white, .border = Qt::lightGray, .size = 14, .radius = side / 2};
const ButtonLook chosen{
    .text = theme::white, .fill = {0x01, 0xc8, 0xc8}, .border = {0x02, 0x9c, 0x9c}, .size = 14, .radius = side / 2};

}

QuestionTabs::QuestionTabs(int count, QWidget *parent) : ScrollView(parent, Qt::Horizontal)
{
    setMarkShown(false);
    for (int index = 0; index < count; ++index) {
        auto *label = new Button(QString::number(index + 1), other, content());
        label->setGeometry(firstTab + index * tabWidth + (tabWidth - side) / 2, 3, side, side);
        connect(label, &Button::clicked, this, [=, this] { emit tapped(index); });
        labelArray.append(label);
    }
    setEndMargin(firstTab + (tabWidth - side) / 2);
}

void QuestionTabs::setCurrent(int index)
{
    current = index;
    // value() gives null for an index out of range, and then no button is marked.
    for (Button *label : labelArray)
        label->setLook(label == labelArray.value(current) ? chosen : other);
    centre(true);
}

void QuestionTabs::centre(bool animated)
{
    // Index 2 has its middle at 36 + 192 + 48 = 276, so a view 400 wide scrolls to 76. Index 0
    // would give -116 and stays at 0.
    const int middle = firstTab + current * tabWidth + tabWidth / 2;
    scrollToOffset(std::clamp(middle - width() / 2, 0, lastOffset()), animated);
}

void QuestionTabs::resizeEvent(QResizeEvent *event)
{
    ScrollView::resizeEvent(event);
    centre(false);
}

void QuestionTabs::paintEvent(QPaintEvent *) { QPainter(this).fillRect(rect(), ground); }
