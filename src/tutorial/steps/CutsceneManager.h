#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "core/collections/BXDictionary.h"
#include "engine/render/Camera.h"

class Water;

/// Puts a staged scene with a camera of its own into the world for a while, one at a time. Its template lies in
/// templates/cutscenes/.
///
///     CutsceneManager::Instance().ShowCutscene("landing");
class CutsceneManager final : public BX::Core::Engine::SingletonSceneObject<CutsceneManager> {
public:
    static constexpr const char* CutscenesFolder = "templates/cutscenes/";

    /// Shows a scene in place of the present one. Throws when there is no such template.
    void ShowCutscene(const std::string& name);
    void ShowCutsceneContinue(const engine::SceneObject& cutscene);
    void HideCurrentCutscene();
    /// Meanwhile water mirrors no more than the ground and what stands on it.
    void EnableReflectLayers(bool isCutscene);
    RECORD(CutsceneManager)

private:
    void DeInit() override;

    engine::Handle<engine::SceneObject> m_currentCutscene;
    engine::Handle<engine::Camera> m_currentCutsceneCamera;
    BXDictionary<engine::Handle<Water>, engine::LayerMask> m_reflections; // before it
};
