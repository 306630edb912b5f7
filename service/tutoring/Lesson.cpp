#include "service/tutoring/Lesson.h"

#include "platform/base/Configuration.h"
#include "platform/base/Module.h"
#include "service/base/Store.h"
#include "service/classroom/ClassroomServer.h"

#include <QRandomGenerator>
#include <QUuid>

using namespace std::chrono_literals;

namespace service {
namespace {

constexpr std::uint32_t Leader = 3;
constexpr std::uint64_t teacherId = 20001;
constexpr auto grace = 5s; // for the client to end the lesson itself when the balance is used up
constexpr int mostHeard = 1000;

QString newId() { return QUuid::createUuid().toString(QUuid::Id128); }

}

Lesson::Lesson(School &school, const QString &uid) : uid(uid), roomId(newId()), school(school)
{
    watch.callOnTimeout(this, [this] {
        if (isSeeking())
            seek();
        else
            watchBalance();
    });
    watch.start(200ms);
    connect(&teacher, &QProcess::readyReadStandardOutput, this, [this] {
        while (teacher.canReadLine())
            teacherSaid(QString::fromUtf8(teacher.readLine().trimmed()));
    });
    connect(&teacher, &QProcess::stateChanged, this, [this](QProcess::ProcessState now) {
        if (now == QProcess::NotRunning)
            teacherLeft();
    });
}

Lesson::~Lesson()
{
    teacher.disconnect(this);
    end();
    teacher.kill();
    teacher.waitForFinished();
}

void Lesson::seekTeacher(const QString &id, const QString &photo, bool isItTaught)
{
    questionId = id;
    photoPath = photo;
    isTaught = isItTaught;
    sinceAsked.start();
}

void Lesson::seek()
{
    const std::chrono::milliseconds waited(sinceAsked.elapsed());
    if (isTaught && school.classrooms && !school.isTeacherBusy)
        startTeacher();
    else if (waited >= school.terms.untilWait && !std::exchange(wasToldToWait, true))
        school.channel.send(uid, {{"type", "12"}, {"content", "老师们都在辅导中\n请稍等片刻..."}});
    else if (waited >= school.terms.untilNone)
        giveUp();
}

void Lesson::giveUp()
{
    end();
    school.channel.send(uid, {{"type", "10"}, {"content", "现在没有空闲的老师\n请稍后再试"}});
}

void Lesson::startTeacher()
{
    state = State::Preparing;
    hasTeacher = school.isTeacherBusy = true;
    roomNumber = QString::number(QRandomGenerator::global()->bounded(10'000'000, 100'000'000));
    token = newId();
    const QString password = configuration::defaults()["tutoringRoomPassword"].toString();
    school.classrooms->open({.id = roomId.toStdString(),
                             .number = roomNumber.toStdString(),
                             .watchword = token.toStdString(),
                             .loginPassword = password.toStdString()});
    const std::string launch = school.classrooms->invite(roomId.toStdString(), {teacherId, "王老师", Leader}).ini;
    teacher.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    teacher.start(modules::program("tovani-teacher"), school.terms.teacherOptions + QStringList{"--photo", photoPath});
    teacher.write(QByteArray::fromStdString(launch).toBase64() + '\n');
}

void Lesson::teacherSaid(const QString &line)
{
    if (heard.size() < mostHeard)
        heard.append(line);
    if (line == "ready" && state == State::Preparing) {
        invite(QString::fromStdString(school.classrooms->site()), roomNumber, token);
    } else if (line == "student") {
        leftAfter.reset();
        if (!sinceBegun.isValid())
            sinceBegun.start();
    } else if (line == "alone") {
        leftAfter = length();
    }
}

void Lesson::teacherLeft()
{
    if (state == State::Over)
        return;
    if (state == State::Open)
        settle();
    if (!sinceBegun.isValid()) // a student who has missed the invitation still waits, and no bill ends that
        giveUp();
}

void Lesson::openRoom(const QString &site, const QString &number, const QString &itsToken)
{
    invite(site, number, itsToken);
    sinceBegun.start();
}

void Lesson::invite(const QString &site, const QString &number, const QString &itsToken)
{
    state = State::Open;
    school.channel.send(uid,
                        {{"type", "11"}, {"url", site}, {"number", number}, {"token", itsToken}, {"room_id", roomId}});
}

std::chrono::milliseconds Lesson::length() const
{
    return leftAfter.value_or(std::chrono::milliseconds(sinceBegun.isValid() ? sinceBegun.elapsed() : 0));
}

qint64 Lesson::affordableMinutes() const
{
    return school.store.person(uid)->balance().fen / school.terms.priceOfAMinute.fen;
}

void Lesson::watchBalance()
{
    const auto left = school.terms.minute * affordableMinutes() - length();
    if (left < -grace)
        settle();
    else if (isRunning() && left <= school.terms.minute && !std::exchange(wasWarned, true))
        school.channel.send(uid, {{"type", "13"}, {"time", qint64(left / 1s)}});
}

void Lesson::withdraw()
{
    if (!sinceBegun.isValid())
        end();
}

void Lesson::settle()
{
    if (bill.isEmpty()) {
        Person &student = *school.store.person(uid);
        const qint64 begun = sinceBegun.isValid() ? length() / school.terms.minute + 1 : 0;
        const qint64 minutes = std::min(begun, affordableMinutes());
        const Money price = school.terms.priceOfAMinute * minutes;
        const bool isFirst = minutes > 0 && !student["billed"].toBool();
        if (minutes > 0) {
            student.addMoney(-price, "一对一辅导");
            student.set("billed", true);
        }
        bill = {{"type", "8"},
                {"time", minutes},
                {"price", price.text()},
                {"balance", student.balance().text()},
                {"flag", isFirst ? "1" : "0"}};
        school.store.save();
        end();
    }
    school.channel.send(uid, bill);
}

// The teacher goes when his input ends.
void Lesson::end()
{
    state = State::Over;
    watch.stop();
    teacher.closeWriteChannel();
    if (std::exchange(hasTeacher, false))
        school.isTeacherBusy = false;
}

}
