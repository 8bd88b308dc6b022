/*
 * Loads the input as a picture file and accepts a FormatException as the answer to broken data.
 */
#include "engine/assets/Picture.h"

#include "base/Errors.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        engine::Picture::FromFile({data, size});
    } catch (const base::FormatException&) {
    }
    return 0;
}
