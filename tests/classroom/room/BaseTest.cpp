/*
 * Checks the building blocks of a room without a server or a running lesson: the binary and XML
 * messages, the cleaning of names, the list of shared resources, the privileges by role and the
 * pool of file handles. The tests build their objects themselves and compare results with literal
 * bytes, text or entries. Where a class reports through a callback or a sink, the test records
 * what it hears and checks that as well.
 */
#include "classroom/room/base/FileHandleMgr.h"
#include "classroom/room/base/ModuleBase.h"

#include <gmock/gmock.h>

using namespace std::string_literals;
using testing::ElementsAre;

namespace {

struct Greeting {
    static constexpr std::uint16_t type = 259;
    std::uint8_t kind{};
    std::string name{}, text{};
    // One list of fields serves both Encode and Decode, so its order is the order of the bytes.
    void fields(Wire &wire) { wire(kind, name).longText(text); }
};

TEST(ModulePdu, HasAVersionATypeAndItsFields)
{
    // Byte 1 is the version, then type 259 = 0x0103 with the low byte first, kind 7, a two-byte
    // length 2 before "ab" and a four-byte length 1 before "c".
    const std::string bytes = "\x01\x03\x01\x07\x02\0ab\x01\0\0\0c"s;
    EXPECT_EQ(ModulePdu::Encode(Greeting{7, "ab", "c"}), bytes);
    // A name of 0x7fff bytes is too long for its field, and the result is empty instead of a cut
    // message.
    EXPECT_EQ(ModulePdu::Encode(Greeting{7, std::string(0x7fff, 'x')}), "");
    // Another version is still read, but another type, here 0x0104, is refused.
    EXPECT_EQ(ModulePdu::Decode<Greeting>("\x02" + bytes.substr(1)).value().text, "c");
    EXPECT_FALSE(ModulePdu::Decode<Greeting>("\x01\x04" + bytes.substr(2)));
    for (std::size_t length = 0; length < bytes.size(); ++length)
        EXPECT_FALSE(ModulePdu::Decode<Greeting>(bytes.substr(0, length))) << length;
}

TEST(XmlMessage, IsPrintedAsPeersKnowIt)
{
    XmlElement message("a");
    // The value wraps to 2^64 - 1 and must be printed unsigned, not as -1.
    message.attribute("id", std::uint64_t(-1)).attribute("on", true);
    message.child(XmlElement("b").cdata("x<y")).child(XmlElement("c").text("z")).child(XmlElement("d"));
    EXPECT_EQ(message.printDeclared(),
              "<?xml version=\"1.0\" encoding=\"utf-8\" ?>\n"
              "<a id=\"18446744073709551615\" on=\"true\">\n"
              "    <b>\n        <![CDATA[x<y]]>\n    </b>\n    <c>z</c>\n    <d />\n</a>\n");
}

TEST(XmlMessage, KeepsAnyTextAText)
{
    // The first text contains the end mark of a CDATA section, and the others contain quotes, tags
    // and things that look like character references. Each must come back unchanged by five ways
    // of writing it.
    for (const std::string text : {"]]><x/>]]]>", "&#x\"/><x y=\";", "<&'\">", "&#x41;", "你好"}) {
        XmlElement message("a");
        message.attribute("v", text).child(XmlElement("b").cdata(text)).child(XmlElement("c").text(text));
        const XmlDocument document(message.print() + "<d>" + EscapeXml(text) + "</d><e>" + CdataSection(text) + "</e>");
        const XmlView read = document.child("a");
        EXPECT_THAT((std::array{read.attribute("v"), read.child("b").text(), read.child("c").text(),
                                document.child("d").text(), document.child("e").text()}),
                    testing::Each(text));
    }
    // One unclosed element spoils the whole document, even the complete element before it.
    EXPECT_FALSE(XmlDocument("<a/><b>").child("a"));
}

TEST(Names, LoseOnlySurrogates)
{
    // Two surrogates of three bytes each form one pair and become a single star; a piece cut off
    // at the end gives one star too.
    EXPECT_EQ(SanitiseName("a\xED\xA0\xBD\xED\xB8\x80z"), "a*z");
    EXPECT_EQ(SanitiseName("a\xED\xA0"), "a*");
    // Some of these letters also start with the byte 0xED, so the first byte alone must not
    // decide.
    EXPECT_EQ(SanitiseName("한국 학생"), "한국 학생");
}

TEST(ResourceList, MatchesByNameToAddAndByValueToRemove)
{
    ResourceList list(nullptr);
    // The second "A" is ignored, so 5 stays. Modifying the missing "C" adds nothing, and "B" takes
    // the value 8 but keeps owner 0. Removing value 6 finds no entry, although an "A" exists.
    list.ApplyUpdates({{UT_ADD, {0, "A", 0, 5}},
                       {UT_ADD, {0, "A", 0, 6}},
                       {UT_ADD, {0, "B", 0, 7}},
                       {UT_MODIFY, {0, "C", 0, 8}},
                       {UT_MODIFY, {0, "B", 9, 8}},
                       {UT_REMOVE, {0, "A", 0, 6}}});
    EXPECT_THAT(list.GetAll(), ElementsAre(MeetingResource{0, "A", 0, 5}, MeetingResource{0, "B", 0, 8}));
    // Value 5 removes "A" in spite of the other name; a missing channel then reads as 0.
    list.Remove({0, "other", 0, 5});
    EXPECT_EQ(list.GetDefaultChannel("A"), 0u);
    EXPECT_EQ(list.GetDefaultChannel("B"), 8u);
}

TEST(ResourceList, AddsOnlyWhatIsAcceptedButChangesAtOnce)
{
    bool accepts = false;
    MeetingResourceUpdate last;
    ResourceList list([&](const MeetingResourceUpdate &update) {
        last = update;
        return accepts;
    });
    // The callback refuses, so the new entry is offered but never stored.
    EXPECT_FALSE(list.SetNumberText(30, 4, 9));
    EXPECT_EQ(last, (MeetingResourceUpdate{UT_ADD, {30, "", 9, noId, "4"}}));
    EXPECT_EQ(list.GetNumberText(30), std::nullopt);
    accepts = true;
    EXPECT_TRUE(list.SetValue(8, 1, 0));
    accepts = false;
    // The entry exists by now, so its value becomes 2 although the callback refuses and the call
    // returns false.
    EXPECT_FALSE(list.SetValue(8, 2, 9));
    EXPECT_EQ(last, (MeetingResourceUpdate{UT_MODIFY, {8, "", 9, 2}}));
    EXPECT_EQ(list.GetValue(8), 2);
}

TEST(ResourceList, IsOpenToAnAttendeeForWhatIsHisOrMissing)
{
    constexpr UserId his = 9;
    ResourceList list(nullptr);
    list.ApplyUpdates({{UT_ADD, {0, "all", 0, 5}}, {UT_ADD, {0, "camera", his, 6}}, {UT_ADD, {12, "", 0, 5}}});
    // The owner of the stored entry decides, not the owner named in the update: value 5 belongs to
    // "all" and can't be removed as his, while value 6 is his camera even when the update says
    // owner 0. Under id 0 a value in use can't be added again under another name, but under id 12
    // it can.
    for (const auto &[update, isOpen] : {std::pair{MeetingResourceUpdate{UT_ADD, {0, "screen", 0, 7}}, true},
                                         {{UT_ADD, {0, "screen", his, 7}}, true},
                                         {{UT_ADD, {0, "screen", 1, 7}}, false},
                                         {{UT_ADD, {0, "another name", his, 5}}, false},
                                         {{UT_ADD, {12, "another", his, 5}}, true},
                                         {{UT_REMOVE, {0, "camera", his, 5}}, false},
                                         {{UT_REMOVE, {0, "", 0, 6}}, true},
                                         {{UT_REMOVE, {0, "", his, 99}}, false},
                                         {{UT_MODIFY, {12, "", his, 0}}, false}})
        EXPECT_EQ(list.IsOpenTo(his, update), isOpen) << update.action << update.resource.description;
}

TEST(Privileges, FollowTheTableAndTheOwnRole)
{
    struct : PrvgStrategySink {
        void OnMyPriviledge(std::uint64_t bits) override { heard.push_back(bits); }
        std::vector<std::uint64_t> heard;
    } sink;
    PrvgStrategy strategy(sink);
    // Bit 65 wraps to bit 1, so role 1 gets 2 + 4 = 6. Role 8 gets only bit 3, which is 8, because
    // "TRUE" in capitals does not grant.
    EXPECT_TRUE(strategy.Load(R"(<globalpriviledge>
        <priviledge id="a" bit="65"><role type="1" granted="true"/><role type="8" granted="TRUE"/></priviledge>
        <priviledge id="b" bit="2"><role type="3" granted="true"/><role granted="true"/></priviledge>
        <priviledge id="c" bit="3"><role type="8" granted="true"/></priviledge></globalpriviledge>)"));
    EXPECT_EQ(strategy.GetPriviledge(ROLE_PRESENTER), 0u); // type 3 has joined type 1

    UserMgr users(strategy);
    users.own.userId = 5;
    EXPECT_EQ(users.AddOrUpdate({.m_dwUserID = 5, .role = 1}).privilege, 6);
    strategy.UpdateMyRole(1);
    EXPECT_FALSE(strategy.Load(""));
    // The own role starts as 8 and is then set to 1. The failed load leaves no privileges, hence
    // the 0.
    EXPECT_THAT(sink.heard, ElementsAre(8, 6, 0));

    users.Remove(5);
    EXPECT_EQ(users.Find(5), nullptr);
    EXPECT_EQ(users.own.role, 1);
}

TEST(FileHandleMgr, GivesTheOldestAndThenTheTime)
{
    FileHandleMgr pool;
    pool.Add(7);
    pool.Add(9);
    // Braces evaluate their items from left to right, so the three calls run in order. The last
    // finds the pool empty and gets a number above a billion, as seconds since 1970 are.
    EXPECT_THAT((std::array{pool.Take(), pool.Take(), pool.Take()}), ElementsAre(7, 9, testing::Gt(1'000'000'000u)));
}

} // namespace
