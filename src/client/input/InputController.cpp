/*
 * Turns keys, gamepad, clicks and touches into commands for the player's character, and hands them
 * to a listener after checking that they are possible. Init subscribes to the battle; when the
 * local player's character appears or changes, its EventTick starts to drive Tick, which reads the
 * devices. m_lastDirection and m_ignoreTouches have to change together, because both record
 * whether the player is steering. m_breakAutoAttackOnMovement marks an attack that steering breaks
 * off. Init has to come before any command, and none may follow DeInit, which clears the listener
 * that the commands dereference.
 */
#include "client/input/InputController.h"

#include "client/IBattleSessionClient.h"
#include "engine/input/Input.h"
#include "engine/ui/CanvasEvents.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/battle/targeting/LockManager.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"
#include "game/effects/fatality/Fatality.h"
#include "logging/Logger.h"
#include "ui/boards/IMessageBoardEvents.h"
#include "ui/devices/CursorController.h"
#include "ui/devices/InputHACK.h"
#include "ui/devices/InputUtils.h"

using BX::Core::Logger;
using ZR_Core::Utils::DistanceHelper;

// Needs a session that implements IBattleSessionClient: the cast to a reference throws
// std::bad_cast for any other.
static RespawnControllerClient& Slots() {
    return dynamic_cast<IBattleSessionClient&>(Session()).RespawnControllerClient();
}

// Y doesn't count, because characters are steered on the ground plane. The comparison is exact, so
// even a tiny deflection is steering.
static bool IsStill(Vector3f direction) { return direction.X == 0 && direction.Z == 0; }

// ---- Start and end of the battle

void InputController::Init(IInputControllerListener& listener, const ZR_Core::BattleSettingsDesc& battleSettings) {
    // Only the addresses of the settings and the listener are kept, so both objects have to
    // outlive their use here.
    m_battleSettings = &battleSettings;
    EnableTaps = true;
    m_localSessionInfoPlayer = &Session().GetLocalPlayerSessionInfo();
    m_listener = &listener;
    m_spawnCmdSent.Clear();
    // The listener and the local session info have to be set before this, because
    // OnCharacterRegistered dereferences both without a check.
    m_battleController->CharacterManager->StartObjectCollection(
        Method<&InputController::OnCharacterRegistered>(this), Method<&InputController::OnCharacterDeregistered>(this));
    m_battleEvents.Add(m_battleController->ChangeSoulController->EventSoulChanged,
                       Method<&InputController::OnSoulChanged>(this));
    m_battleEvents.Add(m_battleController->LockManager->EventUnLockFinished,
                       Method<&InputController::OnUnLockFinished>(this));
    m_battleEvents.Add(Session().EventSessionStateChanged, Method<&InputController::OnSessionStateChanged>(this));
    // The controller listens to its own event, so SetBreakAutoAttackOnMovement also ends up in
    // OnBreakAttackOnMovementAttempt.
    m_battleEvents.Add(EventBreakAttackOnMovementAttempt,
                       Method<&InputController::OnBreakAttackOnMovementAttempt>(this));
    if (const auto boards = BX::Core::SingletonManual<IMessageBoardEvents>::Instance()) {
        m_battleEvents.Add(boards->EventShowMessage, [this] { SetMessageBoardVisible(true); });
        m_battleEvents.Add(boards->EventHideMessage, [this] { SetMessageBoardVisible(false); });
        m_battleEvents.Add(boards->EventAllMessageBoardsHidden, [this] { SetMessageBoardVisible(false); });
        // The events only report later changes, so a message that is already on the screen has to
        // be read here. UpdateInputActive below takes it into account.
        m_messageBoardVisible = boards->IsMessageShown();
    }
    m_currentInputType = InputHACK::GetInputTypeHACK();
    UpdateInputActive();
}

