#pragma once

#include "classroom/room/audio/AudioEvent.h"
#include "classroom/room/base/RoomEvent.h"
#include "classroom/room/chat/ChatEvent.h"
#include "classroom/room/documents/DocEvent.h"
#include "service/teacher/Script.h"
#include "service/teacher/Studio.h"

#include <QDeadlineTimer>

#include <future>

namespace service::teacher {

/// Gives the lesson of the script as the organizer of a room, and ends the program when it is over. What the service
/// needs to know is printed, a line each: "ready" for the student, "student" and "alone" as they come and go, and
/// what he hears: "voice 440", "chat 你好 <SPAN>你好</SPAN>".
class Teacher final : IRoomEvent, IChatEvent, IDocEvent, IAudioEvent
{
public:
    /// A patient one repeats himself until the student tells him to go on.
    Teacher(const Script &script, bool isPatient);
    ~Teacher();

    [[nodiscard]] bool enter(const std::string &launchText);
    /// Closes the room for everybody.
    void leave();

private:
    void OnRoomConnect(bool isLaunched) override;
    void OnRoomJoinConfirm(int result, UserId own, bool isServerRebooted) override;
    void OnRoomLeaveIndication(LeaveReason) override;
    void OnUserJoin(const UserInfo &user) override;
    void OnUserLeave(UserId user) override;
    void OnAudioJoinConfirm(bool isReady) override;
    void OnDocJoinConfirm(bool isReady) override;
    void OnDocOpen(const RtDocument &opened) override { document = opened.docID; }
    void OnDocClose(std::uint32_t) override { document.reset(); }
    void OnChatMessage(UserId, const std::string &, ChatKind, const std::string &text,
                       const std::string &richText) override;

    void heartBeat();
    void publish();
    void askForMicrophone();
    void teach();
    void goOn();
    void sayGoodbye();
    void perform(const QJsonObject &what);
    void prepare(int words);
    void draw();
    void write(const QString &text);

    const Script &script;
    const bool isPatient;
    const int beats;
    Voice voice;
    Studio studio{voice};
    std::map<int, std::shared_future<std::vector<std::int16_t>>> speeches; // by beat, each decoded one beat ahead

    std::optional<UserId> student;
    std::optional<std::uint32_t> document;
    int beat = -1, page = 0, step = 0;
    std::deque<tagPOINT> undrawn;
    std::optional<RtAnno> stroke;
    bool isReady = false, isLeaving = false;
    QDeadlineTimer pause, nextRequest, patience, publishing{QDeadlineTimer::Forever};
    QTimer heart;
};

}
