/*
 * Turns the deeds of one character into points. While the character is registered, its own events,
 * the deaths of characters and the fireplaces of the battle lead to handlers that choose an action
 * type and take its value from the battle settings. AddScore then applies the character's effects,
 * and Count updates the totals and raises EventScoreChanged. Kills that protect the ships take a
 * longer way: ScoringServerActionHappened proposes them through the ScoreController, and the
 * points count when SyncScoringAction is called.
 */
#include "game/battle/score/ScoreItem.h"

#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuilding.h"
#include "game/battle/score/CharacterLogController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Fires.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffect.h"
#include "logging/Logger.h"

namespace ZR_Core::Controllers {

namespace {

std::string DescriptionOf(const Character& character) {
    return std::string(base::EnumName(character.ControlType)) + " " + std::string(base::EnumName(character.ViewType));
}

/// True if the victim carried a torch near the killer's ships.
bool ProtectsOwnDrakkars(const Character& killer, const Character& victim) {
    if (!GameProgram().BattleController()->CharacterLogController->IsTorchBearer(victim)) return false;
    const auto& zones = GameProgram().SceneController()->ScenarioManager()->Zones();
    // The victim's position decides, not the killer's, so a shot from outside the zone counts as
    // well.
    return ContainsTeamZone(zones.GetZoneInPoint(victim.Position()), killer.TeamUID());
}

}

// The loop takes AssistWithEffects for the last action. An action added after it needs a new bound
// here.
ScoreItem::ScoreItem(int32_t accountID, int32_t characterDBID, ScoreController& scoreController)
    : AccountID(accountID), CharacterDBID(characterDBID), m_scoreController(&scoreController) {
    // The message to players who join the battle has one more entry than there are actions. That entry is always 0.
    for (int32_t type = 0; type <= static_cast<int32_t>(ActionType::AssistWithEffects) + 1; type++)
        ScoresByType.Add(static_cast<ActionType>(type), 0);
}

const TabScoreValues& ScoreItem::ActionScoreValues() { return GameProgram().BattleSettings()->ActionScoreValues; }

void ScoreItem::Log(const std::string& message) const {
    BX::Core::Logger::Log(base::Format("ScoreItem {0}-{1}. {2}", AccountID, CharacterDBID, message));
}

// ---- Scoring actions

void ScoreItem::HandleCharacterRegister(CharacterHuman& character) {
    // The handlers below keep a reference to the settings themselves, so these must outlive the
    // subscriptions.
    const TabScoreValues& values = ActionScoreValues();
    m_character = &character;
    m_subscriptions = std::make_unique<Subscriptions>();
    m_subscriptions->Add(character.EventCharacterKill, Method<&ScoreItem::OnCharacterKill>(this));
    m_subscriptions->Add(character.EventRobbedBuilding, Method<&ScoreItem::OnRobbedBuilding>(this));
    m_subscriptions->Add(character.EventKeyGateOpened, [this, &values](Character& opener, Key&, KeyGate&) {
        if (opener.DBID == CharacterDBID) AddScore(ActionType::GateOpened, values.GateOpening);
    });
    m_subscriptions->Add(character.EventGrailCollected, [this, &values](CharacterHuman&, Grail&) {
        AddScore(ActionType::GrailFound, values.FindingGrail);
    });
    const BattleController& battle = *GameProgram().BattleController();
    m_subscriptions->Add(battle.CharacterManager->EventCharacterDead, Method<&ScoreItem::OnCharacterDead>(this));
    // A fireplace belongs to no character, so each item listens to all of them and picks out its
    // own character by DBID.
    m_interactives.Start(
        *battle.InteractivObjectManager, [this, &values](InteractiveObject& object, Subscriptions& subscriptions) {
            if (auto* fireplace = dynamic_cast<Fireplace*>(&object))
                subscriptions.Add(fireplace->EventFireplaceIgnited, [this, &values](CharacterHuman& igniter) {
                    if (igniter.DBID == CharacterDBID) AddScore(ActionType::FireplaceFired, values.FireplaceFiring);
                });
        });
}

// The subscriptions end before m_character is cleared, because OnCharacterDead dereferences it.
void ScoreItem::HandleCharacterDeregister() {
    m_interactives.Stop();
    m_subscriptions.reset();
    m_character = nullptr;
}

void ScoreItem::OnRobbedBuilding(Character&, RobBuilding& building) {
    AddScore(ActionType::BuildingRobbed, ActionScoreValues().RobBuilding);
    if (building.RobbingEvent && building.RobbingEvent->IsKeyPresented)
        AddScore(ActionType::KeyFound, ActionScoreValues().FindingKey);
}

void ScoreItem::OnCharacterKill(Character& attacker, Character& target, const PunchInfo& punch) {
    // AddScore checks for the end of the battle too, but a proposed kill doesn't pass through
    // AddScore.
    if (attacker.AccountID() == target.AccountID() || IsAnyFinish(GameProgram().Session()->SessionState())) return;
    if (punch.m_partHide != CharacterPart::None || punch.m_partCutoff != CharacterPart::None)
        AddScore(ActionType::KilledWithGore, ActionScoreValues().Gore);
    ActionType type{};
    int32_t score = 0;
    GetActionTypeAndScoreForKill(attacker, target, type, score);
    // Returns before AddScore and the assists. SyncScoringAction does both parts once the points
    // are awarded, so doing them here would count the kill twice.
    if (ScoreController::IsServerActionOnly(type)) return ScoringServerActionHappened(score, attacker, target, type);
    AddScore(type, score);
    // Helpers get their share of the plain value of the kill, without the bonuses that AddScore
    // gives to the attacker.
    HandleEffectAssists(score, attacker, type);
}

// The multipliers build on each other. If a player is worth 10, the hammer multiplier is 2 and the
// protection multiplier 3, a victim with the aura gives 20 as KillPlayer, or 10 * 2 * 3 = 60 as
// DrakkarProtected.
void ScoreItem::GetActionTypeAndScoreForKill(const Character& attacker, const Character& target, ActionType& type,
                                             int32_t& score) {
    const TabScoreValues& values = ActionScoreValues();
    type = ActionType::KillNeutral;
    score = 0;
    if (target.IsPlayerOrCompanion()) {
        type = ActionType::KillPlayer;
        score = values.PlayerKillOtherPlayer;
        // The effect is looked up on the victim, not on the attacker.
        if (target.HasEffect(CharacterEffectType::ThorHammerAura)) score *= values.KillPlayerWithThorHammerMultiplier;
        if (!ProtectsOwnDrakkars(attacker, target)) return;
        type = ActionType::DrakkarProtected;
        score *= values.DrakkarProtectionMultiplier;
    } else if (IsLancelot(target.ViewType)) {
        type = ActionType::KillLancelot;
        score = values.LancelotKill;
    } else if (const int32_t* kill =
                   target.IsNPC() ? values.NeutralPersonKill.Find(ToNPCCharacterType(target.ViewType)) : nullptr) {
        score = *kill;
    } else {
        // An NPC whose type has no entry in NeutralPersonKill ends up here too. The kill stays a
        // KillNeutral with 0 points.
        BX::Core::Logger::LogError("unknown character punched " + DescriptionOf(target));
    }
}

/// Counts an assist if this character has hurt a target that another character killed.
void ScoreItem::OnCharacterDead(Character& target, const PunchInfo& punch) {
    const TabScoreValues& values = ActionScoreValues();
    // If assists are worth nothing, this saves the search through the hits at each death.
    if (values.PlayerAssistKillOtherPlayer == 0 && values.LancelotAssistKill == 0 &&
        values.NeutralPersonAssistKill == 0)
        return;
    // The attacker is left out because OnCharacterKill already rewards it.
    if (target.TeamUID() == m_character->TeamUID() || punch.IsAttacker(*m_character)) return;
    if (!GameProgram().BattleController()->CharacterLogController->IsMadeAnyHit(*m_character, target)) return;
    if (target.IsPlayerOrCompanion())
        AddScore(ActionType::AssistKillPlayer, values.PlayerAssistKillOtherPlayer);
    else if (IsLancelot(target.ViewType))
        AddScore(ActionType::AssistKillLancelot, values.LancelotAssistKill);
    else if (target.IsNPC())
        AddScore(ActionType::AssitKillNeutral, values.NeutralPersonAssistKill);
    else
        BX::Core::Logger::LogError("Unknown target type " + std::string(base::EnumName(target.ControlType)));
}

// ---- Points

void ScoreItem::Count(ActionType type, int32_t score) {
    TotalScore += score;
    ScoresByType[type] += score;
    // Raised after both sums have changed, so a listener that reads the item finds this gain
    // included.
    EventScoreChanged.SafeInvoke(*this, type, score);
}

/// Some effects raise the score itself, others give bonus points that are counted separately.
void ScoreItem::AddScore(ActionType type, int32_t baseScore) {
    if (IsAnyFinish(GameProgram().Session()->SessionState())) return;
    // The two kinds of bonus are applied one after the other. If 100 points get 20 from the first
    // kind, the second kind is calculated from 120. TotalScore then grows by 120, and BonusScore
    // by the second bonus alone.
    const int32_t score =
        baseScore + ScoreController::CalculateBonusScore(m_character, baseScore, /*isBaseModifier*/ true);
    BonusScore += ScoreController::CalculateBonusScore(m_character, score, /*isBaseModifier*/ false);
    Count(type, score);
}

/// Rewards characters whose effects helped the attacker with a kill.
void ScoreItem::HandleEffectAssists(int32_t score, const Character& attacker, ActionType type) {
    const bool isForKill = type == ActionType::KillPlayer || type == ActionType::KillLancelot ||
                           type == ActionType::KillNeutral || type == ActionType::KilledWithGore ||
                           type == ActionType::DrakkarProtected;
    if (score == 0 || !isForKill) return;
    // Goes through a copy of the list, so the effects of the attacker may change while the points
    // are handed out.
    for (const auto& effect : BXList(attacker.CharacterEffects)) {
        const auto* assist = effect->As<ICharacterEffectAssistOwner>();
        if (!assist || !effect->Owner() || effect->Owner()->AccountID() == attacker.AccountID()) continue;
        // The share is cut to whole points: a ratio of 0.25 turns 50 points into 12. Each matching
        // effect pays separately, even if two have the same owner.
        if (const auto item = m_scoreController->GetItem(*effect->Owner()))
            item->AddAssistScore(static_cast<int32_t>(assist->ScoreRatio() * static_cast<float>(score)));
    }
}

// Changes no totals here. The bonus is worked out from the effects of `owner` and travels beside
// the score.
void ScoreItem::ScoringServerActionHappened(int32_t score, Character& owner, Character& target, ActionType type) {
    m_scoreController->EventMpScoringActionHappened.SafeInvoke(
        *this, score, ScoreController::CalculateBonusScore(&owner, score, /*isBaseModifier*/ false), owner, &target,
        type);
}

// Both amounts are already final, so no effects are applied and the session state isn't checked.
// The assists that OnCharacterKill skipped for a proposed kill are given here.
void ScoreItem::SyncScoringAction(ActionType type, Character& attacker, int32_t score, int32_t bonusScore) {
    BonusScore += bonusScore;
    Count(type, score);
    HandleEffectAssists(score, attacker, type);
}

// Entries and BonusScore are overwritten, but TotalScore is added up, so it must still be 0, as in
// a new item.
void ScoreItem::SyncScores(const BXDictionary<ActionType, int32_t>& scores, int32_t bonusScore) {
    BonusScore = bonusScore;
    for (const auto& [type, score] : scores) {
        ScoresByType[type] = score;
        TotalScore += score;
        EventScoreChanged.SafeInvoke(*this, type, score);
    }
}

}
