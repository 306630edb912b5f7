/*
 * Describes the units by which a room's sequences are created, joined, left, paused and reported,
 * and the holder that decodes them. A body is laid out by the fields method of its struct, and the
 * static type picks the struct in CUcRoomModulePduBase::DecodePdu. Unlike the units of a room or
 * session, these have no source and channelId, which travel in the envelope around them. Most name
 * a sequence by index; the definitions and the broadcast text do not. Items travel bare, in lists,
 * or behind a word that says whether one is there.
 */
#pragma once

#include "classroom/conference/units/AnyPdu.h"

/// A unit between a room's sequences and their server. It rides in a CUcRoomAppDataBase; the types are a space of their
/// own. `index` tells which of the room's sequences is meant.
class CUcRoomModulePduBase : public AnyPdu
{
public:
    using AnyPdu::AnyPdu;

    /// Answers 0, and no unit for an unknown type. A body that ends early gives a unit as far as it was read.
    static int DecodePdu(CDataPackage &package, CUcRoomModulePduBase &pdu);
};

struct SequenceItem {
    // The default of value has all bits set and not 0, so an item that never got a value differs
    // from one that was given 0.
    std::uint32_t userId{}, value{0xFFFFFFFF};
    std::string key{}, data{};
    std::uint8_t itemType{}; // 1 is exempt from the sequence's limits
    void fields(Wire &wire) { wire(userId, value, key, data, itemType); }
};

struct SequenceDefinition {
    std::uint32_t first{}, maxItems{}, maxItemsPerUser{}, fourth{};
    bool flag{};
    // The four numbers come before the flag, which is read with Truth::Positive and not with the
    // default that most flags of these units use.
    void fields(Wire &wire) { wire(first, maxItems, maxItemsPerUser, fourth).flag(flag, Truth::Positive); }
};

/// A word that tells whether an item follows, and the item.
inline void optionalItem(Wire &wire, std::optional<SequenceItem> &item, Truth truth = Truth::NonZero)
{
    // On writing, the item decides the word. On reading, flag replaces present with what arrived,
    // so the initial value no longer counts.
    bool present = item.has_value();
    wire.flag(present, truth);
    // Has to come after the flag, because present tells whether there is an item to handle at all.
    // With no item the body goes on directly after the word.
    wire.optional(item, present);
}

template <std::uint16_t Type>
struct SequenceDefinitionsUnit {
    static constexpr std::uint16_t type = Type;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::vector<SequenceDefinition> definitions{};
    // The element type std::int32_t is named here, while the other lists of these units leave it
    // at the default. Keep it when changing this line, as it is part of how the list is laid out.
    void fields(Wire &wire) { wire.list<std::int32_t>(definitions, Damage::Ignored); }
};
using CUcRoomModuleCreateSequenceRqst = SequenceDefinitionsUnit<11>;
using CUcRoomModuleCreateSequencenotify = SequenceDefinitionsUnit<12>;

// Five units need no more than the sequence they are meant for. Pausing (38) and resuming (39)
// have identical bodies, so the type number alone tells them apart.
template <std::uint16_t Type>
struct SequenceIndexUnit {
    static constexpr std::uint16_t type = Type;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t index{};
    void fields(Wire &wire) { wire(index); }
};
using CUcRoomModulecancelallsequencerqst = SequenceIndexUnit<36>;
using CUcRoomModulepauseautoselectrqst = SequenceIndexUnit<38>;
using CUcRoomModuleresumeautoselectrqst = SequenceIndexUnit<39>;
using CUcRoomModulepauseautoselectrspn = SequenceIndexUnit<42>;
using CUcRoomModuleresumeautoselectrspn = SequenceIndexUnit<43>;

template <std::uint16_t Type>
struct SequenceUserUnit {
    static constexpr std::uint16_t type = Type;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t index{}, userId{};
    void fields(Wire &wire) { wire(index, userId); }
};
using CUcRoomModultRegisterSequenceRqst = SequenceUserUnit<30>;
using CUcRoomModulecancelothersequencerqst = SequenceUserUnit<37>;
using CUcRoomModulemanualunselectcurrentrqst = SequenceUserUnit<41>;

// Names one entry of a sequence by its string key instead of by a user's id, as SequenceUserUnit
// does.
template <std::uint16_t Type>
struct SequenceKeyUnit {
    static constexpr std::uint16_t type = Type;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t index{};
    std::string key{};
    void fields(Wire &wire) { wire(index, key); }
};
using CUcRoomModulecancelSequencerqst = SequenceKeyUnit<35>;
using CUcRoomModuleSetSequenceFirst = SequenceKeyUnit<45>;

