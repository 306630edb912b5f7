#include "app/questions/XGMyQuesDetailVC.h"

#include "app/common/XGHelper.h"
#include "app/net/PagedList.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/questions/CFWebViewLuKeViewController.h"
#include "app/session/Destinations.h"
#include "app/session/Session.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

constexpr int nameHeight = 36, lessonHeight = 30, pictureHeight = 140;
constexpr TextStyle answerStyle{
    .size = 14, .colour = theme::text, .alignment = Qt::AlignLeft | Qt::AlignTop, .lines = 0};

int textWidth() { return screenSize().width() - 2 * theme::margin; }

struct AnswerCell : QWidget {
    explicit AnswerCell(QWidget *parent) : QWidget(parent)
    {
        name->setGeometry(theme::margin, 4, textWidth() / 2, nameHeight);
        place(content, [this] { return rect().adjusted(theme::margin, nameHeight + 4, -theme::margin, 0); });
        place(lesson, [this] { return QRect(width() - theme::margin - 84, 7, 84, lessonHeight); });
        lesson->setPicture("questions_lesson");
        connect(lesson, &Button::clicked, this, [this] { openLesson(); });
    }

    static int heightOf(const QVariantMap &answer)
    {
        return nameHeight + theme::gap + theme::margin
            + Label(XGHelper::plainText(answer["content"].toString()), answerStyle, nullptr)
                  .heightForWidth(textWidth());
    }

    Label *name = new Label({}, {.bold = true}, this);
    Label *content = new Label({}, answerStyle, this);
    Button *lesson = new Button("看微课", {.text = theme::accent, .fill = theme::clear, .size = 14}, this);
    std::function<void()> openLesson;
};

}

void XGMyQuesDetailVC::viewDidLoad()
{
    setTitle("问题详情");
    list = new PagedList(15, std::bind_front(&XGAsyncRequestManager::getProblemDetailWithID, &api(), id), this);
    place(list, [this] { return rect(); });
    list->setLook({.highlights = false});
    list->setEmptyNote("nodata_answer", text("questions.noAnswers"));
    list->rowsOfReply = [this](const Reply &reply) -> std::optional<QVariantList> {
        if (!reply.isAccepted())
            return {};
        showQuestion(reply);
        return reply.results("answer").toList();
    };
    list->rowHeight = [this](int row) { return AnswerCell::heightOf(list->entry(row)); };
    list->showRows<AnswerCell>([this](int row, AnswerCell &cell) {
        const QVariantMap answer = list->entry(row);
        cell.name->setText(answer["teacher_name"].toString());
        cell.content->setText(XGHelper::plainText(answer["content"].toString()));
        cell.lesson->setVisible(!answer["wk_url"].toString().isEmpty());
        cell.openLesson = [=, this] { getWkUrlWith(answer["wk_url"].toString()); };
    });
    list->loadFirstPage();
}

void XGMyQuesDetailVC::showQuestion(const Reply &reply)
{
    auto *header = new Panel({.fill = theme::background, .lineBelow = true}, nullptr);
    auto *content = new Label(reply.results("content").toString(), {.size = 16, .lines = 0}, header);
    auto *picture = new PictureView(header);
    const QString address = reply.results("pic").toString();
    pictures::load(*picture, address);
    const int pictureRoom = address.isEmpty() ? 0 : pictureHeight + theme::margin;
    place(content, [=] {
        const int textHeight = content->heightForWidth(textWidth());
        header->resize(screenSize().width(), textHeight + 2 * theme::margin + pictureRoom);
        picture->setGeometry(theme::margin, textHeight + 2 * theme::margin, textWidth(), pictureHeight);
        return QRect(theme::margin, theme::margin, textWidth(), textHeight);
    });
    list->setHeader(header);
}

void XGMyQuesDetailVC::getWkUrlWith(const QString &wk_url)
{
    if (session::isSignedIn())
        navigation()->push(new CFWebViewLuKeViewController(wk_url));
    else
        present(destinations::login(true));
}
