#include "app/contacts/groups/GroupSettingViewController.h"

#include "app/common/views/MenuList.h"
#include "app/contacts/settings/PushOptions.h"
#include "messaging/base/Registry.h"
#include "messaging/base/Turns.h"

// Both are tried, and wait for the servers; it has worked only if both have.
bool GroupSettingViewController::Choice::save(const QString &id) const
{
    static auto &turns = *new Turns; // never deleted: workers run until the very end
    const std::lock_guard turn(turns);
    CPGroupManager &groups = engine().groups;
    const bool blocks = !isBlockOn || !(*isBlockOn ? groups.blockGroup(id) : groups.unblockGroup(id)).error;
    const bool pushes = !isPushOn || !engine().pushManager.ignoreGroupPushNotification(id, !*isPushOn).error;
    return blocks && pushes;
}

std::shared_ptr<GroupSettingViewController::Choice> GroupSettingViewController::Choice::onItsWay(const CPGroup &group)
{
    static auto &choices = *new Registry<Choice>;
    return choices.objectWithId(group.groupId, [] { return new Choice; });
}

GroupSettingViewController::GroupSettingViewController(CPGroupPtr group)
    : group(group), isOwner(isOwnUsername(group->owner())), choice(*Choice::onItsWay(*group))
{
}

void GroupSettingViewController::viewDidLoad()
{
    setTitle(text("title.groupSetting"));
    if (!isOwner)
        setRightItem({.text = text("save"), .tapped = [this] { saveAction(); }, .isMain = true});
    list = new MenuList(this);
    followPushOptions(*this, [this] { showRows(); });
}

void GroupSettingViewController::showRows()
{
    const bool isPushOn = choice.isPushOn.value_or(engine().groups.isPushNotificationEnabled(group->groupId));
    const bool isBlockOn = choice.isBlockOn.value_or(group->isBlocked());
    const auto blockSwitchChanged = [this](bool isOn) {
        choice.isBlockOn = isOn;
        showRows();
    };
    const auto pushSwitchChanged = [this](bool isOn) {
        choice.isPushOn = isOn;
        showRows();
        if (isOwner)
            saveAction();
    };
    QList<MenuList::Row> rows;
    if (!isOwner)
        rows << MenuList::switchRow(text("group.setting.blockMessage"), isBlockOn, blockSwitchChanged);
    if (isOwner || !isBlockOn)
        rows << MenuList::switchRow(
            text(isPushOn ? "group.setting.receiveAndPrompt" : "group.setting.receiveAndUnprompt"), isPushOn,
            pushSwitchChanged);
    list->setGroups({{rows}});
}

void GroupSettingViewController::saveAction()
{
    if (choice == Choice())
        return;
    const auto found = Choice::onItsWay(*group);
    *found = choice;
    // A failure is told wherever the student is by then.
    const auto saved = [found, choice = choice, screen = QPointer(this)](bool isSaved) {
        if (screen)
            screen->hideHud();
        if (screen && isSaved && screen->choice == choice)
            screen->choice = {};
        showHint(text(isSaved ? "group.setting.success" : "group.setting.fail"));
    };
    showHud(text("group.setting.save"));
    inBackground([choice = choice, id = group->groupId] { return choice.save(id); }, &engine().groups, saved);
}
