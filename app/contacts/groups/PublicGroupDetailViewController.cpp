#include "app/contacts/groups/PublicGroupDetailViewController.h"

#include "app/common/views/MenuList.h"
#include "app/common/views/XGNoDataView.h"
#include "app/contacts/people/Engine.h"
#include "app/session/People.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Steps.h"
#include "platform/ui/screens/Window.h"

namespace {

constexpr int headHeight = 90, iconSide = 50;
constexpr int titleHeight = 36;
constexpr int buttonHeight = 44, buttonGap = 24;

QWidget *headerView(const CPGroup &group)
{
    auto *header = new Panel;
    const int left = 2 * theme::margin + iconSide;
    const QString name = group.groupSubject().isEmpty() ? group.groupId : group.groupSubject();
    header->resize(screenSize().width(), headHeight);
    (new PictureView("groupPublicHeader", header))
        ->setGeometry(theme::margin, (headHeight - iconSide) / 2, iconSide, iconSide);
    place(new Label(name, {.size = theme::heading, .lines = 2}, header),
          [=] { return header->rect().adjusted(left, 0, -theme::margin, 0); });
    return header;
}

// As high as its text needs.
QWidget *descriptionView(const QString &description, QWidget *parent)
{
    auto *view = new Panel(parent);
    auto *label = new Label(description.isEmpty() ? text("group.noDescription") : description,
                            {.size = 14, .colour = theme::faint, .alignment = Qt::AlignTop, .lines = 0}, view);
    const int wide = screenSize().width() - 2 * theme::margin;
    (new Label(text("group.describe"), {}, view))->setGeometry(theme::margin, 4, wide, titleHeight);
    label->setGeometry(theme::margin, titleHeight + 2, wide, label->heightForWidth(wide));
    view->resize(screenSize().width(), label->geometry().bottom() + theme::margin);
    return view;
}

}

void PublicGroupDetailViewController::viewDidLoad()
{
    list = new MenuList(this);
    connect(&People::shared(), &People::changed, this, &PublicGroupDetailViewController::reloadSubviewsInfo);
    connect(&engine().groups, &GroupEvents::didUpdateGroupList, this,
            &PublicGroupDetailViewController::reloadSubviewsInfo);
    connect(Window::key(), &Window::resized, this, &PublicGroupDetailViewController::reloadSubviewsInfo);
    fetchGroupInfo();
}

void PublicGroupDetailViewController::fetchGroupInfo()
{
    const auto fetched = [this](const CPGroupResult &answer) {
        group = answer.value;
        list->setEmptyView(group ? nullptr : XGNoDataView::retrying([this] { fetchGroupInfo(); }));
        if (group)
            People::shared().want({group->owner()});
        reloadSubviewsInfo();
    };
    engine().groups.asyncFetchGroupInfoIncludesOccupantList(groupId, false, this, withHud(text("loadData"), fetched));
}

void PublicGroupDetailViewController::reloadSubviewsInfo()
{
    if (!group)
        return;
    list->setHeader(headerView(*group));
    list->setGroups({{{{.title = text("group.owner"), .detail = {{People::shared().nameOf(group->owner())}}}}}});

    auto *footer = new QWidget(list);
    const int top = descriptionView(group->groupDescription(), footer)->height() + buttonGap;
    const bool isJoined = engine().groups.groupList().contains(group);
    auto *footerButton = new Button(text(isJoined ? "group.joined" : "group.join"), filledButton, footer);
    footerButton->setEnabled(!isJoined);
    footerButton->setGeometry(theme::margin, top, screenSize().width() - 2 * theme::margin, buttonHeight);
    connect(footerButton, &Button::clicked, this, &PublicGroupDetailViewController::joinAction);
    footer->resize(width(), top + buttonHeight + buttonGap);
    list->setFooter(footer);
}

void PublicGroupDetailViewController::joinAction()
{
    const auto chosen = [this](int button, const QStringList &fields) {
        if (button == 1)
            applyJoinGroup(fields[0]);
    };
    const CPGroupStyle style = group->groupSetting().groupStyle;
    if (style == CPGroupStyle::ApprovalJoin)
        Alert{{}, text("saySomething"), {text("cancel"), text("ok")}, chosen, {Alert::Field()}}.show(this);
    else if (style == CPGroupStyle::FreeJoin)
        joinGroup();
}

void PublicGroupDetailViewController::joinGroup()
{
    const auto answered = [this](const CPGroupResult &joined) {
        // An error that comes with the group says only that it could not be described.
        if (joined.value)
            goBack(*this);
        else
            showHint(text("group.join.fail"));
    };
    engine().groups.asyncJoinPublicGroup(groupId, this, withHud(text("group.join.ongoing"), answered));
}

void PublicGroupDetailViewController::applyJoinGroup(const QString &message)
{
    const auto answered = [](const CPGroupResult &sent) {
        showHint(sent.error ? sent.error->description : text("group.sendApplyRepeat"));
    };
    engine().groups.asyncApplyJoinPublicGroup(groupId, group->groupSubject(), message, this,
                                              withHud(text("group.sendingApply"), answered));
}
