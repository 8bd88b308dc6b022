/*
 * Carries out the requests of a battle that runs on this device by calling the objects of the
 * battle directly, with no message in between. Requests come from screens, from the player's
 * input, from bots and from the characters and scenario themselves, and each is handed to the
 * object that owns the state: a controller, the scenario manager, the human's movement mode or the
 * character. Requests of different origin that mean the same end in the same helper, such as
 * SetTarget or ActivateAbility. MultiPlayerSessionClient has methods of the same names that send
 * commands to a host instead.
 */
#include "client/battle/session/SingleBattleSession.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/objects/doors/DoorRenderers.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/battle/signals/BattleSmileyController.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Keys.h"
#include "game/battle/world/ThorHammer.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"
#include "game/characters/fatality/Fatality.h"
#include "game/effects/kinds/Deflects.h"
#include "game/effects/kinds/Dodging.h"

// Gives the human's own mode object, not a copy, so changes made through the reference take effect
// on that human. ModeNormal is dereferenced unchecked and must exist before the first call.
static CharacterModeControllerHumanNormal& ModeOf(CharacterHuman& human) { return *human.Locomotion().ModeNormal; }

// ---- Screens

void SingleBattleSession::ActivateGlyph(ZR_Core::Glyph& glyph, const GlyphActivateDesc& activateDesc) {
    // OnActivateGlyph also ends here, so glyphs of bots and of the player are activated in the
    // same way.
    glyph.Activate(activateDesc);
}
void SingleBattleSession::SetCharacterSurrender(SessionInfoPlayer& player, bool isSurrendered) {
    SessionController->SetCharacterSurrender(player.AccountID, isSurrendered);
}
void SingleBattleSession::SetAccountRateType(SessionInfoPlayer& player, ZR_Core::RateAccountType rateType) {
    // The order of the two accounts matters: first the one who rates, which is this session's own
    // account, then the one who is rated.
    SessionController->SetAccountRateType(AccountID(), player.AccountID, rateType);
}
// Takes the common base type, so smileys and commands share one path. OnSelectSmiley and
// OnSelectCommand use it too.
void SingleBattleSession::SelectBattleSmiley(const ZR_Core::BattleMessageDesc& message) {
    BattleController->BattleSmileyController->AddSmiley(message);
}
void SingleBattleSession::LeaveBattle(SessionInfoPlayer& player) { SessionController->SetLeaveBattle(player); }

// ---- The player, and bots in his way

void SingleBattleSession::OnChangeSoul(SessionInfoPlayer& from, SessionInfoAI& to) {
    // Control passes from the player's entry to the bot's entry, so the arguments must not be
    // swapped.
    BattleController->ChangeSoulController->ChangeSoul(from, to);
}
// Makes a reservation for the player's account and does not spawn the character itself. Bots take
// another way, through OnRespawnPlayer and the input controller.
void SingleBattleSession::OnSetNextPlayerToSpawn(DrakarCharacter& character, int32_t slot, SessionInfoPlayer& player) {
    m_respawnControllerServer->ReserveCharacterSlot(player.AccountID, character, slot);
}
void SingleBattleSession::OnModifySlotPlayerAIMode(int32_t slot, CompanionMode mode, SessionInfoPlayer& player) {
    m_respawnControllerServer->ModifySlotPlayerAIMode(player.AccountID, slot, mode);
}
void SingleBattleSession::OnSetState(CharacterHuman& human, CharacterAction action, float value) {
    human.StateController().SetState(action, value);
}
void SingleBattleSession::OnBreakAutoAttack(CharacterHuman& human) { ModeOf(human).BreakAutoAttack(); }
// This overload passes on the exact point along with the target. The overload without a point
// leaves that argument of SetTarget at its default.
void SingleBattleSession::OnSetTarget(CharacterHuman& human, const base::Ref<ITarget>& target, Vector3f point,
                                      bool run) {
    SetTarget(human, target, run, point);
}
void SingleBattleSession::OnSetPointTarget(CharacterHuman& human, Vector3f point, bool run) {
    // Wraps the bare point in a target object, so that running to a place uses the same SetTarget
    // as running to a character.
    SetTarget(human, base::Make<TargetTerrain>(point), run);
}
void SingleBattleSession::OnMoveToRobBuilding(CharacterHuman& human, RobBuilding& building) {
    MoveToRobBuilding(human, building);
}
void SingleBattleSession::OnKeyboardGamepadLockInput(CharacterHuman& human, bool value) {
    GamepadLockMode(human, value);
}
void SingleBattleSession::OnActivateAbility(CharacterHuman& human, ZR_Core::Ability& ability) {
    ActivateAbility(human, ability);
}
// A fatality is started like other abilities. The human must have one, because the pointer is
// dereferenced unchecked.
void SingleBattleSession::OnActivateFatality(CharacterHuman& human) { ActivateAbility(human, *human.Fatality); }
void SingleBattleSession::OnRedirectTarget(CharacterHuman&, ITarget& target,
                                           ICharacterEffectTargetRedirection& effect) {
    // The effect handles the new target itself, so the human is not needed here.
    effect.OnTargetRedirected(target);
}

