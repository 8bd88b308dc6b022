#include "app/launch/EngineStaticSettings.h"
#include "app/profile/Profile.h"
#include "app/profile/Secrets.h"
#include "app/texts/StringUtils.h"
#include "base/Clock.h"
#include "client/IClientWorkflow.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/BattleHost.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/MultiplayerHelper.h"
#include "core/storage/ILocalPrefs.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "logging/AotLog.h"
#include "net/masterserver/MasterServerClient.h"
#include "protocol/login/Handshakes.h"
#include "services/analytics/IAnalytics.h"

// From the start of the game until the village host is known.

using Aldermoor::Logging::AotLog;
using BX::Core::Engine::LocalPrefs;
using BX::MasterServer::Client::MasterServerClient;
using MultiPlayerAsync::HostSearch;
using MultiPlayerAsync::NetworkConnectionResult;
using ZR_Core::ClientBattleInfo;
using ZR_MultiplayerCore::AuthorizeResult;

// ---- Returning to a battle

static ClientBattleInfo ToBattleInfo(const AuthenticationSettings& account) {
    ClientBattleInfo battle;
    battle.ArenaType = account.LastArenaType;
    battle.BattleMode = account.LastBattleMode;
    battle.Mods = account.LastMods;
    battle.IpAddres = BX::Network::IpAddress::Parse(account.BattleIP);
    if (!std::in_range<uint16_t>(account.BattlePort)) throw base::OverflowException("Invalid port.");
    battle.Port = uint16_t(account.BattlePort);
    battle.SecretKey = account.SecretBattleKey;
    battle.EndTime = account.BattleEndTime;
    return battle;
}

/// The battle that the profile remembers, or nullopt if its time is over or the last attempt to join it failed. Deletes
/// the battle's data if it can't be read. Always returns nullopt on the servers of this machine or a friend's: they may
/// have restarted and lost the battle, so the login decides whether the player returns to it.
static std::optional<ClientBattleInfo> FindRecordedBattle() {
    auto& account = Profile::Instance().AuthenticationSettings;
    if (ApiGateway::IsLocal() || ApiGateway::IsFriendServer()) return {};
    if (account.BattlePort <= 0 || base::Clock::Device().UtcNow() >= account.BattleEndTime ||
        account.BattleConnectAttempsCount >= 1)
        return {};
    try {
        auto battle = ToBattleInfo(account);
        ZR_Core::ZRCryptoUtils::SetBalancePublicKey(account.BalancePublicKey);
        ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(),
                                                           ZR_Client::Utils::StringUtils::GetUpdatePath());
        return battle;
    } catch (...) {
        AotLog::Warning(std::current_exception(), "Failed to return to the battle.");
        account.ClearBH();
        Profile::Instance().SaveAuthenticationSettings();
        return {};
    }
}

void MultiPlayerManager::StartNetworking() {
    RememberSecrets(); // to mask them in crash reports of the last run, even after the login has replaced them
    Duskel::Async::Ignore(StopConnection());
    ZR_MultiplayerCore::CmdDisconnect::EventExecute += Method<&MultiPlayerManager::OnKicked>(this);
    const auto battle = m_battleHost ? FindRecordedBattle() : std::nullopt;
    if (battle)
        m_battleHost->StartBattle(*battle, /*updateBattleInfo*/ false); // the profile already remembers this battle
    else
        FindHost();
}

// ---- The login

void MultiPlayerManager::FindHost() {
    m_hostSearch = MakeHostSearch();
    HostSearch& search = *m_hostSearch;
    const auto subscribe = [this](auto& event, auto handler) { m_hostSearchEvents.Add(event, handler); };
    using M = MultiPlayerManager;
    subscribe(search.EventErrorStartingMasterServerClient, Method<&M::OnErrorStartingMasterServerClient>(this));
    subscribe(search.EventMasterServerClientConnectionLost, Method<&M::OnMasterServerClientConnectionLost>(this));
    subscribe(search.EventUpdateDownloadStarted, Method<&M::OnUpdateDownloadStarted>(this));
    subscribe(search.EventUpdateDownloadProgressChanged,
              [this](float fraction) { EventUpdateDownloadProgressChanged.SafeInvoke(fraction); });
    subscribe(search.EventUpdateDownloaded, Method<&M::OnUpdateDownloaded>(this));
    subscribe(search.EventAuthorizationSuccess, Method<&M::OnAuthorizationSuccess>(this));
    search.WaitTime = m_findHostWaitTime;
    search.PingTime = m_findHostPingTime;
    m_asyncContainer.AddAsyncController(m_hostSearch);
    EventFindHostControllerCreated.SafeInvoke(search);
}

