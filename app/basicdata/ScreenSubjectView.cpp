#include "app/basicdata/ScreenSubjectView.h"

using namespace subjects;

ScreenSubjectView::ScreenSubjectView(Papers whereFrom, PaperTab object)
    : ScreenSubjectView(object == PaperTab::Papers ? all(currentSection()) : single(currentSection()),
                        remembered(keyOf(whereFrom, object))["subject"].toString())
{
}

ScreenSubjectView::ScreenSubjectView(const QList<Entry> &dataSource, const QString &selectedSujectStr)
    : ChooserView("请您选择科目")
{
    ChoiceGrid *grid = addGrid();
    grid->setChoices(dataSource, selectedSujectStr);
    connect(grid, &ChoiceGrid::chosen, this, [this](const Entry &subject) {
        emit screenSubjectWithSubject(subject.name, subject.id);
        dismissFloatView();
    });
}