// ---- Bots alone

void SingleBattleSession::OnRespawnPlayer(SessionInfoPlayer& player, DrakarCharacter& character, int32_t slot) {
    m_inputController->SetNextPlayerToSpawn(player, character, slot, true, false);
}
void SingleBattleSession::OnActivateGlyph(CharacterHuman& human, ZR_Core::Glyph& glyph, int32_t slot) {
    // The description is built from the glyph's effect, so the glyph must have one. It also
    // carries the human and the slot, which the glyph is not told separately.
    ActivateGlyph(glyph, GlyphActivateDesc(*glyph.Effect, human, slot));
}
void SingleBattleSession::OnSetIsRunToTarget(CharacterHuman& human, bool run) { ModeOf(human).RunToTarget(run); }
// Sets a flag in the mode and returns. The character does not turn within this call.
void SingleBattleSession::OnCharacterNeedRotateToTarget(CharacterHuman& human, bool isNeeded) {
    ModeOf(human).NeedRotateToTargetInStand = isNeeded;
}
void SingleBattleSession::OnSetMovementSpeedCoef(CharacterHuman& human, float coefficient) {
    human.Locomotion().SetMovementSpeedCoef(coefficient);
}
// The grail is dropped where the human stands at the moment of the call.
void SingleBattleSession::OnDropGrail(CharacterHuman& human) { human.DropGrail(human.Position()); }
void SingleBattleSession::OnCharacterEnabled(Character& character, bool isEnabled) { character.SetActive(isEnabled); }
// Replaces both ends of the period, so a new period does not extend the old one. If 10 to 12 is
// followed by 11 to 11.5, immunity is then recorded as ending at 11.5.
void SingleBattleSession::OnHitImmunityChanged(CharacterHuman& human, float startTime, float endTime) {
    human.Locomotion().State->m_hitImmuneTimeStart = startTime;
    human.Locomotion().State->m_hitImmuneTimeEnd = endTime;
}

// ---- Characters

