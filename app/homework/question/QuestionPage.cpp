/*
 * Ties the model of one question to the browser page that draws it. The page asks for photos,
 * drawings and the like through the functions offered here, which become signals. Answers come as
 * queries instead: `takeReport` decodes them, `take` writes them into the model and emits
 * `answered`. Before a question is left, `finishAnswers` asks the page again and again whether it
 * still has something to tell.
 */
#include "app/homework/question/QuestionPage.h"

#include <QJsonObject>
#include <QPointer>
#include <QRegularExpression>
#include <QTimer>

namespace {

constexpr int longestWait = 3000; // milliseconds, for a page that no longer answers
constexpr int nextLook = 20;

}

QuestionPage::QuestionPage(XGQuestionModel &model, QWidget *parent) : TemplatePage(parent), question(model)
{
    // While `isParsing` is set, requests to draw or photograph an answer are dropped; looking at
    // pictures still works.
    offer("useCanvasWithQuesID", [this](const QJsonArray &values) {
        if (!question.isParsing)
            emit useCanvasWithQuesID(values[0].toVariant().toString(), values[1].toVariant().toString());
    });
    offer("usePhotoWithQuesID", [this](const QJsonArray &values) {
        if (!question.isParsing)
            emit usePhotoWithQuesID(values[0].toVariant().toString());
    });
    offer("lookPicWithQuesID", [this](const QJsonArray &values) {
        emit lookPicWithQuesID(values[0].toVariant().toString(), values[1].toVariant().toString());
    });
    offer("showWkList", [this](const QJsonArray &) { emit showWkList(); });
    offer("swiped", [this](const QJsonArray &values) { emit swiped(values[0].toInt()); });
    offer("setOverControl", [this](const QJsonArray &values) { isOverControl = values[0].toBool(); });
    offer("scrolledTo", [this](const QJsonArray &values) { question.scrollPosition = values[0].toInt(); });
    open("lianyuce.html");
}

QJsonObject QuestionPage::pageData() const
{
    QJsonObject data = dataOf(question);
    if (pictureOf)
        data["myAnswerPic"] = question.pairs(pictureOf);
    data["myAnswerPicFrom"] = question.pairs(&XGQuesAnswerModel::answerPicFrom);
    data["isLookParse"] = question.isParsing ? "1" : "0";
    data["scrollPosition"] = question.scrollPosition;
    return data;
}

void QuestionPage::takeReport(const QString &query)
{
    // A plus stands for a space and is replaced before the decoding, so that an encoded plus
    // survives: a%2Bb+c becomes a+b c.
    const QString plain = QUrl::fromPercentEncoding(QString(query).replace('+', ' ').toUtf8());
    if (!plain.startsWith("problem="))
        return;
    take(plain.section('=', 1));
    call("reportTaken", {});
}

void QuestionPage::take(const QString &report)
{
    // The first comma or point ends the ID: 12.A.C is the answer A.C to 12. An empty report for a
    // question without sub-questions sets `examResult` to 0 and goes no further.
    static const QRegularExpression separator("[,.]");
    const qsizetype end = report.indexOf(separator);
    if (report.isEmpty() && !question.haveChild())
        question.quesAnswerModel.examResult = "0";
    const QString id = report.left(end);
    // `answerTo` ignores the ID when there are no sub-questions, hence the comparison with
    // `questionID` below. The pointer leads into the model, so `answered` carries what `setAnswer`
    // has written.
    const XGQuesAnswerModel *answer = question.answerTo(id);
    if (end < 0 || !answer || (!question.haveChild() && id != question.questionID))
        return;
    question.setAnswer(id, report.mid(end + 1));
    emit answered(*answer);
    if (!question.haveChild() && question.hasOptions() && !question.isManyChoose)
        emit hasAnswerFinish();
}

void QuestionPage::saveCanvas(const QString &id, const QString &path, int source)
{
    call("saveCanvas", {id, path, source});
}

void QuestionPage::setSeen(bool isSeen)
{
    setEnabled(isSeen);
    if (!isSeen)
        stopVideo();
}

void QuestionPage::finishAnswers(QObject *asker, const std::function<void(bool)> &done)
{
    if (!isShown())
        return done(true);
    // While this timer is active, `done` is still owed. It is a child of the asker and ends with
    // it.
    auto *patience = new QTimer(asker);
    patience->setSingleShot(true);
    connect(patience, &QTimer::timeout, patience, [=] {
        patience->deleteLater();
        done(false);
    });
    // A page that has ended cannot reply, so the timer fires at once and reports false without the
    // full wait.
    connect(this, &QObject::destroyed, patience, [patience] { patience->start(0); });
    patience->start(longestWait);
    endOnceAllIsTold(patience, done);
}

void QuestionPage::endOnceAllIsTold(QTimer *timer, const std::function<void(bool)> &done)
{
    call("hasUntold", {}, [=, this, patience = QPointer(timer)](const QVariant &hasUntold) {
        if (!patience || !patience->isActive())
            return;
        // Asked again after 20 milliseconds; the running `patience` limits the whole to three
        // seconds.
        if (hasUntold.toBool())
            return QTimer::singleShot(nextLook, this, [=, this] { endOnceAllIsTold(patience, done); });
        // Deleted before `done`, so that the timeout cannot report a second time.
        delete patience;
        // Of a page that has failed beside the one that is seen, nobody can have more.
        done(hasUntold.isValid() || !isEnabled());
    });
}