void InputController::DeInit() {
    // Unsubscribes before the pointers are cleared, because handlers such as OnSessionStateChanged
    // use the listener.
    m_battleEvents.Clear();
    m_battleController->CharacterManager->StopObjectCollection(Method<&InputController::OnCharacterRegistered>(this),
                                                               Method<&InputController::OnCharacterDeregistered>(this));
    m_listener = nullptr;
    m_localSessionInfoPlayer = nullptr;
    SetIsNeedShowCursor(true);
}

// `flag` is one of the members that UpdateInputActive reads. The exchange returns the old value,
// so nothing is recalculated if the flag stays the same.
void InputController::ChangeInput(bool& flag, bool value) {
    if (std::exchange(flag, value) != value) UpdateInputActive();
}

void InputController::SetAISelection(bool isOpen) {
    if (m_aiSelection == isOpen) return;
    ChangeInput(m_aiSelection, isOpen);
    // Raised after ChangeInput, so that subscribers find the cursor and the input already updated.
    EventAISelectionChanged.SafeInvoke(isOpen);
}

void InputController::SetMessageBoardVisible(bool visible) {
    if (IsBattle(GameProgram().CurrentGameState())) ChangeInput(m_messageBoardVisible, visible);
}

// Derives both results from scratch, so it has to be called after a change to anything that it
// reads: the panels, the hero selection, the session state, the player or a robbery. An open panel
// overrides the rest.
void InputController::UpdateInputActive() {
    if (m_battleSubpanelsVisible || m_messageBoardVisible || m_battleSmileyBoardVisible) {
        m_isInputActive = false;
        return SetIsNeedShowCursor(true);
    }
    const BattleSessionState state = Session().SessionState();
    const bool isWaiting = state == BattleSessionState::WaitPlayers || state == BattleSessionState::WaitStartBattle ||
                           state == BattleSessionState::BattlePaused;
    // The check for a player has to come first, because the later conditions dereference it. The
    // hero selection doesn't switch the input off: during a battle with a living character, the
    // input is active and the cursor is shown as well.
    m_isInputActive = m_player && !m_player->Dead() && state == BattleSessionState::Battle &&
                      !m_player->Locomotion().ModeNormal->StateBetweenRobbingStartAndHouseLeave();
    SetIsNeedShowCursor(m_aiSelection || (isWaiting && !m_player));
}

void InputController::SetIsNeedShowCursor(bool isNeeded) {
    // CursorController is only told about changes, although UpdateInputActive repeats the same
    // request often.
    if (std::exchange(m_isNeedShowCursor, isNeeded) == isNeeded) return;
    if (CursorController::Inited()) CursorController::Instance().SetIsNeedShowCursor(isNeeded);
}

// Raises the event even if the value stays the same. Code that sets the field directly, as
// OnSoulChanged does, avoids the event and thus the repeated move in
// OnBreakAttackOnMovementAttempt.
void InputController::SetBreakAutoAttackOnMovement(bool value) {
    m_breakAutoAttackOnMovement = value;
    EventBreakAttackOnMovementAttempt.SafeInvoke(value);
}

// True only in the frame in which a click or a touch begins, and not if the pointer is over an
// element of the user interface.
bool InputController::NeedChangeCamera() const {
    const engine::Input& input = engine::Input::Current();
    if (engine::CanvasEvents::Current().IsOverElement()) return false;
    return input.Mouse().WentDown(engine::MouseButton::Left) ||
           input.Touches().Exists([](const auto& touch) { return touch.Phase == engine::TouchPhase::Began; });
}

// ---- Commands

/// When the battle is decided, the character can't be controlled any more.
bool InputController::CanCommand() const {
    // The command methods dereference m_player after this check, so it also has to cover the time
    // without a character.
    return !BotForLocalPlayerEnabled() && m_player && !m_player->Dead() && !IsAnyFinish(Session().SessionState());
}

bool InputController::BotForLocalPlayerEnabled() {
    const auto bots = GameProgram().SceneController()->BehaviourManager();
    return bots && bots->IsBotEnabled(Session().GetLocalPlayerSessionInfo().AccountID);
}