void SingleBattleSession::OnReachMovePoint(CharacterHuman& human) { human.StateController().SetReachMoveToPoint(); }
// Forwards to OnSetState, so a state set by the character itself and one set by input go through
// the same state controller.
void SingleBattleSession::OnSetCharacterState(CharacterHuman& human, CharacterAction action, float value) {
    OnSetState(human, action, value);
}
void SingleBattleSession::OnBeginProcessInteract(CharacterHuman& human, InteractiveObject& object) {
    BeginProcessInteract(human, object);
}
void SingleBattleSession::OnEndProcessInteract(CharacterHuman& human, InteractiveObject& object, bool isSuccess) {
    EndProcessInteract(human, object, isSuccess);
}
void SingleBattleSession::OnDropFire(CharacterHuman& human) { human.TryDropFire(true); }
// The variant for requests without a point, which come from the characters' own logic.
void SingleBattleSession::OnSetTarget(CharacterHuman& human, const base::Ref<ITarget>& target, bool run) {
    SetTarget(human, target, run);
}
void SingleBattleSession::OnIncreaseHealth(Character& character, float count) {
    character.HealthController->IncreaseHealth(count);
}
void SingleBattleSession::OnTakeHit(Punchable& victim, PunchInfo& punch) { victim.TakeHit(punch); }
// The effect must be a dodging effect: the cast is to a reference, so another kind throws
// std::bad_cast instead of being ignored. The battle's current time is passed along as the moment
// of the dodge.
void SingleBattleSession::OnDodgeTriggered(CharacterEffect& effect, Character& attacker, CharacterHuman& human) {
    dynamic_cast<CharacterEffectDodging&>(effect).OnCharacterDodgeTriggered(attacker, human, Now());
}
// Needs a counterblow effect, or the cast throws. The old target arrives as a Ptr and is turned
// into a Ref because the effect's method takes one.
void SingleBattleSession::OnCounterblowTriggered(CharacterEffect& effect, Character& attacker,
                                                 base::Ptr<ITarget> oldTarget, CharacterHuman& human) {
    dynamic_cast<CharacterEffectCounterblow&>(effect).OnCounterblowTriggered(attacker, base::Ref(oldTarget.Get()),
                                                                             human, Now());
}
// Follows the same pattern as the counterblow, with its own effect type and the same exception for
// a wrong one.
void SingleBattleSession::OnParryTriggered(CharacterEffect& effect, Character& attacker, base::Ptr<ITarget> oldTarget,
                                           CharacterHuman& human) {
    dynamic_cast<CharacterEffectParry&>(effect).OnParryTriggered(attacker, base::Ref(oldTarget.Get()), human, Now());
}
// Passes UIDs instead of the objects, attacker first and target second. The secondary effect is
// created with the current time.
void SingleBattleSession::OnCastCharacterEffect(Character& attacker, Character& target, CharacterEffect& effect) {
    CharacterEffectExtensions::CreateSecondary(effect, attacker.UID(), target.UID(), Now());
}
void SingleBattleSession::OnAbsorbChanged(Character& target, float delta, float final) {
    target.ModifyAbsorb(delta, final);
}
void SingleBattleSession::OnCharacterDead(Character& target, const PunchInfo& punch) { target.OnDead(punch); }
void SingleBattleSession::OnThrowStart(CharacterHuman& human) { ModeOf(human).OnThrowStart(false); }
// The mode's method takes these two arguments in the opposite order, success first and then the
// reason.
void SingleBattleSession::OnThrowWeapon(CharacterHuman& human, ThrowEndReason reason, bool isSuccess) {
    ModeOf(human).OnThrowedWeapon(isSuccess, reason);
}
void SingleBattleSession::OnSetStateThrow(CharacterHuman& human) { ModeOf(human).OnSetStateThrow(human); }
// Can switch running on but not off. OnSetIsRunToTarget does both.
void SingleBattleSession::OnAutoRunToTarget(CharacterHuman& human) { ModeOf(human).RunToTarget(true); }
// The start of a robbery goes to the building, while the next three steps, breaking the door,
// entering and leaving, go to the robber's movement mode.
void SingleBattleSession::OnRobbingStart(CharacterHuman& human, RobBuilding& building) {
    building.StartRobbing(human, nullptr);
}
void SingleBattleSession::OnRobbingDoorBreak(CharacterHuman& human, RobBuilding& building) {
    ModeOf(human).OnRobbingDoorBreak(building);
}
void SingleBattleSession::OnRobbingHouseEnter(CharacterHuman& human, RobBuilding& building) {
    ModeOf(human).OnRobbingHouseEnter(building);
}
void SingleBattleSession::OnRobbingHouseLeave(CharacterHuman& human, RobBuilding& building) {
    ModeOf(human).OnRobbingHouseLeave(building);
}
void SingleBattleSession::OnAttackMissed(Character& attacker, Character& target, MissType type) {
    // Misses are reported to the target just when the local player attacked. Misses of bots are
    // dropped here.
    if (attacker.IsLocalPlayer()) target.OnAttackMissed(type);
}

// ---- Controllers of the battle

