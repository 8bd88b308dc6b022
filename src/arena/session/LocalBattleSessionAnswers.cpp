/*
 * Carries out the requests that players, bots, characters, controllers and the scenario send to
 * the session. Most handlers pass the request straight to the controller or object that owns the
 * state, or to a helper of the base classes, so a change takes effect within the call. Some
 * requests share a handler on purpose of the call chain: bots and characters go through the
 * virtual methods for players, so overriding one of those changes both routes. The controllers and
 * the scenario must exist while requests arrive, which is the time between GameBegin and GameEnd.
 */
#include "arena/session/LocalBattleSession.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/robbing/RobBuilding.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/battle/signals/BattleSmileyController.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Keys.h"
#include "game/battle/world/ThorHammer.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"
#include "game/effects/fatality/Fatality.h"

// ---- Requests from players, and from bots that act like them

void LocalBattleSession::OnChangeSoul(SessionInfoPlayer& from, SessionInfoAI& to) {
    BattleController->ChangeSoulController->ChangeSoul(from, to);
}
// Only reserves the slot under the player's account. The character joins later, when the respawn
// controller raises the event that leads to OnStartRespawn.
void LocalBattleSession::OnSetNextPlayerToSpawn(DrakarCharacter& character, int32_t slot, SessionInfoPlayer& player) {
    m_respawnControllerServer->ReserveCharacterSlot(player.AccountID, character, slot);
}
void LocalBattleSession::OnModifySlotPlayerAIMode(int32_t slot, CompanionMode mode, SessionInfoPlayer& player) {
    m_respawnControllerServer->ModifySlotPlayerAIMode(player.AccountID, slot, mode);
}
// Characters arrive here too, through OnSetCharacterState. The state may be delayed instead of set
// at once, so callers can't count on it right after the call.
void LocalBattleSession::OnSetState(CharacterHuman& human, CharacterAction action, float value) {
    ModeOf(human).SetOrDelayState(action, value);
}
void LocalBattleSession::OnBreakAutoAttack(CharacterHuman& human) { ModeOf(human).BreakAutoAttack(); }
void LocalBattleSession::OnSetTarget(CharacterHuman& human, const base::Ref<ITarget>& target, Vector3f point,
                                     bool run) {
    // The helper takes run before point, the other way round from this method.
    SetTarget(human, target, run, point);
}
// The point is wrapped in a target of its own, so walking to a place and following a target use
// the same helper.
void LocalBattleSession::OnSetPointTarget(CharacterHuman& human, Vector3f point, bool run) {
    SetTarget(human, base::Make<TargetTerrain>(point), run);
}
void LocalBattleSession::OnMoveToRobBuilding(CharacterHuman& human, RobBuilding& building) {
    MoveToRobBuilding(human, building);
}
void LocalBattleSession::OnKeyboardGamepadLockInput(CharacterHuman& human, bool value) {
    GamepadLockMode(human, value);
}
void LocalBattleSession::OnActivateAbility(CharacterHuman& human, ZR_Core::Ability& ability) {
    ActivateAbility(human, ability);
}
// A fatality is activated like any other ability, so the human must have one. The helper is called
// directly, which means that an override of OnActivateAbility doesn't see fatalities.
void LocalBattleSession::OnActivateFatality(CharacterHuman& human) { ActivateAbility(human, *human.Fatality); }
// The effect takes the new target itself, so the human isn't needed.
void LocalBattleSession::OnRedirectTarget(CharacterHuman&, ITarget& target, ICharacterEffectTargetRedirection& effect) {
    effect.OnTargetRedirected(target);
}

// ---- Requests from bots only

void LocalBattleSession::OnRespawnPlayer(SessionInfoPlayer& player, DrakarCharacter& character, int32_t slot) {
    // Takes the route of a player's choice, with the arguments in another order, so bots and
    // players reserve slots under the same rules.
    OnSetNextPlayerToSpawn(character, slot, player);
}
void LocalBattleSession::OnActivateGlyph(CharacterHuman& human, ZR_Core::Glyph& glyph, int32_t slot) {
    // The description is built from the glyph's own effect, which must therefore be set.
    glyph.Activate(GlyphActivateDesc(*glyph.Effect, human, slot));
}
void LocalBattleSession::OnSetIsRunToTarget(CharacterHuman& human, bool run) { ModeOf(human).RunToTarget(run); }
// Stores a flag for the locomotion to read and doesn't turn the character itself.
void LocalBattleSession::OnCharacterNeedRotateToTarget(CharacterHuman& human, bool isNeeded) {
    ModeOf(human).NeedRotateToTargetInStand = isNeeded;
}
void LocalBattleSession::OnSetMovementSpeedCoef(CharacterHuman& human, float coefficient) {
    human.Locomotion().SetMovementSpeedCoef(coefficient);
}
// The grail falls where the character stands at the time of the request.
void LocalBattleSession::OnDropGrail(CharacterHuman& human) { human.DropGrail(human.Position()); }
void LocalBattleSession::OnCharacterEnabled(Character& character, bool isEnabled) { character.SetActive(isEnabled); }
// Both ends of the interval are replaced, so a new request overrides an earlier immunity instead
// of extending it. The times are stored as given, without a check of their order.
void LocalBattleSession::OnHitImmunityChanged(CharacterHuman& human, float startTime, float endTime) {
    human.Locomotion().State->m_hitImmuneTimeStart = startTime;
    human.Locomotion().State->m_hitImmuneTimeEnd = endTime;
}

