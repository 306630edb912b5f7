#pragma once

#include "app/net/PagedList.h"

/// Examination papers by their names, years and areas.
class PaperList : public PagedList
{
    Q_OBJECT

public:
    PaperList(Fetch fetch, QWidget *parent);
};
