#include "app/contacts/groups/GroupSubjectChangingViewController.h"

#include "app/contacts/people/Engine.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Steps.h"

namespace {

// A failure is told wherever the student is by then.
void changeSubject(const QString &subject, const QString &groupId)
{
    CPGroupManager *groups = &engine().groups;
    groups->asyncChangeGroupSubject(subject, groupId, groups, [](const CPGroupResult &changed) {
        if (changed.error)
            ViewController::showHint(changed.error->description);
    });
}

}

GroupSubjectChangingViewController::GroupSubjectChangingViewController(CPGroupPtr group)
    : FormViewController(text("title.groupSubjectChanging")), group(std::move(group))
{
}

void GroupSubjectChangingViewController::viewDidLoad()
{
    TextField *subjectField = addField(text("group.setting.subject"));
    subjectField->setText(group->groupSubject());
    if (!isOwnUsername(group->owner())) {
        subjectField->setEnabled(false);
        return addNote(text("group.setting.onlyOwner"));
    }
    const auto save = [=, this] {
        changeSubject(subjectField->text(), group->groupId);
        goBack(*this);
    };
    setRightItem({.text = text("save"), .tapped = save, .isMain = true});
}

void GroupSubjectChangingViewController::returnFrom(TextField &field) { field.clearFocus(); }