void InputController::SetMove(float moveX, float moveY) {
    // Here, even a zero move is dropped, so a character that is interacting with something isn't
    // interrupted by releasing the keys.
    if (LockMove || !CanCommand() || m_player->Locomotion().IsIntercatWithSomeThing()) return;
    if (moveX != 0 || moveY != 0) {
        const Vector3f direction = Vector3f(moveX, 0, moveY).normalized();
        // Turns gradually: a frame of 0.02 seconds covers 2% of the way to the new direction. The
        // clamp keeps a frame of more than a second from overshooting. Zero input skips this, so
        // the character keeps its last direction when it stops.
        m_player->TargetDirection =
            Vector3f::Lerp(m_player->TargetDirection, direction, std::clamp(TimeManager::DeltaTime, 0.0f, 1.0f));
        EventPlayerMoved.SafeInvoke(direction);
    }
    // Also sent for zero input, because this is how the character learns that it should stop.
    m_listener->OnSetMove(*m_player, moveX, moveY, /*moveByStick*/ true);
    m_player->StateController().SetNextMove(moveX, moveY, /*moveByStick*/ true, /*needResetRunToTarget*/ false, -1);
}

/// Taps on the battlefield are ignored from the moment when the player starts to steer until they stop. While the
/// player isn't steering, a running character gets no zero direction: it would stop instead of finishing its run and
/// attacking.
void InputController::UpdateMoveDirection(Vector3f newDirection, bool forcedUpdate) {
    const auto* const state = m_player ? &m_player->StateController() : nullptr;
    // Without a player, `state` is null and nothing counts as running. A run to a target counts
    // for any direction, but a pending next move only while the player isn't steering.
    const bool isRunning = state && (state->IsRunToTarget || (IsStill(newDirection) && state->HasNextMove()));
    // An unchanged direction is sent again only if a task of the character has ended since the
    // last time. If the character is running, the flag stays set, so the direction is sent as soon
    // as the run is over.
    if (!forcedUpdate && newDirection == m_lastDirection && (!m_dirtyMovementFlag || isRunning)) return;
    m_dirtyMovementFlag = false;
    // Together with the decrement below, this counts steering once. Starting to steer adds 1, and
    // the new direction keeps it. Stopping skips the increment and subtracts 1. Staying still adds
    // 1 and subtracts it again. If the session isn't battlable, m_lastDirection doesn't change, so
    // the count doesn't either.
    if (IsStill(m_lastDirection)) m_ignoreTouches++;
    if (IsBattlable(Session().SessionState())) {
        SetMove(newDirection.X, newDirection.Z);
        // Stores what the player wants, even if SetMove has refused to pass it on.
        m_lastDirection = newDirection;
    }
    if (IsStill(m_lastDirection)) m_ignoreTouches--;
}

bool InputController::SetState(CharacterAction action, float value) {
    if (!CanCommand()) return false;
    const auto& mode = *m_player->Locomotion().ModeNormal;
    // One of the two is enough: the action is possible now, or it can follow the ability that is
    // in progress.
    if (!m_player->CanSetState(action, value) && !mode.CanFollowAbility(action, value)) return false;
    m_listener->OnSetState(*m_player, action, value);
    return true;
}

bool InputController::WantActivateAbility(ZR_Core::Ability& ability) {
    if (!CanCommand() || !ability.CanActivate()) return false;
    // The result true means that the request was handed to the listener, not that the ability has
    // taken effect.
    m_listener->OnActivateAbility(*m_player, ability);
    return true;
}

bool InputController::ActivateFatality() {
    if (!CanCommand() || !m_player->Fatality || !m_player->Fatality->CanActivate()) return false;
    if (!m_player->Fatality->IsUsefulActivate()) return false; // it would miss, and be unavailable for minutes
    m_listener->OnActivateFatality(*m_player);
    return true;
}

void InputController::SetRobbing(const IDoorRenderer& door) {
    if (!CanCommand() || !m_battleController->RobBuildingController->IsCanRobBuilding(*m_player, door.Building()))
        return;
    m_listener->OnMoveToRobBuilding(*m_player, door.Building());
}

