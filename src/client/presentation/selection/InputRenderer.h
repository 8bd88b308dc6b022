#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "client/input/InputController.h"
#include "client/presentation/battle/RendererObject.h"
#include "ui/panels/UIBehaviour.h"

/// Marks a place where the player wants to go, for a moment, or hangs on whom he aims at.
class Flag final : public engine::Component {
public:
    void Init(BattleController& battleController);
    void DeInit();
    void Tick();

    /// At a place on the ground.
    void Spawn(Vector3f position);
    /// Below a tag of what shows the target. Its effect may stand at a place of its own, where the player has pointed.
    void Spawn(engine::SceneObject& tagOpponent, ITarget& opponent, std::optional<Vector3f> effectPosition = {});
    /// The player aims at that one now.
    void KeepOnlyOn(base::Ptr<ITarget> target);
    RECORD(Flag)

private:
    void OnBeforeTargetDeregister(ITarget& target);
    void ResetOpponentAndDetach();

    float m_visibleTime = 1;     // in seconds, at a place
    bool m_opponentFlag = false; // it hangs on targets

    base::Ptr<ITarget> _opponent;
    float _hideTime = 0; // by the game's time
    BXList<engine::Handle<UIBehaviourBase>> _behaviours;
    engine::Handle<engine::SceneObject> _effectIndicator;
    Vector3f _localPositionEffect; // as designed
    std::optional<Vector3f> _currentPositionEffect;
    Subscriptions m_subscriptions;
};

/// Shows the player what became of his touches: flags where he goes and on whom he aims at.
class InputRenderer final : public BX::Core::Engine::SingletonSceneObject<InputRenderer> {
public:
    void GameBegin(BattleController& battleController, InputController& inputController);
    void GameEnd();
    /// While a battle is shown.
    void Tick();
    RECORD(InputRenderer)

private:
    void DeInit() override;
    void OnSpawnTerrainFlag(Vector3f targetPoint) { _terrainFlag->Spawn(targetPoint); }
    void OnLockOnTargetRenderer(IRendererTarget& shown, Vector3f targetPoint);
    void OnPlayerChanged(base::Ptr<CharacterHuman> player);
    void OnPlayersTargetChanged(Character&, base::Ptr<ITarget>, base::Ptr<ITarget> target) { KeepFlagsOn(target); }
    void KeepFlagsOn(base::Ptr<ITarget> target);

    std::string _terrainFlagPath = "templates/input/flag_terrain", _opponentFlagPath = "templates/input/flag_opponent",
                _fireplaceFlagPath = "templates/input/flag_fireplace";
    engine::Handle<Flag> _terrainFlag, _opponentFlag, _fireplaceFlag;
    Subscriptions m_inputEvents, m_playerEvents;
};
