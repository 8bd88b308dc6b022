#include "client/connection/MultiPlayerManager.h"

#include "app/utils/EndSafely.h"
#include "base/Describe.h"
#include "client/connection/AccountController.h"
#include "client/connection/HostAnswers.h"
#include "client/connection/OnlineVillage.h"
#include "client/connection/VillageHost.h"
#include "protocol/metagame/SocialHandlers.h"

using namespace ZR_MultiplayerCore;
using BX::Core::SingletonManual;
using Duskel::Async::Task;
using ZR_Client::EndSafely;

DESCRIBE(MultiPlayerManager, Base<engine::Component>, m_findHostWaitTime, m_findHostPingTime)

MultiPlayerManager::MultiPlayerManager()
    : m_expiredTokensUpdater(base::Make<ZR_Client::Accounts::ExpiredTokensUpdater>()) {}
MultiPlayerManager::~MultiPlayerManager() = default;

Task<> MultiPlayerManager::InitAsync() {
    HostAnswers::Register();
    SocialHandlers::Register();
    SingletonManual<IHostLog>::SetInstance(this);
    return {};
}

Task<> MultiPlayerManager::DisposeAsync() {
    m_requests.Cancel();
    m_executeInMainThread.Clear();
    co_await StopConnection();
    EndSafely([this] { DeInitVillageSession(); });
    ResetTokenUpdater();
    SingletonManual<IHostLog>::SetInstance(nullptr);
}

Task<> MultiPlayerManager::StopConnection() {
    if (const auto host = std::exchange(m_host, nullptr)) co_await host->StopAsync();
}

void MultiPlayerManager::DeInitVillageSession() {
    const auto village = std::exchange(m_village, nullptr);
    if (!village) return;
    SingletonManual<IVillageSessionClient>::SetInstance(nullptr);
    village->DeInit();
}

void MultiPlayerManager::ResetTokenUpdater() { m_expiredTokensUpdater->Reset(); }

void MultiPlayerManager::DisconnectFromHost() {
    if (m_host && m_host->Connection->Connected()) m_host->Fail({.Details = "Disconnected from Host", .WasOpen = true});
}
