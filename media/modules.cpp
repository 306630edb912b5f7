#include "media/H264Decoder.h"
#include "media/H264Encoder.h"
#include "media/VoiceProcessor.h"

#include <dlfcn.h>

#include <cstdio>

namespace media {

namespace {

// Calls a factory of a module, which is loaded for good. Linked to the program, the libraries behind these would be
// loaded at every start.
template <class Made, class... Arguments>
std::unique_ptr<Made> make(const char *library, const char *factory, const Arguments &...arguments)
{
    void *module = dlopen(library, RTLD_NOW);
    void *function = module ? dlsym(module, factory) : nullptr;
    if (!function) {
        std::fprintf(stderr, "The module %s cannot be loaded: %s\n", library, dlerror());
        return nullptr;
    }
    return std::unique_ptr<Made>(reinterpret_cast<Made *(*)(const Arguments &...)>(function)(arguments...));
}

}

std::unique_ptr<H264Encoder> H264Encoder::create(const Settings &settings)
{
    return make<H264Encoder>("libmedia_codecs.so", "newH264Encoder", settings);
}

std::unique_ptr<H264Decoder> H264Decoder::create() { return make<H264Decoder>("libmedia_codecs.so", "newH264Decoder"); }

std::unique_ptr<VoiceProcessor> VoiceProcessor::create(int sampleRate)
{
    return make<VoiceProcessor>("libmedia_processing.so", "newVoiceProcessor", sampleRate);
}

}