void InputController::SetPointTarget(Vector3f targetPoint, bool spawnTerrainFlag) {
    if (!CanCommand()) return;
    // The point is wrapped in a target so that the session can judge it by the same rule as other
    // targets. The listener gets just the point.
    const auto target = base::Make<TargetTerrain>(targetPoint);
    if (!Session().CanSetTarget(*m_player, target.Get())) return;
    m_listener->OnSetPointTarget(*m_player, targetPoint, /*run*/ true);
    if (spawnTerrainFlag) EventSpawnTerrainFlag.SafeInvoke(targetPoint);
}

void InputController::LockOnTargetRenderer(IRendererTarget& renderer, Vector3f targetPoint) {
    const base::Ref<ITarget> target(renderer.Target().Get());
    if (!CanCommand() || renderer.CannotBeTargetedManually() || !Session().CanSetTarget(*m_player, target.Get()))
        return;
    // Has to precede OnSetTarget, while the character may still have its old target to report.
    // Choosing the same target again doesn't raise it.
    if (target != m_player->Target()) EventChangeTarget.SafeInvoke(*m_player, m_player->Target().Get(), *target);
    m_listener->OnSetTarget(*m_player, target, targetPoint, /*run*/ true);
    EventLockOnTargetRenderer.SafeInvoke(renderer, targetPoint);
}

void InputController::ChangeSoul(SessionInfoPlayer& player, SessionInfoAI& companion) {
    // CanCommand would be too strict here: it refuses a player whose character is dead or absent,
    // and that player may need another hero.
    if (!BotForLocalPlayerEnabled()) m_listener->OnChangeSoul(player, companion);
}

void InputController::SetNextPlayerToSpawn(SessionInfoPlayer& player, DrakarCharacter& character, int32_t slot,
                                           bool fromBot, bool changeSoulIfNeeded) {
    // While a bot plays for the local player, its own requests pass and those of the player are
    // dropped.
    if (!fromBot && BotForLocalPlayerEnabled()) return;
    RespawnControllerClient& slots = Slots();
    if (slots.IsSlotOccupied(player.AccountID, slot) || slots.GetRemainingRespawnTime(player.AccountID, slot) > 0)
        return;
    if (!fromBot) {
        const float now = TimeManager::RealtimeSinceStartup();
        const float* requestTime = m_spawnCmdSent.Find(slot);
        // A refused or lost request doesn't block the slot for longer than SpawnRequestTime.
        const bool isSent = requestTime && now - *requestTime < SpawnRequestTime;
        Logger::Log("PlayerRespawn", "Player requested spawning in slot: " + std::to_string(slot) + " Character: " +
                                         character.Desc.Name + " Already sent request: " + (isSent ? "True" : "False"));
        // The time of the first request is kept, so repeated clicks don't extend the wait. They
        // are still logged above.
        if (isSent) return;
        m_spawnCmdSent.Set(slot, now);
    }
    slots.ReserveCharacterSlot(player.AccountID, character, slot);
    // OnCharacterRegistered looks for this ID when the character appears, and then makes it the
    // player's hero.
    if (changeSoulIfNeeded) m_changeSoulAfterRespawnCharacters.Add(character.DBID());
    m_listener->OnSetNextPlayerToSpawn(character, slot, player);
}

void InputController::ModifyPlayerAIMode(SessionInfoPlayer& player, int32_t slot, CompanionMode mode) {
    // The slot is updated locally before the listener hears of it. No living character is needed.
    Slots().ModifySlotPlayerAIMode(player.AccountID, slot, mode);
    m_listener->OnModifySlotPlayerAIMode(slot, mode, player);
}

// ---- The player's character

