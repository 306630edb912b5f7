#pragma once

#include "service/classroom/ClassroomServer.h"
#include "tests/classroom/ui/facade/Party.h"

/// A lesson in the room 8801 of the local server. A process has one manager, so the teacher Tess runs the same test in
/// a process of her own; the student Ann shares the test's with the server. What fails in either fails the test.
/// TOVANI_LOG=1 shows the logs.
class LessonTest : public testing::Test
{
protected:
    using Script = std::function<void(Party &)>;
    static constexpr qint64 teacher = 1001, student = 1002;

    LessonTest();

    /// Both have joined and know of each other. Each stays in the room until the other is through.
    void play(const Script &ofTeacher, const Script &ofStudent);
    /// Ann has not connected yet.
    void playAlone(const Script &ofStudent) { host(ofStudent, -1); }

    ClassroomServer::Classroom classroom{
        .id = "c1", .number = "8801", .watchword = "s3cret&word", .loginPassword = "l0gin"};
    std::optional<ClassroomServer> server; // in the student's script

private:
    void host(const Script &script, int line);
};
