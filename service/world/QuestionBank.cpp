#include "service/world/QuestionBank.h"

#include <QDirIterator>
#include <QFileInfo>
#include <QRegularExpression>

namespace service {
namespace {

const QRegularExpression fraction(R"(\[\[([^|\]]*)\|([^\]]*)\]\])"), root(R"(√\[([^\]]*)\])"), blank("_{4,}");

QString html(QString text)
{
    text.replace(root, R"(<math><msqrt><mtext>\1</mtext></msqrt></math>)");
    text.replace(fraction,
                 R"(<span style="display:inline-block;vertical-align:middle;text-align:center;font-size:85%">)"
                 R"(<span style="display:block;border-bottom:1px solid;padding:0 2px">\1</span>\2</span>)");
    for (int number = 1; text.contains(blank); ++number)
        text.replace(text.indexOf(blank), blank.match(text).capturedLength(),
                     QString("<内部序号>%1</内部序号>").arg(number));
    return text.startsWith('<') ? text : "<p>" + text + "</p>";
}

// Small letters such as those of <sup>2</sup>, as characters of their own.
QString withSmall(QString text, const QString &element, const QString &small)
{
    const QString normal = "0123456789+−n";
    const QRegularExpression pattern("<" + element + ">([0-9+−n]*)</" + element + ">");
    for (auto match = pattern.match(text); match.hasMatch(); match = pattern.match(text)) {
        QString letters = match.captured(1);
        for (QChar &letter : letters)
            letter = small[normal.indexOf(letter)];
        text.replace(match.capturedStart(), match.capturedLength(), letters);
    }
    return text;
}

QString plain(const QString &html)
{
    static const QRegularExpression tag("<[^>]*>");
    QString text = withSmall(withSmall(html, "sup", "⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻ⁿ"), "sub", "₀₁₂₃₄₅₆₇₈₉₊₋ₙ");
    text.remove(tag).replace(root, "√(\\1)");
    // Only a sum needs brackets when it leaves its fraction.
    const auto term = [](const QString &part) { return part.contains(' ') ? "(" + part + ")" : part; };
    for (auto match = fraction.match(text); match.hasMatch(); match = fraction.match(text))
        text.replace(match.capturedStart(), match.capturedLength(),
                     term(match.captured(1)) + "/" + term(match.captured(2)));
    return text.simplified();
}

QStringList print(const QJsonObject &question)
{
    QStringList lines{plain(question["title"].toString())};
    const QJsonArray options = question["options"].toArray(), parts = question["parts"].toArray();
    for (int index = 0; index < options.size(); ++index)
        lines.append(QString("    %1. %2").arg(QChar('A' + index)).arg(plain(options[index].toString())));
    for (const auto &part : parts)
        lines += print(part.toObject());
    return lines;
}

// The options, answer and analysis of a question or part, behind its title.
void addRest(QJsonArray &content, const QJsonObject &question, const QString &parent)
{
    const auto add = [&](const QString &name, const QString &text) {
        content.append(QJsonObject{{"elementName", name}, {"elementContent", html(text)}, {"parentID", parent}});
    };
    const QJsonArray options = question["options"].toArray();
    for (int index = 0; index < options.size(); ++index)
        add(QString("选项") + QChar('A' + index), options[index].toString());
    add("答案", question["answer"].toString());
    add("解析", question["analysis"].toString());
}

QJsonArray elements(const QJsonObject &question)
{
    const QString id = question["id"].toString();
    QJsonArray content{QJsonObject{{"elementName", "题目"},
                                   {"elementContent", html(question["title"].toString())},
                                   {"docID", id},
                                   {"parentID", "0"}}};
    const QJsonArray parts = question["parts"].toArray();
    if (parts.isEmpty())
        addRest(content, question, id);
    for (const auto &value : parts) {
        const QJsonObject part = value.toObject();
        content.append(QJsonObject{{"elementName", "子题目"},
                                   {"elementContent", html(part["title"].toString())},
                                   {"parentID", id},
                                   {"tqID", part["id"]}});
        addRest(content, part, part["id"].toString());
    }
    return content;
}

// The ids on the way from a root of the tree to the node of that name.
QStringList findPath(const QJsonArray &nodes, const QString &name)
{
    for (const auto &value : nodes) {
        const QJsonObject node = value.toObject();
        const QString id = node["id"].toVariant().toString();
        if (node["displayName"] == name)
            return {id};
        if (const QStringList rest = findPath(node["list"].toArray(), name); !rest.isEmpty())
            return QStringList(id) + rest;
    }
    return {};
}

}

const QMap<QString, QJsonObject> &QuestionBank::all() const
{
    if (!questions.isEmpty())
        return questions;
    QDirIterator files(":/service/questions");
    while (files.hasNext()) {
        const QString subject = QFileInfo(files.next()).completeBaseName();
        const QJsonArray written = store.content("questions/" + subject).toArray();
        for (const auto &value : written) {
            QJsonObject question = value.toObject();
            question["subject"] = subject;
            questions[question["id"].toString()] = question;
        }
    }
    return questions;
}

QJsonObject QuestionBank::question(const QString &id) const
{
    if (all().contains(id))
        return questions[id];
    for (const QJsonObject &question : questions)
        for (const auto &part : question["parts"].toArray())
            if (part.toObject()["id"] == id)
                return part.toObject();
    return {};
}

QString QuestionBank::pointName(const QString &id) const
{
    for (const QJsonObject &question : all())
        if (pathOf(question["subject"].toString(), question["point"].toString()).section('-', -1) == id)
            return question["point"].toString();
    return {};
}

QString QuestionBank::pathOf(const QString &subject, const QString &point) const
{
    return findPath(store.table("知识点_" + subject).toArray(), point).join('-');
}

QJsonObject QuestionBank::item(const QString &id, const Person *reader) const
{
    if (!all().contains(id))
        return {{"error", QJsonObject{{"statusCode", 404}}}};
    const QJsonObject question = questions[id];
    const QString subject = question["subject"].toString(), path = pathOf(subject, question["point"].toString());
    QJsonObject item{
        {"origDocID", id},
        {"origSubjID", store.subjectId(subject).toInt()},
        {"subject", subject == "高中数学" ? "高中数学理" : subject},
        {"text", plain(question["title"].toString())},
        {"type", question["type"]},
        {"subQstNum", question["parts"].toArray().size()},
        {"createdAt", "2016-09-01 08:00:00"},
        {"difficulty", question["difficulty"]},
        {"origKeyID", path.section('-', -1)},
        {"origKeyCascadeID", path},
        {"isCollection", reader && reader->table("collection").contains(id)},
        {"content", elements(question)},
    };
    if (question.contains("lesson"))
        item["wkData"] =
            QJsonArray{QJsonObject{{"wk_url", store.lessonAddress(question["lesson"].toString(), reader)}}};
    return item;
}

QJsonArray QuestionBank::items(const QStringList &ids, const Person *reader) const
{
    QJsonArray items;
    for (const QString &id : ids)
        items.append(item(id, reader));
    return items;
}

QStringList QuestionBank::printed(const QString &id) const { return print(question(id)); }

QStringList QuestionBank::idsOf(const QString &subject, const QString &topic) const
{
    const QString topicPath = topic.isEmpty() ? QString() : pathOf(subject, topic);
    QStringList ids, fitting;
    for (const QJsonObject &question : all()) {
        if (!subject.startsWith(question["subject"].toString()))
            continue;
        ids.append(question["id"].toString());
        if (!topicPath.isEmpty()
            && (pathOf(question["subject"].toString(), question["point"].toString()) + "-").startsWith(topicPath + "-"))
            fitting.append(ids.last());
    }
    return fitting.isEmpty() ? ids : fitting;
}

}
