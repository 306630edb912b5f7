/*
 * Runs one test in two processes joined by a socket pair. play starts the test program again for
 * the same test, with the socket's number in the environment; that copy takes the teacher's
 * branch, while the first process hosts the server and plays the student. The server's launch code
 * is the first message on the line, and then each side joins, meets the other and runs its script.
 */
#include "tests/classroom/ui/facade/LessonTest.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/base/ThreadManager.h"
#include "platform/device/MediaDevices.h"

#include <QCoreApplication>
#include <QProcess>

#include <fcntl.h>
#include <malloc.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <csignal>

namespace {

constexpr auto lineOfTeacher = "TOVANI_TEACHER_LINE";

void together(Party &party, qint64 other, const std::function<void(Party &)> &script, int line)
{
    // A failed ASSERT returns only from this inner function, so the lines below still run and the
    // other side is not left waiting.
    [&] {
        ASSERT_TRUE(party.joins());
        ASSERT_TRUE(party.hears({QString("didReceiveOtherUser %1/*").arg(other)}));
        ASSERT_TRUE(party.meet());
        script(party);
    }();
    shutdown(line, SHUT_WR);
    while (party.listen()) {
    }
}

}

LessonTest::LessonTest()
{
    CLogWrapper::Instance().SetLogLevel(qEnvironmentVariableIsSet("TOVANI_LOG") ? LogLevel::Func : LogLevel::Nothing);
    mallopt(M_PERTURB, 0xa5); // what is used after it was freed shows
    QCoreApplication::setApplicationVersion("1.0.0");
    // The devices and the hardware switches belong to the whole process and some tests change
    // them, so each test sets them back.
    device::setMediaDevices(true, true);
    CThreadManager::Instance().Initialize();
    BKBroadcastManager::sharedBroadcastManager().setHardwareAccelerateDecodeSupport(false);
    BKBroadcastManager::sharedBroadcastManager().setHardwareAccelerateEncodeSupport(false);
}

void LessonTest::host(const Script &script, int line)
{
    ASSERT_TRUE(server.emplace().isRunning());
    server->open(classroom);
    Party ann(line);
    ann.info = {.domain = server->site().c_str(),
                .roomNumber = "8801",
                .serviceType = BKConnectInfo::Training,
                .nickName = "Ann",
                .watchPassword = "s3cret&word",
                .loginPassword = "l0gin",
                .customUserID = student,
                .needsValidateCustomUserID = false,
                .oldVersion = true};
    ann.say(server->invite("c1", {teacher, "Tess", ROLE_LEADER}).code.c_str());
    script(ann);
}

void LessonTest::play(const Script &ofTeacher, const Script &ofStudent)
{
    if (const int line = qEnvironmentVariableIntValue(lineOfTeacher)) {
        SCOPED_TRACE("the teacher");
        Party tess(line);
        tess.info.customUserID = teacher;
        tess.launchCode = tess.listen().value_or("");
        return together(tess, student, ofTeacher, line);
    }

    int lines[2];
    // Sequenced packets keep each message whole. Both ends close on exec, which the modifier below
    // undoes for the teacher's end, in her process only.
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, lines), 0);
    const testing::TestInfo *test = testing::UnitTest::GetInstance()->current_test_info();
    QProcess tess;
    tess.setProcessChannelMode(QProcess::ForwardedChannels);
    tess.setEnvironment(QProcess::systemEnvironment() << QString("%1=%2").arg(lineOfTeacher).arg(lines[1]));
    tess.setChildProcessModifier([&] {
        // Lets the teacher's process die with this one.
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        fcntl(lines[1], F_SETFD, 0);
    });
    tess.start(QCoreApplication::applicationFilePath(),
               {QString("--gtest_filter=%1.%2").arg(test->test_suite_name(), test->name()), "--gtest_brief=1"});
    // With this copy open, the student would wait on if the teacher's process died.
    close(lines[1]);
    host([&](Party &ann) { together(ann, teacher, ofStudent, lines[0]); }, lines[0]);
    close(lines[0]);
    tess.waitForFinished();
    // Failures in the teacher's process reach this one only through her exit code.
    EXPECT_TRUE(tess.state() == QProcess::NotRunning && tess.exitStatus() == QProcess::NormalExit
                && tess.exitCode() == 0)
        << "The teacher has failed.";
}
