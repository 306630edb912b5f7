#pragma once

#include "classroom/room/base/ModulePdu.h"
#include "classroom/room/questions/QaEvent.h"

#include <variant>

/// The three switches are the bits of this resource of the session.
constexpr std::uint16_t qaSwitchesResource = 12;
enum QaSwitch : std::int32_t { QA_AUTO_PUSH = 1, QA_AUTO_PUBLISH = 2, QA_ENABLED = 4 };
constexpr std::int32_t usualSwitches = QA_AUTO_PUSH | QA_ENABLED;

/// Without its answers.
struct QaQuestionBody {
    CQaQuestion question{};
    std::uint32_t sessionUserId{}; // of the sender
    void fields(Wire &wire)
    {
        CQaQuestion &it = question;
        wire(it.serialNumber, it.id, it.content, it.ownerId, sessionUserId, it.isAssignedToPanelist, it.ownerName);
        wire(it.time, it.isPublished, it.m_bTaggedAudio, it.assignedUserId, it.assignedUserName);
    }
};

struct QaQuestionPdu : QaQuestionBody {
    static constexpr std::uint16_t type = 1281;
};

template <std::uint16_t Type>
struct QaPairPdu {
    static constexpr std::uint16_t type = Type;
    QaQuestionBody body{};
    CQaAnswer answer{};
    void fields(Wire &wire) { wire(body, answer.id, answer.ownerId, answer.ownerName, answer.content, answer.time); }
};
using QaAnswerPdu = QaPairPdu<1282>;
using QaPublishPdu = QaPairPdu<1285>;

struct QaCommandPdu {
    static constexpr std::uint16_t type = 1283;
    enum : std::uint8_t {
        QA_CMD_CANCEL_PUBLISH = 1,
        QA_CMD_PUSH_PANELIST,
        QA_CMD_TAG_AUDIO,
        QA_CMD_ASSIGN_PANELIST,
        QA_CMD_HIGHLIGHT,
    };
    std::uint8_t command{};
    std::uint32_t serialNumber{};
    std::string questionId{};
    std::int64_t m_numParam{};
    std::string text{};
    void fields(Wire &wire) { wire(command, serialNumber, questionId, m_numParam, text); }
};

struct QaReplyByTextPdu {
    static constexpr std::uint16_t type = 1287;
    std::uint32_t serialNumber{}, duration{};
    void fields(Wire &wire) { wire(serialNumber, duration); }
};

/// Payloads of the five kinds above, one behind the other, as a zlib stream.
struct QaHistoryPdu {
    static constexpr std::uint16_t type = 1288;
    std::uint32_t length{};
    std::string packed{};
    void fields(Wire &wire) { wire(length).longText(packed); }
};

/// Asks the server for the history.
struct QaMaxSerialPdu {
    static constexpr std::uint16_t type = 1289;
    std::uint32_t serialNumber{};
    void fields(Wire &wire) { wire(serialNumber); }
};

using QaChange = std::variant<QaQuestionPdu, QaAnswerPdu, QaPublishPdu, QaCommandPdu, QaReplyByTextPdu>;

/// Takes the first payload off the data. Nothing when it is damaged or of another kind.
[[nodiscard]] std::optional<QaChange> TakeQaChange(std::string_view &data);
[[nodiscard]] QaHistoryPdu PackHistory(std::string_view payloads);
/// Empty when it is damaged, or longer than it says or than 16 MiB.
[[nodiscard]] std::string UnpackHistory(const QaHistoryPdu &history);
