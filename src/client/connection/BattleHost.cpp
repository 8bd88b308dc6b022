#include "client/connection/BattleHost.h"

#include "app/device/BXInfoHelperCombo.h"
#include "app/launch/ZRApplication.h"
#include "app/profile/Profile.h"
#include "app/singletons/EndSafely.h"
#include "app/sound/SoundManager.h"
#include "async/TaskFunctions.h"
#include "client/battle/session/BattleJoinHandlers.h"
#include "client/battle/session/MultiPlayerSessionClient.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/MultiplayerHelper.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/TimeManager.h"
#include "logging/AotLog.h"
#include "net/udp/RudpClient.h"
#include "protocol/battle/CourseCommands.h"
#include "protocol/battle/RespawnCommands.h"
#include "protocol/core/CmdValidator.h"
#include "protocol/login/Handshakes.h"
#include "protocol/services/ReportCommands.h"
#include "protocol/services/VoiceCommands.h"
#include "services/analytics/IAnalytics.h"

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;
using ZR_Core::ClientBattleInfo;

// ---- What the profile remembers

static AuthenticationSettings& Account() { return Profile::Instance().AuthenticationSettings; }

static void SaveBattleInfo(const ClientBattleInfo& battle) {
    Account().LastArenaType = battle.ArenaType;
    Account().LastBattleMode = battle.BattleMode;
    Account().LastMods = battle.Mods;
    Account().BattleIP = Account().BattleDomainName = battle.IpAddres.value_or(IpAddress()).ToString();
    Account().BattlePort = battle.Port;
    Account().SecretBattleKey = battle.SecretKey;
    Account().BattleEndTime = battle.EndTime;
}

/// A player who presents this token may join another battle.
static void SaveExitToken(const std::string& token) {
    Account().BattleExitToken = token;
    Profile::Instance().SaveAuthenticationSettings();
}

static void ClearBattleInfo() {
    Account().ClearBH();
    Profile::Instance().SaveAuthenticationSettings();
}

// ---- The connection

static base::Ref<ClientNetworkConnection> Connect(const ClientBattleInfo& battle) {
    const std::string address = battle.IpAddres.value_or(IpAddress()).ToString();
    auto configuration =
        Account().BattleConnectionConfig(base::Format("rudp://{0}:{1}", address, battle.Port), battle.SecretKey);
    configuration.MaximumTransmissionUnit = 1312; // bytes
    configuration.SimulationOptions = BattleHost::Simulation;
    auto connection = Rudp::CreateRudpClientConnection(std::move(configuration));
    CmdValidator::UseSourceValidationMiddleware(*connection, NetworkNodeType::BattleHost);
    connection->UseMiddleware([](const base::Ref<CmdDesc>& message, const HandleNetMessage& next) {
        const bool isOver = !MultiPlayerManager::Inited() || !MultiPlayerManager::Instance().BattleHost()->CurSession;
        return isOver ? Task<NetMessageHandleResult>(NetMessageHandleResult::Handled) : next(message);
    });
    return connection;
}

class BattleHost::Link final : public ServerLink {
public:
    explicit Link(const ClientBattleInfo& battle)
        : ServerLink(Connect(battle), "BattleHost", std::chrono::seconds(20)),
          m_clockSync(&TimeManager::RealtimeSinceStartupAsDateTime) {}

    ActionNative<> EventConnected;
    ActionNative<float> EventTimeSynced;

private:
    void OnConnected() override {
        EventConnected.SafeInvoke();
        Connection->AddHandler<CmdSyncGameTimeDesc>(Method<&Link::OnCmdSyncGameTimeBattleHost>(this));
        Connection->Send(m_clockSync.MakeRequest());
        // These handlers run in addition to those that change the battle.
        Connection->AddHandler<CmdTeamWinDesc>([](CmdTeamWinDesc& end) { SaveExitToken(end.ExitToken); });
        Connection->AddHandler<CmdLeaveBattleAnswerDesc>([](CmdLeaveBattleAnswerDesc& answer) {
            SaveExitToken(answer.ExitToken);
            MultiPlayerManager::Instance().BattleHost()->StopBattle();
        });
        Connection->AddHandler<CmdVivoxLoginTokenAnswerDesc>(
            [](auto& answer) { CallIfRegistered(&IBattleVoiceController::OnLoginTokenUpdated, answer.Token); });
        Connection->AddHandler<CmdVivoxJoinTokenAnswerDesc>(
            [](auto& answer) { CallIfRegistered(&IBattleVoiceController::OnJoinTokenUpdated, answer.Token); });
    }
    void OnCmdSyncGameTimeBattleHost(CmdSyncGameTimeDesc& answer) {
        if (!m_clockSync.AddSample(answer)) return Connection->Send(m_clockSync.MakeRequest());
        Connection->RemoveHandler<CmdSyncGameTimeDesc>(Method<&Link::OnCmdSyncGameTimeBattleHost>(this));
        EventTimeSynced.SafeInvoke(float(m_clockSync.DeltaTime())); // both clocks start with their programs
    }
    ClockSync m_clockSync;
};

