#include "platform/ui/ListView.h"

ListView::ListView(QWidget *parent) : QAbstractScrollArea(parent) {}
