#include "base/Errors.h"
#include "engine/audio/AudioClip.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        engine::AudioClip({data, size}).Length();
    } catch (const base::FormatException&) {
    }
    return 0;
}
