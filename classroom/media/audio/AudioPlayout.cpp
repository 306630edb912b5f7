/*
 * Plays the room's packets, with one voice engine channel for each key found in them.
 * CreateChannels must come first, as it fills in the channel ids that the other methods use. Play
 * then finds the record of a packet's key, brings the packet into RTP form and hands it to that
 * record's channel, and ReportLevels reads the levels back from the same records.
 */
#include "classroom/media/audio/AudioPlayout.h"

#include "classroom/base/LogWrapper.h"

#include <algorithm>

CAudioPlayout::~CAudioPlayout()
{
    for (const Record &record : m_pPlayChannel)
        engine.DeleteWriteChann(record.channel_id);
}

bool CAudioPlayout::CreateChannels()
{
    for (int i = 0; Record & record : m_pPlayChannel) {
        if (engine.CreateWriteChann(record.channel_id) != 0) {
            UC_LOG(Error, "can not create. i=" << i << " this=" << this);
            return false;
        }
        record.statistics.Start("webrtc_receive channel " + std::to_string(record.channel_id), 3000);
        UC_LOG(Info, "CUcAudioEngine.Init.for  m_pPlayChannel[i].channel_id=" << record.channel_id << ",i=" << i);
        ++i;
    }
    return true;
}

bool CAudioPlayout::Start()
{
    for (int i = 0; const Record &record : Speakers()) {
        engine.SetRxNsStatus(record.channel_id, true);
        const int result = engine.StartWriter(record.channel_id);
        UC_LOG(Info,
               "CUcAudioEngine.StartSpeaker.for  m_pPlayChannel[i].channel_id=" << record.channel_id << ",i=" << i
                                                                                << ",rv=" << result);
        // The channels before the failed one go on playing; StartSpeaker calls Stop to end them.
        if (result != 0)
            return false;
        ++i;
    }
    return true;
}

void CAudioPlayout::Stop()
{
    for (const Record &record : Speakers())
        engine.StopWriter(record.channel_id);
}

int CAudioPlayout::Play(media::ByteSpan wire, std::uint32_t ownSrcId)
{
    using namespace voicePackets;
    // This must come before the header is read, as the result of the read is dereferenced
    // unchecked.
    if (wire.size() < headerLength)
        return VOE_FAILED;
    const media::RtpHeader header = *media::RtpHeader::read(wire);
    // Our own packets are dropped before RecordFor, so they never use up one of the five records.
    if (header.ssrc == ownSrcId)
        return 0;
    Record *record = RecordFor(channelKey(wire));
    if (!record)
        return VOE_FAILED;
    record->srcId = header.ssrc;
    // Each packet renews the four reports. With a report every 200 ms, a stream that ends is
    // reported for about 800 ms more.
    record->reportsDue = 4;
    record->statistics.Count();

    if (header.version == 2) {
        for (const media::Bytes &packet : record->splitter.Split(header, wire.subspan(splitHeaderLength)))
            engine.ReceivedRTPPacket(record->channel_id, packet);
        return 0;
    }
    const media::Bytes packet = toRtp(header, wire.subspan(headerLength));
    if (packet.size() >= shortestPacket)
        return engine.ReceivedRTPPacket(record->channel_id, packet);
    UC_LOG(Error, "webrtc receive speex len " << packet.size() << "less then 25");
    return 0;
}

void CAudioPlayout::ReportLevels(IAudioEngineSink &sink)
{
    for (Record &record : Speakers()) {
        if (record.reportsDue == 0)
            continue;
        unsigned level = 0;
        engine.GetSpeechOutputLevel(record.channel_id, level);
        --record.reportsDue;
        sink.OnSpeakerLevelIndication(record.srcId, level * 10);
    }
}

// Records are taken from the front, so a key's own comes before any free one.
CAudioPlayout::Record *CAudioPlayout::RecordFor(int key)
{
    // Keys are never given back, so the used records lie in front. With keys 3, 8, -1, -1, -1, key
    // 8 finds the second record and key 5 takes the third. A sixth key finds nothing, and Play
    // fails for it.
    const auto found =
        std::ranges::find_if(m_pPlayChannel, [&](const Record &record) { return record.key == key || record.key < 0; });
    if (found == m_pPlayChannel.end())
        return nullptr;
    found->key = key;
    return &*found;
}
