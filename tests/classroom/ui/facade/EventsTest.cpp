/*
 * Checks, without a server or a second party, how the engine's events and questions are converted
 * for the delegates and back. heardOf clears the party's record, tells one event straight to the
 * engine's sinks and returns the lines that the delegates noted, so an empty result means that
 * nobody was told. Odd values are sent as well as ordinary ones, to fix what becomes of them: a
 * default, a null or silence. The last test sets and drops delegates to see who is still reached.
 */
#include "classroom/room/chat/ChatEvent.h"
#include "classroom/room/chat/chatTexts.h"
#include "classroom/room/routine/IRoutine.h"
#include "classroom/ui/facade/BKConverter.h"
#include "platform/base/UserDefaults.h"
#include "tests/classroom/ui/facade/LessonTest.h"

using namespace BKConverter;

namespace {

// The engine's side is played by hand, for what no peer of ours says.
class Events : public LessonTest
{
protected:
    static Sinks &engine() { return RoutineInstance()->GetRoom().sinks; }

    // Relies on Tell running the delegates before it returns, since the lines are read at once.
    // Several lines would come joined by line breaks, so an exact match also shows that nothing
    // else was told.
    std::string heardOf(auto event, auto &&...values)
    {
        ann.heard.clear();
        engine().Tell(event, values...);
        return ann.heard.join('\n').toStdString();
    }