void SingleBattleSession::OnSelectSmiley(const ZR_Core::BattleSmileyDesc& message) { SelectBattleSmiley(message); }
void SingleBattleSession::OnSelectCommand(const ZR_Core::BattleCommandDesc& message) { SelectBattleSmiley(message); }
// Dropped loot is created by the same manager as objects that respawn, see
// OnRespawnInteractivObject.
void SingleBattleSession::OnLootObjectDropped(ZR_Core::Interactive::LootRespawnData& data) {
    BattleController->InteractivObjectManager->Create(data);
}
void SingleBattleSession::OnStartFinishingRobbingBuilding(RobBuilding& building) {
    // The building remembers its robber by UID, so the character is looked up again. If it is no
    // longer found, the call does nothing.
    if (const auto robber = BattleController->CharacterManager->TryGetCharacterHuman(building.RobCharacterUID))
        building.OnStartFinishingRobbingBuilding(*robber);
}
void SingleBattleSession::OnAutoUnLock(Character& character) { AutoUnLock(character); }
void SingleBattleSession::OnCurrentScoresChanged(int32_t team1Score, int32_t team2Score,
                                                 const BXDictionary<int32_t, int32_t>& accountScores) {
    BattleController->ScoreController->SyncCurrentScores(team1Score, team2Score, accountScores);
}
// Passes the score of the action and its bonus separately and does not add them up here.
void SingleBattleSession::OnScoringActionHappened(ScoreItem& item, int32_t score, int32_t bonusScore, Character& owner,
                                                  base::Ptr<Character> target, ActionType actionType) {
    BattleController->ScoreController->ScoringActionHappened(item, score, bonusScore, owner, target, actionType);
}
void SingleBattleSession::OnDominationHappened(TeamType team) {
    BattleController->ScoreController->DominationTriggered(team);
}

// ---- The scenario

void SingleBattleSession::OnControlPointStateChanged(const ZR_Core::ControlPointSyncData& data) {
    SceneController->ScenarioManager()->SyncControlPointState(data, false);
}
void SingleBattleSession::OnSetActiveSceneObject(int32_t index, bool state) {
    SceneController->ScenarioManager()->SetSceneObjectState(index, state);
}
/// All of them: in a battle on this device, gates open together.
void SingleBattleSession::OnOpenGate(uint32_t) {
    InteractivObjectManagerExtensions::OpenAllGates(*BattleController->InteractivObjectManager);
}
void SingleBattleSession::OnEnableZone(BattleZone zone) {
    SceneController->ScenarioManager()->Zones().EnableZone(zone);
}
// Changes the state through SetSessionState instead of writing it directly, so the session can
// react to the change.
void SingleBattleSession::OnBattleStateChanged(BattleSessionState state) { SetSessionState(state); }
void SingleBattleSession::OnResetAllBuildings() {
    // The scenario is reset first, whether or not the battle is being shown.
    SceneController->ScenarioManager()->ResetAllBuildings();
    auto* const shown = BattleRenderer::TryInstance();
    // The renderer may be missing or may not have begun the game. In both cases the doors on the
    // screen are left alone.
    if (shown && shown->IsGameBegin()) shown->DoorRenderers->Reset();
}
void SingleBattleSession::OnInteractiveExpired(InteractiveObject& object) {
    // If someone is still using the object, the interaction is ended as unsuccessful first, while
    // the object is still registered. In the other order the character would be told about an
    // object that the manager has already dropped.
    if (object.InteractingCharacter) ModeOf(*object.InteractingCharacter).OnEndProcessInteract(object, false);
    BattleController->InteractivObjectManager->DeregisterImmediate(object);
}
// The torch takes the human as its bearer, whereas the hammer below is not picked up as such but
// applies its effect to the human.
void SingleBattleSession::OnTorchPickedUp(CharacterHuman& human, Torch& torch) { torch.PickUp(human); }
void SingleBattleSession::OnThorHammerPickedUp(CharacterHuman& human, ThorHammer& hammer) {
    hammer.ApplyThorEffect(human);
}
void SingleBattleSession::OnRespawnInteractivObject(ZR_Core::Interactive::InteractiveObjectRespawnData& data) {
    BattleController->InteractivObjectManager->Create(data);
}
