#include "tests/support/Fuzz.h"

#include "classroom/media/audio/AudioPlayout.h"
#include "classroom/media/video/SequenceHeader.h"
#include "classroom/media/video/UcVideoChannel.h"
#include "classroom/media/voice/voiceObjects.h"
#include "classroom/media/voice/waveFile.h"
#include "tests/classroom/support/FakeSound.h"
#include "tests/classroom/support/VideoRoom.h"

using namespace std::string_literals;

namespace {

const std::string sequenceHeader =
    "\x10\0\x10\0\x0f\x30\x25\0\1\x42\xc0\x0a\xff\xe1\0\x15\x67\x42\xc0\x0a\xda\x7b\x01\x10\0\0\3\0\x10\0\0\3\2\x88\xf1\x22\x6a\1\0\5\x68\xce\x02\x8c\x80"s;
const std::string keyFrame = "\x80\x62\0\0\0\0\0\1\0\0\0\7\0\0\0\x0b\x65\x88\x84\x3a\x26\x28\0\x09\2\xe0\x80"s;
const std::string voice =
    "\xd0\x61\0\0\0\0\0\0\0\0\0\7\x10\0\0\0\0\0\0\0"s + "\x2d\x9d\x60\x40\0\x39\xce\x70" + std::string(147, '\x5a');

void headers(std::string_view input)
{
    const media::ByteSpan bytes = media::asBytes(input);
    (void)CRTPPacket::Read(bytes);
    (void)media::RtpPacket::read(bytes);
    (void)media::h264::codedSize(bytes);
    (void)media::h264::splitAtLengths(bytes);
    (void)media::h264::ParameterSets::fromUnits(media::h264::splitAtStartCodes(bytes));
    (void)ReadWave(input);
    media::Bytes out;
    AvccToAnnexB(bytes, out);
    if (const auto header = SequenceHeader::Read(bytes))
        if (const auto sets = media::h264::ParameterSets::fromRecord(header->record))
            (void)media::h264::codedSize(sets->sps);
}

// A stream is under way; the input comes as a frame or, now and then, as its header.
void video(std::string_view input)
{
    static FunctionRenderer screen(
        [](const RenderParam &, media::ByteSpan frame) { (void)media::Bytes(frame.begin(), frame.end()); });
    static CUcVideoChannel channel(7, screen);
    static unsigned count = 0;
    if (count++ % 32 == 0) {
        channel.SetHardDecoder(count % 64 == 1);
        channel.VideoData(VIDEO_DATA_SEQUENCE_HEADER, CDataPackage(count % 3 ? sequenceHeader : input));
        channel.OnDecode();
    }
    channel.VideoData(count % 4 ? VIDEO_DATA_KEY_FRAME : VIDEO_DATA_FRAME, CDataPackage(input));
    channel.OnDecode();
}

void audio(std::string_view input)
{
    static FakeSound sound;
    static CUcIOSVoiceEngine engine;
    static std::optional<CAudioPlayout> playout;
    static unsigned count = 0;
    if (count++ % 256 == 0) {
        playout.emplace(engine).CreateChannels();
        playout->Start();
    }
    playout->Play(media::asBytes(input), 0);
    sound.play(20);
    sound.heard.clear();
}

const FuzzTarget
    headersTarget("mediaHeaders", headers,
                  {sequenceHeader, sequenceHeader.substr(8), sequenceHeader.substr(16), keyFrame, keyFrame.substr(12),
                   "RIFF\0\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x80\x3e\0\0\0\x7d\0\0\2\0\x10\0data\2\0\0\0\1\0"s});
const FuzzTarget videoTarget("videoPackets", video, {sequenceHeader, keyFrame});
const FuzzTarget audioTarget("voicePackets", audio, {voice, "\x90" + voice.substr(1), "\xd0\x6b" + voice.substr(2)});

} // namespace