    Party ann;
};

TEST_F(Events, OfTheRoomAreConverted)
{
    using E = IRoomEvent;
    EXPECT_EQ(heardOf(&E::OnRoomJoinConfirm, 8, 5, true), "didReceiveBroadcastJoinResult 8 5 true");
    // 9 is told as 1, whereas 8 above passes unchanged.
    EXPECT_EQ(heardOf(&E::OnRoomJoinConfirm, 9, 5, false), "didReceiveBroadcastJoinResult 1 5 false");
    EXPECT_EQ(heardOf(&E::OnRoomPublish, STATE_NONE), "didSetStatus 2");
    EXPECT_EQ(heardOf(&E::OnRoomRecord, STATE(5)), "didSetRecordingStatus 3");
    EXPECT_EQ(convertFromBKBroadcastStatus(BKBroadcastStatus(4)), STATE_NONE);
    // Only the low byte counts: 0x132 leaves 0x32.
    EXPECT_EQ(heardOf(&E::OnNetworkReport, 0x132u), "networkStatus 2"); // the character '2'
    EXPECT_EQ(heardOf(&E::OnLottery, 2, "Ann"), "lotteryActionType 2 Ann");
    EXPECT_EQ(heardOf(&E::OnUpgradeNotify, "https://a/b"), "upgradedAppDownLoadUrl https://a/b");
    // Of several role bits the lowest is told: 0x18 is 16 and 8 and gives 8, 6 is 4 and 2 and
    // gives 2. No role at all also gives 8. The name is not valid UTF-8 and comes out empty, hence
    // the two slashes.
    for (const auto &[roles, role] : {std::pair{0x18, "8"}, {0x10, "16"}, {6, "2"}, {0, "8"}})
        EXPECT_EQ(heardOf(&E::OnUserJoin, UserInfo{3, "\xff", roles}),
                  std::string("didReceiveOtherUser 3//") + role + "/0");

    using U = BKUserInfo;
    const std::pair<quint32, bool U::*> flags[] = {{1, &U::hasMicrophone},         {2, &U::hasCamera},
                                                   {4, &U::isMicrophoneOpen},      {8, &U::isCameraOpen},
                                                   {0x10, &U::isMicrophoneMute},   {0x80, &U::isChatForbidden},
                                                   {0x2000, &U::isVideoActivated}, {0x8000, &U::isHandup}};
    // Each bit is tried alone and then with all the others set instead, so a flag read from a
    // wrong or an additional bit fails: 2 must set hasCamera, and 0xfffffffd must not.
    for (const auto &[bit, flag] : flags)
        EXPECT_TRUE(convertFromUserInfo({.status = bit}).*flag && !(convertFromUserInfo({.status = ~bit}).*flag))
            << bit;
}

TEST_F(Events, AnswerTheEnginesQuestions)
{
    const auto videoSize = [] {
        return QSize(*engine().SettingQueryNumber("save.video.width"),
                     *engine().SettingQueryNumber("save.video.height"));
    };
    ann->cameraLandScape = true;
    EXPECT_EQ(videoSize(), QSize(352, 288));
    ann->cameraLandScape = false;
    // The stored quality changes the size, and without landscape the longer side is the height.
    // The defaults are shared by the process, so the key is removed again below.
    UserDefaults::standard().set("graphicsQualityTypeStr", "highD");
    EXPECT_EQ(videoSize(), QSize(480, 640));
    UserDefaults::standard().remove("graphicsQualityTypeStr");
    EXPECT_EQ(engine().SettingQueryNumber("transport.try.udp"), std::nullopt);
    EXPECT_EQ(engine().SettingQuery("app.platform"), "phone");

    // Delegates get the answer by reference after the manager has filled it in, and so have the
    // last word: 64 replaces both sizes, and the key is appended to the version that LessonTest's
    // constructor sets.
    QObject::connect(&ann.room, &BKBroadcastDelegate::querySettingsInfoKeyNumberValue,
                     [](const QString &, std::optional<qint32> &value) { value = 64; });
    QObject::connect(&ann.room, &BKBroadcastDelegate::querySettingsInfoKeyStrValue,
                     [](const QString &key, QString &value) { value += key; });
    EXPECT_EQ(videoSize(), QSize(64, 64));
    EXPECT_EQ(engine().SettingQuery("app.version"), "1.0.0app.version");
}

TEST_F(Events, OfTheChatHaveTheTextOfTheLastSpan)
{
    // Span tags are found in upper or lower case, but not with an attribute, which leaves a null
    // text. The amp entity is decoded once and before the numbered ones, so the second text gets
    // its slash in two steps, while a doubly escaped ampersand stays escaped once. Only the
    // lower-case br tag becomes a line end, and the lt entity is kept.
    for (const auto &[sent, text] : {std::pair<std::string, std::string>{"<span>a</span><SPAN>b</Span>", "b"},
                                     {"<span>1&amp;#47;2<br>3<BR></span>", "1/2 \r\n3<BR>"},
                                     {"<span>&amp;amp;&nbsp;&#92;&#39;&quot;&lt;</span>", "&amp; \\'\"&lt;"},
                                     {"<span>a\rb</span>", "a\rb"},
                                     {"<span id=1>a</span>", "null"},
                                     {"<span>\xff</span>", " "}})
        EXPECT_EQ(heardOf(&IChatEvent::OnChatMessage, 9, "Stranger", ChatKind(5), sent, ""),
                  "didReceivePrivateMessage " + text + " 9/Stranger/0/0");
}

// A peer looks for the span on one line.
QString seenByPeer(std::string sent)
{
    // \V takes no line break of any kind, U+2028 included, and the lazy match ends at the first
    // closing tag. A raw line end or an unescaped closing tag in what is sent would therefore lose
    // or cut the text.
    static const QRegularExpression span(R"(<span>(\V*?)</span>)", QRegularExpression::CaseInsensitiveOption);
    const QString text = "<span>" + QString::fromStdString(sent).replace("\n", "<br>") + "</span>";
    return BKChatMessage::escapedString(span.match(text).captured(1));
}

TEST_F(Events, OfTheChatBringAnyTextWholeBothWays)
{
    // The various line ends, a typed br tag among them, all arrive as space, CR, LF. Typed span
    // tags must arrive as text, but a typed amp entity arrives as a plain ampersand.
    for (const auto &[text, seen] : {std::pair<std::string, std::string>{"a\nb", "a \r\nb"},
                                     {"a\r\nb", "a \r\nb"},
                                     {"a\u2028b", "a \r\nb"},
                                     {"a<br>b", "a \r\nb"},
                                     {"a</span>b</SPAN>c", "a</span>b</SPAN>c"},
                                     {"a</span><span>b", "a</span><span>b"},
                                     {"a&amp;b", "a&b"},
                                     {"<b>a</b>", "<b>a</b>"},
                                     {"😀", "😀"},
                                     {"", ""}}) {
        EXPECT_EQ(heardOf(&IChatEvent::OnChatMessage, 9, "Stranger", CHAT_PUBLIC, FormatPlainText(text), ""),
                  "didReceivePublicMessage " + seen + " 9/Stranger/0/0");
        // The way out: the message's own text, with its ends made plain, is read with a peer's
        // pattern and must come to the same as the way in above.
        const BKChatMessage own(QString::fromStdString(text), "");
        EXPECT_EQ(seenByPeer(WithPlainEnds(own.text().toStdString())).toStdString(), seen);
    }
}

TEST_F(Events, OfQuestionsCardsAndPlaybackAreConverted)
{
    // The last two values change places on the way. The two calls are opposites, so a value stuck
    // at true or false would show.
    EXPECT_EQ(heardOf(&IQaEvent::OnQaSetting, true, false, true), "didSetQaEnabled true true false");
    EXPECT_EQ(heardOf(&IQaEvent::OnQaSetting, false, true, false), "didSetQaEnabled false false true");
    // 6 has the bits 2 and 4 but not 1, and of the three flags only IsReplyByVoice stays false.
    const BKQuestion spoken = convertFromQuestion({.m_bTaggedAudio = 6});
    EXPECT_TRUE(spoken.isNowReplyingByVoice && spoken.isRepliedByVoice && !spoken.IsReplyByVoice);
    // A status of 9 silences the event, as a card type of 3 does below.
    EXPECT_EQ(heardOf(&IQaEvent::OnQaQuestion, CQaQuestion{}, QaStatus(9)), "");

    EXPECT_EQ(heardOf(&IVoteEvent::OnCardPublish, CardType(3), std::vector<CardItem>{}, 0), "");
    EXPECT_EQ(heardOf(&IVoteEvent::OnCardPublishResult, CARD_SINGLE, 4u, std::vector<CardItemResult>{}),
              "didOnCardResultPublish [] 1 4");
    // Type 7 has no name to send, and the empty name is read back as SingleChoice, so it does not
    // survive the round trip.
    const CVoteGroup odd =
        convertFromInvestigation({.questions = {{.questionType = BKInvestigationQuestion::Type(7)}}});
    EXPECT_EQ(odd.questions[0].type, "");
    EXPECT_EQ(convertFromVoteGroup(odd).questions[0].questionType, BKInvestigationQuestion::SingleChoice);

    using L = ILodEvent;
    for (const auto &[event, name] : {std::pair{&L::OnLodStart, "Start"},
                                      {&L::OnLodSkip, "Skip"},
                                      {&L::OnLodPause, "Pause"},
                                      {&L::OnLodStop, "Stop"},
                                      {&L::OnLodPlaying, "Playing"},
                                      {&L::OnLodResourceAdd, "ResourceAdd"}})
        EXPECT_EQ(heardOf(event, LiveodItem{LOD_SERVER, "f1", "Film", 3, 90, 40}),
                  std::string("OnLod") + name + " 2/f1/Film/3/90/40");
    EXPECT_EQ(heardOf(&L::OnLodFailed, "f1"), "OnLodFailed f1");
    EXPECT_EQ(heardOf(&L::OnLodResourceRemove, "f1"), "OnLodResourceRemove f1");
    EXPECT_EQ(heardOf(&IAudioEvent::OnMicVolume, 3), "didSetMicrophoneVolume 3");
    EXPECT_EQ(heardOf(&IAudioEvent::OnSpeakerVolume, 4), "didSetSpeakerVolume 4");
}

TEST_F(Events, OfDocumentsAreConverted)
{
    const RtAnnoShape shape{{-5, 7, 1}, {10, 20, 110, 70}, 0xff804020, 3};
    const auto box = std::dynamic_pointer_cast<BKAnnoRect>(convertFromAnno(RtAnnoRect{shape}));
    // Built from the bottom edge upwards: it starts at y 70 with the height 20 - 70 = -50, so
    // whoever uses the rectangle must reckon with a negative height.
    EXPECT_EQ(box->rect, QRectF(10, 70, 100, -50));
    // The ink's low byte is red: 0x20, 0x40 and 0x80 give 32, 64 and 128.
    EXPECT_EQ(box->lineColor, QColor(32, 64, 128));
    EXPECT_EQ(std::tuple(box->annoID, box->docID, box->pageID, box->lineSize), std::tuple(-5, 7u, 1u, 3));
    const auto arrow = std::dynamic_pointer_cast<BKAnnoLineEx>(convertFromAnno(RtAnnoLineEx{{shape}, 2}));
    EXPECT_EQ(std::tuple(arrow->startPoint, arrow->endPoint, arrow->lineType),
              std::tuple(QPointF(10, 20), QPointF(110, 70), 2));
    const auto text =
        std::dynamic_pointer_cast<BKAnnoText>(convertFromAnno(RtAnnoText{{}, 0xff, 12, shape.rect, "题"}));
    EXPECT_EQ(std::tuple(text->text, text->textColor, text->fontSize, text->point),
              std::tuple("题", QColor(Qt::red), 12, QPointF(10, 20)));
    EXPECT_EQ(heardOf(&IDocEvent::OnDocAnnoAdd, 7u, 1u, RtAnno(RtAnnoPointer{})), "didReceiveAnno 1 1 7");
    // A cleaner has no counterpart, yet the event is told with a null annotation, so delegates
    // must expect one.
    EXPECT_EQ(heardOf(&IDocEvent::OnDocAnnoAdd, 7u, 1u, RtAnno(RtAnnoCleaner{})), "didReceiveAnno null 1 7");

    // Where two pages share an ID the first is kept. The name is a cut-off UTF-8 sequence and
    // becomes null.
    const BKDocumentPtr twice =
        convertFromRtDoc({.pages = {{.pageID = 7, .pageData = "first"}, {.pageID = 7}}, .docName = "\xc3"});
    EXPECT_EQ(twice->pages.at(7)->pageData, "first");
    EXPECT_TRUE(twice->docName.isNull());
}

TEST_F(Events, GoNowhereWithoutADelegate)
{
    const media::Bytes frame(6);
    const auto sendFrame = [&] {
        engine().Tell(&IVideoEvent::OnVideoData4Render, 1, RenderParam{2, 2, VIDEO_FORMAT_H264_KEY}, frame);
    };
    int taken = 0;
    {
        // Goes at the end of this block without being unset. The second frame must find no one, so
        // taken stays 1; a manager that kept the pointer would call into a dead object.
        BKBroadcastVideoDelegate passing;
        passing.OnVideoData4Render = [&](const auto &) { ++taken; };
        ann->setVideoDelegate(&passing);
        ann->setHardwareAccelerateDecodeSupport(true);
        sendFrame();
    }
    sendFrame();
    EXPECT_EQ(taken, 1);
    EXPECT_EQ(heardOf(&IVideoEvent::OnCameraClosed), "");
    EXPECT_FALSE(ann->isCanCaptureCameraOut);

    // Drops all delegates, but a single one can be set afterwards: the room's event goes unheard,
    // and the chat's is told.
    ann->invalidate();
    ann->setChatDelegate(&ann.chat);
    EXPECT_EQ(heardOf(&IRoomEvent::OnRoomLock, true), "");
    EXPECT_EQ(heardOf(&IChatEvent::OnChatEnable, false), "didSetChattingEnabled false");
}

}
