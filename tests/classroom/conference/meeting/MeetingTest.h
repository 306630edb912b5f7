#pragma once

#include "tests/classroom/conference/ConferenceTest.h"
#include "tests/classroom/support/Participant.h"

#include "classroom/conference/units/AlbUnits.h"
#include "classroom/conference/units/ConferenceUnits.h"
#include "service/classroom/ClassroomServer.h"

/// Participants in the classroom "c1" of the local server, which has a video and a document session.
class MeetingTest : public QuietTest
{
protected:
    static constexpr std::uint32_t video = 2, documents = 3;

    MeetingTest() { server.open(classroom); }

    /// An attendee needs no invitation.
    MeetingParams params(std::uint64_t user, std::uint32_t role = 8)
    {
        const std::string password = role == 8 ? classroom.password : server.invite("c1", {user, "", role}).password;
        return {.confId = "c1", .password = password, .userId = user, .albAddress = server.tcpBalancer()};
    }

    /// Waits for a line that starts so, and takes it.
    static testing::AssertionResult hears(Participant &who, const std::string &start)
    {
        if (!pumpUntil([&] { return who.count(start) > 0; }))
            return testing::AssertionFailure() << who.id << " heard only " << testing::PrintToString(who.heard);
        who.heard.erase(
            std::ranges::find_if(who.heard, [&](const std::string &line) { return line.starts_with(start); }));
        return testing::AssertionSuccess();
    }

    /// Until he is in the room and its sessions, and the server has heard all that he had to say.
    testing::AssertionResult joins(Participant &who, std::uint32_t result = 0, std::uint32_t role = 8)
    {
        who.heard.clear();
        EXPECT_EQ(who->Join(role, false), UC_OK);
        const std::string number = std::to_string(result);
        for (const std::string &line : {"joined " + number, "2: registered " + number, "3: registered " + number})
            if (const auto heard = hears(who, line); !heard)
                return heard;
        EXPECT_TRUE(pumpUntil([&] {
            return std::ranges::any_of(server.attendees("c1"),
                                       [&](const auto &each) { return each.userId == who.id && each.isBound; });
        }));
        return settles(who);
    }

    /// What he sent before, the server has handled.
    static testing::AssertionResult settles(Participant &who)
    {
        who.module(documents).blocks->RequestAFHandle(1);
        return hears(who, "3: handles 1");
    }

    bool serverGets(std::uint16_t type, std::size_t count = 1)
    {
        return pumpUntil([&] { return server.count(type) >= count; });
    }

    ClassroomServer::Classroom classroom{.id = "c1", .password = "secret", .sessions = {video, documents}};
    ClassroomServer server;
};
