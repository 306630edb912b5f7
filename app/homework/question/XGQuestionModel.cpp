/*
 * Reads a question from the service's JSON and keeps the student's answers beside it.
 * `initWithItem` copies the plain fields, has `ParserModel` make the tree, and then either fills
 * the question itself from a single part or makes a sub-question of each of several. Answers are
 * found by their ID. Choices are judged on the way in: `lettersIn` brings the given and the right
 * letters into the same form, and `isRightChoice` compares them.
 */
#include "app/homework/question/XGQuestionModel.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

constexpr int alphabet = 26;

// Pairs a key of the JSON with the member that takes its value; `initWithItem` runs through the
// table, so a further text field needs just an entry here.
constexpr std::pair<QLatin1StringView, QString XGQuestionModel::*> textFields[] = {
    {"origDocID"_L1, &XGQuestionModel::questionID}, {"subject"_L1, &XGQuestionModel::quesSubject},
    {"text"_L1, &XGQuestionModel::quesText},        {"type"_L1, &XGQuestionModel::quesType},
    {"createdAt"_L1, &XGQuestionModel::createdAt},  {"difficulty"_L1, &XGQuestionModel::difficulty},
    {"origKeyID"_L1, &XGQuestionModel::origKeyID},  {"origKeyCascadeID"_L1, &XGQuestionModel::origKeyCascadeID},
};

// The letters in a text, in the case in which they stand there: A to H, or as far as the options go.
QString lettersIn(QString html, qsizetype options)
{
    // Tags and entities go first, or the letters in their names would count as answers: the entity
    // nbsp alone holds a B.
    static const QRegularExpression markup("<[^>]*>|&#?\\w+;");
    html.remove(markup);
    QStringList letters;
    // Four options still search A to H, ten search A to J, and more than 26 stop at Z. The search
    // runs by alphabet, so CA and A,C both give A,C. Of a letter that stands there in both cases,
    // the capital is taken.
    for (char letter = 'A'; letter < 'A' + std::clamp<qsizetype>(options, 8, alphabet); ++letter)
        for (const QChar form : {QChar(letter), QChar(letter).toLower()})
            if (html.contains(form)) {
                letters.append(form);
                break;
            }
    return letters.join(',');
}

// What stands in the first element: an explanation may follow the letters.
QString firstText(const QString &html)
{
    // For a paragraph with B, followed by a remark that A is wrong, this gives B. An opening tag
    // nested inside may remain, which `lettersIn` removes. Without tags, `start` is 0 and the
    // whole text is returned.
    const qsizetype end = html.indexOf("</"_L1);
    const qsizetype start = html.indexOf('>'_L1) + 1;
    return 0 < start && start <= end ? html.mid(start, end - start) : html;
}

// Blanks come as elements that no browser knows.
QString withNumberedBlanks(QString title)
{
    if (!title.contains(u"内部序号"_s))
        return title;
    // The closing name goes first, since its slash would otherwise stay behind and spoil the
    // split. Both tags are then an empty pair of brackets, so the odd pieces are what stood inside
    // a blank: piece 1 becomes number 1, piece 3 number 2.
    QStringList pieces = title.remove(u"/内部序号"_s).remove(u"内部序号"_s).split(u"<>"_s);
    for (qsizetype blank = 1; blank < pieces.size(); blank += 2)
        pieces[blank] = u"<u val=\"\">%1</u>"_s.arg(blank / 2 + 1);
    return pieces.join(QString());
}

XGSubQuestionModel subQuestion(const ChoiceModelThirdStep &part)
{
    const ChoiceModelForthStep &detail = part.forthStep;
    XGSubQuestionModel model{.questionID = part.subQuesID,
                             .subTitle = part.quesTitle,
                             .subOptions = detail.choiceContent,
                             .subIsChoose = !detail.choiceContent.isEmpty(),
                             .subAnswer = detail.answerStep,
                             .subParse = detail.analysisStep,
                             .subAnswerModel = {.ID = part.subQuesID}};
    // One letter has length 1 and two, such as A,C, have length 3, so a length above 1 means
    // several right letters.
    if (model.subIsChoose) {
        model.subAnswer = rightLetters(detail);
        model.subIsManyChoose = model.subAnswer.size() > 1;
    }
    return model;
}

void fill(XGQuestionModel &question, const ChoiceModelForthStep &detail)
{
    question.quesOptions = detail.choiceContent;
    question.quesAnswer = detail.answerStep;
    question.quesParse = detail.analysisStep;
    question.isChoose = !detail.choiceContent.isEmpty();
    // Without an answer nothing tells how many letters are right, so `isManyChoose` is left as it
    // is.
    if (question.isChoose && !detail.answerStep.isNull()) {
        question.quesAnswer = rightLetters(detail).toUpper();
        question.isManyChoose = question.quesAnswer.size() > 1;
    }
}

