/*
 * Creates the parts that link the client to its servers, drives them once per frame and takes them
 * down again. InitAsync has to finish before the first Tick, which passes control to the clock,
 * the queued actions, the login, the search for battles, the battle and the village in this order.
 * DisposeAsync first cancels what is still running, then closes the connections and only then
 * deletes the sessions.
 */
#include "client/connection/MultiPlayerManager.h"

#include "app/singletons/EndSafely.h"
#include "base/Describe.h"
#include "client/battle/session/TimeControllerClient.h"
#include "client/connection/AccountController.h"
#include "client/connection/BattleHost.h"
#include "client/connection/HostAnswers.h"
#include "client/connection/OnlineVillage.h"
#include "client/connection/VillageHost.h"
#include "client/lobby/BattleSearch.h"
#include "game/battle/IMainManager.h"
#include "protocol/metagame/SocialHandlers.h"
#include "services/analytics/DeviceInfoManager.h"
#include "ui/panels/UISpin.h"

using namespace ZR_MultiplayerCore;
using BX::Core::SingletonManual;
using Duskel::Async::Task;
using ZR_Client::EndSafely;

DESCRIBE(MultiPlayerManager, Base<engine::Component>, m_findHostWaitTime, m_findHostPingTime,
         m_forceDisconnectInBackgroundTime)

MultiPlayerManager::MultiPlayerManager()
    : m_expiredTokensUpdater(base::Make<ZR_Client::Accounts::ExpiredTokensUpdater>()) {}
MultiPlayerManager::~MultiPlayerManager() = default;

// ---- Start and end

Task<> MultiPlayerManager::InitAsync() {
    HostAnswers::Register();
    SocialHandlers::Register();
    m_registered.emplace(*this);
    m_battleSearch = base::Make<::BattleSearch>();
    // Without it, m_battleHost stays null, which is why its other uses check it.
    if (::BattleHost::MakeSession) m_battleHost = base::Make<::BattleHost>(); // some tests don't set MakeSession
    return {};
}

Task<> MultiPlayerManager::DisposeAsync() {
    m_requests.Cancel();
    m_disconnectDelay.Cancel();
    CancelEntering();
    BX::Analytics::Client::DeviceInfoManager::FreeInstance();
    // The loading may still use the village and the host, so it has to end before they are deleted
    // below. Actions that it queues until then are dropped by the Clear that follows.
    co_await m_villageLoading.WhenCompleted();
    m_executeInMainThread.Clear();
    EndSafely([this] { m_asyncContainer.DeInit(); });
    EndSafely([this] { m_battleSearch->DeInit(); });
    m_hostSearchEvents.Clear();
    m_hostSearch = nullptr;
    co_await StopConnection();
    if (m_battleHost) EndSafely([this] { m_battleHost->DeInitBattleSession(); });
    EndSafely([this] { DeInitVillageSession(); });
    m_timeController = nullptr;
    ResetTokenUpdater();
    // BattleSearch() dereferences this pointer without a check, so the object is kept until the
    // sessions have ended.
    m_battleSearch = nullptr;
    m_registered.reset();
}

Task<> MultiPlayerManager::StopConnection() {
    // Comes first, so that a CmdDisconnect that arrives while the connections are closing no
    // longer reaches OnKicked.
    CmdDisconnect::EventExecute -= Method<&MultiPlayerManager::OnKicked>(this);
    if (m_battleHost) co_await EndSafely(m_battleHost->StopBattleHostConnection());
    // m_host is null before the wait begins, so a Tick or a second call in the meantime finds no
    // host. The local reference keeps the host alive until it has stopped.
    if (const auto host = std::exchange(m_host, nullptr)) co_await host->StopAsync();
}

void MultiPlayerManager::DeInitVillageSession() {
    const auto village = std::exchange(m_village, nullptr);
    if (!village) return;
    // Before DeInit, because listeners must not find the session when they are notified of its end.
    SingletonManual<IVillageSessionClient>::Unregister(village.Get());
    village->DeInit();
}

bool MultiPlayerManager::IsBattleSessionValid() const {
    return (m_battleHost && m_battleHost->CurSession) || IsSingleOrTutorialBattle(GameProgram().CurrentGameState());
}

/// The latency to the battle host, or else to the village host.
std::optional<int32_t> MultiPlayerManager::CurrentPing() const {
    // With 40 ms to the battle host and 90 ms to the village host, the result is 40. HostPing's -1
    // for no connection becomes an empty value.
    if (const auto ping = m_battleHost ? m_battleHost->Ping() : std::nullopt) return ping;
    return HostPing() >= 0 ? std::optional(int32_t(HostPing())) : std::nullopt;
}

void MultiPlayerManager::ResetTokenUpdater() { m_expiredTokensUpdater->Reset(); }

// ---- Every frame

void MultiPlayerManager::Tick() {
    if (m_timeController) m_timeController->Tick();
    // The clock can exist longer than the connection, because StopConnection clears only m_host.
    if (m_timeController && m_timeController->NeedsSync() && m_host) m_host->RequestTime();
    // If an action throws, the rest of this Tick is skipped, and the remaining actions wait for
    // the next frame.
    m_executeInMainThread.Run();
    m_asyncContainer.Tick();
    if (m_hostSearch && m_hostSearch->Complete) FinishHostSearch();
    m_battleSearch->Tick();
    if (m_battleHost) m_battleHost->Tick();
    if (m_village) m_village->Tick();
    if (m_hasLoadingScreenHidden) BattleHostsPings.Tick();
}

void MultiPlayerManager::LateTick() {
    if (m_battleHost) m_battleHost->LateTick();
}

void MultiPlayerManager::OnLoadingScreenHided() {
    m_hasLoadingScreenHidden = true;
    HostLog::LogScreenLoading();
    EventLoadingScreenHided.SafeInvoke();
}
