/*
 * Reads arbitrary bytes as a ZIP archive; only an IOException is tolerated.
 */
#include "base/Zip.h"

#include "base/Errors.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        base::ReadZip({data, size}, /*maxSize*/ 1 << 20);
    } catch (const base::IOException&) {
    }
    return 0;
}
