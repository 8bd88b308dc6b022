#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "core/collections/BXDictionary.h"
#include "engine/render/Camera.h"

class Water;

/// Shows cutscenes, one at a time. Each is an object with its own camera; its template is in templates/cutscenes/.
///
///     CutsceneManager::Instance().ShowCutscene("trollheim");
class CutsceneManager final : public BX::Core::Engine::SingletonSceneObject<CutsceneManager> {
public:
    static constexpr const char* CutscenesFolder = "templates/cutscenes/";

    /// Replaces the current cutscene. Throws if the template doesn't exist.
    void ShowCutscene(const std::string& name);
    /// The second half of ShowCutscene, with the loaded template.
    void ShowCutsceneContinue(const engine::SceneObject& cutscene);
    void HideCurrentCutscene();
    /// During a cutscene, water also reflects the terrain and the objects on it.
    void EnableReflectLayers(bool isCutscene);
    RECORD(CutsceneManager)

private:
    void DeInit() override;

    engine::Handle<engine::SceneObject> m_currentCutscene;
    engine::Handle<engine::Camera> m_currentCutsceneCamera;
    BXDictionary<engine::Handle<Water>, engine::LayerMask> m_reflections; // the original values
};
