/*
 * Runs the client's side of a battle that a host controls. Requests from screens and from the
 * player's input become commands to the host and are not carried out here, with the sole addition
 * that ratings are also kept in the profile. OnAdmitted must come before GameBegin, because it
 * brings the interval at which battle info is sent. The battle is ticked between GameBegin and
 * GameEnd, which start and stop the controllers for input, respawning and battle info.
 */
#include "client/battle/session/MultiPlayerSessionClient.h"

#include "app/profile/Profile.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/signals/MapActionController.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/locomotion/LocomotionUtils.h"
#include "game/effects/fatality/Fatality.h"
#include "protocol/battle/ArenaCommands.h"
#include "protocol/battle/ConnectAnswer.h"
#include "protocol/battle/CourseCommands.h"
#include "protocol/battle/EffectCommands.h"
#include "protocol/battle/FightingCommands.h"
#include "protocol/battle/RespawnCommands.h"
#include "protocol/battle/SteeringCommands.h"
#include "protocol/metagame/RatingCommands.h"

using namespace ZR_MultiplayerCore;

// Keeps a reference to the host connection, which must therefore outlive the session. The base
// class has to create BattleController in its constructor, because the input controller is built
// from it here.
MultiPlayerSessionClient::MultiPlayerSessionClient(base::Ref<const BattleSessionSettings> settings,
                                                   IBattleHostConnection& host)
    : MultiPlayerSessionBase(std::move(settings)), m_host(host),
      m_inputController(base::Make<::InputController>(*BattleController)),
      m_respawnControllerClient(base::Make<::RespawnControllerClient>()) {
    // The leading :: is needed because the member of the same name hides the type inside the
    // class.
    SessionController = base::Make<::SessionController>(*this);
}

MultiPlayerSessionClient::~MultiPlayerSessionClient() = default;

// Keeps values from the host's answer for later: the interval decides in GameBegin whether battle
// info is sent, and the battle ID marks the ratings of other players.
void MultiPlayerSessionClient::OnAdmitted(const CmdConnectAnswerDesc& answer) {
    m_battleID = answer.BattleID;
    m_battleInfoSendInterval = answer.PlayerBattleInfoSendInterval;
    m_hostSceneVersion = answer.SceneVersion;
}

// ---- From start to end

void MultiPlayerSessionClient::Init() {
    MultiPlayerSessionBase::Init();
    SessionController->Init();
}

// Goes through the steps of Init in reverse, so the session controller ends while the base session
// still exists.
void MultiPlayerSessionClient::DeInit() {
    SessionController->DeInit();
    MultiPlayerSessionBase::DeInit();
}

void MultiPlayerSessionClient::GameBegin() {
    // The respawn controller is ready before the base class begins the game, and input is
    // connected afterwards, when the battle has begun.
    m_respawnControllerClient->Init(*BattleController, BattleSettings(), GetLocalPlayerSessionInfo());
    MultiPlayerSessionBase::GameBegin();
    m_inputController->Init(*this, BattleSettings());
    // The next movement is sent immediately, even if its direction is the same.
    m_inputController->EventBreakAttackOnMovementAttempt += [this](bool) { m_moveSendTime = 0; };
    // An interval of zero or less means that no battle info is sent. The controller then stays
    // empty, and TickBattle skips it.
    if (m_battleInfoSendInterval > 0) m_battleInfoController.emplace(m_host, m_battleInfoSendInterval);
}

// Reverses the order of GameBegin: battle info and input stop first, so neither works on a battle
// that is being taken down.
void MultiPlayerSessionClient::GameEnd() {
    m_battleInfoController.reset();
    m_inputController->DeInit();
    MultiPlayerSessionBase::GameEnd();
    m_respawnControllerClient->DeInit();
}

void MultiPlayerSessionClient::TickBattle() {
    if (!IsGameBegin) return;
    MultiPlayerSessionBase::TickBattle();
    m_respawnControllerClient->Tick();
    if (m_battleInfoController) m_battleInfoController->Tick();
    SessionController->Tick();
}

void MultiPlayerSessionClient::LateTickBattle() {
    if (IsGameBegin) MultiPlayerSessionBase::LateTickBattle();
}

/// When the battle has ended, all characters stand still.
void MultiPlayerSessionClient::OnSessionStateChanged() {
    MultiPlayerSessionBase::OnSessionStateChanged();
    // Stops here for other states, and also when the battle finishes before the game has begun on
    // this client.
    if (SessionState() != BattleSessionState::BattleFinished || !IsGameBegin) return;
    for (const auto& human : BattleController->CharacterManager->Objects)
        if (!human->Dead()) LocomotionUtils::PlayTask(*human, human->Locomotion().TaskIDs->Stand, /*queued*/ false);
    BattleController->Tick(); // for the last time
}