void MultiPlayerManager::FinishHostSearch() {
    const auto search = m_hostSearch;
    EventFindHostCompleted.SafeInvoke();
    switch (search->GameFound) {
        using enum NetworkConnectionResult;
    case HostsNotFound:
    case HostsBusy:
    case PingedHostsEmpty:
    case PingedHostsNotFound:
    case NeedUpdate:
    case WaitForServerUpdate: OnErrorStartingMasterServerClient(search->GameFound, ""); break;
    // Only logs, because a message was already shown.
    case ConnectFailed: BX::Core::Assert::Throw("Failed connect to Master Server"); break;
    case InBattle: break; // the player is joining it
    case Success: ConnectToHost(); break;
    default: throw base::Exception("Invalid state " + base::EnumText(search->GameFound));
    }
    m_hostSearchEvents.Clear();
    EventFindHostControllerDestroyed.SafeInvoke(*search);
    m_hostSearch = nullptr;
}

void MultiPlayerManager::OnErrorStartingMasterServerClient(NetworkConnectionResult result, const std::string& error) {
    AotLog::Warning("OnErrorStartingMasterServerClient: {Result}: {Error}", result, error);
    MasterServerClient::Instance().Stop();
    if (!TryMarkEndShown()) return;
    switch (result) {
        using enum NetworkConnectionResult;
    case None:
    case ConnectFailed:
    case InBattle:
    case Success: return MultiplayerHelper::ShowFailedConnectBoard("OnErrorStartingMasterServerClient: " + error);
    default: return MultiplayerHelper::HandleNetworkConnectionResult(result);
    }
}

void MultiPlayerManager::OnMasterServerClientConnectionLost() {
    MasterServerClient::Instance().Stop();
    ShowConnectionLost("MasterServerClient Connection Lost");
}

// ---- Data that comes with the login

void MultiPlayerManager::ClearUpdatesFolder() {
    std::filesystem::remove_all(ZR_Client::Utils::StringUtils::GetUpdatePath());
}

void MultiPlayerManager::OnUpdateDownloadStarted() {
    EventUpdateDownloadStarted.SafeInvoke();
    m_updateDownloadStart = base::Clock::Device().Elapsed();
}

void MultiPlayerManager::OnUpdateDownloaded(const std::string& error) {
    EventUpdateDownloadFinished.SafeInvoke(error);
    if (m_updateDownloadStart) m_updateDownloadTime = base::Clock::Device().Elapsed() - *m_updateDownloadStart;
    if (!error.empty()) ShowDisconnectMessage("OnDownloadUpdateError: " + error);
}

/// Reports that the system ended earlier runs because there was too little memory.
static void SendMemoryFalls() {
    // Returns MinValue if the time is unknown.
    const auto readTime = [](const char* key, int32_t number) {
        const std::string text = LocalPrefs().GetString(key + base::ToText(number));
        return text.empty() ? base::DateTime::MinValue : base::DateTime::TryParse(text, base::DateTime::General);
    };
    const int32_t count = LocalPrefs().GetInt(EngineStaticSettings::ReportsCountString);
    for (int32_t i = 0; i < count; ++i) {
        const auto lastSave = readTime(EngineStaticSettings::ReportLastSaveTimeString, i);
        const auto nextStart = readTime(EngineStaticSettings::ReportTimeHasFocusString, i);
        if (!lastSave || !nextStart) continue; // damaged data
        MultiPlayerManager::SendLogEventToMasterServer(
            HostLog::MakeEvent("memory_fall", {{"delta_time", (*nextStart - *lastSave).TotalSeconds()},
                                               {"last_save_time", lastSave->ToString(base::DateTime::Iso8601)}}));
    }
    LocalPrefs().SetInt(EngineStaticSettings::ReportsCountString, 0);
    LocalPrefs().Save();
}

void MultiPlayerManager::OnAuthorizationSuccess(const AuthorizeResult& result) {
    CallIfRegistered(&IAnalytics::SetUserId, result.AccountInfo.ID);
    if (const auto start = std::exchange(m_updateDownloadStart, {})) {
        const auto time = std::exchange(m_updateDownloadTime, {}).value_or(base::Clock::Device().Elapsed() - *start);
        SendLogEventToMasterServer(
            HostLog::MakeEvent("download_update_duration", {{"duration", int64_t(time.TotalMilliseconds())}}));
    }
    SendMemoryFalls();
}
