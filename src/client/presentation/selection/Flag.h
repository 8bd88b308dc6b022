#pragma once

#include "core/events/ViewSubscriptions.h"
#include "game/battle/session/BattleController.h"
#include "game/characters/CharacterHuman.h"
#include "ui/panels/UIBehaviour.h"

/// Marks where the player has pointed: briefly on the ground, or above a target until another one is chosen.
class Flag final : public engine::Component {
public:
    using Tag = engine::Handle<engine::SceneObject>;

    void Init(BattleController& battleController);
    void DeInit();
    /// Sets the character whose targets are marked.
    void SetPlayer(base::Ptr<CharacterHuman> player);

    void Spawn(Vector3f position);
    /// Attaches the flag to `tagOpponent`, the place for it on the target. If `pos` is given, the flag is visible at
    /// that point of the world instead.
    void Spawn(const Tag& tagOpponent, ITarget& opponent, std::optional<Vector3f> pos = std::nullopt);
    void Tick();
    void ResetOpponentAndDetach();
    RECORD(Flag)

private:
    void OnMPChangeTarget(Character& character, base::Ptr<ITarget> oldTarget, base::Ptr<ITarget> newTarget);
    void OnBeforeTargetDeregister(ITarget& target);

    float m_visibleTime = 1;     // on the ground, in seconds
    bool m_opponentFlag = false; // marks targets instead of the ground

    base::Ptr<ITarget> m_opponent;
    double m_hideTime = 0;
    BXList<engine::Handle<UIBehaviourBase>> m_behaviours;
    engine::Handle<engine::SceneObject> m_effectIndicator; // the visible part of the flag
    Vector3f m_localPositionEffect;                        // of the indicator, by default
    std::optional<Vector3f> m_currentPositionEffect;       // of the indicator, in world space, if Spawn got a position
    ViewSubscriptions m_battleEvents, m_playerEvents;
};