// ---- Joining the battle

void BattleHost::Install() {
    MakeSession = [](auto settings, BattleHost& host) {
        return base::Make<MultiPlayerSessionClient>(std::move(settings), host);
    };
    BattleJoinHandlers::Register();
}

BattleHost::BattleHost() = default;
BattleHost::~BattleHost() = default;

void BattleHost::StartBattle(const ClientBattleInfo& battle, bool updateBattleInfo) {
    Duskel::Async::Ignore(StopBattleHostConnection());
    m_isReconnect = !updateBattleInfo;
    m_link = base::Make<Link>(battle);
    m_link->EventConnected += Method<&BattleHost::OnConnected>(this);
    m_link->EventTimeSynced += Method<&BattleHost::OnTimeSynced>(this);
    m_link->EventEnded += Method<&BattleHost::OnEnded>(this);
    // This counter is reset when the host admits the player. If the game restarts before that, it doesn't return to
    // this battle, but logs the player in as usual.
    ++Account().BattleConnectAttempsCount;
    Account().BattleExitToken.clear();
    if (updateBattleInfo) SaveBattleInfo(battle);
    Profile::Instance().SaveAuthenticationSettings();
    m_link->Open();
    MultiPlayerManager::Instance().EventFindBattleHost.SafeInvoke(battle);
}

void BattleHost::OnConnected() {
    DeInitBattleSession();
    CurSession = MakeSession(ZR_Core::Managers::BalanceManager::Instance().GetBattleSettingsModded(
                                 Account().LastArenaType, Account().LastBattleMode, Account().LastMods),
                             *this);
    CurSession->Init();
    CurSession->EventSessionStateChanged += Method<&BattleHost::OnSessionStateChanged>(this);
}

void BattleHost::OnTimeSynced(float deltaTime) {
    BattleHostDeltaTime = deltaTime;
    auto request = CmdDesc::Get<CmdCanConnectDesc>();
    request->AccountID = Account().PlayerID;
    request->SecretKey = Account().SecretBattleKey;
    request->DeviceID = Profile::Instance().DeviceInfoSettings.DeviceID;
    request->DevicePlatform = IsUnattended ? CmdCanConnectDesc::Unattended : BXInfoHelperCombo::DevicePlatform();
    request->NetworkReachability = Reachability();
    request->ProtocolVersion = CmdDesc::Version;
    request->BundleVersion = BXInfoHelperCombo::BundleVersion();
    Send(std::move(request), DeliveryMethod::ReliableOrdered);
}

void BattleHost::BattleLevelLoaded() {
    CurSession->GameBegin();
    Send(CmdDesc::Get<CmdLevelLoadedDesc>(), DeliveryMethod::ReliableOrdered);
}

void BattleHost::Send(base::Ref<CmdDesc> message, DeliveryMethod deliveryMethod) {
    if (!CurSession || CurSession->SessionState() == BattleSessionState::BattleFinished) return;
    if (m_link)
        m_link->Connection->Send(std::move(message), deliveryMethod, 0);
    else // "ReturnToPool" means that the message isn't sent
        AotLog::Warning("SendToBattleHost no BattleHostConnection. {Message} ReturnToPool", message->ToString());
}

void BattleHost::SendCmd(base::Ref<CmdDesc> command) { Send(std::move(command), DeliveryMethod::ReliableOrdered); }

/// Also finds the session of a replay, which has no connection.
base::Ptr<MultiPlayerSessionBase> BattleHost::MPSession() const {
    return dynamic_cast<MultiPlayerSessionBase*>(GameProgram().Session().Get());
}

