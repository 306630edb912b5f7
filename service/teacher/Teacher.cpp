/*
 * Gives the lesson, driven by room callbacks and a heartbeat of 20 ms. The callbacks join the room
 * and keep track of student and document; the heartbeat publishes the document and, while both are
 * there, asks for the microphone, draws and teaches. The beat runs from -1, before the lesson, up
 * to the number of beats, which stands for the farewell, and perform() carries out what the JSON
 * says for it. Deadlines decide when to pause, ask again or give up.
 */
#include "service/teacher/Teacher.h"

#include "classroom/room/routine/IRoutine.h"

#include <QCoreApplication>
#include <QJsonArray>

#include <cmath>

using namespace std::chrono_literals;

namespace service::teacher {
namespace {

constexpr auto longestAlone = 30s, longestSilence = 90s;
constexpr std::uint32_t red = 0x2828d6; // the low byte is red
constexpr int strokePoints = 48;

IRoutine &routine() { return *RoutineInstance(); }

void report(const QString &line)
{
    std::puts(qPrintable(line.simplified()));
    std::fflush(stdout);
}

// "ring": the middle and the two radii; "underline": from, height, to. All are shares of the page.
std::deque<tagPOINT> strokeOf(const QJsonObject &beat, QSize page)
{
    const QJsonArray ring = beat["ring"].toArray(), line = beat["underline"].toArray();
    std::deque<tagPOINT> points;
    for (int index = 0; index <= strokePoints && !(ring.isEmpty() && line.isEmpty()); ++index) {
        // A ring turns 6.7 radians, a little more than a full circle, while its radii grow from 95
        // to 105 percent, so the end passes outside the start. An underline wavers by half a
        // percent of the page height.
        const double done = double(index) / strokePoints, turn = 6.7 * done, widening = 0.95 + done / 10;
        const QPointF at = ring.isEmpty()
            ? QPointF(std::lerp(line[0].toDouble(), line[2].toDouble(), done),
                      line[1].toDouble() + std::sin(turn * 4) / 200)
            : QPointF(ring[0].toDouble() + ring[2].toDouble() * std::cos(turn) * widening,
                      ring[1].toDouble() + ring[3].toDouble() * std::sin(turn) * widening);
        points.push_back({int(at.x() * page.width()), int(at.y() * page.height())});
    }
    return points;
}

}

Teacher::Teacher(const Script &script, bool isPatient)
    : script(script), isPatient(isPatient), beats(int(script.lesson["beats"].toArray().size())), patience(longestAlone)
{
    // Decoding the first words starts now, so that it runs while the room connects.
    prepare(0);
    voice.heard = [](int hertz) { report("voice " + QString::number(hertz)); };
    routine().SetRoomEvent(this);
    routine().SetChatEvent(this);
    routine().SetDocEvent(this);
    routine().SetAudioEvent(this);
    routine().SetVideoEvent(&studio);
    routine().SetAsEvent(&studio);
    heart.callOnTimeout([this] { heartBeat(); });
    heart.start(20ms);
}

// The routine was given this object and the studio as listeners, so it is released while both
// still exist.
Teacher::~Teacher() { RoutineRelease(); }

bool Teacher::enter(const std::string &launchText) { return routine().LaunchWithINI(launchText); }

void Teacher::leave()
{
    // Only the first call acts. The heartbeat may call this again every 20 ms until the program
    // ends.
    if (std::exchange(isLeaving, true))
        return;
    routine().RoomLeave(true);
    QTimer::singleShot(1s, qApp, &QCoreApplication::quit); // when the server does not answer
}

void Teacher::OnRoomConnect(bool isLaunched)
{
    if (!isLaunched || !routine().RoomJoin())
        leave();
}

void Teacher::OnRoomJoinConfirm(int result, UserId, bool)
{
    if (result != 0)
        return leave();
    routine().RoomPublish(STATE_STARTED);
}

void Teacher::OnRoomLeaveIndication(LeaveReason) { QCoreApplication::quit(); }

void Teacher::OnUserJoin(const UserInfo &user)
{
    if (user.userId == routine().UserQueryMyInfo().userId)
        return;
    student = user.userId;
    patience.setRemainingTime(longestSilence);
    pause.setRemainingTime(300ms);
    report("student");
}

void Teacher::OnUserLeave(UserId user)
{
    if (user != student)
        return;
    // Beat, page and step stay as they are, so a student who comes back goes on from there.
    student.reset();
    patience.setRemainingTime(longestAlone);
    report("alone");
}

void Teacher::OnAudioJoinConfirm(bool)
{
    routine().AudioOpenSpeaker();
    routine().AudioOpenMic();
}

// After a lost connection the document may come back by itself.
void Teacher::OnDocJoinConfirm(bool) { publishing.setRemainingTime(isReady ? 2s : 0s); }

void Teacher::OnChatMessage(UserId, const std::string &, ChatKind, const std::string &text, const std::string &richText)
{
    const QString line = QString::fromStdString(text);
    report("chat " + line + ' ' + QString::fromStdString(richText));
    if (student && script.says(line, "camera"))
        routine().RoomActivateUserCamera(*student);
    patience.setRemainingTime(longestSilence);
    // The goodbye is tested first. At the last beat there is nothing to go on to, so such a line
    // gets an answer like any other.
    if (script.says(line, "goodbye"))
        sayGoodbye();
    else if (script.says(line, "goOn") && beat + 1 < beats)
        goOn();
    else
        write(script.answerTo(line));
}

void Teacher::heartBeat()
{
    RoutineHeartBeat();
    // This deadline never expires until OnDocJoinConfirm sets it: at once before the first
    // publishing, later with two seconds in which OnDocOpen may bring the document back.
    if (!document && publishing.hasExpired())
        publish();
    if (student && document) {
        askForMicrophone();
        draw();
        teach();
    } else if (patience.hasExpired()) {
        leave();
    }
}

void Teacher::publish()
{
    // A failure leaves the document unset, so the next heartbeat tries again.
    const RtDocument *const opened = routine().DocOpen("lesson");
    if (!opened)
        return;
    const std::uint32_t id = opened->docID;
    for (std::uint32_t number = 0; const Script::Page &slide : script.pages)
        routine().DocTranslateData(id, number++, slide.size.width(), slide.size.height(), 24, {}, {}, slide.animation,
                                   {}, slide.data);
    if (!routine().DocTranslateEnd(id, true))
        return;
    document = id;
    // Page and step are those of the lesson, so a document published anew opens where the teaching
    // stood.
    routine().DocGotoPage(id, page, true);
    if (step > 0)
        routine().DocGotoAnimation(id, std::uint32_t(page), step, true);
    // "ready" is printed once, and only when the first words can be spoken without waiting.
    speeches[0].wait();
    if (!std::exchange(isReady, true))
        report("ready");
}

// The student's client may not be ready for the first request, and closes its microphone with a lost connection.
void Teacher::askForMicrophone()
{
    // The first request goes out as soon as the microphone is available but closed, since a new
    // deadline counts as expired; repeats keep five seconds apart.
    const UserInfo *const user = routine().UserQueryById(*student);
    if (!user || (user->status & STATUS_MIC_OPEN) || !(user->status & STATUS_MIC_AVAILABLE)
        || !nextRequest.hasExpired())
        return;
    routine().RoomActivateUserMic(*student);
    nextRequest.setRemainingTime(5s);
}

void Teacher::teach()
{
    // Pushed ahead while he speaks, so the pause is 700 ms of silence after the last word.
    if (voice.isSpeaking())
        return pause.setRemainingTime(700ms);
    if (!pause.hasExpired())
        return;
    // With three beats, an impatient teacher goes from -1 through 0, 1 and 2, waits until 90
    // seconds pass without a chat line, says the farewell as beat 3 and leaves once it is spoken.
    // A patient one also begins beat 0 by himself, then repeats.
    if (beat == beats)
        leave();
    else if (isPatient && beat >= 0)
        voice.say(speeches[beat].get());
    else if (beat + 1 < beats)
        goOn();
    else if (patience.hasExpired())
        sayGoodbye();
}

void Teacher::goOn()
{
    ++beat;
    perform(script.lesson["beats"][beat].toObject());
    patience.setRemainingTime(longestSilence);
}

void Teacher::sayGoodbye()
{
    // A second goodbye finds the beat already at the end and does nothing.
    if (std::exchange(beat, beats) != beats)
        perform(script.lesson["farewell"].toObject());
}

void Teacher::perform(const QJsonObject &what)
{
    // The rest of the old stroke goes out at once, while the page is still the one it belongs to.
    while (!undrawn.empty())
        draw();
    // Three cases: true begins sharing, false ends it, and a beat without the key leaves it as it
    // is.
    if (what["share"].toBool())
        routine().AsBegin(false);
    else if (what.contains("share"))
        routine().AsEnd();
    if (what.contains("page")) {
        step = 0;
        page = what["page"].toInt();
        // A chat line can lead here while no document is open; page and step are kept, and
        // publish() applies them later.
        routine().DocGotoPage(document.value_or(0), page, true);
    }
    if (what.contains("step"))
        routine().DocGotoAnimation(document.value_or(0), std::uint32_t(page), step = what["step"].toInt(), true);
    if (what.contains("chat"))
        write(what["chat"].toString());
    undrawn = strokeOf(what, script.pages[std::size_t(page)].size);
    // Does nothing if the words were prepared a beat ahead. A goodbye can skip beats, and then
    // get() waits for the decoding.
    prepare(beat);
    voice.say(speeches[beat].get());
    prepare(beat + 1);
}

void Teacher::prepare(int words)
{
    // The number of beats itself is allowed, as the farewell's words. Each entry is decoded once
    // and can be read again, which repeating needs.
    if (words <= beats && !speeches.contains(words))
        speeches[words] = std::async(std::launch::async, &Script::speech, words);
}

// One point with each heartbeat, as fast as a hand.
void Teacher::draw()
{
    if (undrawn.empty())
        return;
    // No stroke in hand means that this point begins one. The 49 points of a stroke take about a
    // second: one Begins, 47 Continues, and an Ends, after which the stroke is dropped.
    const bool begins = !stroke;
    auto &piece = std::get<RtAnnoFreepenEx>(begins ? stroke.emplace(RtAnnoFreepenEx()) : *stroke);
    piece.color = red;
    piece.lineSize = 4;
    piece.points = {undrawn.front()};
    undrawn.pop_front();
    piece.stepType = begins ? piece.Begins : undrawn.empty() ? piece.Ends : piece.Continues;
    routine().DocAddAnno(document.value_or(0), std::uint32_t(page), *stroke);
    if (undrawn.empty())
        stroke.reset();
}

void Teacher::write(const QString &text)
{
    // Only the rich text is escaped, as it is HTML; the plain one goes out as it is.
    routine().ChatSendToPublic(text.toStdString(), ("<span>" + text.toHtmlEscaped() + "</span>").toStdString());
}

}
