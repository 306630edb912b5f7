/*
 * Connects the page of one question with the homework's answers and with the screens that make a
 * picture. Scratch paper and camera or album all end in setPicture(), which finds the answer by
 * its id and hands it to HomeworkAnswers; the page hears of the result through pictureKept. The
 * page holds references to question, answers and screen, so all three must outlive it.
 */
#include "app/homework/answer/XGHomeworkDetailVC.h"

#include "app/common/views/RKCropImageController.h"
#include "app/homework/answer/DrawWallView.h"
#include "app/homework/answer/HomeworkAnswers.h"
#include "app/homework/answer/ScratchPaperVC.h"
#include "app/homework/question/AnswerPicture.h"
#include "app/session/Destinations.h"
#include "app/web/CFWebViewController.h"
#include "platform/base/Texts.h"
#include "platform/device/Photos.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Owner.h"
#include "platform/ui/screens/Window.h"

namespace {

constexpr int noPicture = 10; // characters; no address is as short

}

XGHomeworkDetailVC::XGHomeworkDetailVC(XGQuestionModel &question, HomeworkAnswers &homework, ViewController &screen)
    : QuestionPage(question), quesModel(question), answers(homework), host(screen)
{
    pictureOf = [this](const XGQuesAnswerModel &answer) { return answers.pictureOf(answer); };
    connect(this, &QuestionPage::answered, &answers, &HomeworkAnswers::keep);
    // Mode "1" goes on with the present picture; any other mode starts on empty paper.
    connect(this, &QuestionPage::useCanvasWithQuesID, this,
            [this](const QString &id, const QString &mode) { draw(id, mode == "1"); });
    connect(this, &QuestionPage::usePhotoWithQuesID, this, &XGHomeworkDetailVC::photograph);
    // Kind "1" opens the picture to draw on, "2" shows it if there is one, and other kinds do
    // nothing.
    connect(this, &QuestionPage::lookPicWithQuesID, this, [this](const QString &id, const QString &kind) {
        if (kind == "1")
            draw(id, true);
        else if (kind == "2" && !picture(id).isEmpty())
            answerpicture::show(picture(id), this);
    });
    connect(this, &QuestionPage::showWkList, this, [this] { getWkUrlWith(0); });
    connect(this, &QuestionPage::linkTapped, this,
            [this](const QString &address) { host.navigation()->push(new CFWebViewController(address, {})); });
    // The signal comes for any answer of the homework, not just for those of this question, hence
    // the id that it carries.
    connect(&answers, &HomeworkAnswers::pictureKept, this, &QuestionPage::saveCanvas);
}

QString XGHomeworkDetailVC::picture(const QString &id) const
{
    const XGQuesAnswerModel *answer = quesModel.answerTo(id);
    // Empty for an unknown id as well as for an answer_pic of 10 characters or fewer, so callers
    // need only one test.
    return answer && answer->answer_pic.size() > noPicture ? answers.pictureOf(*answer) : QString();
}

void XGHomeworkDetailVC::setPicture(const QString &id, const QImage &picture, int source)
{
    if (XGQuesAnswerModel *answer = quesModel.answerTo(id))
        answers.setPicture(*answer, picture, source);
}

void XGHomeworkDetailVC::draw(const QString &id, bool goesOn)
{
    const QString before = goesOn ? picture(id) : QString();
    if (before.isEmpty())
        return openPaper(id, {});
    // A draft does not always say how a picture was made, and a photo is nothing to draw on.
    answerpicture::fetch(before, this, [=, this](const QPixmap &fetched) {
        const QImage picture = fetched.toImage();
        // The answer is there: without it picture(id) would have been empty and draw() would have
        // returned above. For a photo the paper gets a null image and opens blank.
        const bool isDrawing = quesModel.answerTo(id)->answerPicFrom == "1" || DrawWallView::isDrawing(picture);
        openPaper(id, isDrawing ? picture : QImage());
    });
}

void XGHomeworkDetailVC::openPaper(const QString &id, const QImage &before)
{
    // A double click asks twice. One that waits in another homework's screen is in nobody's way.
    if (Window::key()->findChild<ScratchPaperVC *>({}, Qt::FindDirectChildrenOnly))
        return;
    auto *paper = new ScratchPaperVC;
    if (!before.isNull())
        paper->getBKImage(before);
    connect(paper, &ScratchPaperVC::getImageTapAction, this,
            [=, this](const QImage &drawing) { setPicture(id, drawing, 1); });
    // Who has to leave in the middle of a drawing finds it again, as he finds what he has typed. But half a drawing
    // takes the place of no photo.
    if (!before.isNull() || picture(id).isEmpty())
        whenOwnerLeaves(this, paper, [=, this, page = QPointer(this)] {
            // The page is tested first, since the paper may outlast it, and the answers are
            // reached through the page. A null image means that nothing was added or the paper is
            // closed, and then what was kept stays.
            if (const QImage drawing = page ? paper->unsaved() : QImage(); !drawing.isNull())
                answers.keepPicture(*quesModel.answerTo(id), drawing, 1);
        });
    Window::key()->addOverlay(paper, this);
}

void XGHomeworkDetailVC::photograph(const QString &id)
{
    // Shared by camera and album. The answer changes only when the crop screen reports its result,
    // with 2 as the source for a photo.
    const auto crop = [=, this](const QImage &photo) {
        auto *screen = new RKCropImageController(photo);
        connect(screen, &RKCropImageController::cropImageViewControllerDidFinished, this,
                [=, this](const QImage &part) { setPicture(id, part, 2); });
        host.present(screen);
    };
    // Buttons count from 0 in the order given, so the third, to cancel, matches neither branch and
    // changes nothing.
    Alert{.title = "请选择方式",
          .buttons = {"拍照", "相册", text("cancel")},
          .chosen =
              [=, this](int button, const QStringList &) {
                  if (button == 0)
                      photos::take(this, crop);
                  else if (button == 1)
                      photos::choose(this, 1, [=](const QList<QImage> &chosen) { crop(chosen.first()); });
              }}
        .show(this);
}

void XGHomeworkDetailVC::getWkUrlWith(int index)
{
    // Without "wkData" the array is empty and nothing opens. Only the upper end is checked, so the
    // index must not be negative.
    const QJsonArray lessons = quesModel.item.value("wkData").toArray();
    if (index < lessons.size())
        host.navigation()->push(destinations::lesson(lessons[index]["wk_url"].toString()));
}
