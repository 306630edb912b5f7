/*
 * Runs a lesson as a play of two processes joined by a socket pair: the parent hosts the server
 * and plays the organizer, and the forked child plays the attendee. The parent sends the child its
 * ini as the first message, so the child waits until the server is up.
 */
#include "tests/classroom/room/LessonTest.h"

#include "tests/classroom/support/EngineTest.h"

#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>

namespace {

const bool isQuiet = [] {
    CLogWrapper::Instance().SetLogLevel(std::getenv("TOVANI_LOG") ? LogLevel::Func : LogLevel::Nothing);
    return true;
}();

void run(const std::function<void(Party &)> &script, Party &party, int line)
{
    script(party);
    // Tells the other side that this script is over, then reads until the other side has ended
    // too, so neither leaves early.
    shutdown(line, SHUT_WR);
    while (party.listen()) {
    }
}

} // namespace

void LessonTest::host(const Script &script, int line)
{
    {
        Party party(line);
        ASSERT_TRUE(server.emplace().isRunning());
        server->open(classroom);
        party.ini = server->invite(classroom.id, {organizer, "Tess", ROLE_ORGANIZER}).ini;
        party.say(server->invite(classroom.id, {attendee, "Ann", attendeeRole}).ini);
        run(script, party, line);
    }
    // The party is gone by now; the server goes next and the threads last.
    server.reset();
    CThreadManager::Instance().Shutdown();
}

// The engine is not running yet, so the process that is copied has but one thread.
void LessonTest::play(const Script &ofOrganizer, const Script &ofAttendee)
{
    int lines[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, lines), 0);
    // Output still buffered would otherwise be printed by both processes.
    std::fflush(nullptr);
    const pid_t child = fork();
    ASSERT_GE(child, 0);
    // An end left open in the wrong process would keep the reader from seeing that the other side
    // has finished.
    close(lines[child == 0 ? 0 : 1]);
    if (child == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        {
            SCOPED_TRACE("the attendee");
            // Needs its own block, because std::exit does not destroy local objects.
            Party party(lines[1]);
            party.ini = party.listen().value_or("");
            run(ofAttendee, party, lines[1]);
        }
        std::exit(HasFailure()); // a sanitizer that has found something changes it
    }
    host(ofOrganizer, lines[0]);
    close(lines[0]);
    // Stays -1, and so counts as a failure, if waitpid fails.
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0) << "The attendee has failed.";
}

void LessonTest::playTogether(const Script &ofOrganizer, const Script &ofAttendee)
{
    const auto together = [](const Script &script, UserId other) {
        return [&script, other](Party &party) {
            ASSERT_TRUE(party.joins());
            ASSERT_TRUE(party.hears("user " + std::to_string(other) + " *"));
            // Must come before meet(), or events caused by the other script could be lost.
            party.forget();
            ASSERT_TRUE(party.meet());
            script(party);
        };
    };
    play(together(ofOrganizer, attendee), together(ofAttendee, organizer));
}
