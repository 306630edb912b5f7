/*
 * Builds the tree of a question in one pass over its elements. `Tree` keeps one open title, one
 * open sub-question and the detail collected so far; a new title or sub-question closes the open
 * one of its kind, and `finish` closes what is left. Closing moves a finished piece into the level
 * above, so the elements have to come in the service's order.
 */
#include "app/homework/question/ParserModel.h"

#include <QJsonObject>
#include <QRegularExpression>

#include <optional>

using namespace Qt::StringLiterals;

namespace {

class Tree
{
public:
    void startTitle(const QString &text)
    {
        finishTitle();
        title = {text, {}};
        // Options that found no sub-question under the last title are not carried over to this
        // one.
        detail = {};
    }

    void startSubQuestion(const ChoiceModelThirdStep &started)
    {
        finishSubQuestion();
        subQuestion = started;
    }

    void add(const QString &name, const QString &text)
    {
        if (name.startsWith(u"选项"_s))
            addOption(name, text);
        else if (name == u"答案"_s)
            detail.answerStep = text;
        else if (name == u"解析"_s)
            detail.analysisStep = text;
    }

    ChoiceModelFirstStep finish()
    {
        finishTitle();
        return std::move(result);
    }

private:
    // A name such as 选项C gives its own letter. One without a capital gets the next by count: after
    // two options, C. Both lists grow together, so one index fits both.
    void addOption(const QString &name, const QString &text)
    {
        static const QRegularExpression letter("[A-Z]");
        const auto named = letter.match(name);
        detail.choiceLetters.append(named.hasMatch() ? named.captured()
                                                     : QChar('A' + int(detail.choiceLetters.size())));
        detail.choiceContent.append(text);
    }

    void finishSubQuestion()
    {
        if (!subQuestion)
            return;
        // The exchange leaves `detail` empty for the next sub-question. Without an open title the
        // finished one is dropped.
        subQuestion->forthStep = std::exchange(detail, {});
        if (title)
            title->elementContent.push_back(std::move(*subQuestion));
        subQuestion.reset();
    }

    void finishTitle()
    {
        finishSubQuestion();
        if (title)
            result.contentAry.push_back(std::move(*title));
        title.reset();
    }

    ChoiceModelFirstStep result;
    std::optional<ChoiceModelSecondStep> title;
    std::optional<ChoiceModelThirdStep> subQuestion;
    ChoiceModelForthStep detail; // may come before its sub-question
};

}

ChoiceModelFirstStep ParserModel::parserContentArray(const QJsonArray &elements)
{
    Tree tree;
    // A title, an option and an answer become one sub-question without a name. A 子题目 that follows
    // closes it and starts its own.
    for (qsizetype position = 0; position < elements.size(); ++position) {
        const QJsonObject element = elements[position].toObject();
        const QString name = element["elementName"_L1].toString();
        const QString text = element["elementContent"_L1].toVariant().toString();
        if (name == u"题目"_s) {
            tree.startTitle(text);
        } else if (name == u"子题目"_s) {
            tree.startSubQuestion({name, element["tqID"_L1].toVariant().toString(), text, {}});
        } else {
            // A question without sub-questions: what follows its title belongs to itself.
            if (position == 1)
                tree.startSubQuestion({});
            tree.add(name, text);
        }
    }
    return tree.finish();
}