void set(XGQuesAnswerModel &model, const QString &answer, bool isChoice, const QString &right)
{
    // A written answer is just stored, and its `examResult` stays untouched. For a choice with the
    // right letters A,C, the answer A,C is stored as A.C with the result 1, while A alone gets 2.
    model.answer = answer;
    if (!isChoice)
        return;
    model.answer.replace(',', '.'); // the service knows the letters so
    model.examResult = isRightChoice(answer, right) ? "1" : "2";
}

}

XGQuestionModel XGQuestionModel::initWithItem(const QJsonObject &item)
{
    XGQuestionModel question;
    // Returned before anything is read, so such a question has neither an item nor an ID.
    if (item["error"_L1]["statusCode"_L1].toVariant().toInt() == 404)
        return question;
    question.item = item;
    // As variants, since the service sends numbers as texts and texts as numbers.
    for (const auto &[key, field] : textFields)
        question.*field = item[key].toVariant().toString();
    question.quesSubjectID = item["origSubjID"_L1].toVariant().toLongLong();
    question.quesSubNum = item["subQstNum"_L1].toVariant().toLongLong();
    question.isCollection = item["isCollection"_L1].toVariant().toBool();
    question.quesAnswerModel.ID = question.questionID;

    // What stands before the title belongs to nothing, and would keep the options from the question.
    QJsonArray elements = item["content"_L1].toArray();
    while (!elements.isEmpty() && elements.first()["elementName"_L1] != u"题目"_s)
        elements.removeFirst();
    // The parser recognises a question without sub-questions by what stands at position 1, so the
    // title has to be at 0.
    const ChoiceModelFirstStep tree = ParserModel::parserContentArray(elements);
    if (tree.contentAry.empty())
        return question;
    // The first title is the one used. Its text stays as sent in `content`, and `quesTitle` gets
    // the numbered blanks.
    question.content = tree.contentAry.front();
    question.quesTitle = withNumberedBlanks(question.content.quesTitle);
    const std::vector<ChoiceModelThirdStep> &parts = question.content.elementContent;
    // A single part belongs to the question itself, and `subQuesArray` stays empty.
    if (parts.size() == 1)
        fill(question, parts.front().forthStep);
    if (parts.size() > 1)
        for (const ChoiceModelThirdStep &part : parts) {
            // The reference holds until the next `emplace_back`, which may move the elements. The
            // new one is already counted in the made-up ID: the second part of question 57 becomes
            // 57-2.
            XGSubQuestionModel &added = question.subQuesArray.emplace_back(subQuestion(part));
            question.isChoose |= added.subIsChoose;
            if (added.questionID.isEmpty())
                added.subAnswerModel.ID = u"%1-%2"_s.arg(question.questionID).arg(question.subQuesArray.size());
        }
    return question;
}

// The pointers lead into this model: they end with it, and with a change to the length of
// `subQuesArray`.
std::vector<XGQuesAnswerModel *> XGQuestionModel::answers()
{
    if (!haveChild())
        return {&quesAnswerModel};
    std::vector<XGQuesAnswerModel *> answers;
    for (XGSubQuestionModel &part : subQuesArray)
        answers.push_back(&part.subAnswerModel);
    return answers;
}

// Without sub-questions the ID is not looked at, so a caller that cares has to compare it, as
// `QuestionPage::take` does.
XGQuesAnswerModel *XGQuestionModel::answerTo(const QString &id)
{
    if (!haveChild())
        return &quesAnswerModel;
    for (XGSubQuestionModel &part : subQuesArray)
        if (part.subAnswerModel.ID == id)
            return &part.subAnswerModel;
    return nullptr;
}

// Gives 57.A for a question alone, and 57-1.A.C,57-2.B for one with sub-questions. Since `set`
// stores choices with points, a comma there separates two pairs.
QString XGQuestionModel::pairs(const std::function<QString(const XGQuesAnswerModel &)> &value) const
{
    if (!haveChild())
        return questionID + '.' + value(quesAnswerModel);
    QStringList pairs;
    for (const XGSubQuestionModel &part : subQuesArray)
        pairs.append(part.subAnswerModel.ID + '.' + value(part.subAnswerModel));
    return pairs.join(',');
}

void XGQuestionModel::setAnswer(const QString &id, const QString &answer)
{
    // An ID that no sub-question has changes nothing.
    if (!haveChild())
        return set(quesAnswerModel, answer, hasOptions(), quesAnswer);
    for (XGSubQuestionModel &part : subQuesArray)
        if (part.subAnswerModel.ID == id)
            set(part.subAnswerModel, answer, part.subIsChoose, part.subAnswer);
}

QString rightLetters(const ChoiceModelForthStep &choice)
{
    // The letters keep the case of the service's text. `fill` and `isRightChoice` raise them
    // themselves.
    return lettersIn(firstText(choice.answerStep), choice.choiceContent.size());
}

bool isRightChoice(const QString &answer, const QString &right)
{
    // Both sides are read over the whole alphabet in capitals, so c.a equals A,C. If no right
    // letter is known, no answer counts as right.
    const QString letters = lettersIn(right.toUpper(), alphabet);
    return !letters.isEmpty() && lettersIn(answer.toUpper(), alphabet) == letters;
}
