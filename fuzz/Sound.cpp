#include "base/Errors.h"
#include "engine/audio/AudioClip.h"

/// The libraries leak some bytes if an Ogg file ends within its headers.
extern "C" const char* __lsan_default_suppressions() { return "leak:libvorbis"; }

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        engine::AudioClip({data, size}).Length();
    } catch (const base::FormatException&) {
    }
    return 0;
}
