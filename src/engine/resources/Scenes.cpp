/*
 * Loads a scene in a chain of callbacks: find its text, parse the JSON through
 * MainThreadWork::Prepare, load the assets it names, create the objects in steps of long work, and
 * hand them to the World. SceneLoad is both the request that callers wait for and the state shared
 * by these steps, which keep it alive through their references. A missing or malformed file is
 * logged and completes the request too, so waiting routines go on.
 */
#include "engine/resources/Scenes.h"

#include "base/Errors.h"
#include "engine/assets/TextAsset.h"
#include "engine/resources/AssetLibrary.h"
#include "engine/resources/BackgroundLoad.h"
#include "engine/routine/MainThread.h"
#include "engine/routine/MainThreadWork.h"
#include "engine/scene/World.h"
#include "engine/template/DesignFile.h"
#include "logging/Debug.h"

namespace engine {

namespace {
class SceneLoad final : public Request {
public:
    explicit SceneLoad(std::string name) noexcept : m_name(std::move(name)) {}

    void Read(const base::Ref<TextAsset>& file) {
        if (!file) return Fail("There is no scene '" + m_name + "'.");
        MainThreadWork::Prepare([self = base::Ref(this), file] {
            try {
                const auto design =
                    std::make_shared<base::Json>(base::Json::Parse(file->Text(), base::JsonSource::HandWritten));
                MainThread::Post([=, names = BackgroundLoad::NamesIn(*design)] { self->LoadAssets(names, design); });
            } catch (const base::JsonException& error) {
                // The message is copied here, because `error` no longer exists when the posted
                // work runs.
                MainThread::Post([self, reason = error.Message()] { self->Fail(self->m_name + ": " + reason); });
            }
        });
    }

private:
    void LoadAssets(const std::vector<std::string>& names, const std::shared_ptr<base::Json>& design) {
        const auto load = base::Make<BackgroundLoad>([self = base::Ref(this), design](const BackgroundLoad&) {
            MainThreadWork::Add(self->Replace(std::move(*design)));
        });
        load->Add(names);
        load->Begin();
    }

    Routine<> Replace(base::Json design) {
        const auto objects = co_await ReadSceneInSteps(std::move(design), {m_name, AssetLibrary::FindReferenced});
        // The current scene stays until all new objects have been read. Completing after the
        // replacement lets waiting code find the new scene.
        World::Current().Load(m_name, objects);
        Complete();
    }

    void Fail(const std::string& reason) {
        Debug::LogError(reason);
        Complete();
    }

    const std::string m_name;
};

// Weak, so that a finished load isn't kept alive; LoadAsync treats an expired one like a completed
// one.
base::Weak<SceneLoad> s_currentLoad;
}

base::Ref<Request> Scenes::LoadAsync(std::string name) {
    const auto running = s_currentLoad.Lock();
    if (running && !running->IsDone()) throw base::InvalidOperationException("Another scene is being loaded.");
    const auto load = base::Make<SceneLoad>(name);
    const AssetLibrary& library = AssetLibrary::Current();
    const auto file = library.FindStore(name, library.Scenes).FindAsync(name, AssetClass::Of<TextAsset>());
    // The handler holds `file` as a plain pointer, since a reference would make the request own
    // itself through its own event.
    file->EventCompleted += [load, file = file.Get()] { load->Read(Cast<TextAsset>(file->Found())); };
    s_currentLoad = load;
    return load;
}

}
