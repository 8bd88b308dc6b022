#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/battle/session/ObjectManager.h"
#include "game/data/records/BattleRecords.h"

namespace ZR_Core::Controllers {

/// The points of one character. They are kept when it dies, and continue to grow after it respawns.
class ScoreItem : public base::Object {
public:
    ScoreItem(int32_t accountID, int32_t characterDBID, ScoreController& scoreController);

    ActionNative<ScoreItem&, ActionType, int32_t> EventScoreChanged; ///< the points gained

    const int32_t AccountID;
    const int32_t CharacterDBID;
    int32_t TotalScore = 0;
    int32_t BonusScore = 0; ///< points from effects, not included in TotalScore
    BXDictionary<ActionType, int32_t> ScoresByType;
    int32_t operator[](ActionType type) const { return ScoresByType[type]; }
    static const TabScoreValues& ActionScoreValues();

    void HandleCharacterRegister(CharacterHuman& character);
    void HandleCharacterDeregister();

    void AddScore(ActionType type, int32_t baseScore);
    void AddDrakarKillScore() { AddScore(ActionType::DrakkarDestroyed, ActionScoreValues().DrakarDestruction); }
    void AddThorHammerOwnerScore(int32_t score) { AddScore(ActionType::ThorHammerOwnership, score); }
    void AddAssistScore(int32_t score) { AddScore(ActionType::AssistWithEffects, score); }
    /// Sets `type` and `score` for a kill. The score is 0 if the balance doesn't know the target.
    static void GetActionTypeAndScoreForKill(const Character& attacker, const Character& target, ActionType& type,
                                             int32_t& score);

    /// Proposes to award points to `owner`, instead of adding them immediately as AddScore does.
    void ScoringServerActionHappened(int32_t score, Character& owner, Character& target, ActionType type);
    /// Called when the battle has awarded the points.
    void SyncScoringAction(ActionType type, Character& attacker, int32_t score, int32_t bonusScore);
    /// Sets the points that the character already had when the player joined the battle.
    void SyncScores(const BXDictionary<ActionType, int32_t>& scores, int32_t bonusScore);

private:
    void Count(ActionType type, int32_t score);
    void HandleEffectAssists(int32_t score, const Character& attacker, ActionType type);
    void OnCharacterKill(Character& attacker, Character& target, const PunchInfo& punch);
    void OnCharacterDead(Character& target, const PunchInfo& punch);
    void OnRobbedBuilding(Character& character, RobBuilding& building);
    void Log(const std::string& message) const;

    const base::Ptr<ScoreController> m_scoreController;
    base::Ptr<CharacterHuman> m_character; // while the character takes part
    std::unique_ptr<Subscriptions> m_subscriptions;
    RegistrySubscriber<InteractiveObject> m_interactives;
};

}
