#include "client/battle/session/ReplayBattleSession.h"

#include "game/balance/BalanceManager.h"
#include "net/core/CmdHandler.h"
#include "net/core/NetMessageFraming.h"
#include "protocol/core/CmdValidator.h"

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using ZR_Core::ReplayCmdDesc;

ReplayBattleSession::ReplayBattleSession(ZR_Core::ReplayData replay, int32_t accountID)
    : MultiPlayerSessionBase(ZR_Core::Managers::BalanceManager::Instance().GetBattleSettingsModded(
          replay.ArenaType, replay.BattleMode, replay.Mods)),
      m_replay(std::move(replay)), m_accountID(accountID) {
    SessionController = base::Make<::SessionController>(*this);
}

void ReplayBattleSession::GameBegin() {
    m_respawnController->Init(*this, *BattleController, BattleSettings());
    MultiPlayerSessionBase::GameBegin();
    SessionController->Init();
}

void ReplayBattleSession::GameEnd() {
    m_respawnController->DeInit();
    SessionController->DeInit();
    MultiPlayerSessionBase::GameEnd();
}

void ReplayBattleSession::SetAccountID(int32_t value) {
    m_accountID = value;
    EventLocalSessionInfoChanged.SafeInvoke();
}

SessionInfoPlayer& ReplayBattleSession::GetLocalPlayerSessionInfo() const {
    if (const auto player = GetSessionInfoPlayerByAccount(m_accountID)) return *player;
    throw base::Exception("Session info for player not found");
}

// ---- Each frame

void ReplayBattleSession::Tick() {
    while (m_next < m_replay.CmdDescs.Count() && IsNextDue()) Play(m_replay.CmdDescs[m_next++]);
    MultiPlayerSessionBase::Tick();
}

void ReplayBattleSession::TickBattle() {
    MultiPlayerSessionBase::TickBattle();
    SessionController->Tick();
}

/// The game starts as soon as those who are in it can be shown. From then on the battle has a clock.
bool ReplayBattleSession::IsNextDue() const {
    if (m_next == m_replay.StartGameCmdIndex) return AsyncContainer.AsyncControllers().empty();
    return m_next < m_replay.StartGameCmdIndex ||
           m_replay.CmdDescs[m_next].CmdTime <= BattleController->CurrBattleTime();
}

/// A file may have anything in it, but nobody except a battle host changes battles.
void ReplayBattleSession::Play(const ReplayCmdDesc& recorded) {
    const auto raw = NetMessageRaw::Rent({}, 0);
    raw->Bytes.WriteBytes(recorded.DescData);
    NetMessageFailure failure;
    const auto message = NetMessageModule::TryDeserializeNetMessage(*raw, failure);
    if (!message) throw base::FormatException("The replay is damaged.");
    if (!HasAnyFlag(CmdValidator::AllowedSources(message->TypeInfo()), NetworkNodeType::BattleHost)) return;
    const auto result = CmdHandlerContainer::OfProgram()->Handle(message);
    for (const std::exception_ptr& error : result.Exceptions())
        if (!base::ErrorAs<HandleFailure::NotValid>(error)) std::rethrow_exception(error);
}
