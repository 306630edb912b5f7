/*
 * Marks voice packets with their speaker's id and a key from 0 to 3, and sends them to the
 * speakers' and the listeners' channels. carry passes on the changed copies itself, so it returns
 * false for them; keyOf lends out the four keys.
 */
#include "service/classroom/modules/VoiceKeeper.h"

#include "classroom/media/audio/voicePackets.h"
#include "classroom/room/audio/ModuleAudio.h"
#include "service/classroom/Session.h"

using namespace std::chrono_literals;

namespace service::classroom {

bool VoiceKeeper::carry(const Peer &peer, const CUcSvrSessAppData &unit)
{
    std::string packet = unit.data.FlattenPackage();
    if (packet.size() < voicePackets::headerLength)
        return true; // clients play none of it
    const auto key = unit.channelId == session.channel(ModuleAudio::speakerChannel) ? keyOf(peer) : std::nullopt;
    if (!key)
        return false;
    // Clients know the speaker by the last word of the header, so it is not left to him.
    constexpr std::size_t behindHeader = media::RtpHeader::size;
    // The lowest byte goes last: 0x01020304 is written as 01 02 03 04.
    for (std::size_t byte = 0; byte < 4; ++byte)
        packet[behindHeader - 1 - byte] = char(peer.id >> 8 * byte);
    // The key takes the upper four bits and the lower stay: key 2 turns 0x5A into 0x2A.
    packet[behindHeader] = char(*key << 4 | (packet[behindHeader] & 0xF));
    for (const std::string_view name : {ModuleAudio::speakerChannel, ModuleAudio::listenChannel})
        session.pass(session.channel(name), {unit.source, 0, unit.flags, CDataPackage(packet)});
    return false;
}

std::optional<int> VoiceKeeper::keyOf(const Peer &speaker)
{
    const auto now = EngineClock::now();
    auto voice = std::ranges::find(voices, speaker.id, &Voice::speaker);
    if (voice == voices.end()) {
        const auto stays = [&](const Voice &each) { return !speaker.isStaff || each.isStaff; };
        // False sorts before true, so for the staff the others' keys come first, and among equals
        // the one silent longest. A fifth voice gets nothing while all four were heard within the
        // second, unless it is staff and one of them is not.
        voice = std::ranges::min_element(voices, {},
                                         [&](const Voice &each) { return std::pair(stays(each), each.lastHeard); });
        if (voice->speaker && stays(*voice) && now - voice->lastHeard < 1s)
            return std::nullopt;
    }
    *voice = {speaker.id, speaker.isStaff, now};
    return int(voice - voices.begin());
}

}
