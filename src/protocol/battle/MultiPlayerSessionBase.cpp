/*
 * Ends an online battle some time after the fight, and prepares the resources of characters before
 * they appear. The session counts down a delay that Init reads from the settings, and it ticks the
 * container in which the controllers run. A ResourcesPreparingController first claims the
 * character's slot, then loads, tries again after failures and reports success to the host.
 */
#include "protocol/battle/MultiPlayerSessionBase.h"

#include "game/battle/IMainManager.h"
#include "game/characters/CharacterManager.h"
#include "logging/Logger.h"
#include "protocol/battle/RespawnCommands.h"

namespace ZR_MultiplayerCore {

// ---- The session

void MultiPlayerSessionBase::Init() {
    BattleSessionBase::Init();
    m_finishingTime = static_cast<float>(BattleSettings().DelayAfterBattleEnd);
}

void MultiPlayerSessionBase::DeInit() {
    m_finishingTime = 0;
    // The controllers are stopped first, while the base session still exists.
    AsyncContainer.DeInit();
    BattleSessionBase::DeInit();
}

void MultiPlayerSessionBase::Tick() {
    BattleSessionBase::Tick();
    AsyncContainer.Tick();
}

void MultiPlayerSessionBase::TickBattleFinishing() {
    BattleSessionBase::TickBattleFinishing();
    // A negative value means that the end has already been triggered. Example: with 0.01 seconds
    // left and a frame of 0.03, the time becomes -0.02 and BattleFinish runs once. Later ticks
    // return here.
    if (m_finishingTime < 0) return;
    m_finishingTime -= TimeManager::DeltaTime;
    if (m_finishingTime < 0) BattleFinish();
}

void MultiPlayerSessionBase::BattleFinish() {
    SetSessionState(BattleSessionState::BattleFinished);
    EventBattleFinsihed.SafeInvoke();
}

// ---- Characters that are about to appear

ResourcesPreparingController::ResourcesPreparingController(ZR_Core::CharacterRespawnData respawnData)
    : RespawnData(std::move(respawnData)),
      m_levelLoading(GameProgram().IsRemoteBattleLogic() && IsLoading(Session().LocalPlayerSessionState())) {}

void ResourcesPreparingController::Init() {
    if (RespawnData.ControlType != CharacterControlType::NPC) AssignSlot();
    Prepare();
}

/// Puts the new character into its slot. If the slot still contains the previous character, removes that one.
void ResourcesPreparingController::AssignSlot() {
    const int32_t account = RespawnData.AccountID;
    base::Ptr<SessionInfo> slot;
    if (IsPlayer(RespawnData.ControlType))
        slot = Session().GetSessionInfoPlayerByAccount(account);
    else
        slot = Session().GetSessionInfoAIByAccountAndIndex(account, RespawnData.SessionInfoIndex);
    // The old character is found through the UID in the slot, so it has to go before the slot gets
    // the new UID below.
    if (!m_levelLoading && slot->CharacterExist()) {
        CharacterHuman& previous = *Battle().CharacterManager->GetCharacterHuman(slot->CharacterUID());
        previous.NeedDeregister = true;
        Battle().CharacterManager->DeregisterImmediate(previous);
    }
    slot->SetCharacterUID(RespawnData.UID);
    slot->CurrentGameState = SessionInfo::GameState::Respawn;
}

void ResourcesPreparingController::Prepare() {
    m_tries++;
    // The callback holds a reference to this controller, which keeps it alive until the loader
    // answers.
    GameProgram().SceneController()->ResourceLoader()->PrepareResources(
        RespawnData, [self = base::Ref(this)](const auto&, bool successfully) { self->OnPrepared(successfully); });
}

/// The battle host waits for every character, so this tries again after a failure.
void ResourcesPreparingController::OnPrepared(bool successfully) {
    if (Complete) return; // the battle has ended
    if (!successfully) {
        BX::Core::Logger::LogError(LogLayers::LogLayerAsyncController,
                                   base::Format("Failed to load the resources of {0}.", RespawnData.ToString()));
        // With MaxTries at 3, the first two failures start another attempt and the third gives up.
        if (m_tries < MaxTries) return Prepare();
    }
    // Also set after the last failure, so the controller doesn't run forever. The host is only
    // told about a success, and a replay has no host to tell.
    Complete = true;
    if (!successfully || GameProgram().IsReplay()) return;
    auto prepared = CmdDesc::Get<CmdResourcesPreparedDesc>();
    prepared->CharacterUID = RespawnData.UID;
    BX::Core::SingletonManual<IMultiplayerManager>::Instance()->SendCmd(std::move(prepared));
}

}
