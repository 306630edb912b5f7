// What a full room costs somebody who comes late, and how long a stroke takes from the teacher to him. He has a process
// of his own, whose heart beats every 20 ms as the client's does.

#include "bench/compare.h"

#include "classroom/base/ThreadManager.h"
#include "classroom/conference/units/RoomUnits.h"
#include "classroom/room/routine/IRoutine.h"
#include "service/classroom/ClassroomServer.h"

#include <sys/socket.h>
#include <sys/wait.h>

using namespace std::chrono_literals;

namespace {

// Forks into a teacher, who also runs the server, and a student who joins late; a socket pair
// carries the words by which they keep in step. For each room size teach() fills the room, sends
// the invitation, waits for "in", draws the strokes and waits for "done", while learn() does the
// other half. In both, a Counter tallies the engine's events, and beatUntil() keeps the engine's
// heart beating until the tallies are complete.
constexpr std::uint32_t pages = 50, annotations = 10'000, questions = 1000, users = 500, strokes = 100;
constexpr std::uint32_t sizes[] = {1, 4}; // times that much
constexpr auto heartbeat = 20ms;

// Both processes read the same clock.
std::uint32_t microseconds() { return std::uint32_t(std::chrono::steady_clock::now().time_since_epoch() / 1us); }

// Of this thread, which a busy machine does not lengthen.
double processorSeconds()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

struct Counter final : IRoomEvent, IDocEvent, IQaEvent {
    explicit Counter(const std::string &ini)
    {
        // The listeners are set before joining, so that no event of the entry is missed.
        routine.SetRoomEvent(this);
        routine.SetDocEvent(this);
        routine.SetQaEvent(this);
        routine.LaunchWithINI(ini);
        routine.RoomJoin();
    }
    ~Counter() { RoutineRelease(); }

    void OnUserJoin(const UserInfo &) override { ++joined; }
    void OnQaJoinConfirm(bool) override { mayAsk = true; }
    void OnQaQuestion(const CQaQuestion &, QaStatus) override { ++asked; }
    void OnDocAnnoAdd(std::uint32_t, std::uint32_t, const RtAnno &anno) override
    {
        ++drawn;
        // The first point's x carries the time of sending, cut to 32 bits. Unsigned subtraction
        // bridges a wrap of the clock: sent at 4,294,967,290 and received at 10, the delay is 16.
        // The strokes from fill() are of the other type and are not timed.
        if (const auto *const stroke = std::get_if<RtAnnoFreepenEx>(&anno))
            delays.push_back(microseconds() - std::uint32_t(stroke->points.front().x));
    }

    void beatUntil(const std::function<bool()> &holds, std::chrono::milliseconds pause = 1ms)
    {
        for (const auto end = std::chrono::steady_clock::now() + 60s; !holds();) {
            const auto start = std::chrono::steady_clock::now();
            if (start > end)
                throw std::runtime_error("the benchmark is stuck");
            const double before = processorSeconds();
            // The longest beat is taken by the wall clock, the hardest by processor time, so that
            // waiting for a busy machine shows only in the first. The pause counts from the start
            // of a beat: at 20 ms, a beat of 5 is followed by a sleep of 15, and one of 25 by
            // none.
            longest = std::max(longest, seconds(RoutineHeartBeat));
            hardest = std::max(hardest, processorSeconds() - before);
            busy += processorSeconds() - before;
            std::this_thread::sleep_until(start + pause);
        }
    }

