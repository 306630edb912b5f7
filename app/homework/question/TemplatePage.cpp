/*
 * Turns a question into JSON for the page's script and sees the page through its loading. `open`
 * sets up the link function, the check of addresses and the spinner before it loads anything. Once
 * the page has loaded, `dealData` gets what the subclass returns from `pageData`, and `shown`
 * follows the page's reply. `dataOf` is the common part of that data, with the parsed tree and the
 * answers in it.
 */
#include "app/homework/question/TemplatePage.h"

#include "platform/base/Configuration.h"
#include "platform/ui/Theme.h"
#include "platform/ui/controls/Spinner.h"
#include "platform/ui/screens/Layout.h"

#include <QPointer>

namespace {

// What is answered: the question itself, or one of its sub-questions.
QJsonObject partOf(const ChoiceModelThirdStep &part, const QString &id, bool isAsked = true)
{
    const ChoiceModelForthStep &detail = part.forthStep;
    QJsonArray options;
    for (qsizetype option = 0; option < detail.choiceContent.size(); ++option)
        options.append(QJsonObject{{"letter", detail.choiceLetters[option]}, {"text", detail.choiceContent[option]}});
    // For a choice the answer is cut down to its letters, such as A,C; a written one goes out as
    // the service sent it.
    return {{"id", id},
            {"title", part.quesTitle},
            {"options", options},
            {"answer", options.isEmpty() ? detail.answerStep : rightLetters(detail)},
            {"analysis", detail.analysisStep},
            {"isAsked", isAsked}};
}

// Sub-questions that the service does not count have one written answer between them.
ChoiceModelThirdStep joined(const std::vector<ChoiceModelThirdStep> &parts)
{
    // A single part keeps its options and can be answered by choice. Several become text: their
    // options are listed in the title and the result has none, which makes the answer a written
    // one.
    if (parts.size() == 1)
        return parts.front();
    ChoiceModelThirdStep all;
    for (const auto &[name, id, title, detail] : parts) {
        all.quesTitle += title;
        // Both texts go in by one `arg` call, so a marker such as %2 inside an option stays as it
        // is.
        for (qsizetype option = 0; option < detail.choiceContent.size(); ++option)
            all.quesTitle += QString("<div class=\"listed\">%1.&nbsp;%2</div>")
                                 .arg(detail.choiceLetters[option], detail.choiceContent[option]);
        all.forthStep.answerStep += detail.answerStep;
        all.forthStep.analysisStep += detail.analysisStep;
    }
    return all;
}

QJsonObject parsed(const XGQuestionModel &question)
{
    const auto &[title, parts] = question.content;
    if (!question.haveChild()) {
        ChoiceModelThirdStep whole = joined(parts);
        whole.quesTitle.prepend(title);
        return {{"title", ""}, {"parts", QJsonArray{partOf(whole, question.questionID)}}};
    }
    QJsonArray asked;
    for (size_t part = 0; part < parts.size(); ++part) {
        // What stands between a title and its first sub-question only tells something, unless it has options.
        const bool isAsked = !parts[part].elementName.isNull() || question.subQuesArray[part].subIsChoose;
        // The ID comes from the model, which makes one up where the service sent none; `answerTo`
        // looks for that ID when a report comes.
        asked.append(partOf(parts[part], question.subQuesArray[part].subAnswerModel.ID, isAsked));
    }
    return {{"title", title}, {"parts", asked}};
}

}

QJsonObject TemplatePage::dataOf(const XGQuestionModel &question)
{
    QJsonObject data = question.item;
    data.remove("content"); // in "parsed", and there may be megabytes of pictures in it
    data["parsed"] = question.isGone() ? QJsonValue() : parsed(question);
    data["myAnswer"] = question.pairs(&XGQuesAnswerModel::answer);
    data["myAnswerPic"] = question.pairs(&XGQuesAnswerModel::answer_pic);
    return data;
}

void TemplatePage::open(const QString &name)
{
    offer("openLink", [this](const QJsonArray &values) {
        if (const QString address = values[0].toString(); configuration::isWebAddress(QUrl(address)))
            emit linkTapped(address);
    });
    // The page's own address followed by ?problem=12.A hands problem=12.A to `takeReport` and is
    // then refused, so the page stays. The bare address is allowed.
    mayOpen = [this, own = "qrc:/pages/" + name](const QString &address) {
        if (address.startsWith(own + '?'))
            takeReport(address.sliced(own.size() + 1));
        return address == own;
    };

    constexpr int side = 28;
    // Both a finished drawing and a failed load delete the spinner. The `QPointer` is null after
    // the first, so a second `delete` does nothing.
    const QPointer spinner = new Spinner(theme::faint, this);
    place(spinner, [this] { return QRect((width() - side) / 2, height() / 3, side, side); });
    offer("questionDrawn", [spinner](const QJsonArray &) { delete spinner; });
    connect(this, &WebPage::loaded, this, [=, this](bool success) {
        if (!success)
            return delete spinner;
        // `pageData` is read at each load, so a reload gets the answers given meanwhile. `hasData`
        // waits for the page's reply: until then `QuestionPage::finishAnswers` takes it that there
        // is nothing to wait for.
        call("dealData", {pageData()}, [this](const QVariant &) {
            hasData = true;
            emit shown();
        });
        call("tellWhenDrawn", {});
    });

    loadTemplate(name);
    spinner->raise(); // over the browser, which is there by now
}
