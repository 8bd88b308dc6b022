/*
 * Loads arbitrary bytes as a storage image and, if they are accepted, checks that the image
 * written from them survives a second load and write unchanged.
 */
#include "base/Errors.h"
#include "core/storage/BinaryStorageLocalPrefs.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    BX::Core::Engine::BinaryStorageLocalPrefs storage(""), copy(""); // the key is empty, since nothing is saved
    try {
        storage.LoadFromBytes({data, size});
    } catch (const base::Exception&) {
        return 0;
    }
    const base::Bytes image = storage.GetAsByteArray();
    copy.LoadFromBytes(image);
    if (copy.GetAsByteArray() != image) std::abort();
    return 0;
}
