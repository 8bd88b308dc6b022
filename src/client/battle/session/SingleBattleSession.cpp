#include "client/battle/session/SingleBattleSession.h"

#include "app/profile/Profile.h"
#include "core/utils/RandomUtils.h"
#include "game/battle/combat/FatalityController.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/CharacterEffectManager.h"

SingleBattleSession::SingleBattleSession(base::Ref<const BattleSessionSettings> settings)
    : BattleSessionBase(std::move(settings)), m_inputController(base::Make<::InputController>(*BattleController)),
      m_respawnControllerClient(base::Make<::RespawnControllerClient>()),
      m_respawnControllerServer(base::Make<::RespawnControllerServer>()) {
    SessionController = base::Make<::SessionController>(*this);
    BattleController->FatalityController->FatalityEnabled =
        Profile::Instance().MiscSettings.AccountExtra.FatalityEnabled;
}

SingleBattleSession::~SingleBattleSession() = default;

void SingleBattleSession::Init() {
    BattleSessionBase::Init();
    SetSessionState(BattleSessionState::WaitStartBattle);
    LocalIDOnServer = BX::Core::RandomUtils::GetRandomNumber(1, std::numeric_limits<int32_t>::max());
    _finishDelayLeft = static_cast<float>(BattleSettings().DelayAfterBattleEnd);
}

void SingleBattleSession::DeInit() {
    _finishDelayLeft = 0;
    BattleSessionBase::DeInit();
}

void SingleBattleSession::GameBegin() {
    SetLocalPlayerSessionState(SessionInfoPlayer::State::Loaded);
    BattleController->SetListener(*this);
    if (const auto scenario = SceneController->ScenarioManager()) scenario->Listener = this;
    if (const auto bots = SceneController->BehaviourManager()) bots->SetListener(*this);

    m_respawnControllerServer->Init(*BattleController, BattleSettings());
    m_subscriptions.Add(m_respawnControllerServer->EventStartRespawn,
                        Method<&SingleBattleSession::OnStartRespawn>(this));
    m_respawnControllerClient->Init(*BattleController, BattleSettings(), GetLocalPlayerSessionInfo());
    BattleSessionBase::GameBegin();
    m_inputController->Init(*this, BattleSettings());

    m_subscriptions.Add(BattleController->CharacterManager->EventNeedDeregister,
                        [this](CharacterHuman& human, bool forced) { DeregisterCharacter(human, forced); });
    m_breakables.Start(*BattleController->BreakableManager, [](BreakableBase& breakable, Subscriptions& events) {
        events.Add(breakable.EventMPTakeHit, [](Punchable& victim, PunchInfo& punch) { victim.TakeHit(punch); });
    });
    m_effects.Start(
        *BattleController->CharacterEffectManager,
        [this](CharacterEffect& effect, Subscriptions&) { effect.SetListener(*this); },
        [](CharacterEffect& effect) { effect.RemoveListener(); });
    m_drakars.Start(*BattleController->DrakarManager, [](Drakar& drakar, Subscriptions& events) {
        events.Add(drakar.EventMPTakeHit, [](Punchable& victim, PunchInfo& punch) { victim.TakeHit(punch); });
        events.Add(drakar.EventMpBreak, [](Drakar& ship, const PunchInfo& punch) {
            if (!ship.IsDestroyed) ship.OnBreak(punch, false); // it burns on in a long frame
        });
    });
    SessionController->Init();
    SessionController->SetListener(*this);
}

void SingleBattleSession::GameEnd() {
    SessionController->RemoveListener();
    SessionController->DeInit();
    m_drakars.Stop();
    m_effects.Stop();
    m_breakables.Stop();
    m_inputController->DeInit();
    BattleSessionBase::GameEnd();
    m_respawnControllerClient->DeInit();
    m_subscriptions.Clear();
    m_respawnControllerServer->DeInit();
    if (const auto bots = SceneController->BehaviourManager()) bots->RemoveListener();
    if (const auto scenario = SceneController->ScenarioManager()) scenario->Listener = nullptr;
    BattleController->RemoveListener();
}

void SingleBattleSession::TickBattle() {
    BattleSessionBase::TickBattle();
    m_respawnControllerClient->Tick();
    m_respawnControllerServer->Tick();
    SessionController->Tick();
}

void SingleBattleSession::TickBattleFinishing() {
    BattleSessionBase::TickBattleFinishing();
    if (_finishDelayLeft < 0) return;
    _finishDelayLeft -= TimeManager::DeltaTime;
    if (_finishDelayLeft >= 0) return;
    SetSessionState(BattleSessionState::BattleFinished);
    EventBattleFinsihed.SafeInvoke();
}

void SingleBattleSession::OnHumanRegistered(CharacterHuman& human) {
    BattleSessionBase::OnHumanRegistered(human);
    human.SetListener(*this);
}

void SingleBattleSession::OnHumanDeregistered(CharacterHuman& human) {
    human.RemoveListener();
    BattleSessionBase::OnHumanDeregistered(human);
}

// ---- Characters come into the battle

void SingleBattleSession::OnStartRespawn(CharacterRespawnData& data) {
    data.UID = BattleController->TargetController->ReserveTargetUID();
    if (data.ControlType != CharacterControlType::NPC) {
        if (ZR_Core::Enums::IsPlayer(data.ControlType))
            GetSessionInfoPlayerByAccount(data.AccountID)->SetCharacterUID(data.UID);
        else
            GetSessionInfoAIByAccountAndIndex(data.AccountID, data.SessionInfoIndex)->SetCharacterUID(data.UID);
    }
    SceneController->ResourceLoader()->PrepareResources(data,
                                                        [this](CharacterRespawnData& prepared, bool successfully) {
                                                            if (successfully) Respawn(prepared);
                                                        });
}

void SingleBattleSession::Respawn(CharacterRespawnData& data) {
    auto& places = SceneController->ScenarioManager()->Respawn();
    if (data.ControlType != CharacterControlType::NPC) {
        const auto place = places.FindPlace(data.AccountID);
        data.Position = place.Position;
        data.TargetDir = place.Rotation * Vector3f::forward;
        data.RespawnPointName = place.PointName;
    }
    places.MakeCharacterRespawn(data.UID, data.Position, data.TargetDir);
}
