// From mouth to ear in a call on loopback, against the bare sound devices' own loop. A private sound server leads its
// speaker back into its microphone; the time runs from a word's leaving the microphone until it is heard there again.

#include "bench/running.h"
#include "messaging/calls/sockets/KeptSockets.h"
#include "messaging/calls/voice/VoeClient.h"
#include "platform/device/Microphone.h"
#include "platform/device/Speaker.h"
#include "tests/media/specimen.h"
#include "tests/support/PrivatePulse.h"

#include <QApplication>

using namespace std::chrono_literals;

namespace {

constexpr int listeningTime = 12000; // milliseconds
const device::SoundOptions options{.rate = CallSound::rate};

/// All of its callbacks come on the devices' one thread.
class Booth : public CallSound
{
public:
    /// Says a word every second, in place of what the microphone hears.
    Device openMicrophone(Heard heard, Failed failed) override
    {
        const auto hear = [=, this](media::SampleSpan piece) {
            if (said && media::peak(piece) > 1000)
                delays.push_back(Clock::now() - *std::exchange(said, {}));
            const std::size_t at = pieces++ % 100 * piece.size();
            if (at == 0)
                said = Clock::now();
            heard(std::span(word).subspan(at, piece.size()));
        };
        return std::make_shared<device::Microphone>(options, hear, failed);
    }

    Device openSpeaker(Fill fill, Failed failed) override
    {
        return std::make_shared<device::Speaker>(options, fill, failed);
    }
    int delayMs() const override { return 2 * device::soundBufferMs; }

    /// Once the devices are closed.
    long median()
    {
        std::ranges::sort(delays);
        return delays.empty() ? -1 : delays[delays.size() / 2].count();
    }

private:
    static media::Samples oneWord()
    {
        media::Samples second = specimen::speech(100, 140, rate);
        second.resize(rate);
        return second;
    }

    const media::Samples word = oneWord();
    std::size_t pieces = 0;
    std::optional<Clock::Duration> said;
    std::vector<Clock::Duration> delays;
};

/// One party has only the booth's microphone, the other only its speaker.
struct Half : CallSound {
    Half(Booth &booth, bool speaks) : booth(booth), speaks(speaks) {}

    Device openMicrophone(Heard heard, Failed failed) override
    {
        return speaks ? booth.openMicrophone(heard, failed) : nullptr;
    }
    Device openSpeaker(Fill fill, Failed failed) override { return speaks ? nullptr : booth.openSpeaker(fill, failed); }
    int delayMs() const override { return booth.delayMs(); }

    Booth &booth;
    const bool speaks;
};

void fail(const QString &why) { qFatal("%s", qPrintable(why)); }

void loopBare(Booth &booth)
{
    media::Samples waiting;
    const auto microphone = booth.openMicrophone(
        [&](media::SampleSpan piece) {
            if (media::peak(piece) > 0)
                waiting.insert(waiting.end(), piece.begin(), piece.end());
        },
        fail);
    const auto speaker = booth.openSpeaker(
        [&](std::span<std::int16_t> piece) {
            const std::size_t count = std::min(piece.size(), waiting.size());
            std::copy_n(waiting.begin(), count, piece.begin());
            waiting.erase(waiting.begin(), waiting.begin() + count);
        },
        fail);
    runFor(listeningTime);
}

void loopThroughCall(Booth &booth)
{
    const Endpoint here{QHostAddress::LocalHost, service::ChildServer::freePort()};
    const Endpoint there{QHostAddress::LocalHost, service::ChildServer::freePort()};
    Half mouth(booth, true), ear(booth, false);
    KeptSockets none;
    const auto caller = VoeClient::Register({here, there}, none, mouth, fail);
    const auto callee = VoeClient::Register({there, here}, none, ear, fail);
    if (!caller || !callee)
        fail("The voice cannot start.");
    caller->FullDuplexSpeech();
    runFor(listeningTime);
}

}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    if (!PrivatePulse::use())
        return 1;
    Booth bare, call;
    loopBare(bare);
    loopThroughCall(call);
    std::printf("mouth to ear   %ld ms, the bare devices %ld ms: %ld ms more\n", call.median(), bare.median(),
                call.median() - bare.median());
}
