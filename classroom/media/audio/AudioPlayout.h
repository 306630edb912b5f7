#pragma once

#include "classroom/media/audio/AudioEngine.h"
#include "classroom/media/audio/voicePackets.h"
#include "classroom/media/common/FrameStatistics.h"
#include "classroom/media/voice/voiceInterfaces.h"

/// Gives each remote stream a playing channel of the voice engine. The first five keys keep theirs for good; the last
/// of the five plays only during a test of the devices.
class CAudioPlayout
{
public:
    explicit CAudioPlayout(IVOE_Engine &engine) : engine(engine) {}
    ~CAudioPlayout();

    bool CreateChannels();
    /// False when a channel does not play.
    bool Start();
    void Stop();
    int TestChannel() const { return m_pPlayChannel.back().channel_id; }

    int Play(media::ByteSpan wire, std::uint32_t ownSrcId);
    /// A stream that has stopped is still reported four times.
    void ReportLevels(IAudioEngineSink &sink);

private:
    struct Record {
        int channel_id = -1;
        int key = -1;
        std::uint32_t srcId = 0;
        int reportsDue = 0;
        voicePackets::Splitter splitter;
        CFrameStatistics statistics;
    };

    std::span<Record> Speakers() { return std::span(m_pPlayChannel).first(m_pPlayChannel.size() - 1); }
    Record *RecordFor(int key);

    IVOE_Engine &engine;
    std::array<Record, 5> m_pPlayChannel;
};
