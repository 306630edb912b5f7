#include "app/contacts/groups/GroupSubjectChangingViewController.h"

#include "app/contacts/lists/GoBack.h"
#include "app/contacts/people/Engine.h"
#include "platform/base/Texts.h"
#include "platform/ui/TextField.h"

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
        engine().groups.asyncChangeGroupSubject(subjectField->text(), group->groupId);
        goBack(*this);
    };
    setRightItem({.text = text("save"), .tapped = save, .isMain = true});
}

void GroupSubjectChangingViewController::returnFrom(TextField &field) { field.clearFocus(); }
