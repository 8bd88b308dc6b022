#pragma once

#include "client/connection/ClockSync.h"
#include "client/connection/ServerLink.h"
#include "protocol/login/Handshakes.h"
#include "protocol/metagame/VillageData.h"

/// The connection to the host of the player's village. It identifies the player, synchronises the time with the host
/// and loads the village. Other classes handle the later messages.
class VillageHost final : public ServerLink {
public:
    static constexpr const char* Path = "metagame/sessions/client-session";

    /// Connects to the host of the profile's server, with the profile's account.
    VillageHost();

    // Raised in this order. An exception in a handler ends the connection.
    ActionNative<> EventConnected;
    ActionNative<const ZR_MultiplayerCore::CmdConnectHostAnswerDesc&> EventAdmitted;
    /// With the number of seconds by which the host's clock is ahead of ours. Raised again after each RequestTime.
    ActionNative<double> EventTimeSynced;
    ActionNative<const base::Ref<ZR_MultiplayerCore::CmdGetVillageAnswerDesc>&> EventVillage;

    /// Does nothing while a measurement is running.
    void RequestTime();

private:
    void OnConnected() override;
    void OnCanConnectToHost(ZR_MultiplayerCore::CmdConnectHostAnswerDesc& answer);
    void OnCmdSyncGameTimeHost(ZR_MultiplayerCore::CmdSyncGameTimeHostDesc& answer);
    void RequestVillage();
    void OnGetVillage(ZR_MultiplayerCore::CmdGetVillageAnswerDesc& village);

    std::optional<ClockSync> m_clockSync; // set during a measurement
    bool m_hasRequestedVillage = false;
};