    IRoutine &routine = *RoutineInstance();
    bool mayAsk = false;
    std::size_t joined = 0, asked = 0, drawn = 0;
    double longest = 0, hardest = 0, busy = 0;
    std::vector<std::uint32_t> delays;
};

void say(int line, const std::string &text) { send(line, text.data(), text.size(), MSG_NOSIGNAL); }

std::string hear(int line)
{
    char text[4096];
    // The socket keeps messages apart, so one call takes one whole text of up to 4,096 bytes. A
    // failure is -1 and is raised to 0, which gives an empty string.
    return {text, std::size_t(std::max<ssize_t>(recv(line, text, sizeof text, 0), 0))};
}

std::uint32_t fill(Counter &teacher, std::uint32_t times)
{
    IRoutine &routine = teacher.routine;
    const RtDocument *document = nullptr;
    // The document is not asked for before mayAsk is set, then once for each beat until there is
    // one.
    teacher.beatUntil([&] { return teacher.mayAsk && (document = routine.DocOpen("slides")); });
    const std::uint32_t id = document->docID;
    for (std::uint32_t page = 0; page < pages * times; ++page)
        routine.DocTranslateData(id, page, 800, 600, 24, "", "", "", "", std::string(50'000, 'x'));
    routine.DocTranslateEnd(id, true);
    routine.DocGotoPage(id, 0, true);
    for (std::uint32_t each = 1; each <= questions * times; ++each) {
        for (std::uint32_t more = 0; more < annotations / questions; ++more)
            routine.DocAddAnno(id, each % (pages * times), RtAnnoFreepen{{}, std::vector<tagPOINT>(20)});
        routine.QaAddQuestion("What is question " + std::to_string(each) + " about?");
        // Keeps the questions under way below 50: after question 200 this waits until 151 have
        // come back.
        teacher.beatUntil([&] { return teacher.asked + 50 > each; });
    }
    teacher.beatUntil([&] { return teacher.asked == questions * times; });
    return id;
}

// The other users have no links: the server names them to him as soon as he is in the room.
void teach(int line, std::uint32_t times)
{
    ClassroomServer server;
    server.open({.id = "c"});
    Counter teacher(server.invite("c", {1, "Teacher", ROLE_ORGANIZER}).ini);
    const std::uint32_t id = fill(teacher, times);
    say(line, server.invite("c", {2, "Student"}).ini);
    teacher.beatUntil([&] { return teacher.joined == 2; });
    CUcRosterNotifyRoom roster{.channelId = server.attendees("c").back().roomUserId};
    // The user ids start at 11, clear of the teacher's 1 and the student's 2.
    for (std::uint32_t each = 1; each <= users * times; ++each)
        roster.updates.push_back(
            {UT_ADD, {.confUserId = 0x800015 + (each << 8), .m_dwUserID = 10 + each, .name = "Student"}});
    server.send("c", 2, roster);
    hear(line);
    for (std::uint32_t each = 0; each < strokes; ++each) {
        teacher.routine.DocAddAnno(id, 0,
                                   RtAnnoFreepenEx{{{}, {{std::int32_t(microseconds()), 0}}}, RtAnnoFreepenEx::Begins});
        // As 7 does not divide the student's heartbeat of 20 ms, the strokes fall on different
        // moments of it, and the delays cover short and long waits.
        std::this_thread::sleep_for(7ms);
    }
    // The server and the teacher must last until the student has all strokes, and they end with
    // this function.
    hear(line);
}

void learn(int line, std::uint32_t times)
{
    Counter student(hear(line));
    const double wait = seconds([&] {
        student.beatUntil(
            [&] {
                const RtDocument *const shown = student.routine.DocGetCurrentDoc();
                // More than the added users are expected, since people in the room are counted as
                // well. The current document may still be null, and its first page may come before
                // its data.
                return student.drawn == annotations * times && student.asked == questions * times
                    && student.joined > users * times && shown && !shown->pages.front().pageData.empty();
            },
            heartbeat);
    });
    std::printf("late joiner, %u x the room: all there after %.0f ms, %.1f ms of work; the longest heartbeat %.1f ms, "
                "at most %.1f ms of work in one (aim 30 and a message)\n",
                times, wait * 1000, student.busy * 1000, student.longest * 1000, student.hardest * 1000);
    say(line, "in");
    student.beatUntil([&] { return student.delays.size() == strokes; }, heartbeat);
    std::ranges::sort(student.delays);
    std::printf("a stroke: median %.1f ms, longest %.1f ms (aim 40)\n", student.delays[strokes / 2] / 1000.0,
                student.delays.back() / 1000.0);
    say(line, "done");
}

} // namespace

int main()
{
    int lines[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET, 0, lines) != 0)
        return 1;
    // Forked before the engine is used, because a child process inherits only the thread that
    // forks.
    const bool isStudent = fork() == 0;
    // The parent keeps the first end and the child the second. With the unused ends closed, a side
    // that waits in hear() notices when the other process is gone.
    close(lines[!isStudent]);
    CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
    for (const std::uint32_t times : sizes) {
        RoutineInstance();
        (isStudent ? learn : teach)(lines[isStudent], times);
    }
    // The parent waits for the student's process here; in the student, which has no children, this
    // returns at once.
    wait(nullptr);
}