template <std::uint16_t Type>
struct SequenceCurrentUnit {
    static constexpr std::uint16_t type = Type;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t index{};
    std::optional<SequenceItem> item{};
    // The index is written by the inner call before optionalItem runs. For index 2 and no item the
    // body is the word 2 and a false flag, and nothing follows.
    void fields(Wire &wire) { optionalItem(wire(index), item); }
};
using CUcRoomModulecurrentselectrspn = SequenceCurrentUnit<44>;
using CUcRoomModulecurrentremoverqst = SequenceCurrentUnit<50>;
using CUcRoomModulecurrentremoveconfirm = SequenceCurrentUnit<51>;

// Like SequenceCurrentUnit with one more word between the index and the presence flag, so a reader
// of one shape would take that word of the other for the flag.
template <std::uint16_t Type>
struct SequenceOtherUnit {
    static constexpr std::uint16_t type = Type;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t index{}, second{};
    std::optional<SequenceItem> item{};
    void fields(Wire &wire) { optionalItem(wire(index, second), item); }
};
using CUcRoomModuleRequestforOtherSequenceRspn = SequenceOtherUnit<53>;
using CUcRoomModuleCancelOtherSequenceRspn = SequenceOtherUnit<54>;

struct CUcRoomModuleRegisterSequenceRspn {
    static constexpr std::uint16_t type = 31;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t index{}, second{};
    // Not the presence word of current. The two stand next to each other in the body, this one
    // first.
    bool flag{};
    std::optional<SequenceItem> current{};
    std::vector<SequenceItem> items{};
    void fields(Wire &wire)
    {
        // Two flags follow each other with different truths: the first uses the default, and the
        // one that announces current uses Truth::Positive.
        optionalItem(wire(index, second).flag(flag), current, Truth::Positive);
        // A statement of its own because optionalItem returns nothing to chain on. The list comes
        // after current here, whereas CUcRoomModuleSequencePublish puts it before.
        wire.list(items, Damage::Ignored);
    }
};

struct CUcRoomModuleSequencePublish {
    static constexpr std::uint16_t type = 32;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t index{}, first{}, second{};
    std::vector<SequenceItem> items{};
    std::optional<SequenceItem> current{};
    // The argument is evaluated first, so the three words and the list are handled before the
    // optional item. The presence word thus stands behind a list of varying length.
    void fields(Wire &wire) { optionalItem(wire(index, first, second).list(items, Damage::Ignored), current); }
};

struct CUcRoomModuleRequestSequencerspn {
    static constexpr std::uint16_t type = 33;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    // The result starts as an error and not as 0, so a body that ends after the index doesn't look
    // like a success.
    std::uint32_t index{}, result{UC_ERROR_WRONG_STATE};
    void fields(Wire &wire) { wire(index, result); }
};

struct CUcRoomModuleReqestforotherSequencerqst {
    static constexpr std::uint16_t type = 34;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t index{}, userId{};
    bool forceFirst{};
    SequenceItem item{};
    // The item is part of the body without a presence word, so it must not be passed through
    // optionalItem as in the answers 53 and 54.
    void fields(Wire &wire) { wire(index, userId).flag(forceFirst)(item); }
};

struct CUcRoomModulemanualselectrqst {
    static constexpr std::uint16_t type = 40;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t index{}, userId{};
    std::string key{};
    void fields(Wire &wire) { wire(index, userId, key); }
};

// Carries the whole item, where the manual selection 40 names it by userId and key.
struct CUcRoomModulemanualselectcurrentrqstex {
    static constexpr std::uint16_t type = 46;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t index{};
    SequenceItem item{};
    void fields(Wire &wire) { wire(index, item); }
};

struct CUcRoomModuleSetSequencefirstNotify {
    static constexpr std::uint16_t type = 52;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t index{}, second{};
    std::string key{};
    void fields(Wire &wire) { wire(index, second, key); }
};

// Has no index, so it isn't tied to one sequence. The body is a package and not a string, and
// turning it into text is left to the receiver.
struct CUcRoomModuleBroadmsgNotify {
    static constexpr std::uint16_t type = 110;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    CDataPackage text{};
    void fields(Wire &wire) { wire(text); }
};
