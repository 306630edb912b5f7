/*
 * Lists subjects with their question counts, for either collected or wrong questions. load picks
 * the request by typeID and hands the reply to showSubjects, which fills the list or offers a
 * retry that calls load again.
 */
#include "app/practice/XGPersonSubjectVC.h"

#include "app/common/TextForm.h"
#include "app/common/views/MenuList.h"
#include "app/common/views/XGNoDataView.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Alert.h"

void XGPersonSubjectVC::viewDidLoad()
{
    setTitle(typeID == Type::Collection ? "我的收藏" : "我的错题");
    list = new MenuList(this, 52);
    load();
}

void XGPersonSubjectVC::load()
{
    const Completion done{this, withHud("加载中...", [this](const Reply &reply) { showSubjects(reply); })};
    if (typeID == Type::Collection)
        api().getCollectionQuesCountGroupSubjectCompleteBlock(done);
    else
        api().getErrorQuesCountGroupSubjectCompleteBlock(done);
}

void XGPersonSubjectVC::showSubjects(const Reply &reply)
{
    // A refused reply returns before setGroups, so the rows already in the list are left alone.
    if (!reply.isAccepted()) {
        api().showProgressHUDWith(reply);
        return list->setEmptyView(XGNoDataView::retrying([this] { load(); }));
    }
    const auto open = [this] { Alert{.message = text("practice.noReview")}.show(this); };
    QList<MenuList::Row> rows;
    for (const QVariant &value : reply.rows()) {
        const QString subject = value.toMap()["subjectName"].toString();
        const QString count = QString("%1题").arg(integerForm(value.toMap()["questionCount"]));
        // The first field keeps the last two characters of the name: "初中数学" gives "数学".
        rows.append({subject.right(2), subject, open, {{count}}});
    }
    using Kind = XGNoDataView::Kind;
    // Replaces the retry view that an earlier failure may have left, so a reply without rows shows
    // the note for this type.
    list->setEmptyView(new XGNoDataView(typeID == Type::Collection ? Kind::Collection : Kind::Wrong));
    list->setGroups({{rows}});
}
