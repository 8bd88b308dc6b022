#include "base/Errors.h"
#include "engine/audio/AudioClip.h"

/// The libraries lose some bytes of an Ogg file that breaks off in its heads.
extern "C" const char* __lsan_default_suppressions() { return "leak:libvorbis"; }

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        engine::AudioClip({data, size}).Length();
    } catch (const base::FormatException&) {
    }
    return 0;
}
