#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "arena/bridge/IRendererTarget.h"
#include "client/presentation/selection/Flag.h"
#include "client/presentation/selection/LockTargetsEffectOutline.h"
#include "core/events/ViewSubscriptions.h"

class InputController;

/// Shows the result of the player's taps and clicks on the battlefield: where their character runs to, and its target.
class InputRenderer final : public BX::Core::Engine::SingletonSceneObject<InputRenderer> {
public:
    /// Called in battles that the player takes part in.
    void GameBegin(BattleController& battleController, InputController& inputController);
    void GameEnd();
    void Tick();
    RECORD(InputRenderer)

private:
    void DeInit() override;
    engine::Handle<Flag> Load(const std::string& path, BattleController& battleController) const;
    void OnLockOnTargetRenderer(IRendererTarget& renderer, Vector3f targetPoint);
    void OnPlayerChanged(base::Ptr<CharacterHuman> player);

    std::string _terrainFlagPath = "templates/input/flag_terrain";
    std::string _opponentFlagPath = "templates/input/flag_opponent";
    std::string _fireplaceFlagPath = "templates/input/flag_fireplace";

    LockTargetsEffectOutline m_lockTargetsEffectOutline;
    engine::Handle<Flag> m_terrainFlag, m_opponentFlag;
    engine::Handle<Flag> m_fireplaceFlag; // marks all objects that can be used, not only fireplaces
    ViewSubscriptions m_subscriptions;
};
