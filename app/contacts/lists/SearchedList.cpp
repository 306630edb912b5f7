#include "app/contacts/lists/SearchedList.h"

#include "app/contacts/lists/ListNote.h"

namespace {

constexpr int noteHeight = 120;

}

SearchedList::SearchedList(QWidget *screen, int below) : ListView(screen), searchBar(new CPSearchBar(screen))
{
    place(this, [=] { return screen->rect().adjusted(0, CPSearchBar::barHeight, 0, -below); });
    heightAt = [](Index) { return BaseTableViewCell::rowHeight(); };
}

void SearchedList::setNote(const QString &note) { ::setNote(*this, note, noteHeight); }