// Shortens the flight by the ping, since the news of the throw has already spent time on the way.
// With a time of 1 s, a ping of 120 ms and a ratio of 0.5, the result is 0.88 s.
float MultiPlayerSessionClient::CalculateProjectileFlyTime(Vector3f target, Vector3f source,
                                                           float flyTimeModifier) const {
    const auto& settings = Rules();
    const float time = MultiPlayerSessionBase::CalculateProjectileFlyTime(target, source, flyTimeModifier);
    // An unknown ping counts as 0 and changes nothing. The upper limit must not be negative,
    // because std::clamp requires its bounds in order.
    const int32_t ping = std::clamp(m_host.Ping().value_or(0), 0, settings.MaxPingValueCorrectionForThrowing);
    // The ping is in milliseconds and the time in seconds. The ratio sets the shortest flight:
    // with 0.5, a flight of 0.2 s never drops below 0.1 s, even if the ping is 150 ms.
    return std::max(time * settings.MaxFlyTimeRatioCorrectionForThrowing, time - float(ping) / 1000);
}

// ---- Called by screens

void MultiPlayerSessionClient::ActivateGlyph(ZR_Core::Glyph&, const GlyphActivateDesc& activateDesc) {
    // The glyph itself is not touched. The description alone goes to the host.
    Send<CmdGlyphActivateDesc>([&](auto& message) { message.Desc = activateDesc; });
}

// The message has no account ID, so the player parameter is not used.
void MultiPlayerSessionClient::SetCharacterSurrender(SessionInfoPlayer&, bool isSurrendered) {
    Send<CmdPlayerSurrenderChangeDesc>([&](auto& message) { message.IsSurrendered = isSurrendered; });
}

// A rating goes three ways: into the local gameplay info, to the battle host, and into the
// profile's list of pending ratings.
void MultiPlayerSessionClient::SetAccountRateType(SessionInfoPlayer& player, ZR_Core::RateAccountType rateType) {
    LocalPlayerGameplayInfo().RateAllPlayers.Set(player.AccountID, rateType);
    Send<CmdSetAccountRateTypeDesc>([&](auto& message) {
        message.AccountId = player.AccountID;
        message.RateType = rateType;
    });
    SendAccountRates({{.BattleID = m_battleID, .ReceiverAccountID = player.AccountID, .Type = rateType}});
}

void MultiPlayerSessionClient::SendAccountRates(BXList<ZR_Core::RateAccountDesc> ratings) {
    auto& pending = Profile::Instance().MiscSettings.PendingAccountRates;
    for (const auto& rating : ratings) {
        // Removes an earlier rating of the same player in the same battle, so the latest one
        // counts. Rating account 7 twice in battle 3 leaves one entry, while a rating from battle
        // 4 stays beside it.
        pending.RemoveAll([&](const auto& previous) {
            return previous.BattleID == rating.BattleID && previous.ReceiverAccountID == rating.ReceiverAccountID;
        });
        pending.Add(rating);
    }
    Profile::Instance().SaveMiscSettings(); // VillageSessionClient sends the ratings later
}

void MultiPlayerSessionClient::ActivateMapAction(MapAction& mapAction) {
    Send<CmdDoMapActionDesc>([&](auto& message) {
        message.Type = mapAction.MapActionType;
        message.IntentKind = mapAction.IntentKind;
        message.Point = mapAction.Position;
        message.AccountID = mapAction.AccountID;
        message.TargetID = mapAction.TargetID;
    });
}

void MultiPlayerSessionClient::SelectBattleSmiley(const ZR_Core::BattleMessageDesc& message) {
    // The actual type of the message selects the command. A message of another type is not sent.
    if (const auto* smiley = dynamic_cast<const ZR_Core::BattleSmileyDesc*>(&message))
        Send<CmdSendBattleSmileyDesc>([&](auto& command) { command.SmileyInfo = *smiley; });
    else if (const auto* order = dynamic_cast<const ZR_Core::BattleCommandDesc*>(&message))
        Send<CmdSendBattleCommandDesc>([&](auto& command) { command.CommandInfo = *order; });
}

void MultiPlayerSessionClient::LeaveBattle(SessionInfoPlayer& player) {
    Send<CmdLeaveBattleDesc>([&](auto& message) { message.AccountID = player.AccountID; });
}

// ---- The player's actions

void MultiPlayerSessionClient::OnChangeSoul(SessionInfoPlayer&, SessionInfoAI& to) {
    // The bot to take over is described by account, index and character UID together. The player
    // who gives up control is not named.
    Send<CmdChangeControlTypeDesc>([&](auto& message) {
        message.AccountID = to.AccountID;
        message.SessionInfoIndex = to.SessionInfoIndex;
        message.CharacterUID = to.CharacterUID();
    });
}

// Names the character by its DBID, whereas commands about characters in the fight use the UID.
void MultiPlayerSessionClient::OnSetNextPlayerToSpawn(DrakarCharacter& character, int32_t slot, SessionInfoPlayer&) {
    Send<CmdSetNextSpawnedPlayerDesc>([&](auto& message) {
        message.CharacterDBID = character.DBID();
        message.RespawnSlot = slot;
    });
}

