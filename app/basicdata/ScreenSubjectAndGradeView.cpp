#include "app/basicdata/ScreenSubjectAndGradeView.h"

#include "app/session/ServiceManager.h"
#include "platform/ui/controls/Button.h"

namespace {

constexpr int mostSubjects = 9;

}

ScreenSubjectAndGradeView::ScreenSubjectAndGradeView(const QString &previous) : ChooserView("请先选择科目")
{
    closesBesideCard = false;
    ChoiceGrid *grades = addGrid(2);
    addHeading("科目");
    subjectGrid = addGrid();
    confirmBtn = addConfirm([this] { emit confirmed(grade, picks[grade]); });
    confirmBtn->setEnabled(false);
    connect(grades, &ChoiceGrid::chosen, this, [this](const subjects::Entry &chosen) { chooseGrade(chosen.name); });
    connect(subjectGrid, &ChoiceGrid::chosen, this, [this](const subjects::Entry &subject) {
        picks[grade] = subject.name;
        confirmBtn->setEnabled(true);
    });

    if (!previous.isEmpty()) {
        const QString section = previous.contains(subjects::junior) ? subjects::junior : subjects::senior;
        picks[section] = previous.mid(section.size());
        chooseGrade(section);
    }
    grades->setChoices({{subjects::junior}, {subjects::senior}}, grade);
}

void ScreenSubjectAndGradeView::chooseGrade(const QString &chosen)
{
    grade = chosen;
    subjectGrid->setChoices(subjects::all(grade).mid(0, mostSubjects), picks.value(grade),
                            ServiceManager::defaultServiceManager().banIDArray);
    confirmBtn->setEnabled(picks.contains(grade));
}
