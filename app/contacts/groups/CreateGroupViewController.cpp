/*
 * Collects a group's name, description and two switches, and founds the group once its first
 * members are chosen. The button at the top right leads to addContacts, which insists on a name
 * and opens the chooser; the chooser's signal runs create, which reads the fields and sends the
 * request. The two switches together make one CPGroupStyle through styleOf, which serves both the
 * explanations on screen and the request, so the two agree.
 */
#include "app/contacts/groups/CreateGroupViewController.h"

#include "app/contacts/groups/ContactSelectionViewController.h"
#include "app/contacts/people/Engine.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/controls/Switch.h"
#include "platform/ui/controls/TextArea.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Steps.h"

namespace {

constexpr int descriptionHeight = 80, choiceHeight = 52;

// The second switch means something different in each kind of group: switched on, it gives
// MembersInvite in a private group but FreeJoin in a public one.
CPGroupStyle styleOf(bool isPublic, bool isMemberOn)
{
    using enum CPGroupStyle;
    if (isPublic)
        return isMemberOn ? FreeJoin : ApprovalJoin;
    return isMemberOn ? MembersInvite : OwnerInvites;
}

}

CreateGroupViewController::CreateGroupViewController() : FormViewController(text("title.createGroup")) {}

void CreateGroupViewController::viewDidLoad()
{
    setRightItem({.text = text("group.create.addOccupant"), .tapped = [this] { addContacts(); }, .isMain = true});
    textField = addField(text("group.create.inputName"));
    textView = new TextArea(text("group.create.inputDescribe"), this);
    // Return closes the typing and is not entered. Only a lone line break is refused; text that
    // merely contains one is accepted.
    textView->accepts = [this](const QString &typed) {
        const bool isReturn = typed == u"\n" || typed == u"\r";
        if (isReturn)
            textView->clearFocus();
        return !isReturn;
    };
    addRow(textView, descriptionHeight);

    groupType = addChoice();
    groupMember = addChoice();
    // A permission given for one kind of group must not carry over: "members may invite" would
    // turn into "anybody may join" when the group becomes public.
    connect(groupType.toggle, &Switch::toggled, groupMember.toggle, [this] { groupMember.toggle->setChecked(false); });
    // Needs both choices, since it reads both switches, and gives the cards their first texts.
    explainChoices();
}

CreateGroupViewController::Choice CreateGroupViewController::addChoice()
{
    auto *card = new Panel({.border = theme::line, .radius = theme::radius}, this);
    addRow(card, choiceHeight);
    const Choice choice{new Label(card), new Label({}, {.size = 12, .colour = theme::faint}, card), new Switch(card)};
    const QSize toggle = choice.toggle->sizeHint();
    // Handed on by copy, because the placing functions run after this method has returned. In a
    // card of 52 the title takes 6 to 26 and the meaning 26 to 46, and both stop short of the
    // switch.
    const auto line = [=](int top) {
        return QRect(theme::gap, card->height() / 2 + top, card->width() - toggle.width() - 3 * theme::gap, 20);
    };
    place(choice.title, [=] { return line(-20); });
    place(choice.meaning, [=] { return line(0); });
    place(choice.toggle, [=] {
        return QRect({card->width() - theme::gap - toggle.width(), (card->height() - toggle.height()) / 2}, toggle);
    });
    connect(choice.toggle, &Switch::toggled, this, &CreateGroupViewController::explainChoices);
    return choice;
}

void CreateGroupViewController::explainChoices()
{
    // In the order of the styles.
    static constexpr const char *meanings[] = {"group.create.unallowedOccupantInvite",
                                               "group.create.allowedOccupantInvite", "group.create.needApply",
                                               "group.create.open"};
    const bool isPublic = groupType.toggle->isChecked();
    groupType.title->setText(text("group.create.groupPermission"));
    groupType.meaning->setText(text(isPublic ? "group.create.public" : "group.create.private"));
    groupMember.title->setText(
        text(isPublic ? "group.create.occupantJoinPermissions" : "group.create.occupantPermissions"));
    // The style's number picks the text, so the array has to follow the order of CPGroupStyle and
    // needs an entry for each style that styleOf returns. Otherwise a wrong text shows or the read
    // goes past the end.
    groupMember.meaning->setText(text(meanings[int(styleOf(isPublic, groupMember.toggle->isChecked()))]));
    // A switch carries no text of its own for a screen reader. The second title changes with the
    // first switch, so the names are set anew each time.
    for (const Choice &choice : {groupType, groupMember})
        choice.toggle->setAccessibleName(choice.title->text());
}

void CreateGroupViewController::returnFrom(TextField &field) { field.clearFocus(); }

void CreateGroupViewController::addContacts()
{
    // The HUD stands for the running request; going on would let the student found a second group
    // meanwhile.
    if (hasHud()) // it is being founded
        return;
    if (textField->text().isEmpty())
        return Alert{.title = text("prompt"), .message = text("group.create.inputName")}.show(this);
    // Nobody is locked here. If the student ticks nobody, the chooser still reports an empty list
    // and the group is founded without invitees.
    auto *chooser = new ContactSelectionViewController;
    connect(chooser, &ContactSelectionViewController::didFinishSelectedSources, this,
            &CreateGroupViewController::create);
    navigation()->push(chooser);
}

void CreateGroupViewController::create(const QStringList &invitees)
{
    const QString subject = textField->text();
    const CPGroupStyle style = styleOf(groupType.toggle->isChecked(), groupMember.toggle->isChecked());
    const auto created = [=, this](const CPGroupResult &group) {
        // A failure leaves the screen and its fields as they are, so the student can try again.
        if (!group.value || group.error)
            return showHint(text("group.create.fail"));
        const auto isIn = [members = group.value->occupants()](const QString &name) { return members.contains(name); };
        // The group may exist although not everybody got in: with a and b invited and only a among
        // the occupants, the hint says incomplete. With no invitees all_of is true, which counts
        // as success. The screen closes in both cases.
        showHint(text(std::ranges::all_of(invitees, isIn) ? "group.create.success" : "group.create.incomplete"));
        goBack(*this);
    };
    engine().groups.asyncCreateGroupWithSubject(subject, textView->text(), invitees,
                                                text("group.somebodyInvite").arg(ownUsername(), subject), {style}, this,
                                                withHud(text("group.create.ongoing"), created));
}
