#pragma once

#include "service/base/Record.h"
#include "service/tutoring/TutoringChannel.h"

#include <QElapsedTimer>
#include <QProcess>
#include <QTimer>

class ClassroomServer;

namespace service {

class Store;

/// How tutoring goes here. Tests shorten the times.
struct TutoringTerms {
    Money priceOfAMinute{150};
    std::chrono::milliseconds minute{60'000};
    /// How long a student waits for a teacher before being told so, and before being told that there is none.
    std::chrono::milliseconds untilWait{2'000}, untilNone{12'000};
    QStringList teacherOptions = {};
};

/// What lessons need of the service.
struct School {
    Store &store;
    TutoringChannel &channel;
    ClassroomServer *classrooms = nullptr; ///< without it no teacher is ever found
    TutoringTerms terms = {};
    bool isTeacherBusy = false; ///< there is one, and he teaches one student at a time
};

/// One question of a student, from the search for a teacher to the bill. Every begun minute costs, from the moment
/// that the student is in the room.
class Lesson : public QObject
{
public:
    Lesson(School &school, const QString &uid);
    ~Lesson() override;

    /// The local teacher takes the question as soon as he is free, if it is of a subject that he teaches.
    void seekTeacher(const QString &questionId, const QString &photoPath, bool isTaught);
    /// Sends the student to a room that somebody else holds. It costs from now on.
    void openRoom(const QString &site, const QString &number, const QString &token);
    /// Ends a lesson that has not begun, without a bill.
    void withdraw();
    /// Ends it and sends its bill; asked again, it sends the same one.
    void settle();

    bool isSeeking() const { return state == State::Seeking; }
    bool isRunning() const { return state == State::Open && sinceBegun.isValid(); }
    /// What the teacher has told of what he heard: "student", "voice 440" (in hertz), "chat 你好".
    const QStringList &teacherHeard() const { return heard; }
    qint64 teacherProcess() const { return teacher.processId(); }

    const QString uid, roomId;
    QString questionId;

private:
    enum class State { Seeking, Preparing, Open, Over };

    void seek();
    void startTeacher();
    void teacherSaid(const QString &line);
    void teacherLeft();
    void invite(const QString &site, const QString &number, const QString &token);
    void giveUp();
    void watchBalance();
    void end();
    std::chrono::milliseconds length() const;
    qint64 affordableMinutes() const;

    School &school;
    State state = State::Seeking;
    QString photoPath, roomNumber, token;
    bool isTaught = false, hasTeacher = false, wasToldToWait = false, wasWarned = false;
    QElapsedTimer sinceAsked, sinceBegun;
    std::optional<std::chrono::milliseconds> leftAfter; ///< while the student is not in the room
    QJsonObject bill;
    QStringList heard;
    QTimer watch;
    QProcess teacher;
};

}