void InputController::OnCharacterRegistered(CharacterHuman& character) {
    if (character.IsLocalPlayer()) {
        // Detaches from the previous character first; otherwise its events would still reach this
        // controller.
        DeregisterPlayer();
        RegisterPlayer(character);
        UpdateInputActive();
    }
    SessionInfoPlayer& local = *m_localSessionInfoPlayer;
    const bool isOwn = character.AccountID() == local.AccountID;
    // The request has been fulfilled, so the slot needn't wait for SpawnRequestTime before it can
    // be requested again.
    if (isOwn) m_spawnCmdSent.Remove(Slots().FindCharacterRespawnSlot(character));
    // Removed before the next check, so the wish is used up by the first appearance of the
    // character, whether or not an AI controls it.
    const bool changesSoul = m_changeSoulAfterRespawnCharacters.Remove(character.DBID);
    if (!character.IsPlayerAI()) return;
    const bool isWithoutHero = local.CurrentGameState == SessionInfo::GameState::Equip;
    // A companion also becomes the hero without being asked for, if it belongs to the local player
    // and they have no hero at the moment. The cast relies on the IsPlayerAI check above.
    if (changesSoul || (isOwn && isWithoutHero))
        m_listener->OnChangeSoul(local, dynamic_cast<SessionInfoAI&>(*character.SessionInfo));
}

void InputController::OnCharacterDeregistered(CharacterHuman& character) {
    // After a change of soul, the old character can disappear later without detaching the new one.
    if (m_player == &character) DeregisterPlayer();
}

void InputController::OnSoulChanged(base::Ptr<CharacterHuman> from, CharacterHuman& to) {
    if (!to.IsLocalPlayer()) return;
    DeregisterPlayer();
    RegisterPlayer(to);
    // The flag belonged to an attack of the previous character.
    m_breakAutoAttackOnMovement = false;
}

/// If the player is steering, the next tick also sends the direction to the new character.
void InputController::RegisterPlayer(CharacterHuman& player) {
    // Gives back the count that UpdateMoveDirection took when steering began, and has to happen
    // before the direction is cleared. If a key is held, the count goes from 1 to 0, and the next
    // tick sees a change from zero, sends the direction and counts 1 again.
    if (!IsStill(m_lastDirection)) m_ignoreTouches--;
    m_lastDirection = {};
    SetPlayer(&player);
    const auto& mode = player.Locomotion().ModeNormal;
    m_playerEvents.Add(player.StateController().EventTick, Method<&InputController::Tick>(this));
    m_playerEvents.Add(mode->EventRobbingStart, [this](CharacterHuman&) { UpdateInputActive(); });
    m_playerEvents.Add(mode->EventRobbingHouseLeave, [this] { UpdateInputActive(); });
    // The task may have replaced the movement, so a direction that is still held has to be sent
    // again.
    m_playerEvents.Add(player.Locomotion().EventTaskEnded,
                       [this](CharacterHuman&, CharacterTask&) { m_dirtyMovementFlag = true; });
    m_playerEvents.Add(player.EventTakeHit, Method<&InputController::OnTakeHit>(this));
    UpdateInputActive();
}

void InputController::DeregisterPlayer() {
    // Makes the call harmless if there is no player, as when the first character registers.
    if (!m_player) return;
    m_playerEvents.Clear();
    SetPlayer(nullptr);
    UpdateInputActive();
}

void InputController::SetPlayer(base::Ptr<CharacterHuman> player) {
    // Replacing a character by way of DeregisterPlayer and RegisterPlayer raises the event twice,
    // first with null.
    if (std::exchange(m_player, player) != player) EventPlayerChanged.SafeInvoke(player);
}

/// A character without a target attacks the enemy who has hit it.
void InputController::OnTakeHit(Punchable&, base::Ptr<const PunchInfo> punch) {
    // Hits without a known attacker and hits by the character itself are ignored. An existing
    // target is kept, so a second attacker doesn't distract from the first.
    if (m_player->Target() || !punch || !punch->m_enemy || punch->m_enemy == m_player) return;
    const base::Ref<ITarget> enemy(punch->m_enemy.Get());
    if (!Session().CanSetTarget(*m_player, enemy.Get()) || !CheckCanLockOnTarget(*enemy)) return;
    m_listener->OnSetTarget(*m_player, enemy, {}, /*run*/ true);
    // The player didn't choose this attack, so steering may break it off, at the next tick if they
    // are already steering.
    SetBreakAutoAttackOnMovement(true);
}

