#include "app/contacts/groups/GroupSubjectChangingViewController.h"

#include "app/contacts/people/Engine.h"
#include "messaging/base/Registry.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Steps.h"

namespace {

// The name that the group has, or will have once it is saved: who comes back meanwhile finds it.
struct Name {
    QString text;
    bool isOnItsWay = false;
};

std::shared_ptr<Name> nameOf(const CPGroup &group)
{
    static auto &names = *new Registry<Name>; // never deleted: an answer may hold one until the program ends
    return names.objectWithId(group.groupId, [&] { return new Name{group.groupSubject()}; });
}

// One change at a time, and the last one stays. A failure is told wherever the student is by then.
void changeSubject(const std::shared_ptr<Name> &name, const QString &groupId)
{
    const auto changed = [=, sent = name->text](const CPGroupResult &result) {
        name->isOnItsWay = false;
        if (name->text != sent)
            changeSubject(name, groupId);
        else if (result.error)
            ViewController::showHint(result.error->description);
    };
    name->isOnItsWay = true;
    engine().groups.asyncChangeGroupSubject(name->text, groupId, &engine().groups, changed);
}

}

GroupSubjectChangingViewController::GroupSubjectChangingViewController(CPGroupPtr group)
    : FormViewController(text("title.groupSubjectChanging")), group(std::move(group))
{
}

void GroupSubjectChangingViewController::viewDidLoad()
{
    TextField *subjectField = addField(text("group.setting.subject"));
    subjectField->setText(nameOf(*group)->text);
    if (!isOwnUsername(group->owner())) {
        subjectField->setEnabled(false);
        return addNote(text("group.setting.onlyOwner"));
    }
    const auto save = [=, this] {
        const std::shared_ptr<Name> name = nameOf(*group);
        name->text = subjectField->text();
        if (!name->isOnItsWay)
            changeSubject(name, group->groupId);
        goBack(*this);
    };
    setRightItem({.text = text("save"), .tapped = save, .isMain = true});
}

void GroupSubjectChangingViewController::returnFrom(TextField &field) { field.clearFocus(); }
