/*
 * Sends questions, answers and orders about them to the session, and applies what comes back to
 * the question list. Most operations look the question up with Held, which also fails while the
 * session is not ready, and then send a payload. Incoming payloads pass OnData, which judges the
 * sender, then the reader's own thread, and reach ProcessData on the main thread, which changes
 * the list and tells the sinks. The switches go another way, as a resource record that SetState
 * writes and ReadSwitches reads.
 */
#include "classroom/room/questions/ModuleQa.h"

#include <ctime>

namespace {

std::atomic<int> historyMode = 0;

std::uint32_t now() { return std::uint32_t(std::time(nullptr)); }

// Of a question or an answer.
XmlElement spoken(const char *name, const auto &post)
{
    XmlElement element(name);
    element.attribute("uid", std::uint64_t(post.ownerId))
        .attribute("time", post.time)
        .attribute("name", post.ownerName);
    return std::move(element.cdata(post.content));
}

XmlElement reported(const char *name, const auto &post)
{
    XmlElement element(name);
    element.attribute("id", post.id).attribute("time", post.time).attribute("uid", std::uint64_t(post.ownerId));
    return std::move(element.attribute("uname", post.ownerName).text(post.content));
}

// For those in a browser.
std::string commandXml(const CQaQuestion &question, std::string_view command)
{
    XmlElement qa("qa");
    qa.attribute("id", question.id).attribute("cmd", command);
    // A cancelled highlight carries just the id and the command, a highlight the question with its
    // answers, and tagAudio the question alone.
    if (command != "cancelHighlight")
        qa.child(spoken("question", question));
    if (command == "highlight")
        for (const CQaAnswer &answer : question.answers)
            qa.child(spoken("answer", answer));
    return XmlElement("module").attribute("name", "qa").child(qa).print();
}

} // namespace

void RoutineSetQaHistoryMode(int mode) { historyMode = mode; }

// Sending

bool ModuleQa::AddQuestion(const std::string &content)
{
    if (!IsReady())
        return false;
    const UserInfo &own = room.users.own;
    // serialNumber stays at its default of 0xFFFFFFFF here, since the server gives the real one.
    const CQaQuestion question{
        .id = NewUuid(), .content = content, .ownerName = own.name, .ownerId = own.userId, .time = now()};
    return SendDataToGroup(DATA_CODED, ModulePdu::Encode(QaQuestionPdu{{question, session->GetUserID()}}), true);
}

bool ModuleQa::AddAnswer(Id id, const std::string &content)
{
    const CQaQuestion *const question = Held(id);
    if (!question)
        return false;
    const QaQuestionBody body{*question, session->GetUserID()};
    const CQaAnswer answer{NewUuid(), content, room.users.own.name, room.users.own.userId, now()};
    // The answer goes out twice, as an answer and as a publication, both with the whole question.
    // False can also mean that the first was sent and the second, or the web report below, failed.
    if (!SendToAll(QaAnswerPdu{body, answer}, true) || !SendToAll(QaPublishPdu{body, answer}, true))
        return false;
    if (!web)
        return true;
    XmlElement report("webcast");
    report.attribute("id", room.config.m_strConfID);
    report.child(reported("question", *question).child(reported("answer", answer)));
    return web->PostMessage("reply-question", report.printDeclared(), false) == UC_OK;
}

bool ModuleQa::Publish(Id id, bool publish)
{
    if (!publish)
        return Command(id, QaCommandPdu::QA_CMD_CANCEL_PUBLISH);
    const CQaQuestion *const question = Held(id);
    return question && SendToAll(QaPublishPdu{{*question, session->GetUserID()}}, true);
}

bool ModuleQa::Assign2Panelist(Id id, UserId user)
{
    // User 0 passes without a lookup and with an empty name; any other id must be known, or
    // nothing is sent.
    const UserInfo *const known = user != 0 ? room.users.Find(user) : nullptr;
    return (known || user == 0) && Command(id, QaCommandPdu::QA_CMD_ASSIGN_PANELIST, user, known ? known->name : "");
}

bool ModuleQa::SetReplyByVoice(Id id, bool isWanted)
{
    // Looked up here as well as in Command, because commandXml reads the question before Command
    // runs.
    const CQaQuestion *const question = Held(id);
    return question && Command(id, QaCommandPdu::QA_CMD_TAG_AUDIO, isWanted, commandXml(*question, "tagAudio"));
}

bool ModuleQa::NowReplyingByVoice(Id id, bool isReplying)
{
    const CQaQuestion *const question = Held(id);
    const char *const command = isReplying ? "highlight" : "cancelHighlight";
    // The number is inverted: 0 goes out when the voice reply begins and 1 when it ends.
    return question && Command(id, QaCommandPdu::QA_CMD_HIGHLIGHT, !isReplying, commandXml(*question, command));
}

