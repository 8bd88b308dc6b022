#include "engine/template/DesignFile.h"

/// Templates, scenes and data assets, as archives from the web bring them too.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    engine::DesignFile file;
    ReadTemplate(text, file);
    ReadScene(text, file);
    ReadDataAsset(text, file);
    return 0;
}
