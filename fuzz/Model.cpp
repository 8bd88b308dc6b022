#include "engine/resources/Model.h"

#include "base/Errors.h"
#include "engine/render/Material.h"
#include "engine/resources/ModelFile.h"

/// The input is the JSON of a model, a zero byte, and its binary data. The file header is generated, since hardly any
/// input would have the correct lengths.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const uint8_t *const end = data + size, *const zero = std::find(data, end, 0);
    const base::ByteView numbers(std::min(zero + 1, end), end);
    try {
        engine::Model::Read(engine::MakeModelFile({data, zero}, numbers))
            .MakeTemplate(/*findMaterial*/ [](const std::string&) { return nullptr; });
    } catch (const base::FormatException&) {
    }
    return 0;
}
