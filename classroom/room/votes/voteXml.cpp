#include "classroom/room/votes/voteXml.h"

#include "classroom/room/base/Config.h"

namespace {

bool addUser(std::vector<UserId> &users, UserId user)
{
    const bool isNew = std::ranges::find(users, user) == users.end();
    if (isNew)
        users.push_back(user);
    return isNew;
}

template <class Record>
Record *find(std::vector<Record> &records, const std::string &id)
{
    const auto found = std::ranges::find(records, id, &Record::id);
    return found != records.end() ? &*found : nullptr;
}

template <class Record>
void addOnce(std::vector<Record> &records, Record record)
{
    if (!find(records, record.id))
        records.push_back(std::move(record));
}

// Writing

XmlElement moduleElement(const Config &config, bool withName = false)
{
    XmlElement module("module");
    module.attribute("name", "vote")
        .attribute("siteid", config.m_llOwnerSiteID)
        .attribute("confid", config.m_strConfID);
    module.attribute("userid", config.m_myInfo.m_dwUserID).attribute("live", true);
    if (withName)
        module.attribute("username", config.m_myInfo.name);
    return std::move(module.attribute("ver", 2));
}

std::string correctPositions(const CVoteQuestion &question)
{
    std::string positions;
    for (std::size_t index = 0; index < question.items.size(); ++index)
        if (question.items[index].isCorrect)
            positions += (positions.empty() ? "" : ",") + std::to_string(index + 1);
    return positions;
}

XmlElement questionElement(const CVoteQuestion &question, bool withTotals)
{
    const auto total = [&](XmlElement &element, const auto &record) -> XmlElement & {
        return withTotals ? element.attribute("total", record.users.size()) : element;
    };
    XmlElement element("question");
    total(element.attribute("id", question.id).attribute("type", question.type), question);
    element.attribute("score", question.score).attribute("answer", correctPositions(question));
    element.child(XmlElement("subject").cdata(question.content));
    for (const CVoteAnwser &item : question.items)
        element.child(total(XmlElement("item").attribute("id", item.id), item)
                          .attribute("correct", item.isCorrect)
                          .cdata(item.content));
    return element;
}

std::string groupXml(const CVoteGroup &group, const Config &config, bool isResult)
{
    XmlElement command("command");
    if (!isResult)
        command.attribute("version", 2);
    command.attribute("id", group.id).attribute("type", isResult ? "publish" : "question");
    command.attribute("skip", !group.isForced);
    if (isResult)
        command.attribute("total", group.users.size());
    command.attribute("timestamp", "").child(XmlElement("subject").cdata(group.theme));
    for (const CVoteQuestion &question : group.questions)
        command.child(questionElement(question, isResult));
    return moduleElement(config).child(command).print();
}

// False when it has no answer.
bool addAnswer(XmlElement &command, const CVoteQuestion &question)
{
    XmlElement element("question");
    element.attribute("id", question.id).attribute("score", question.score);
    bool isAnswered = question.type == "text" && !question.essayAnswer.empty();
    if (isAnswered)
        element.child(XmlElement("item").attribute("idx", 0).cdata(question.essayAnswer));
    const bool isChoice = question.type == "single" || question.type == "multi";
    for (std::size_t index = 0; isChoice && index < question.items.size(); ++index) {
        if (question.items[index].isSelected)
            element.child(XmlElement("item").attribute("id", question.items[index].id).attribute("idx", index));
        isAnswered |= question.items[index].isSelected;
    }
    if (isAnswered)
        command.child(element);
    return isAnswered;
}

// Reading

CVoteQuestion readQuestion(XmlView element, bool isImport, std::vector<UserId> &submitters)
{
    CVoteQuestion question{.score = element.number<std::uint32_t>("score"),
                           .total = element.number<std::uint32_t>("total"),
                           .id = isImport ? NewUuid() : element.attribute("id"),
                           .content = element.child("subject").text(),
                           .type = element.attribute("type")};
    for (const XmlView each : element.children("item")) {
        CVoteAnwser item{.isCorrect = each.attribute("correct") == "true",
                         .total = each.number<std::uint32_t>("total"),
                         .id = each.attribute("id"),
                         .content = each.text()};
        if (item.content.empty())
            continue;
        for (const XmlView user : each.children("user"))
            for (std::vector<UserId> *users : {&item.users, &question.users, &submitters})
                if (user.has("id"))
                    addUser(*users, user.number<UserId>("id"));
        addOnce(question.items, std::move(item));
    }
    return question;
}

CVoteGroup readGroup(XmlView command, bool isImport)
{
    CVoteGroup group{.isForced = command.has("skip") && command.attribute("skip") != "true",
                     .id = isImport ? NewUuid() : command.attribute("id"),
                     .theme = command.child("subject").text()};
    for (const XmlView question : command.children("question"))
        addOnce(group.questions, readQuestion(question, isImport, group.users));
    return group;
}

} // namespace

std::string encode_vote_stream(std::span<const CVoteGroup> groups, const Config &config)
{
    std::string xml = XmlElement::declaration();
    for (const CVoteGroup &group : groups)
        xml += groupXml(group, config, false);
    return xml;
}

std::string encode_vote_result(const CVoteGroup &group, const Config &config)
{
    return XmlElement::declaration() + groupXml(group, config, true);
}

std::string encode_vote_submit(const CVoteGroup &group, const Config &config)
{
    XmlElement command("command");
    command.attribute("id", group.id).attribute("type", "submit").attribute("userid", config.m_myInfo.m_dwUserID);
    bool isAnswered = false;
    for (const CVoteQuestion &question : group.questions)
        isAnswered |= addAnswer(command, question);
    return isAnswered ? moduleElement(config, true).child(command).printDeclared() : "";
}

std::vector<CVoteGroup> decode_vote_stream(std::string_view xml, bool isImport)
{
    std::vector<CVoteGroup> groups;
    const XmlDocument document(xml);
    for (const XmlView module : document.children("module")) {
        if (module.attribute("name") != "vote" && module.attribute("name") != "survey")
            continue;
        for (const XmlView command : module.children("command"))
            if (command.attribute("type") == "question" || command.attribute("type") == "simple")
                groups.push_back(readGroup(command, isImport));
    }
    return groups;
}

bool apply_vote_submit(XmlView command, CVoteGroup &group)
{
    const auto user = command.number<UserId>("userid");
    if (user == 0 || !addUser(group.users, user))
        return false;
    const auto count = [&](XmlView element, auto &records) {
        auto *const record = find(records, element.attribute("id"));
        if (record) {
            addUser(record->users, user);
            record->total =
                element.number<std::uint32_t>("total", std::max<std::uint32_t>(record->total, record->users.size()));
        }
        return record;
    };
    for (const XmlView element : command.children("question"))
        if (CVoteQuestion *const question = count(element, group.questions))
            for (const XmlView item : element.children("item"))
                count(item, question->items);
    return true;
}

void apply_own_answers(const std::vector<CVoteResultItem> &answers, UserId own, CVoteGroup &group)
{
    const auto count = [&](auto &record) {
        addUser(record.users, own);
        record.total = std::uint32_t(record.users.size());
    };
    for (const CVoteResultItem &answer : answers) {
        CVoteQuestion *const question = find(group.questions, answer.questionId);
        if (question && question->type == "text") {
            question->essayAnswer = answer.essayAnswer;
        } else if (CVoteAnwser *const item = question ? find(question->items, answer.itemId) : nullptr) {
            item->isSelected = true;
            count(*item);
        } else {
            continue;
        }
        count(*question);
        addUser(group.users, own);
    }
}