/// If the target of a running character is gone, the character continues to the target's last position.
void InputController::OnUnLockFinished(CharacterHuman& human, base::Ptr<ITarget> target, bool wasRunningToTarget) {
    if (m_player != &human) return;
    // The attack that the flag referred to is over.
    m_breakAutoAttackOnMovement = false;
    if (!wasRunningToTarget || LockMove || !target) return;
    const auto* victim = dynamic_cast<const CharacterHuman*>(target.Get());
    // A character is gone when it is dead, another target only if it is breakable and no longer
    // valid. After any other unlock, for example from a living enemy, the character doesn't run
    // on.
    const bool isGone = victim ? victim->Dead() : target->TargetType() == TargetType::Breakable && !target->IsValid();
    // Closer than this, the run has practically arrived. If the distance were 3, the character
    // would continue to a victim that died 8 away, but not to one 2 away. No flag is shown,
    // because the player didn't choose the point.
    if (isGone && DistanceHelper::Distance(human, *target) > Rules().FightModeDistanceEnter)
        SetPointTarget(target->Position(), /*spawnTerrainFlag*/ false);
}

void InputController::OnSessionStateChanged(BattleSessionState state) {
    UpdateInputActive();
    if (state == BattleSessionState::Battle || !m_player) return;
    if (state == BattleSessionState::BattleFinishing && !m_player->Dead() && !BotForLocalPlayerEnabled()) {
        // Calls the listener directly, because the methods above go through CanCommand, which
        // refuses commands once the battle is decided.
        m_listener->OnSetState(*m_player, CharacterAction::Block, 0);
        m_listener->OnSetPointTarget(*m_player, m_player->Position(), /*run*/ false); // cancels the current target
        m_listener->OnSetMove(*m_player, 0, 0, /*moveByStick*/ true);
    }
    // Clears both axes in every state other than Battle, such as a pause, even for a dead
    // character or one played by a bot. Otherwise, the last input would remain set.
    m_player->StateController().SetState(CharacterAction::MoveX, 0.0f);
    m_player->StateController().SetState(CharacterAction::MoveY, 0.0f);
}

/// `value` is false when steering has just broken off an attack. The character then keeps running if the player is
/// still steering.
void InputController::OnBreakAttackOnMovementAttempt(bool value) {
    // Has to be forced, because the direction is the same as before and would be skipped.
    if (!value && m_ignoreTouches > 0) UpdateMoveDirection(m_lastDirection, /*forcedUpdate*/ true);
}

// ---- Each tick of the player's character, before it moves

void InputController::Tick() {
    // m_player can't be null here: DeregisterPlayer ends the subscription to the tick before it
    // clears the player.
    if (m_player->Dead()) return;
    if (m_isInputActive && CursorController::Inited()) {
        RecordTouches();
        const CursorController& cursor = CursorController::Instance();
        if (cursor.IsKeyboardGamepadPresent()) {
            if (!IsJoystickShown) {
                UpdateGamepadKeyboard();
                // With a gamepad present, this only releases the Space key. ResetKeyboardInput
                // returns before it would stop the steering that was just updated.
                if (cursor.IsGamepadPresent()) ResetKeyboardInput();
            }
        } else {
            SetKeyboardGamepadLockActive(false);
            if (!IsJoystickShown) ResetKeyboardInput();
            UpdateTouchNeutral();
        }
    }
    // Comes after the devices are read, so steering that begins in this tick breaks off the attack
    // at once. The attack has to end before the flag is cleared, because clearing it sends the
    // direction again and the character should then run.
    if (m_breakAutoAttackOnMovement && (IgnoreTouchesByStick || m_ignoreTouches >= 1)) {
        m_listener->OnBreakAutoAttack(*m_player);
        SetBreakAutoAttackOnMovement(false);
    }
}