void MultiPlayerSessionClient::OnModifySlotPlayerAIMode(int32_t slot, CompanionMode mode, SessionInfoPlayer&) {
    Send<CmdModifySlotPlayerAIModeDesc>([&](auto& message) {
        message.CompanionMode = mode;
        message.RespawnSlot = slot;
    });
}

void MultiPlayerSessionClient::OnSetState(CharacterHuman& human, CharacterAction action, float value) {
    Send<CmdSetStateDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.Action = action;
        message.Value = value;
    });
}

/// Sends a new direction immediately, and the same direction only from time to time. But while the character still runs
/// to a target, sends every movement of the stick, so that the host ends the run.
void MultiPlayerSessionClient::OnSetMove(CharacterHuman& human, float moveX, float moveY, bool moveByStick) {
    constexpr float MinChange = 0.07f, Period = 0.33f;
    const float now = TimeManager::Time;
    // Skipping this block also leaves the remembered direction and time as they were, so movements
    // sent during a run do not affect the filter afterwards.
    if (!moveByStick || !human.StateController().IsRunToTarget) {
        // The remembered direction belongs to one character. After a change it starts again from
        // zero, so that the new character is not compared with the old one's direction.
        if (std::exchange(m_movedCharacter, human.UID()) != human.UID()) m_lastMove = {};
        // Compares with the last direction that was sent, not the last one received, so a slow
        // turn adds up. After sending X 0.50, a value of 0.55 counts as the same, but 0.60 is
        // sent.
        const bool isSame = std::abs(m_lastMove.X - moveX) < MinChange && std::abs(m_lastMove.Y - moveY) < MinChange;
        // If a direction was sent at 10.00 s, the same one is held back until 10.33 s has passed.
        // A send time of 0, set by the handler in GameBegin, lets the next one through.
        if (isSame && now <= m_moveSendTime) return;
        m_lastMove = {moveX, moveY};
        m_moveSendTime = now + Period;
    }
    // Messages sent this way arrive but may overtake each other. Repeating an unchanged direction
    // brings the current one to the host again.
    Send<CmdWantMoveDesc>(
        [&](auto& message) {
            message.MoveX = moveX;
            message.MoveY = moveY;
        },
        BX::Network::DeliveryMethod::ReliableUnordered);
}

void MultiPlayerSessionClient::OnBreakAutoAttack(CharacterHuman& human) {
    Send<CmdBreakAutoAttackDesc>([&](auto& message) { message.CharacterUID = human.UID(); });
}

// The target must not be null, since its UID is read here. The point travels with it as a separate
// value.
void MultiPlayerSessionClient::OnSetTarget(CharacterHuman& human, const base::Ref<ITarget>& target, Vector3f point,
                                           bool run) {
    Send<CmdSetTargetDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.TargetUID = target->UID();
        message.TargetPoint = point;
        message.RunToTarget = run;
    });
}

// No target object is made on this side. The host receives the bare point.
void MultiPlayerSessionClient::OnSetPointTarget(CharacterHuman& human, Vector3f point, bool run) {
    Send<CmdSetPointTargetDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.TargetPoint = point;
        message.RunToTarget = run;
    });
}

void MultiPlayerSessionClient::OnMoveToRobBuilding(CharacterHuman& human, RobBuilding& building) {
    Send<CmdMoveToRobBuildingDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.RobBuildingID = building.Desc->ID();
    });
}

/// Tells the host whether the player holds the target lock key. The release of the key is sent once.
void MultiPlayerSessionClient::OnKeyboardGamepadLockInput(CharacterHuman& human, bool value) {
    // The exchange comes first so that the new value is remembered in every case. The calls true,
    // true, false, false send three messages: both for the held key and one for the release.
    if (!std::exchange(m_lastGamepadLock, value) && !value) return;
    Send<CmdGamepadLockModeDesc>([&](auto& message) {
        message.CharacterUid = human.UID();
        message.LockModeActive = value;
    });
}

void MultiPlayerSessionClient::OnActivateAbility(CharacterHuman& human, ZR_Core::Ability& ability) {
    Send<CmdAbilityActivateDesc>([&](auto& message) {
        message.Desc = {ability.EffectDesc(), human, ability.AbilityType()};
    });
}

// Uses the same command as other abilities, told apart by the ability type. The human must have a
// fatality.
void MultiPlayerSessionClient::OnActivateFatality(CharacterHuman& human) {
    Send<CmdAbilityActivateDesc>([&](auto& message) {
        message.Desc = {human.Fatality->EffectDesc(), human, human.Fatality->AbilityType()};
    });
}

void MultiPlayerSessionClient::OnRedirectTarget(CharacterHuman&, ITarget& target,
                                                ICharacterEffectTargetRedirection& effect) {
    // Populate needs the CharacterEffect behind the interface. An effect that is not one cannot be
    // described to the host, so nothing is sent.
    const auto* characterEffect = dynamic_cast<const CharacterEffect*>(&effect);
    if (!characterEffect) return;
    Send<CmdCharacterEffectTargetRedirectionDesc>([&](auto& message) {
        message.Populate(*characterEffect);
        message.ThrowTargetUid = target.UID();
    });
}
