/*
 * Puts a cutscene object with its own camera into the scene and takes it away again, switching the
 * sound listener, the battle's cutscene flag and the water reflections along with it. ShowCutscene
 * loads the template and ShowCutsceneContinue creates the object; HideCurrentCutscene undoes both
 * and also runs from DeInit. Of the two tutorial steps at the end, one shows a cutscene by name
 * and the other frees the singleton. The original reflection layers stay in m_reflections until
 * the cutscene is hidden.
 */
#include "tutorial/steps/CutsceneManager.h"

#include "app/sound/SoundManager.h"
#include "base/Describe.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/objects/ships/DrakarRenderer.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/presentation/scenery/Water.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"
#include "game/battle/IMainManager.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/TutorialScreenPlayer.h"
#include "ui/manager/UIManager.h"

DESCRIBE(CutsceneManager, Base<engine::Component>)

void CutsceneManager::ShowCutscene(const std::string& name) {
    const auto cutscene = engine::Resources::Load<engine::SceneObject>(CutscenesFolder + name);
    // Thrown before anything has changed, so a wrong name leaves the current cutscene, the
    // reflections and the battle flag as they were.
    if (!cutscene) throw base::Exception("There is no cutscene " + name);
    EnableReflectLayers(true);
    if (auto* const battle = BattleRenderer::TryInstance()) battle->IsCutscene = true;
    ShowCutsceneContinue(*cutscene);
}

/// Flags show the colours of teams, which only exist in battles.
template <class F> static void ForEachFlag(const engine::SceneObject& cutscene, F action) {
    if (!IsBattle(GameProgram().CurrentGameState())) return;
    for (const auto& flag : cutscene.GetAllInChildren<DrakarFlagController>(engine::Inactive::Included)) action(*flag);
}

void CutsceneManager::ShowCutsceneContinue(const engine::SceneObject& cutscene) {
    TutorialScreenPlayer::ComicsCamera().Clear = engine::CameraClear::Depth; // it draws on top of the cutscene
    if (m_currentCutscene) engine::DestroyNow(m_currentCutscene);
    m_currentCutscene = engine::Instantiate(cutscene);
    // A template needs a camera, which may be inactive, because the sound listener moves to its
    // object.
    m_currentCutsceneCamera = m_currentCutscene->GetInChildren<engine::Camera>(engine::Inactive::Included);
    SoundManager::Instance().ChangeMainCamera(m_currentCutsceneCamera->GetObject());
    ForEachFlag(*m_currentCutscene, [](auto& flag) { flag.Init(); });
}

void CutsceneManager::HideCurrentCutscene() {
    // Clearing the handle first makes a second call return at once, for example when DeInit
    // follows an explicit hide.
    const auto cutscene = std::exchange(m_currentCutscene, nullptr);
    if (!cutscene) return;
    ForEachFlag(*cutscene, [](auto& flag) { flag.DeInit(); });
    auto* const battle = BattleRenderer::TryInstance();
    // The listener has to leave the cutscene's camera before DestroyNow, or it would be destroyed
    // too. If it has already moved elsewhere, it stays there. Without a battle there is no camera
    // to return to, so null is passed.
    if (SoundManager::Instance().Listener()->GetObject().IsPartOf(m_currentCutsceneCamera->GetObject())) {
        const auto camera = battle ? battle->CameraManager().MainCamera : nullptr;
        SoundManager::Instance().ChangeMainCamera(camera ? &camera->GetObject() : nullptr);
    }
    m_currentCutsceneCamera = nullptr;
    engine::DestroyNow(cutscene);
    if (battle) battle->IsCutscene = false;
    EnableReflectLayers(false);
}

void CutsceneManager::DeInit() {
    HideCurrentCutscene();
    SingletonSceneObject::DeInit();
}

void CutsceneManager::EnableReflectLayers(bool isCutscene) {
    if (!isCutscene) {
        // Taking the dictionary's contents out leaves it empty, so a second call restores nothing.
        for (const auto& [water, layers] : std::exchange(m_reflections, {}))
            if (water) water->SetReflectionLayers(layers);
        return;
    }
    // Checked only when turning reflections on: layers that were changed earlier are restored even
    // if the quality has been lowered since.
    if (QualityManager::Instance().Settings().WaterQuality == WaterMode::Simple) return;
    for (const auto& water : engine::Scene::FindAll<Water>()) {
        // When one cutscene replaces another, the water already has the added layers. Recording
        // them again would make them look like the original ones, and they would remain after the
        // cutscene.
        if (!m_reflections.ContainsKey(water)) m_reflections.Add(water, water->ReflectionLayers());
        water->AddReflectionLayers(engine::LayerMask::Of({"Terrain", "Renderer"}));
    }
}

// ---- Steps

/// Shows a cutscene until another step hides it or the screen ends.
class ShowCutsceneTutorialAction final : public InstantStep {
public:
    void DeInit() override {
        InstantStep::DeInit();
        CutsceneManager::FreeInstance();
    }
    RECORD(ShowCutsceneTutorialAction)

private:
    void OnShowing() override {
        engine::Camera& comicsCamera = TutorialScreenPlayer::ComicsCamera();
        // ShowCutscene also sets this value, but doesn't restore it.
        SetUntilEnd(comicsCamera, comicsCamera.Clear, engine::CameraClear::Depth,
                    [](engine::Camera& camera, engine::CameraClear clear) { camera.Clear = clear; });
        CutsceneManager::Instance().ShowCutscene(m_cutsceneName);
        auto* const battle = BattleRenderer::TryInstance();
        const auto arena = battle ? battle->BattleSettings() : nullptr;
        if (!arena) return;
        // By default the arena's sounds go on, and there is nothing to restore at the end.
        if (m_playEmbientSounds) return arena->PlayEmbientSounds();
        arena->StopEmbientSounds();
        RestoreAtEnd([arena] {
            if (arena) arena->PlayEmbientSounds();
        });
    }

    std::string m_cutsceneName;
    bool m_playEmbientSounds = true; // of the arena
};
DESCRIBE(ShowCutsceneTutorialAction, Base<InstantStep>, m_cutsceneName, m_playEmbientSounds)

class HideCutsceneTutorialAction final : public InstantStep {
    void OnShowing() override { CutsceneManager::FreeInstance(); }
    RECORD(HideCutsceneTutorialAction)
};
DESCRIBE(HideCutsceneTutorialAction, Base<InstantStep>)
