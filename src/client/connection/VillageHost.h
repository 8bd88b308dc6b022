#pragma once

#include "client/connection/ClockSync.h"
#include "client/connection/ServerLink.h"
#include "protocol/login/Handshakes.h"
#include "protocol/metagame/VillageData.h"

/// The connection to the host of the player's village. It tells the host who comes, agrees with him on the time and
/// gets the village. What he sends later is for others.
class VillageHost final : public ServerLink {
public:
    static constexpr const char* Path = "metagame/sessions/client-session";

    /// Connects to that of the profile's server, with the account of the profile.
    VillageHost();

    // In this order. What a handler throws ends the connection.
    ActionNative<> EventConnected;
    ActionNative<const ZR_MultiplayerCore::CmdConnectHostAnswerDesc&> EventLetIn;
    ActionNative<float> EventTimeKnown; ///< by how many seconds his clock is ahead of ours; again after AskForTime
    ActionNative<const base::Ref<ZR_MultiplayerCore::CmdGetVillageAnswerDesc>&> EventVillage;

    /// Does nothing while he is asked already.
    void AskForTime();

private:
    void OnConnected() override;
    void OnCanConnectToHost(ZR_MultiplayerCore::CmdConnectHostAnswerDesc& answer);
    void OnCmdSyncGameTimeHost(ZR_MultiplayerCore::CmdSyncGameTimeHostDesc& answer);
    void AskForVillage();
    void OnGetVillage(ZR_MultiplayerCore::CmdGetVillageAnswerDesc& village);

    std::optional<ClockSync> m_clockSync; // while he is asked
    bool m_hasAskedForVillage = false;
};
