#pragma once

#include "service/classroom/ClassroomServer.h"
#include "tests/classroom/room/Party.h"

using namespace std::chrono_literals;

/// A lesson in the classroom "c1" of the local server. A process has one routine, so the attendee gets a process of his
/// own; the organizer shares the test's with the server. Nobody has joined yet, and what fails in either fails the
/// test.
///
///     play([&](Party &tess) { ASSERT_TRUE(tess.joins()); ... server->restart(); ... },
///          [&](Party &ann) { ASSERT_TRUE(ann.joins()); ... });
///
/// Each stays in the room until the other is through. A module's sink must be made outside the script, or be released
/// within it. TOVANI_LOG=1 shows the engines' logs.
class LessonTest : public testing::Test
{
protected:
    using Script = std::function<void(Party &)>;
    static constexpr UserId organizer = 1001, attendee = 1002; // "Tess" and "Ann"

    void play(const Script &ofOrganizer, const Script &ofAttendee);
    void playAlone(const Script &ofOrganizer) { host(ofOrganizer, -1); }
    /// Both have joined and know of each other, and what they have heard so far is forgotten.
    void playTogether(const Script &ofOrganizer, const Script &ofAttendee);

    ClassroomServer::Classroom classroom{.id = "c1", .password = "secret"};
    std::uint32_t attendeeRole = ROLE_ATTENDEE;
    std::optional<ClassroomServer> server; // in the organizer's script

private:
    void host(const Script &script, int line);
};
