#include "app/basicdata/ScreenSubjectAndGradeView.h"

#include "app/session/ServiceManager.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"

namespace {

constexpr int mostSubjects = 9;

QList<subjects::Entry> offered(const QString &grade) { return subjects::all(grade).mid(0, mostSubjects); }

const QStringList &banned() { return ServiceManager::defaultServiceManager().banIDArray; }

}

ScreenSubjectAndGradeView::ScreenSubjectAndGradeView(const QString &previous) : ChooserView("请先选择科目")
{
    const QList<subjects::Entry> all = offered(subjects::junior) + offered(subjects::senior);
    const bool hasOpen = std::ranges::any_of(all, [](const auto &subject) { return !banned().contains(subject.id); });
    closesBesideCard = !hasOpen && previous.isEmpty(); // there is nothing to confirm
    if (closesBesideCard)
        addHeading(text("subjects.noneOpen"));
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
    subjectGrid->setChoices(offered(grade), picks.value(grade), banned());
    confirmBtn->setEnabled(picks.contains(grade));
}
