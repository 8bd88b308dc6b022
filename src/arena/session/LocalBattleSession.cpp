/*
 * Runs the course of a battle that is decided in this program, from its preparation to the delay
 * after its end. GameBegin makes the session the listener of the controllers, characters, effects
 * and ships, so their requests come back to it and are carried out at once. A respawn goes from
 * the event of the respawn controller through the loading of resources to a spawn point, and the
 * UID reserved in the first step identifies the character throughout. GameEnd must follow
 * GameBegin, since it takes these connections down again.
 */
#include "arena/session/LocalBattleSession.h"

#include "core/utils/RandomUtils.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/CharacterEffectManager.h"

// The respawn controller is const and so has to be made in the initializer list. The session
// controller gets a reference to this session and is made once the base and the members exist.
LocalBattleSession::LocalBattleSession(base::Ref<const BattleSessionSettings> settings)
    : BattleSessionBase(std::move(settings)), m_respawnControllerServer(base::Make<::RespawnControllerServer>()) {
    SessionController = base::Make<::SessionController>(*this);
}

LocalBattleSession::~LocalBattleSession() = default;

void LocalBattleSession::Init() {
    BattleSessionBase::Init();
    SetSessionState(BattleSessionState::WaitStartBattle);
    // Made up, because the local player has no connection. Bots have 0.
    LocalIDOnServer = BX::Core::RandomUtils::GetRandomNumber(1, std::numeric_limits<int32_t>::max());
    // TickBattleFinishing counts this down, but only once the battle is finishing.
    _finishDelayLeft = static_cast<float>(BattleSettings().DelayAfterBattleEnd);
}

void LocalBattleSession::DeInit() {
    _finishDelayLeft = 0;
    BattleSessionBase::DeInit();
}

// The listeners and the respawn subscription are in place before the base class begins the battle,
// so requests and respawns raised during that call already reach this session.
void LocalBattleSession::GameBegin() {
    BattleController->SetListener(*this);
    // A scene may have no scenario manager or no bots, so both are tested here and in GameEnd.
    if (const auto scenario = SceneController->ScenarioManager()) scenario->Listener = this;
    if (const auto bots = SceneController->BehaviourManager()) bots->SetListener(*this);

    m_respawnControllerServer->Init(*BattleController, BattleSettings());
    m_subscriptions.Add(m_respawnControllerServer->EventStartRespawn,
                        Method<&LocalBattleSession::OnStartRespawn>(this));
    BattleSessionBase::GameBegin();
    m_subscriptions.Add(BattleController->CharacterManager->EventNeedDeregister,
                        Method<&LocalBattleSession::OnNeedDeregister>(this));
    m_breakables.Start(*BattleController->BreakableManager, [this](BreakableBase& breakable, Subscriptions& events) {
        events.Add(breakable.EventMPTakeHit, Method<&LocalBattleSession::OnTakeHit>(this));
    });
    // A listener isn't a subscription that could be collected in Subscriptions, so a second
    // callback takes it off the effect again.
    m_effects.Start(
        *BattleController->CharacterEffectManager,
        [this](CharacterEffect& effect, Subscriptions&) { effect.SetListener(*this); },
        [](CharacterEffect& effect) { effect.RemoveListener(); });
    m_drakars.Start(*BattleController->DrakarManager, [this](Drakar& drakar, Subscriptions& events) {
        events.Add(drakar.EventMPTakeHit, Method<&LocalBattleSession::OnTakeHit>(this));
        events.Add(drakar.EventMpBreak, [this](Drakar& ship, const PunchInfo& punch) {
            if (!ship.IsDestroyed) OnDrakkarBreak(ship, punch); // in a long frame, a destroyed ship may burn on
        });
    });
    SessionController->Init();
    SessionController->SetListener(*this);
}

// Undoes GameBegin in reverse order. The subscriptions are cleared only after the base class has
// ended the battle, so characters that ask to be deregistered during that call are still handled.
void LocalBattleSession::GameEnd() {
    SessionController->RemoveListener();
    SessionController->DeInit();
    m_drakars.Stop();
    m_effects.Stop();
    m_breakables.Stop();
    BattleSessionBase::GameEnd();
    m_subscriptions.Clear();
    m_respawnControllerServer->DeInit();
    if (const auto bots = SceneController->BehaviourManager()) bots->RemoveListener();
    if (const auto scenario = SceneController->ScenarioManager()) scenario->Listener = nullptr;
    BattleController->RemoveListener();
}

void LocalBattleSession::TickBattle() {
    BattleSessionBase::TickBattle();
    m_respawnControllerServer->Tick();
    SessionController->Tick();
}

