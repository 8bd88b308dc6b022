#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/template/DesignFile.h"
#include "engine/template/Instantiate.h"

namespace {

using namespace engine;

/// Templates that are separated by zero bytes. They refer to each other by number.
class Files {
public:
    explicit Files(std::string_view text) : m_texts(base::Split(text, std::string_view("\0", 1))) {}
    base::Ref<Object> Find(std::string_view name) {
        const auto number = base::TryParse<uint32_t>(name);
        if (!number || *number >= m_texts.size()) return nullptr;
        if (const auto [existing, isNew] = m_templates.try_emplace(*number); !isNew) return existing->second;
        DesignFile file{.FindAsset = [this](auto other, auto&) { return Find(other); }};
        return m_templates[*number] = ReadTemplate(m_texts[*number], file);
    }

private:
    const std::vector<std::string_view> m_texts;
    std::map<uint32_t, base::Ref<Object>> m_templates; // null while the template is being created
};

}

/// Reads templates, scenes and data assets, since downloaded archives can contain them. The first template is
/// instantiated.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static Application& application = *new Application({.IsHeadless = true});
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    DesignFile file;
    ReadScene(text, file);
    ReadDataAsset(text, file);
    if (const auto first = base::As<SceneObject>(Files(text).Find("0"))) {
        SceneObject& object = Instantiate(*first);
        application.Step(0.1);
        application.Step(0.1);
        Destroy(object);
    }
    application.Step(0.1);
    return 0;
}
