/*
 * Plays a recorded battle through the same message handling as a battle on a host. The constructor
 * puts a replay transport behind a normal client connection, and ReplayMiddleware filters what it
 * delivers. GameBegin connects, which starts the messages, and the handled start message makes the
 * transport send the rest. StopReplayConnection has to complete before GameEnd takes the
 * controllers down.
 */
#include "client/battle/session/ReplayBattleSession.h"

#include "game/balance/BalanceManager.h"
#include "protocol/battle/JoiningCommands.h"
#include "protocol/core/CmdValidator.h"

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using Duskel::Async::Task;

ReplayBattleSession::ReplayBattleSession(int32_t battleID, ZR_Core::ReplayData replay, int32_t accountID)
    : MultiPlayerSessionBase(ZR_Core::Managers::BalanceManager::Instance().GetBattleSettingsModded(
          replay.ArenaType, replay.BattleMode, replay.Mods)),
      m_connection(base::Make<ClientNetworkConnection>(
          base::Make<ReplayNetClient>(battleID, std::move(replay), static_cast<IStartGameHandler&>(*this)))),
      m_accountID(accountID) {
    m_connection->ExceptionHandlePolicy = ExceptionHandlePolicy::Throw;
    m_connection->UseMiddleware([this](auto message, const auto& next) { return ReplayMiddleware(message, next); });
    SessionController = base::Make<::SessionController>(*this);
}

void ReplayBattleSession::GameBegin() {
    m_respawnController->Init(*this, *BattleController, BattleSettings());
    MultiPlayerSessionBase::GameBegin();
    SessionController->Init();
    // Connects last, because messages start to flow with the connection, and the controllers above
    // have to be initialized by then.
    m_connection->Connect();
}

void ReplayBattleSession::GameEnd() {
    m_respawnController->DeInit();
    SessionController->DeInit();
    MultiPlayerSessionBase::GameEnd();
}

void ReplayBattleSession::TickBattle() {
    MultiPlayerSessionBase::TickBattle();
    SessionController->Tick();
}

void ReplayBattleSession::SetAccountID(int32_t value) {
    m_accountID = value;
    // The watched player is looked up by account each time, so listeners only have to ask again.
    EventLocalSessionInfoChanged.SafeInvoke();
}

SessionInfoPlayer& ReplayBattleSession::GetLocalPlayerSessionInfo() const {
    if (const auto player = GetSessionInfoPlayerByAccount(m_accountID)) return *player;
    throw base::Exception("Session info for player not found");
}

// ---- The messages of the host

/// Ignores messages that battle hosts don't send, because the file may contain anything.
Task<NetMessageHandleResult> ReplayBattleSession::ReplayMiddleware(base::Ref<CmdDesc> message, HandleNetMessage next) {
    if (!HasAnyFlag(CmdValidator::AllowedSources(message->TypeInfo()), NetworkNodeType::BattleHost))
        co_return NetMessageHandleResult::Handled;
    const NetMessageHandleResult result = co_await next(message);
    // Raised after the handlers have finished, because the transport then starts to read the
    // battle's clock.
    if (dynamic_cast<const CmdStartGameDesc*>(message.Get())) EventStartGameHandled.SafeInvoke();
    co_return result;
}

Task<> ReplayBattleSession::StopReplayConnection() {
    // Without a transport there is nothing to disconnect, but the connection is disposed of in
    // both cases.
    if (m_connection->TransportState()) co_await m_connection->DisconnectAsync(NetTransportCloseStatus::NormalClosure);
    co_await m_connection->DisposeAsync();
}
