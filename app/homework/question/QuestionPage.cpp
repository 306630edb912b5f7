#include "app/homework/question/QuestionPage.h"

#include "platform/base/Configuration.h"

#include <QJsonObject>
#include <QPointer>
#include <QRegularExpression>
#include <QTimer>

namespace {

constexpr int longestWait = 1000; // milliseconds, for a page that no longer answers

}

QuestionPage::QuestionPage(XGQuestionModel &shown, QWidget *parent) : WebPage(parent), question(shown)
{
    mayOpen = [this](const QString &address) { return mayGo(address); };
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
    connect(this, &WebPage::loaded, this, [this](bool success) {
        if (!success)
            return; // an answer that was told
        call("dealData", {pageData()});
        isShown = true;
    });
    loadTemplate("lianyuce.html");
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
    const QString plain = QUrl::fromPercentEncoding(QString(address).replace('+', ' ').toUtf8());
    if (plain.contains("problem")) {
        take(plain.section('=', 1));
        return false;
    }
    // The question stays when the student follows a link in it.
    const bool leaves = configuration::isWebAddress(QUrl(address));
    if (leaves)
        emit linkTapped(address);
    return !leaves;
}

void QuestionPage::take(const QString &report)
{
    if (report.isEmpty()) {
        question.quesAnswerModel.examResult = "0";
        return;
    }
    static const QRegularExpression separator("[,.]");
    const qsizetype end = report.indexOf(separator);
    take(report.left(end), end < 0 ? QString() : report.mid(end + 1));
}

void QuestionPage::take(const QString &id, const QString &answer)
{
    question.setAnswer(id, answer);
    emit answered(id);
    if (question.isChoose && !question.haveChild() && !question.isManyChoose)
        emit hasAnswerFinish();
}

void QuestionPage::saveCanvas(const QString &id, const QString &path, int source)
{
    call("saveCanvas", {id, path, source});
}

void QuestionPage::finishAnswers(const std::function<void()> &done)
{
    if (!isShown)
        return done();
    auto *wait = new QTimer(this);
    wait->setSingleShot(true);
    connect(wait, &QTimer::timeout, this, [=] {
        wait->deleteLater();
        done();
    });
    wait->start(longestWait);
    call("takeReports", {}, [this, wait = QPointer(wait)](const QVariant &reports) {
        for (const QVariant &report : reports.toList())
            take(report.toList().value(0).toString(), report.toList().value(1).toString());
        if (wait)
            wait->start(0);
    });
}
