#include "engine/resources/Scenes.h"

#include "base/Errors.h"
#include "engine/resources/AssetLibrary.h"
#include "engine/resources/BackgroundLoad.h"
#include "engine/resources/TextAsset.h"
#include "engine/scene/World.h"
#include "engine/template/DesignFile.h"
#include "logging/Debug.h"

namespace engine {

namespace {
class SceneLoad final : public Request {
public:
    explicit SceneLoad(std::string name) noexcept : m_name(std::move(name)) {}

    void Read(const base::Ref<TextAsset>& file) {
        if (!file) {
            Debug::LogError("There is no scene '" + m_name + "'.");
            return Complete();
        }
        const auto load = base::Make<BackgroundLoad>([self = base::Ref(this), file] {
            self->Replace(*file);
            self->Complete();
        });
        load->AddNamedIn(file->Text());
        load->Begin();
    }

private:
    void Replace(const TextAsset& file) const {
        DesignFile design{.Path = m_name, .FindAsset = AssetLibrary::FindReferred};
        World::Current().Load(m_name, ReadScene(file.Text(), design));
        for (const std::string& mistake : design.Mistakes) Debug::LogError(mistake);
    }

    const std::string m_name;
};

base::Weak<SceneLoad> s_current;
}

base::Ref<Request> Scenes::LoadAsync(std::string name) {
    const auto running = s_current.Lock();
    if (running && !running->IsDone()) throw base::InvalidOperationException("Another scene is being loaded.");
    const auto load = base::Make<SceneLoad>(name);
    const AssetLibrary& library = AssetLibrary::Current();
    const auto file = library.HolderOf(name, library.Scenes).FindAsync(name, AssetClass::Of<TextAsset>());
    file->EventCompleted += [load, file = file.Get()] { load->Read(Cast<TextAsset>(file->Found())); };
    s_current = load;
    return load;
}

}