// With a delay of 2 seconds and ticks of 0.5, the value reaches 0 on the fourth tick and -0.5 on
// the fifth, which ends the battle. From then on the negative value makes the method return early,
// so the event fires once.
void LocalBattleSession::TickBattleFinishing() {
    BattleSessionBase::TickBattleFinishing();
    if (_finishDelayLeft < 0) return;
    _finishDelayLeft -= TimeManager::DeltaTime;
    if (_finishDelayLeft >= 0) return;
    // The state changes before the event, so subscribers already find the battle finished.
    SetSessionState(BattleSessionState::BattleFinished);
    EventBattleFinsihed.SafeInvoke();
}

void LocalBattleSession::OnHumanRegistered(CharacterHuman& human) {
    BattleSessionBase::OnHumanRegistered(human);
    human.SetListener(*this);
}

// The listener is removed before the base class handles the deregistration, the reverse of
// OnHumanRegistered.
void LocalBattleSession::OnHumanDeregistered(CharacterHuman& human) {
    human.RemoveListener();
    BattleSessionBase::OnHumanDeregistered(human);
}

// ---- Characters join the battle

void LocalBattleSession::OnStartRespawn(CharacterRespawnData& data) {
    // The UID is reserved before anything is loaded, so the session info below can refer to the
    // character before it exists. NPCs have no such info to update.
    data.UID = BattleController->TargetController->ReserveTargetUID();
    if (data.ControlType != CharacterControlType::NPC) {
        if (ZR_Core::Enums::IsPlayer(data.ControlType))
            GetSessionInfoPlayerByAccount(data.AccountID)->SetCharacterUID(data.UID);
        else
            GetSessionInfoAIByAccountAndIndex(data.AccountID, data.SessionInfoIndex)->SetCharacterUID(data.UID);
    }
    SceneController->ResourceLoader()->PrepareResources(data,
                                                        [this](CharacterRespawnData& prepared, bool successfully) {
                                                            // If the resources can't be prepared, the character
                                                            // doesn't spawn. The step is virtual, so a derived
                                                            // session can act between loading and spawning.
                                                            if (successfully) OnPrepared(prepared);
                                                        });
}

// An NPC keeps the position and direction that its data came with. For the others, the spawn point
// of their account replaces both, and its rotation is turned into a direction by applying it to
// the forward vector.
void LocalBattleSession::Respawn(CharacterRespawnData& data) {
    if (data.ControlType != CharacterControlType::NPC) {
        const auto spawnPoint = SceneController->ScenarioManager()->Respawn().FindSpawnPoint(data.AccountID);
        data.Position = spawnPoint.Position;
        data.TargetDir = spawnPoint.Rotation * Vector3f::forward;
        data.RespawnPointName = spawnPoint.PointName;
    }
    SpawnAt(data.UID, data.Position, data.TargetDir);
}

void LocalBattleSession::SpawnAt(uint32_t characterUID, Vector3f position, Vector3f direction) {
    SceneController->ScenarioManager()->Respawn().MakeCharacterRespawn(characterUID, position, direction);
}

// The index is the number of players listed before this one in the team: with accounts 7, 4 and 9
// in that order, account 4 gets 1.
void LocalBattleSession::SpawnDrakars() {
    auto& respawn = SceneController->ScenarioManager()->Respawn();
    for (const auto& player : SessionInfoPlayers) {
        int32_t index = 0;
        for (const auto& [accountID, other] : GetTeam(player->TeamUID).Players) {
            if (accountID == player->AccountID) break;
            index++;
        }
        const auto position = respawn.FindShipPosition(player->AccountID, player->TeamUID, index);
        // A player without a ship position gets no ship, and no UID is reserved for one.
        if (!position) continue;
        // The result is dereferenced at once, so each player who gets a position needs gameplay
        // info by now.
        const auto& gameplay = *PlayersGameplayInfo[player->AccountID];
        DrakarRespawnData data;
        data.UID = BattleController->TargetController->ReserveTargetUID();
        data.CurrHealth = -1; // full health
        data.Position = position->Position;
        data.Rotation = position->Rotation;
        data.AccountID = player->AccountID;
        data.DrakkarHeadType = gameplay.DrakkarHeadType;
        data.DrakkarHeadLevel = gameplay.DrakarLevel; // figureheads have the level of their ship
        Drakar& drakar = *BattleController->DrakarManager->Create(data);
        // The same data serves twice, first to create the ship and then to set its state. The
        // queue of characters is handed over last, to the finished ship.
        drakar.ApplyRespawnData(data);
        drakar.SetCharactersQueue(gameplay);
    }
}
