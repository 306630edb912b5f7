#pragma once

#include "classroom/room/base/ModulePdu.h"
#include "classroom/room/base/UserInfo.h"
#include "classroom/room/base/XmlMessage.h"

enum VoteCommand : std::uint8_t {
    VOTE_CMD_NEW = 1,
    VOTE_CMD_DEL,
    VOTE_CMD_PUSHWEB, // publishes
    VOTE_CMD_FEEDBACK,
    VOTE_CMD_FINISH,
    VOTE_CMD_PUSHRESULT,
    CARD_CMD_PUBLISH = 17,
    CARD_CMD_PUBLISHRESULT,
    CARD_CMD_SUBMIT,
    CARD_CMD_FINISH,
};

struct VoteUrlPdu {
    static constexpr std::uint16_t type = 1793;
    std::string url{};
    void fields(Wire &wire) { wire(url); }
};

struct VoteCommandPdu {
    static constexpr std::uint16_t type = 1794;
    std::uint8_t command{};
    std::string id{};
    UserId sender{};
    std::string xml{};
    bool isRepeat{}; // after a rejoin. It is the top bit of the command, so a peer who knows no repeats ignores them
    void fields(Wire &wire)
    {
        auto code = std::uint8_t(command | isRepeat << 7);
        wire(code, id, sender, xml);
        command = code & 0x7F;
        isRepeat = code >> 7;
    }

    [[nodiscard]] bool IsOfCard() const { return command >= CARD_CMD_PUBLISH; }
    /// The same for a command and its repeats.
    [[nodiscard]] std::size_t Fingerprint() const;

    [[nodiscard]] bool IsSubmission() const { return command == VOTE_CMD_FEEDBACK || command == CARD_CMD_SUBMIT; }
    /// All that an attendee may send: a submission that names nobody but him, and has no totals.
    [[nodiscard]] bool IsSubmissionOf(UserId user) const;
};

/// The ids of the templates that the room has imported are the text of this resource of the session.
constexpr std::uint16_t importedTemplatesResource = 29;
