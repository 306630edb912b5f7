#include "app/contacts/groups/GroupSettingViewController.h"

#include "app/common/views/MenuList.h"
#include "app/contacts/people/Engine.h"
#include "platform/base/Texts.h"

namespace {

bool isPushEnabled(const CPGroup &group) { return engine().groups.isPushNotificationEnabled(group.groupId); }

// Both are tried, and wait for the servers; it has worked only if both have.
bool save(const CPGroup &group, bool isBlockOn, bool isPushOn)
{
    CPGroupManager &groups = engine().groups;
    const QString &id = group.groupId;
    const bool blocks =
        isBlockOn == group.isBlocked() || !(isBlockOn ? groups.blockGroup(id) : groups.unblockGroup(id)).error;
    const bool pushes =
        isPushOn == isPushEnabled(group) || !engine().pushManager.ignoreGroupPushNotification(id, !isPushOn).error;
    return blocks && pushes;
}

}

GroupSettingViewController::GroupSettingViewController(CPGroupPtr group)
    : group(group), isOwner(isOwnUsername(group->owner())), isPushOn(isPushEnabled(*group)),
      isBlockOn(group->isBlocked())
{
}

void GroupSettingViewController::viewDidLoad()
{
    setTitle(text("title.groupSetting"));
    if (!isOwner)
        setRightItem({.text = text("save"), .tapped = [this] { saveAction(); }, .isMain = true});
    list = new MenuList(this);
    showRows();
}

void GroupSettingViewController::showRows()
{
    const auto blockSwitchChanged = [this](bool isOn) {
        isBlockOn = isOn;
        showRows();
    };
    const auto pushSwitchChanged = [this](bool isOn) {
        isPushOn = isOn;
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
    if (isBlockOn == group->isBlocked() && isPushOn == isPushEnabled(*group))
        return;
    const auto saved = [](bool isSaved) { showHint(text(isSaved ? "group.setting.success" : "group.setting.fail")); };
    inBackground([group = group, blocks = isBlockOn, pushes = isPushOn] { return save(*group, blocks, pushes); }, this,
                 withHud(text("group.setting.save"), saved));
}
