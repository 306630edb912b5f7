#pragma once

#include "classroom/room/base/ModulePdu.h"
#include "classroom/room/documents/DocEvent.h"

struct DocCommandPdu {
    static constexpr std::uint16_t type = 515;
    enum : std::uint8_t {
        PD_CMD_CLOSED = 1,
        PD_CMD_ACTIVE,
        PD_CMD_ANISTEP,
        PD_CMD_SERVER_SAVE,
        PD_CMD_SERVER_SAVE_RESP
    };
    std::uint8_t command{};
    std::uint32_t docID{};
    std::uint32_t second{}; // the page, or the result of saving
    std::uint32_t third{};  // the step, the flag of closing, or the session id of him who has asked to save
    void fields(Wire &wire) { wire(command, docID, second, third); }
};

/// 0 asks for one.
struct FileHandlePdu {
    static constexpr std::uint16_t type = 517;
    std::uint32_t handle{};
    void fields(Wire &wire) { wire(handle); }
};

struct DocUserMessagePdu {
    std::uint16_t type = 519; // 520 with the caller's flag
    UserId userId{};
    std::string userName{}, text{};
    void fields(Wire &wire) { wire(userId, userName, text); }
};

/// A document travels without its pages' data and annotations. Empty when a text is too long for the wire.
[[nodiscard]] std::string EncodeDocument(const RtDocument &document);
/// Nothing for another type, and unless all of it is there.
[[nodiscard]] std::optional<RtDocument> DecodeDocument(std::string_view data);

[[nodiscard]] std::string EncodeAnno(const RtAnno &anno);
/// Nothing for another type, the plain pointer among them. What a short one lacks is 0.
[[nodiscard]] std::optional<RtAnno> DecodeAnno(std::string_view data);
