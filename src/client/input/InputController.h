#pragma once

#include "arena/bridge/IBattleView.h"
#include "arena/session/IInputControllerListener.h"
#include "client/input/Taps.h"
#include "core/collections/BXDictionary.h"
#include "engine/physics/Physics.h"
#include "game/battle/combat/Capabilities.h"
#include "game/battle/session/BattleController.h"
#include "game/characters/CharacterHuman.h"

namespace ZR_Core {
struct BattleSettingsDesc;
}

/// Converts the player's input in a battle into commands for their character, which the battle's session executes. Only
/// steering moves the character immediately.
///
/// Source files: InputController.cpp has commands and steering, InputControllerTaps.cpp evaluates taps and clicks on
/// the battlefield.
class InputController : public base::Object {
public:
    explicit InputController(BattleController& battleController) : m_battleController(&battleController) {}

    ActionNative<base::Ptr<CharacterHuman>> EventPlayerChanged;
    ActionNative<bool> EventAISelectionChanged;
    /// With the new value of BreakAutoAttackOnMovement: false when steering has just broken off the attack.
    ActionNative<bool> EventBreakAttackOnMovementAttempt;
    ActionNative<Vector3f> EventPlayerMoved;
    ActionNative<Vector3f> EventSpawnTerrainFlag;
    ActionNative<IRendererTarget&, Vector3f> EventLockOnTargetRenderer;
    ActionNative<Character&, base::Ptr<ITarget>, ITarget&> EventChangeTarget; ///< the previous target and the new one

    void Init(IInputControllerListener& listener, const ZR_Core::BattleSettingsDesc& battleSettings);
    void DeInit();

    // Set by screens and the tutorial.
    bool EnableTaps = false;
    bool IgnoreTouchesByStick = false; ///< the stick on the screen is being held
    bool IsJoystickShown = false;
    bool LockMove = false;
    bool LockInteract = false;
    /// True while the player chooses a hero, in a list over the lineup.
    bool AISelection() const { return m_aiSelection; }
    void SetAISelection(bool isOpen);
    void SetBattleSubpanelsVisible(bool visible) { ChangeInput(m_battleSubpanelsVisible, visible); }
    bool BattleSmileyBoardVisible() const { return m_battleSmileyBoardVisible; }
    void SetBattleSmileyBoardVisible(bool visible) { ChangeInput(m_battleSmileyBoardVisible, visible); }

    base::Ptr<CharacterHuman> Player() const { return m_player; }
    Vector3f LastDirection() const { return m_lastDirection; }
    InputType CurrentInputType() const { return m_currentInputType; }
    bool IsNeedShowCursor() const { return m_isNeedShowCursor; }
    bool IsInputActive() const { return m_isInputActive; }
    /// True if the current target was chosen because it hit the player's character. Steering then breaks off the
    /// attack.
    bool BreakAutoAttackOnMovement() const { return m_breakAutoAttackOnMovement; }
    void SetBreakAutoAttackOnMovement(bool value);
    /// True for a new press outside of all screens. Such a press ends the camera's view of a robbery.
    bool NeedChangeCamera() const;

