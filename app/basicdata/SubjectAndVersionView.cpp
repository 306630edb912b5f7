#include "app/basicdata/SubjectAndVersionView.h"

#include "app/common/VUDFileHelper.h"
#include "platform/ui/controls/Button.h"

using subjects::Entry;

SubjectAndVersionView::SubjectAndVersionView() : ChooserView("请选择科目和版本")
{
    const QVariantMap before = subjects::remembered(keys::starTeacher_Info);
    subject = {before["subject"].toString(), before["subjectID"].toString()};
    version = before["version"].toString();

    addHeading("科目");
    ChoiceGrid *subjectView = addGrid();
    addHeading("版本");
    ChoiceGrid *versionView = addGrid();
    Button *confirm =
        addConfirm([this] { emit screenSubjectAndVersionWithSubject(subject.name, subject.id, version); });
    subjectView->setChoices(subjects::withTextbooks(subjects::currentSection()), subject.name);
    versionView->setChoices(versions(), version);
    confirm->setEnabled(!subject.name.isEmpty());

    connect(subjectView, &ChoiceGrid::chosen, this, [=, this](const Entry &chosen) {
        subject = chosen;
        const QList<Entry> offered = versions();
        version = offered.value(0, {version}).name;
        versionView->setChoices(offered, version);
        confirm->setEnabled(true);
    });
    connect(versionView, &ChoiceGrid::chosen, this, [this](const Entry &chosen) { version = chosen.name; });
}

QList<Entry> SubjectAndVersionView::versions() const
{
    const QString section = subjects::currentSection();
    return subjects::versions(section, section + subject.name);
}
