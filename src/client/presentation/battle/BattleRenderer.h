#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "client/presentation/battle/BattleSettings.h"
#include "client/presentation/battle/BattleStage.h"
#include "client/presentation/battle/DelayRendererController.h"
#include "client/presentation/battle/RendererObject.h"
#include "client/presentation/camera/CameraManager.h"
#include "client/presentation/effects/DecalManager.h"
#include "client/presentation/outlines/OutlineManager.h"
#include "game/battle/session/BattleController.h"

class CharacterAnimationSettings;
class CharactersRenderer;
class WeaponsRenderer;

/// Shows a battle: it owns what shows the fighters, their weapons and all that stands in the arena. All of it follows
/// the logic, which knows nothing of it. Each battle has its own.
class BattleRenderer final : public BX::Core::Engine::SingletonSceneObject<BattleRenderer> {
public:
    BattleRenderer();
    ~BattleRenderer() override;

    bool IsCutscene = false;
    bool IsGameBegin() const noexcept { return m_isGameBegin; }
    base::Ptr<::BattleController> BattleController() const noexcept { return m_battleController; }
    /// None when the arena has none.
    const engine::Handle<::BattleSettings>& BattleSettings() const noexcept { return m_battleSettings; }

    ::DelayRendererController DelayRendererController;
    ::OutlineManager OutlineManager;
    ::DecalManager DecalManager;
    base::Ref<::WeaponsRenderer> WeaponsRenderer;
    base::Ref<::CharactersRenderer> CharactersRenderer;
    ::CameraManager& CameraManager() noexcept { return m_cameraManager; }

    // After the same steps of the battle itself.

    void GameBegin(::BattleController& battleController);
    void Tick();
    void LateTick();
    /// While the objects of the logic are still there.
    void GameEnd();

    static bool BloodEnabled();
    RECORD(BattleRenderer)

private:
    void Init() override;
    void DeInit() override;

    base::Ref<CharacterAnimationSettings> m_characterAnimationSettings;
    ::CameraManager m_cameraManager;
    BattleStage m_stage;
    bool m_isGameBegin = false;
    base::Ptr<::BattleController> m_battleController;
    engine::Handle<::BattleSettings> m_battleSettings;
};
