#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "client/presentation/battle/BattleSettings.h"
#include "client/presentation/battle/BattleStage.h"
#include "client/presentation/battle/DelayRendererController.h"
#include "client/presentation/battle/RendererObject.h"
#include "client/presentation/camera/CameraManager.h"
#include "client/presentation/objects/location/FakeShadows.h"
#include "client/presentation/objects/tasks/MinimapTaskController.h"
#include "client/presentation/outlines/OutlineManager.h"
#include "client/presentation/path/PathDrawerController.h"
#include "client/presentation/scenery/DecalManager.h"
#include "game/battle/session/BattleController.h"

class BreakablesRenderer;
class CharacterAnimationSettings;
class CharacterEffectRenderers;
class CharacterRenderer;
class CharacterShockRendererController;
class CharactersRenderer;
class DoorRenderers;
class DrakarsRenderer;
class InteractivObjectsRenderer;
class OptimizeGeometrySwitcher;
class SimpleBreakablesRenderer;
class VisibleObjectsController;
class WeaponsRenderer;
namespace ZR_Client {
class ControlPointRenderer;
}

/// Renders a battle: owns the renderers of the characters, their weapons and everything in the arena. They all follow
/// the logic, which knows nothing about them. Each battle has its own instance.
class BattleRenderer final : public BX::Core::Engine::SingletonSceneObject<BattleRenderer> {
public:
    BattleRenderer();
    ~BattleRenderer() override;

    bool IsCutscene = false;
    bool IsGameBegin() const noexcept { return m_isGameBegin; }
    base::Ptr<::BattleController> BattleController() const noexcept { return m_battleController; }
    /// Null if the arena has none.
    const engine::Handle<::BattleSettings>& BattleSettings() const noexcept { return m_battleSettings; }

    ::DelayRendererController DelayRendererController;
    ::OutlineManager OutlineManager;
    ::DecalManager DecalManager;
    base::Ref<::WeaponsRenderer> WeaponsRenderer;
    base::Ref<::CharactersRenderer> CharactersRenderer;
    const base::Ref<::CharacterEffectRenderers> CharacterEffectRenderers;
    const base::Ref<::CharacterShockRendererController> CharacterShockRendererController;
    const base::Ref<::DrakarsRenderer> DrakarsRenderer;
    const base::Ref<::BreakablesRenderer> BreakablesRenderer;
    const base::Ref<::DoorRenderers> DoorRenderers;
    const base::Ref<::InteractivObjectsRenderer> InteractivObjectsRenderer;
    const base::Ref<::SimpleBreakablesRenderer> SimpleBreakablesRenderer;
    const base::Ref<::VisibleObjectsController> VisibleObjectsController;
    /// Sorted by the IDs of their points.
    BXList<engine::Handle<ZR_Client::ControlPointRenderer>> ControlPointRenderers;
    ::CameraManager& CameraManager() noexcept { return m_cameraManager; }
    ZR_Client::MinimapTasks::MinimapTaskController& MinimapTaskController() noexcept { return m_minimapTaskController; }
    ::PathDrawerController& PathDrawerController() noexcept { return m_pathDrawerController; }

    // GameBegin, Tick and LateTick are called after the same steps of the battle's logic.

    void GameBegin(::BattleController& battleController);
    void Tick();
    void LateTick();
    /// Called while the objects of the logic still exist.
    void GameEnd();

    /// The renderer of a character. Throws if the character isn't shown.
    CharacterRenderer& GetControllerItem(const Character& character) const;
    /// The renderer of an object of the logic, or null if it has none of this type.
    template <class M> base::Ptr<M> TryGetRenderer(const ISceneObject& object) const {
        return dynamic_cast<M*>(FindRenderer(object).Get());
    }

    template <class M> base::Ptr<M> TryGetRenderer(const Weapon& weapon) const {
        return dynamic_cast<M*>(FindRenderer(weapon).Get());
    }

    static bool BloodEnabled();
    static void Log(const std::string& message);
    RECORD(BattleRenderer)

private:
    void Init() override;
    void DeInit() override;
    /// The parts that are also registered as services.
    struct RegisteredParts {
        explicit RegisteredParts(BattleRenderer& battle)
            : Outlines(battle.OutlineManager), Characters(*battle.CharactersRenderer), Cameras(battle.m_cameraManager) {
        }
        BX::Core::Registered<::OutlineManager> Outlines;
        BX::Core::Registered<::CharactersRenderer> Characters;
        BX::Core::Registered<::CameraManager> Cameras;
    };
    base::Ptr<RendererObject> FindRenderer(const ISceneObject& object) const;
    base::Ptr<RendererObject> FindRenderer(const Weapon& weapon) const;

    bool m_enableShockRenderer = false;
    base::Ref<CharacterAnimationSettings> m_characterAnimationSettings;
    ::CameraManager m_cameraManager;
    FakeShadowManager m_fakeShadowManager;
    BattleStage m_stage;
    ZR_Client::MinimapTasks::MinimapTaskController m_minimapTaskController;
    ::PathDrawerController m_pathDrawerController; // not used in replays
    bool m_isGameBegin = false;
    BXList<engine::Handle<OptimizeGeometrySwitcher>> m_geometrySwitchers;
    base::Ptr<::BattleController> m_battleController;
    engine::Handle<::BattleSettings> m_battleSettings;
    std::optional<RegisteredParts> m_registeredParts;
};
