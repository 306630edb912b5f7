#include "app/homework/question/QuestionPage.h"

#include "platform/base/Configuration.h"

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
    open("lianyuce.html");
}

QJsonObject QuestionPage::pageData() const
{
    QJsonObject data = question.item;
    data["myAnswer"] = question.pairs(&XGQuesAnswerModel::answer);
    data["myAnswerPic"] = question.pairs(pictureOf ? pictureOf : &XGQuesAnswerModel::answer_pic);
    data["myAnswerPicFrom"] = question.pairs(&XGQuesAnswerModel::answerPicFrom);
    data["isLookParse"] = question.isParsing ? "1" : "0";
    return data;
}

bool QuestionPage::mayGo(const QString &address)
{
    // The question stays when the student follows a link in it, and a link is no answer, whatever words it has.
    if (configuration::isWebAddress(QUrl(address))) {
        emit linkTapped(address);
        return false;
    }
    const QString plain = QUrl::fromPercentEncoding(QString(address).replace('+', ' ').toUtf8());
    if (!plain.contains("problem"))
        return true;
    take(plain.section('=', 1));
    call("reportTaken", {});
    return false;
}

void QuestionPage::take(const QString &report)
{
    static const QRegularExpression separator("[,.]");
    const qsizetype end = report.indexOf(separator);
    if (report.isEmpty() && !question.haveChild())
        question.quesAnswerModel.examResult = "0";
    const QString id = report.left(end);
    if (end < 0 || !question.answerTo(id))
        return;
    question.setAnswer(id, report.mid(end + 1));
    emit answered(*question.answerTo(id));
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

void QuestionPage::stopVideo()
{
    if (isShown())
        call("stopVideo", {});
}

void QuestionPage::finishAnswers(const std::function<void()> &done)
{
    if (!isShown())
        return done();
    auto *wait = new QTimer(this);
    wait->setSingleShot(true);
    connect(wait, &QTimer::timeout, this, [=] {
        wait->deleteLater();
        done();
    });
    wait->start(longestWait);
    endOnceAllIsTold(wait);
}

void QuestionPage::endOnceAllIsTold(QTimer *timer)
{
    call("hasUntold", {}, [this, wait = QPointer(timer)](const QVariant &hasUntold) {
        if (!wait || !wait->isActive())
            return;
        if (hasUntold.toBool())
            QTimer::singleShot(nextLook, wait.data(), [=, this] { endOnceAllIsTold(wait); });
        else
            wait->start(0);
    });
}
