#include "app/homework/answer/XGLookCorrectionVC.h"

#include "app/homework/question/AnswerPicture.h"
#include "app/homework/question/TemplatePage.h"
#include "app/web/CFWebViewController.h"
#include "platform/base/Configuration.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

// Adds what the teacher made of the answers.
QJsonObject withMarks(QJsonObject entry, const XGQuestionModel &question)
{
    entry["examResult"] = question.pairs(&XGQuesAnswerModel::examResult);
    entry["judging_text"] = question.pairs(&XGQuesAnswerModel::judging);
    entry["judging_pic"] = question.pairs(&XGQuesAnswerModel::judging_pic);
    if (question.haveChild()) {
        entry["part_score"] = question.pairs(&XGQuesAnswerModel::ch_score);
        entry["whole_score"] = question.quesAnswerModel.ch_score;
        entry["whole_judging"] = question.quesAnswerModel.judging;
    } else {
        entry["ch_score"] = question.quesAnswerModel.ch_score;
    }
    return entry;
}

class CorrectionPage : public TemplatePage
{
public:
    CorrectionPage(const Correction &correction, QWidget *parent) : TemplatePage(parent), correction(correction)
    {
        offer("lookPic", [this](const QJsonArray &values) {
            if (const QString address = values[0].toString(); configuration::isWebAddress(QUrl(address)))
                answerpicture::show(address, this);
        });
        open("zuoyejilu.html");
    }

private:
    QJsonObject pageData() const override
    {
        QJsonArray content;
        for (const XGQuestionModel &question : correction.quesArray)
            content.append(withMarks(dataOf(question), question));
        return {{"name", correction.homeworkTitle},
                {"homework_time", correction.submitDate},
                {"submit_time", correction.submitDate},
                {"remark", correction.studentRemark},
                {"zf", correction.zf},
                {"score", correction.df},
                {"content", content}};
    }

    const Correction &correction;
};

}

XGLookCorrectionVC::XGLookCorrectionVC(Correction shown) : correction(std::move(shown)) { setHidesTabBar(true); }

void XGLookCorrectionVC::viewDidLoad()
{
    setTitle("查看批改");
    auto *page = new CorrectionPage(correction, this);
    place(page, [this] { return rect(); });
    connect(page, &TemplatePage::linkTapped, this,
            [this](const QString &address) { navigation()->push(new CFWebViewController(address, {})); });
}
