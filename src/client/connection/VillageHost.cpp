/*
 * Runs the opening conversation with the host as a chain in which each answer starts the next
 * step: connect, identify, measure the time difference, load the village. Each step registers its
 * handler on the connection and then sends its request. The time measurement can be repeated
 * later, so m_clockSync marks one that is running, and m_hasRequestedVillage keeps a repetition
 * from loading the village again.
 */
#include "client/connection/VillageHost.h"

#include "app/device/BXInfoHelperCombo.h"
#include "app/profile/Profile.h"
#include "app/texts/TextManager.h"
#include "base/Clock.h"
#include "client/connection/BroadcastErrors.h"
#include "game/battle/replay/Replay.h"
#include "logging/AotLog.h"

using namespace BX::Network;
using namespace ZR_MultiplayerCore;

VillageHost::VillageHost() : ServerLink(MakeConnection(Path, NetworkNodeType::Host), "Host", std::chrono::seconds(90)) {
    IgnoreBroadcastErrors(*Connection);
}

/// Removes the handler after the first message.
template <class T> static void HandleOnce(ClientNetworkConnection& connection, Handler<T&> handle) {
    connection.DoAddHandler<T>({}, std::move(handle), /*oneOff*/ true);
}

void VillageHost::OnConnected() {
    AotLog::Information("OnConnectedToHost: ID = {Id}", Connection->Id);
    EventConnected.SafeInvoke();
    // Registered before the request is sent, so that the answer can't arrive without a handler.
    HandleOnce<CmdConnectHostAnswerDesc>(*Connection, Method<&VillageHost::OnCanConnectToHost>(this));
    const auto& account = Profile::Instance().AuthenticationSettings;
    auto request = CmdDesc::Get<CmdCanConnectHostDesc>();
    request->UpdateVersion = account.UpdateVersion;
    request->ProtocolVersion = CmdDesc::Version;
    request->BundleVersion = BXInfoHelperCombo::BundleVersion();
    request->ReplayVersion = ZR_Core::ReplayVersion;
    request->AccountID = account.PlayerID;
    request->Token = account.PlayerToken;
    Connection->Send(std::move(request));
}

void VillageHost::OnCanConnectToHost(CmdConnectHostAnswerDesc& answer) {
    AotLog::Information("OnCanConnectToHost: result = {Result}", answer.CanConnect);
    // With any result but Allow the chain stops here: EventAdmitted isn't raised and RequestTime
    // isn't called.
    if (answer.CanConnect != CanConnectResult::Allow) return Fail({.Details = "Failed connect to Host"});
    EventAdmitted.SafeInvoke(answer);
    RequestTime();
}

void VillageHost::RequestTime() {
    if (m_clockSync) return;
    m_clockSync.emplace([] { return base::Clock::Device().UtcNow(); });
    Connection->AddHandler<CmdSyncGameTimeHostDesc>(Method<&VillageHost::OnCmdSyncGameTimeHost>(this));
    Connection->Send(m_clockSync->MakeRequest());
}

void VillageHost::OnCmdSyncGameTimeHost(CmdSyncGameTimeHostDesc& answer) {
    // While AddSample returns false, another request goes out and the handler stays registered, so
    // one measurement can take several round trips.
    if (!m_clockSync->AddSample(answer)) return Connection->Send(m_clockSync->MakeRequest());
    AotLog::Information("OnCmdSyncGameTimeHost: finish");
    // This handler isn't a one-off, because it has to receive several samples. Without the
    // removal, the next RequestTime would add it again.
    Connection->RemoveHandler<CmdSyncGameTimeHostDesc>(Method<&VillageHost::OnCmdSyncGameTimeHost>(this));
    const double deltaTime = m_clockSync->DeltaTime();
    // The result has to be read before this. The reset comes before the event, so that a handler
    // of EventTimeSynced can already start a new measurement.
    m_clockSync.reset();
    EventTimeSynced.SafeInvoke(deltaTime);
    if (!std::exchange(m_hasRequestedVillage, true)) RequestVillage();
}

void VillageHost::RequestVillage() {
    HandleOnce<CmdGetVillageAnswerDesc>(*Connection, Method<&VillageHost::OnGetVillage>(this));
    auto request = CmdDesc::Get<CmdGetVillageDesc>();
    request->Language = BX::Core::Engine::TextManager::Instance().CurrentLanguage();
    request->DevicePlatform = BXInfoHelperCombo::DevicePlatform();
    const base::DateTime now = base::Clock::Device().UtcNow();
    // Local time minus UTC: at 12:00 UTC a device two hours ahead shows 14:00 and sends plus two
    // hours. Both values come from the same reading of the clock, so no time passes between them.
    request->TimeZoneOffset = base::TimeSpan(now.ToLocalTime().Ticks() - now.Ticks());
    Connection->Send(std::move(request));
}

void VillageHost::OnGetVillage(CmdGetVillageAnswerDesc& village) { EventVillage.SafeInvoke(base::Ref(&village)); }