void InputController::UpdateGamepadKeyboard() {
    // While the character is interacting with something, the key counts as released, so a lock
    // that is active ends.
    SetKeyboardGamepadLockActive(InputUtils::GetAxisInt("BattleKeyboardGamepadLock") == 1 &&
                                 !m_player->Locomotion().IsIntercatWithSomeThing());
    UpdateGamepadKeyboardMoveDirection();
    // Clicks only count while the Space key is held, or while the player is choosing a hero.
    if (AreTapsEnabled() && (CursorController::Instance().AlternativeKeyboardInput() || m_aiSelection)) UpdateClicks();
}

/// Forward is the direction in which the camera looks. While the player is choosing a hero, the character doesn't move.
void InputController::UpdateGamepadKeyboardMoveDirection() {
    Vector3f direction;
    if (!m_aiSelection)
        direction = {float(InputUtils::GetAxisInt("BattleMoveX")), 0, float(InputUtils::GetAxisInt("BattleMoveY"))};
    const auto camera = CallIfRegistered(&IBattleView::MainCamera);
    // Without a camera, the keys follow the axes of the world. While a key is held, a turning
    // camera changes the direction, so a new move is sent.
    if (camera) direction = camera->GetObject().Rotation() * direction;
    // Removes the tilt of the camera, which also shortens the vector: if the camera looks down by
    // 60 degrees, forward (0, 0, 1) keeps a Z of 0.5. SetMove normalizes it for turning, but
    // passes on the shorter values as the move.
    direction.Y = 0;
    UpdateMoveDirection(direction, /*forcedUpdate*/ false);
}

/// Treats the Space key as released. Also stops the steering if the player has switched to touch.
void InputController::ResetKeyboardInput() {
    CursorController& cursor = CursorController::Instance();
    cursor.SetAlternativeKeyboardInput(false);
    if (cursor.IsKeyboardGamepadPresent() || IsStill(m_lastDirection)) return;
    // Stops like UpdateMoveDirection, but whatever the state of the session is. The check above
    // guarantees that steering was counted, so the decrement at the end is balanced.
    m_lastDirection = {};
    SetMove(0, 0);
    IgnoreTouchesByStick = false;
    m_ignoreTouches--;
}

void InputController::SetKeyboardGamepadLockActive(bool isActive) {
    // Depends on the character's own state and not on the key, so the release is repeated each
    // tick until the lock has ended.
    if (!isActive && m_player->Locomotion().ModeNormal->GamepadLockActive)
        m_listener->OnKeyboardGamepadLockInput(*m_player, false);
    // Continues only in the tick in which the key goes down. If no enemy is in range then, holding
    // the key doesn't search again; it has to be released and pressed once more.
    if (std::exchange(m_keyboardGamepadLockPressed, isActive) == isActive || !isActive) return;
    const auto target = FindNearestLockTarget();
    if (!target) return;
    m_listener->OnKeyboardGamepadLockInput(*m_player, true);
    const auto renderer = CallIfRegistered(&IBattleView::RendererOf, *target);
    if (renderer) LockOnTargetRenderer(*renderer, {});
}

base::Ptr<CharacterHuman> InputController::FindNearestLockTarget() const {
    base::Ptr<CharacterHuman> nearest;
    // The bound starts at the greatest allowed distance and shrinks to the nearest enemy so far.
    // With a bound of 10 and enemies at 12, 7 and 9, the first is too far, the second lowers the
    // bound to 7, and the third is skipped. At equal distances, the later one wins. The result is
    // null if nobody is in range.
    float bound = Rules().FightModeDistanceLeave;
    for (const auto& human : m_battleController->CharacterManager->Humans()) {
        if (!CheckCanLockOnTarget(*human) || CharacterHelper::CharactersAreAlly(*m_player, *human)) continue;
        const float distance = DistanceHelper::Distance(*m_player, *human);
        if (distance > bound) continue;
        nearest = human;
        bound = distance;
    }
    return nearest;
}

// Needs a player. Allies aren't excluded here, so FindNearestLockTarget filters them itself.
bool InputController::CheckCanLockOnTarget(const ITarget& target) const {
    return &target != m_player.Get() && target.IsInteractableBy(*m_player);
}
