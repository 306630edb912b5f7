/*
 * Lists notices that are fetched once on opening, and again when the student retries after a
 * failure. The list's callbacks read the stored rows at the moment they are asked, so an answer
 * has to replace the rows and then reload the list. Row heights are measured from the text with
 * the same style and margins that the cell draws with.
 */
#include "app/chat/tab/systemMessageController.h"

#include "app/common/DateTexts.h"
#include "app/common/views/XGNoDataView.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int textLeft = 55, textTop = 36, below = 12;
const TextStyle messageStyle{
    .size = theme::detail, .colour = theme::text, .alignment = Qt::AlignLeft | Qt::AlignTop, .lines = 0};

// A notice that is no map, or lacks the key, gives an empty string.
QString field(const QVariant &notice, const char *key) { return notice.toMap().value(key).toString(); }

class NoticeCell : public QWidget
{
public:
    explicit NoticeCell(QWidget *parent) : QWidget(parent)
    {
        (new PictureView("msg_otherNotice", this))->setGeometry(theme::gap, 12, 35, 35);
        (new Label("系统通知", {}, this))->setGeometry(textLeft, 10, 100, 22);
        place(time, [this] { return QRect(width() - 140 - theme::gap, 10, 140, 22); });
        // The label reaches to the bottom of the row; its text sits at the top, so the space that
        // rowHeight adds below stays free.
        place(message, [this] { return rect().adjusted(textLeft, textTop, -theme::gap, 0); });
    }

    // Both labels are made by these initialisers, which run before the constructor's body; that is
    // why the body can place them.
    Label *const time = new Label(
        {}, {.size = theme::small, .colour = theme::faint, .alignment = Qt::AlignRight | Qt::AlignVCenter}, this);
    Label *const message = new Label({}, messageStyle, this);
};

}

void systemMessageController::viewDidLoad()
{
    setTitle("系统通知");
    list = new ListView(this);
    place(list, [this] { return rect(); });
    list->setLook({.ground = theme::background, .highlights = false});
    list->sectionHeight = [](int) { return theme::gap; };
    list->rowCount = [this] { return int(dataSource.size()); };
    // The width has to match the label's in NoticeCell, or lines would break elsewhere than
    // measured and text would be cut off. A text 30.4 high gives 36 + 31 + 12 = 79; rounding down
    // would shave the last line.
    list->rowHeight = [this](int row) {
        const QSizeF size =
            textSize({{.text = field(dataSource[row], "message")}}, messageStyle, width() - textLeft - theme::gap);
        return textTop + qCeil(size.height()) + below;
    };
    list->showRows<NoticeCell>([this](int row, NoticeCell &cell) {
        cell.time->setText(dates::timeStamp(field(dataSource[row], "create_time")));
        cell.message->setText(field(dataSource[row], "message"));
    });
    // Comes last, because the answer's handler uses the list.
    loadUrlData();
}

void systemMessageController::loadUrlData()
{
    const auto answered = [this](const Reply &reply) {
        // A refused answer leaves the rows as they were. The empty view tells the two cases apart:
        // no notices, or a failure with a way to try again.
        if (reply.isAccepted())
            dataSource = reply.rows();
        list->setEmptyView(reply.isAccepted() ? new XGNoDataView("nodata_answer", text("message.noNotices"))
                                              : XGNoDataView::retrying([this] { loadUrlData(); }));
        list->reload();
    };
    api().getSystemNotificationListCompleteBlock({this, withHud(text("loadData"), answered)});
}
