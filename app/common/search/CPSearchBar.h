#pragma once

#include "platform/base/Texts.h"
#include "platform/ui/controls/SearchBar.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Layout.h"

/// The search bar of the lists of people, groups and conversations. It stands across the top of its screen.
class CPSearchBar : public SearchBar
{
public:
    static constexpr int barHeight = 48;

    explicit CPSearchBar(QWidget *screen) : SearchBar(::text("search"), screen)
    {
        place(this, [screen] { return QRect(0, 0, screen->width(), barHeight); });
    }
};
