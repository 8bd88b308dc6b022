#include "base/Deflate.h"
#include "base/Errors.h"
#include "protocol/battle/ReplayRecorder.h"

/// The input is the uncompressed content of a replay file.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        ZR_Core::ReplayUtils::DeserializeReplay(base::Deflate({data, size}));
    } catch (const base::Exception&) {
    }
    return 0;
}
