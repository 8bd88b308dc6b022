#include "engine/resources/Model.h"

#include "base/Errors.h"
#include "engine/render/Material.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        engine::Model::Read({data, size}).MakeTemplate([](const std::string&) { return nullptr; });
    } catch (const base::FormatException&) {
    }
    return 0;
}
