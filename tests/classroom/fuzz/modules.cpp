#include "tests/support/Fuzz.h"

#include "classroom/room/chat/chatTexts.h"
#include "classroom/room/documents/docPayloads.h"
#include "classroom/room/routine/IRoutine.h"
#include "classroom/room/routine/moduleTable.h"
#include "classroom/room/votes/voteXml.h"
#include "service/classroom/Room.h"

// What chat, documents, questions, votes, files and the lottery read, in the client and in the local server.
namespace {

using ModulePdu::Encode;

const std::string group =
    "<module name='vote'><command type='question' id='g' skip='x'><subject>s</subject><question id='q' type='multi' "
    "score='1'><item id='a' total='2'>a<user id='4'/></item></question></command></module>";
const std::string submission = "<module name='vote' userid='7'><command type='submit' id='g' userid='7'><question "
                               "id='q'><item id='a' total='1' correct='true'>t</item></question></command></module>";
const std::string chat =
    "<ems sender='a' senderId='7'>t<richtext><![CDATA[<font style=\"color:rgb(1,2,3);\">b</font>]]></richtext></ems>";
const RtAnnoBase head{5, 1, 0};
const QaQuestionBody question{{"q", "a\tb", "n", 7, 1}};

const std::vector<std::string> documents{EncodeDocument({{{}, {1}}, 1}),
                                         EncodeAnno(RtAnnoFreepenEx{{head, {{1, 2}}}, 1}),
                                         EncodeAnno(RtAnnoFreepenEx{{head, {{3, 4}}}, 2}),
                                         EncodeAnno(RtAnnoPointerEx{{head}}),
                                         EncodeAnno(RtAnnoText{head, 0, 0, {}, "t"}),
                                         EncodeAnno(RtAnnoLineEx{{{head}}}),
                                         Encode(DocCommandPdu{2, 1, 1}),
                                         Encode(DocCommandPdu{4, 1}),
                                         EncodeAnno(RtAnnoCleaner{head, 6}),
                                         Encode(FileHandlePdu{})};
const std::vector<std::string> questions{
    Encode(QaQuestionPdu{question}), Encode(QaAnswerPdu{question, {"a"}}),
    Encode(QaCommandPdu{5, 1, "q"}), Encode(QaReplyByTextPdu{1}),
    Encode(QaMaxSerialPdu{}),        Encode(PackHistory(Encode(QaPublishPdu{question})))};
const std::vector<std::string> votes{
    Encode(VoteCommandPdu{VOTE_CMD_NEW, "g", 1, group}), Encode(VoteCommandPdu{VOTE_CMD_FEEDBACK, "", 7, submission}),
    Encode(VoteCommandPdu{VOTE_CMD_PUSHWEB, "g"}), Encode(VoteCommandPdu{CARD_CMD_PUBLISH, "c", 1, submission}),
    Encode(VoteUrlPdu{"u"})};
const std::vector<std::string> others{Encode(FtFilePdu{1, "a.b", "b", 7, 70'000}), Encode(FtCommandPdu{1}),
                                      Encode(LotteryPdu{2, "w"}), Encode(ChatCachePdu{{{0, chat}}}), chat};

std::string nested()
{
    std::string text = "<ems>";
    for (int depth = 0; depth < 2000; ++depth)
        text += "<module>";
    return text;
}

// Payloads meet the state that those before them have left. It begins anew now and then, from the seeds.
void feed(SessionType type, const std::vector<std::string> &seeds, std::string_view data,
          std::uint32_t flags = DATA_CODED)
{
    static service::classroom::Switchboard board(1);
    static service::classroom::BlockCache files(board, "");
    static service::classroom::Room room(0x100, 0, {}, board, files);
    static service::classroom::Session &session = *room.openSession(9);
    static std::map<SessionType, std::unique_ptr<service::classroom::Keeper>> keepers;
    static std::size_t fed = 0;
    if (++fed % 50 == 0) {
        RoutineHeartBeat();
        RoutineRelease();
        for (const auto &[its, keeper] : std::exchange(keepers, {}))
            keeper->welcome({});
    }
    ModuleBase &module = *ModuleOf(type, RoutineInstance()->GetRoom());
    const auto give = [&](std::string_view payload) {
        for (const UserId sender : {7, 0}) {
            module.OnReceiveData(flags, std::uint64_t(sender), payload);
            keepers[type]->admit({1, 7, sender == 0}, session.channelOfAll, payload);
        }
    };
    if (!keepers.contains(type)) {
        keepers[type] = keeperOf(type, session);
        std::ranges::for_each(seeds, give);
    }
    give(data);
}

void questionPayloads(std::string_view data)
{
    feed(SESSION_QA, questions, data);
    // Once more on this thread, so that a finding is told with its input.
    QuestionList list;
    list.Apply(QaQuestionPdu{question});
    const std::string unpacked = UnpackHistory(ModulePdu::Decode<QaHistoryPdu>(data).value_or(QaHistoryPdu{}));
    for (std::string_view rest : {data, std::string_view(unpacked)})
        while (const auto change = TakeQaChange(rest))
            list.Apply(*change);
}

void otherPayloads(std::string_view data)
{
    for (const SessionType type : {SESSION_FT, SESSION_BC, SESSION_CHAT})
        feed(type, {}, data);
}

void moduleTexts(std::string_view text)
{
    const std::uint8_t commands[] = {VOTE_CMD_NEW, VOTE_CMD_FEEDBACK, CARD_CMD_PUBLISH, CARD_CMD_PUBLISHRESULT,
                                     CARD_CMD_SUBMIT};
    feed(SESSION_VOTE, {votes.front()}, Encode(VoteCommandPdu{commands[text.size() % 5], "g", 7, std::string(text)}));
    feed(text.size() % 2 ? SESSION_CHAT : SESSION_BC, {}, text, DATA_XML);
    (void)encode_vote_stream(decode_vote_stream(text, false), Config());
    (void)FormatRichText(text);
}

const FuzzTarget targets[] = {
    {"documentPayloads", [](std::string_view data) { feed(SESSION_DOC, documents, data); }, documents},
    {"questionPayloads", questionPayloads, questions},
    {"votePayloads", [](std::string_view data) { feed(SESSION_VOTE, {votes.front()}, data); }, votes},
    {"otherPayloads", otherPayloads, others},
    {"moduleTexts",
     moduleTexts,
     {group, submission, chat, "<font style=\"color:rgb(1,2,3);\">b</font>", "<ems type='publicMsg'>a</ems>",
      nested()}},
};

} // namespace
