#include "engine/resources/Archive.h"

#include "base/Text.h"
#include "base/Zip.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"

/// The input is the manifest of an archive and its templates "0.json" and so on, separated by zero bytes.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace engine;
    static Application& application = *new Application({.IsHeadless = true});
    std::vector<base::PackedFile> files;
    for (const std::string_view text :
         base::Split({reinterpret_cast<const char*>(data), size}, std::string_view("\0", 1)))
        files.push_back({files.empty() ? "manifest.json" : std::to_string(files.size() - 1) + ".json",
                         base::ToBytes(base::AsBytes(text))});
    if (const auto archive = Archive::Open(base::WriteZip(files)))
        for (const std::string& name : archive->Names()) archive->Load<SceneObject>(name);
    application.Step(0.1);
    return 0;
}