    // Commands. Nothing happens while a bot plays for the player, or if their character can't execute the command.
    void SetMove(float moveX, float moveY);
    void UpdateMoveDirection(Vector3f newDirection, bool forcedUpdate);
    bool SetState(CharacterAction action, float value);
    bool WantActivateAbility(ZR_Core::Ability& ability);
    bool ActivateFatality();
    void SetRobbing(const IDoorRenderer& door);
    void SetPointTarget(Vector3f targetPoint, bool spawnTerrainFlag);
    void LockOnTargetRenderer(IRendererTarget& renderer, Vector3f targetPoint);
    /// The player takes control of the companion's hero, and the companion gets the player's previous one.
    void ChangeSoul(SessionInfoPlayer& player, SessionInfoAI& companion);
    /// Asks for the character to spawn in the slot. While a bot plays for the player, only requests with `fromBot`
    /// count. Ignores the player's further requests for the slot until a character has appeared or SpawnRequestTime has
    /// passed.
    void SetNextPlayerToSpawn(SessionInfoPlayer& player, DrakarCharacter& character, int32_t slot, bool fromBot,
                              bool changeSoulIfNeeded);
    /// Chooses how the hero in the slot fights while the player plays another one. Also works while a bot plays for the
    /// player.
    void ModifyPlayerAIMode(SessionInfoPlayer& player, int32_t slot, CompanionMode mode);

private:
    static bool BotForLocalPlayerEnabled();
    void SetMessageBoardVisible(bool visible);
    bool CanCommand() const;
    void ChangeInput(bool& flag, bool value);
    void UpdateInputActive();
    void SetIsNeedShowCursor(bool isNeeded);
    void Tick();

    // The player's character.
    void OnCharacterRegistered(CharacterHuman& character);
    void OnCharacterDeregistered(CharacterHuman& character);
    void OnSoulChanged(base::Ptr<CharacterHuman> from, CharacterHuman& to);
    void RegisterPlayer(CharacterHuman& player);
    void DeregisterPlayer();
    void SetPlayer(base::Ptr<CharacterHuman> player);
    void OnTakeHit(Punchable& victim, base::Ptr<const PunchInfo> punch);
    void OnUnLockFinished(CharacterHuman& human, base::Ptr<ITarget> target, bool wasRunningToTarget);
    void OnSessionStateChanged(BattleSessionState state);
    void OnBreakAttackOnMovementAttempt(bool value);

    // Keyboard and gamepad.
    void UpdateGamepadKeyboard();
    void UpdateGamepadKeyboardMoveDirection();
    void ResetKeyboardInput();
    void SetKeyboardGamepadLockActive(bool isActive);
    base::Ptr<CharacterHuman> FindNearestLockTarget() const;
    bool CheckCanLockOnTarget(const ITarget& target) const;

    // Taps and clicks.
    bool AreTapsEnabled() const;
    bool OneClick() const;
    bool DoubleClick();
    void RecordTouches();
    void UpdateTouchNeutral();
    void UpdateClicks();
    void ActivateMove(Vector2f screenPoint);
    bool ProcessLockInput(const engine::RayHit& hit);
    bool ProcessTargetRedirect(const engine::RayHit& hit, ICharacterEffectTargetRedirection& effect);
    void ProcessMoveInput(const engine::RayHit& hit);

    static constexpr float SpawnRequestTime = 5; // the time limit for an answer, in seconds

    const base::Ptr<BattleController> m_battleController;
    const ZR_Core::BattleSettingsDesc* m_battleSettings = nullptr;
    base::Ptr<IInputControllerListener> m_listener;
    base::Ptr<SessionInfoPlayer> m_localSessionInfoPlayer;
    base::Ptr<CharacterHuman> m_player;
    Subscriptions m_playerEvents, m_battleEvents;

    Vector3f m_lastDirection;        // of the steering
    int32_t m_ignoreTouches = 0;     // above 0 while the player is steering
    bool m_dirtyMovementFlag = true; // sends the direction even if it hasn't changed
    bool m_keyboardGamepadLockPressed = false;
    Taps m_taps;

    bool m_battleSmileyBoardVisible = false;
    bool m_battleSubpanelsVisible = false;
    bool m_messageBoardVisible = false;
    bool m_aiSelection = false;
    bool m_isInputActive = true;
    bool m_isNeedShowCursor = true;
    bool m_breakAutoAttackOnMovement = false;
    InputType m_currentInputType = InputType::Default;
    BXDictionary<int32_t, float> m_spawnCmdSent;        // time by slot, until the character has appeared
    BXList<int32_t> m_changeSoulAfterRespawnCharacters; // their IDs in the village
};
