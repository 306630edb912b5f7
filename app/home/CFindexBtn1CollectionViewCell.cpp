/*
 * Lays three buttons side by side, made from a fixed table, and reports a click as the type of its
 * entry. The owner decides what each type opens.
 */
#include "app/home/CFindexBtn1CollectionViewCell.h"

#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Layout.h"

namespace {

struct Entry {
    int type;
    const char *title;
    const char *picture;
};

constexpr Entry entries[] = {
    {CFindexBtn1CollectionViewCell::Homework, "我的作业", "wodezhuoye"},
    {CFindexBtn1CollectionViewCell::PracticeAndTest, "练与测", "lianyuce"},
    {CFindexBtn1CollectionViewCell::QuestionAndAnswer, "问答", "ask"},
};

constexpr ButtonLook look{.text = theme::title, .fill = theme::clear, .size = theme::detail};

}

CFindexBtn1CollectionViewCell::CFindexBtn1CollectionViewCell(QWidget *parent) : QWidget(parent)
{
    int column = 0;
    for (const auto &[type, title, picture] : entries) {
        auto *button = new Button(title, look, this);
        button->setPicture(picture, {44, 44});
        button->setPictureAbove(true);
        // Multiplying before dividing keeps the rounding from adding up: at a width of 320 the
        // columns begin at 0, 106 and 213. The 3 must match the number of entries.
        place(button, [this, column] { return QRect(width() * column / 3, 0, width() / 3, height()); });
        connect(button, &Button::clicked, this, [this, type = type] { emit typeClicked(type); });
        ++column;
    }
}