// ---- The quality of the connection

bool BattleHost::IsConnected() const { return m_link && m_link->Connection->Connected(); }
std::string BattleHost::Address() const { return m_link ? Account().BattleIP : ""; }
std::optional<int32_t> BattleHost::Ping() const {
    return m_link ? std::optional(int32_t(m_link->PingTime())) : std::nullopt;
}
ZR_Core::NetworkReachability BattleHost::Reachability() const {
    return NetworkReachabilityExtensions::ToCoreNetworkReachability(engine::Device::Current().Network());
}

void BattleHost::SendPing(int32_t milliseconds) {
    auto message = CmdDesc::Get<CmdUpdateClientPingDesc>();
    message->Ping = milliseconds;
    SendCmd(std::move(message));
}

void BattleHost::SendBattleInfo(const PlayerBattleInfo& info) {
    auto message = CmdDesc::Get<CmdPlayerBattleInfoDesc>();
    message->PingValues.Set(PlayerBattleInfoType::PingNative, info.NativePings);
    message->PingValues.Set(PlayerBattleInfoType::PingBX, info.SMPings);
    message->FramerateValues.Set(PlayerBattleInfoType::Framerate, info.Framerates);
    SendCmd(std::move(message));
}

// ---- Leaving the battle

void BattleHost::OnSessionStateChanged(BattleSessionState state) {
    switch (state) {
        using enum BattleSessionState;
    case WaitPlayers:
    case WaitStartBattle:
    case Battle:
    case BattlePaused: return;
    case BattleFinishing: AotLog::Information("BattleFinishing"); return ClearBattleInfo();
    case BattleFinished: AotLog::Information("OnBattleFinished"); return Ignore(StopBattleHostConnection());
    }
    throw base::Exception("OnSessionStateChanged unknown BattleSessionState " + base::EnumText(state));
}

/// Called when the host of the battle in the profile can't be reached, which usually means that the battle is over.
static void NotifyBattleIsOver(const std::string& details) {
    const auto message = CmdDesc::Get<CmdDisconnectDesc>();
    message->Error = DisconnectMessage::TMCannotConnectBattleHost;
    message->DeveloperInfo = details;
    CmdDisconnect::EventExecute.SafeInvoke(message);
}

void BattleHost::OnEnded(const ServerLink::End& end) {
    m_link = nullptr;
    auto& servers = MultiPlayerManager::Instance();
    servers.EventDisconnectedFromBattleHost.SafeInvoke();
    EventDisconnected.SafeInvoke();
    if (!end.WasOpen && (ApiGateway::IsLocal() || ApiGateway::IsFriendServer())) return servers.ShowBattleNotReached();
    const bool hasNetwork = Reachability() != ZR_Core::NetworkReachability::Undefined;
    if (!end.WasOpen && m_isReconnect && hasNetwork) return NotifyBattleIsOver(end.Details);
    if (!end.WasOpen) return servers.ShowFailedConnect(end);
    const auto state = CurSession ? CurSession->SessionState() : BattleSessionState::BattleFinished;
    if (state == BattleSessionState::BattleFinishing || state == BattleSessionState::BattleFinished) return;
    TrackEvent(ZRAppsFlyerEvents::DisconnectedFromBattleHost);
    servers.ShowConnectionLost(end.Details);
}

void BattleHost::DisconnectFromBattleHost() {
    if (m_link && m_link->Connection->Connected())
        m_link->Fail({.Details = "Disconnected from BattleHost", .WasOpen = true});
}

Task<> BattleHost::StopBattleHostConnection() {
    if (const auto link = std::exchange(m_link, nullptr)) return link->StopAsync();
    return {};
}

void BattleHost::DeInitBattleSession() {
    if (!CurSession) return;
    CurSession->EventSessionStateChanged -= Method<&BattleHost::OnSessionStateChanged>(this);
    ZR_Client::EndSafely([this] { CurSession->DeInit(); }); // it stays the current session until it has ended
    CurSession = nullptr;
}

FireAndForget BattleHost::StopBattleAsync() {
    co_await StopBattleHostConnection();
    MultiPlayerManager::Instance().EventBattleStopped.SafeInvoke();
    DeInitBattleSession();
    ClearBattleInfo();
    if (!MultiPlayerManager::Instance().IsVillageSessionValid()) ZRApplication::BeginRestart();
}