bool ModuleQa::NowReplyingByText(Id id, std::uint32_t duration)
{
    const CQaQuestion *const question = Held(id);
    return question && SendToAll(QaReplyByTextPdu{question->serialNumber, duration}, true);
}

bool ModuleQa::Command(Id id, std::uint8_t command, std::int64_t number, const std::string &text)
{
    UC_LOG(Info, "ModuleQa::Command " << int(command) << ", session ready=" << ready << ", id=" << id);
    const CQaQuestion *const question = Held(id);
    return question && SendToAll(QaCommandPdu{command, question->serialNumber, id, number, text}, true);
}

bool ModuleQa::SetState(bool autoPush, bool autoPublish, bool isEnabled)
{
    if (!IsReady())
        return false;
    // Kept at once, even if the write then fails. No sink is told here; that happens in
    // OnUpdateResource.
    switches = (autoPush ? QA_AUTO_PUSH : 0) | (autoPublish ? QA_AUTO_PUBLISH : 0) | (isEnabled ? QA_ENABLED : 0);
    return resources.SetValue(qaSwitchesResource, switches, 0);
}

// The session

void ModuleQa::OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given)
{
    ModuleBase::OnRegisterConfirm(result, records, given);
    UC_LOG(Info, "ModuleQa::OnRegisterConfirm, isReady = " << ready << ", server failover = " << failover);
    // Start comes before the sinks hear anything, because it may empty the list and replace the
    // switches told below.
    if (IsReady())
        Start();
    room.sinks.Tell(&IQaEvent::OnQaJoinConfirm, IsReady());
    if (!IsReady())
        return;
    TellSwitches();
    // After a return to the session the kept questions are told again as added; after a first join
    // Start has just emptied the list.
    for (const CQaQuestion &question : questions.GetAll())
        room.sinks.Tell(&IQaEvent::OnQaQuestion, question, QA_QUESTION_ADDED);
}

void ModuleQa::Start()
{
    if (!isBack) {
        questions.Clear();
        switches = usualSwitches;
    }
    // An existing record wins over the own switches, which are written only when there is none.
    if (!ReadSwitches())
        resources.SetValue(qaSwitchesResource, switches, 0);
    QaMaxSerialPdu highest;
    for (const CQaQuestion &question : questions.GetAll())
        highest.serialNumber = std::max(highest.serialNumber, question.serialNumber);
    SendDataToGroup(DATA_CODED, ModulePdu::Encode(highest));
    if (room.config.m_strQaPushUrl.empty())
        return;
    // Made once and set up again on each later start that has a push URL.
    if (!web)
        web = CreateWebServiceAccess();
    web->Init(room.config.m_strQaPushUrl, nullptr, {});
}

void ModuleQa::OnUpdateResource(const MeetingResourceUpdates &updates)
{
    ModuleBase::OnUpdateResource(updates);
    // ReadSwitches looks in `resources`, not in `updates`, so the sinks hear the switches on each
    // update while the record exists, changed or not.
    if (ReadSwitches())
        TellSwitches();
}

bool ModuleQa::ReadSwitches()
{
    const auto record = resources.Find(qaSwitchesResource);
    if (record)
        switches = std::int32_t(record->value);
    return record.has_value();
}

void ModuleQa::TellSwitches()
{
    room.sinks.Tell(&IQaEvent::OnQaSetting, switches & QA_AUTO_PUSH, switches & QA_AUTO_PUBLISH, switches & QA_ENABLED);
}

// Rights are judged on arrival: the sender may have left when his payload has been read.
void ModuleQa::OnData(std::uint32_t, UserId sender, std::string_view data)
{
    const std::uint16_t type = ModulePdu::PeekType(data);
    if (type == QaHistoryPdu::type && historyMode == 1)
        return;
    // The reader gets 0 for a sender who may order, and the real id for one who may only ask;
    // anything but a question from the latter is dropped.
    if (room.MayOrder(sender))
        reader.Read(0, data);
    else if (type == QaQuestionPdu::type)
        reader.Read(sender, data);
}

// An attendee asks in his own name, and replaces nothing.
void ModuleQa::ProcessData(UserId attendee, const QaChange &change)
{
    if (attendee != 0) {
        // OnData lets only questions through under a sender's own id, so this get finds its type;
        // with another type it would throw.
        const CQaQuestion &asked = std::get<QaQuestionPdu>(change).question;
        if (asked.ownerId != attendee || questions.Find(asked.id))
            return;
    }
    if (const auto [question, status] = questions.Apply(change); question)
        room.sinks.Tell(&IQaEvent::OnQaQuestion, *question, status);
}