// ---- Characters and ships

void LocalBattleSession::OnSetCharacterState(CharacterHuman& human, CharacterAction action, float value) {
    OnSetState(human, action, value);
}
// A ship that is already destroyed doesn't get here, because the subscription in GameBegin filters
// it out. A derived session can override this step.
void LocalBattleSession::OnDrakkarBreak(Drakar& ship, const PunchInfo& punch) { ship.OnBreak(punch, /*sync*/ false); }

// ---- Controllers of the battle

void LocalBattleSession::OnSelectSmiley(const ZR_Core::BattleSmileyDesc& message) {
    BattleController->BattleSmileyController->AddSmiley(message);
}
// Commands go to the same controller as smileys and are added in the same way.
void LocalBattleSession::OnSelectCommand(const ZR_Core::BattleCommandDesc& message) {
    BattleController->BattleSmileyController->AddSmiley(message);
}
// Creating the object through the manager also registers it for those who collect interactive
// objects, such as the zones.
void LocalBattleSession::OnLootObjectDropped(ZR_Core::Interactive::LootRespawnData& data) {
    BattleController->InteractivObjectManager->Create(data);
}
void LocalBattleSession::OnStartFinishingRobbingBuilding(RobBuilding& building) {
    // The building knows its robber only by UID. If that character is no longer in the battle, the
    // lookup gives nothing and the request is dropped.
    if (const auto robber = BattleController->CharacterManager->TryGetCharacterHuman(building.RobCharacterUID))
        building.OnStartFinishingRobbingBuilding(*robber);
}
void LocalBattleSession::OnAutoUnLock(Character& character) { AutoUnLock(character); }
// Hands over the scores of both teams and of the accounts together, so that they are updated in
// one step. A single scoring action takes the separate route below.
void LocalBattleSession::OnCurrentScoresChanged(int32_t team1Score, int32_t team2Score,
                                                const BXDictionary<int32_t, int32_t>& accountScores) {
    BattleController->ScoreController->SyncCurrentScores(team1Score, team2Score, accountScores);
}
void LocalBattleSession::OnScoringActionHappened(ScoreItem& item, int32_t score, int32_t bonusScore, Character& owner,
                                                 base::Ptr<Character> target, ActionType actionType) {
    BattleController->ScoreController->ScoringActionHappened(item, score, bonusScore, owner, target, actionType);
}
void LocalBattleSession::OnDominationHappened(TeamType team) {
    BattleController->ScoreController->DominationTriggered(team);
}

// ---- The scenario

void LocalBattleSession::OnControlPointStateChanged(const ZR_Core::ControlPointSyncData& data) {
    // This is a change during the battle and not the state at its start, hence isInitial is false.
    SceneController->ScenarioManager()->SyncControlPointState(data, /*isInitial*/ false);
}
void LocalBattleSession::OnSetActiveSceneObject(int32_t index, bool state) {
    SceneController->ScenarioManager()->SetSceneObjectState(index, state);
}
/// Opens all gates, not only the one with this ID.
void LocalBattleSession::OnOpenGate(uint32_t) {
    InteractivObjectManagerExtensions::OpenAllGates(*BattleController->InteractivObjectManager);
}
// Adds to the active zones and doesn't replace them, so zones enabled earlier by a broken object
// or a gate stay active.
void LocalBattleSession::OnEnableZone(BattleZone zone) { SceneController->ScenarioManager()->Zones().EnableZone(zone); }
// The scenario can set any state directly, without the delay that TickBattleFinishing counts down.
void LocalBattleSession::OnBattleStateChanged(BattleSessionState state) { SetSessionState(state); }
void LocalBattleSession::OnResetAllBuildings() { SceneController->ScenarioManager()->ResetAllBuildings(); }
void LocalBattleSession::OnInteractiveExpired(InteractiveObject& object) {
    // A character still using the object has to end its interaction first, as a failure, while the
    // object is still registered. Objects that nobody uses skip this step.
    if (object.InteractingCharacter)
        ModeOf(*object.InteractingCharacter).OnEndProcessInteract(object, /*isSuccess*/ false);
    BattleController->InteractivObjectManager->DeregisterImmediate(object);
}
// The torch is handed to the character, while the hammer below works by applying its effect.
void LocalBattleSession::OnTorchPickedUp(CharacterHuman& human, Torch& torch) { torch.PickUp(human); }
void LocalBattleSession::OnThorHammerPickedUp(CharacterHuman& human, ThorHammer& hammer) {
    hammer.ApplyThorEffect(human);
}
// Uses the same call as dropped loot, with the data deciding which object is created.
void LocalBattleSession::OnRespawnInteractivObject(ZR_Core::Interactive::InteractiveObjectRespawnData& data) {
    BattleController->InteractivObjectManager->Create(data);
}
