/*
 * Splits a run of question payloads into single changes, and packs or unpacks such a run as a zlib
 * stream.
 */
#include "classroom/room/questions/qaPayloads.h"

#include <zlib.h>

namespace {

constexpr std::size_t longestHistory = 16 << 20;
constexpr std::size_t bestRatio = 1032; // that zlib can reach

Bytef *bytes(std::string &text) { return reinterpret_cast<Bytef *>(text.data()); }
const Bytef *bytes(std::string_view text) { return reinterpret_cast<const Bytef *>(text.data()); }

} // namespace

std::optional<QaChange> TakeQaChange(std::string_view &data)
{
    std::optional<QaChange> change;
    ModulePdu::Dispatch<QaQuestionPdu, QaAnswerPdu, QaPublishPdu, QaCommandPdu, QaReplyByTextPdu>(
        data, [&](auto &payload) {
            // The length is measured before the move, which may empty the strings it depends on.
            data.remove_prefix(1 + GetLength(payload));
            change = std::move(payload);
        });
    return change;
}

QaHistoryPdu PackHistory(std::string_view payloads)
{
    uLongf length = compressBound(payloads.size());
    std::string packed(length, '\0');
    packed.resize(compress(bytes(packed), &length, bytes(payloads), payloads.size()) == Z_OK ? length : 0);
    return {std::uint32_t(payloads.size()), std::move(packed)};
}

std::string UnpackHistory(const QaHistoryPdu &history)
{
    // The smallest of three limits sizes the buffer, so a false length cannot claim much memory:
    // 100 packed bytes get 103,200 at most, whatever length says. A stream that needs more makes
    // uncompress fail, and the result is empty.
    uLongf length = std::min({std::size_t(history.length), history.packed.size() * bestRatio, longestHistory});
    std::string payloads(length, '\0');
    const int result = uncompress(bytes(payloads), &length, bytes(history.packed), history.packed.size());
    payloads.resize(result == Z_OK ? length : 0);
    return payloads;
}
