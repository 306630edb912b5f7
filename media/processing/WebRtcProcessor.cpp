/*
 * Runs mono sound through WebRTC's audio processing in pieces of ten milliseconds. What is played
 * goes in through played() as the reference for echo cancelling, and what is recorded is changed
 * in place by clean(). Both use the same frame as a buffer, so one mutex guards it, the processing
 * and its settings. The exported function at the end makes the object for the loader in
 * modules.cpp.
 */
#include "media/VoiceProcessor.h"

#include <webrtc/modules/audio_processing/include/audio_processing.h>
#include <webrtc/modules/interface/module_common_types.h>

#include <algorithm>
#include <mutex>

namespace media {

namespace {

using namespace webrtc;

class WebRtcProcessor : public VoiceProcessor
{
public:
    // A hundredth of a second: at 16000 samples per second a piece is 160 samples. The frame's
    // format is set once here and holds for both directions.
    explicit WebRtcProcessor(int sampleRate) : piece(sampleRate / 100)
    {
        Config config; // owns what it is given
        config.Set(new DelayAgnostic(true));
        config.Set(new ExtendedFilter(true));
        config.Set(new ExperimentalAgc(false));
        processing.reset(AudioProcessing::Create(config));
        frame.sample_rate_hz_ = sampleRate;
        frame.num_channels_ = 1;
        frame.samples_per_channel_ = piece;
    }

    // Creation can fail, and the other methods use the processing without checking, so this has to
    // be asked before the object is handed out.
    bool works() const { return processing != nullptr; }

    void configure(const Options &options) override
    {
        const std::lock_guard lock(mutex);
        processing->high_pass_filter()->Enable(options.cancelEcho);
        processing->echo_cancellation()->set_suppression_level(EchoCancellation::kHighSuppression);
        processing->echo_cancellation()->Enable(options.cancelEcho);
        processing->noise_suppression()->set_level(NoiseSuppression::kLow);
        processing->noise_suppression()->Enable(options.suppressNoise);
        processing->gain_control()->set_mode(options.gain == Gain::Fixed ? GainControl::kFixedDigital
                                                                         : GainControl::kAdaptiveDigital);
        processing->gain_control()->Enable(options.gain != Gain::Off);
        // The likelihood is that of a piece being taken for voice, so aggressive detection needs
        // the low one: it lets less noise pass as speech.
        processing->voice_detection()->set_likelihood(options.detection == Detection::Aggressive
                                                          ? VoiceDetection::kLowLikelihood
                                                          : VoiceDetection::kHighLikelihood);
        processing->voice_detection()->Enable(options.detection != Detection::Off);
    }

    void played(SampleSpan samples) override
    {
        const std::lock_guard lock(mutex);
        // A rest shorter than a piece is not analysed, nor kept for the next call.
        for (; samples.size() >= piece; samples = samples.subspan(piece)) {
            std::copy_n(samples.begin(), piece, frame.data_);
            processing->AnalyzeReverseStream(&frame);
        }
    }

    bool clean(std::span<std::int16_t> samples, std::chrono::milliseconds delay) override
    {
        const std::lock_guard lock(mutex);
        // With detection off everything counts as voiced. With it on, one voiced piece is enough
        // for the whole span.
        bool voiced = !processing->voice_detection()->is_enabled();
        for (; samples.size() >= piece; samples = samples.subspan(piece)) {
            // With a delay of 40 ms and three pieces, the first is given 40 + 10 * 2 = 60 ms, the
            // second 50 and the last 40.
            std::copy_n(samples.begin(), piece, frame.data_);
            // A piece has also waited for those behind it.
            processing->set_stream_delay_ms(int(delay.count() + 10 * (samples.size() / piece - 1)));
            processing->ProcessStream(&frame); // leaves the piece as it is when it fails
            std::copy_n(frame.data_, piece, samples.begin());
            voiced = voiced || processing->voice_detection()->stream_has_voice();
        }
        return voiced;
    }

private:
    const std::size_t piece;
    std::mutex mutex;
    std::unique_ptr<AudioProcessing> processing;
    AudioFrame frame;
};

}

// C linkage keeps the name plain for dlsym. The rate comes by reference because make() calls the
// function through a type that takes const references; a mismatch would not be noticed by the
// compiler.
extern "C" VoiceProcessor *newVoiceProcessor(const int &sampleRate)
{
    if (sampleRate != 8000 && sampleRate != 16000 && sampleRate != 32000 && sampleRate != 48000)
        return nullptr;
    auto processor = std::make_unique<WebRtcProcessor>(sampleRate);
    // The caller takes ownership and puts the pointer into a unique_ptr; null means that there is
    // no processor.
    return processor->works() ? processor.release() : nullptr;
}

}
