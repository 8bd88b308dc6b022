#pragma once

#include "base/Json.h"
#include "core/collections/BXList.h"
#include "net/core/IpAddress.h"
#include "net/masterserver/MasterServerCommands.h"
#include "protocol/core/CommandBases.h"

#include <set>

// Messages between servers about players and about the servers themselves. The local servers don't send them.

namespace ZR_MultiplayerCore {

/// A push notification for a player's device.
struct CmdSendPushNotificationDesc : CmdDesc {
    int32_t PlayerId = 0;
    std::string Message;
    BXList<base::Json> Prms; ///< numbers, booleans, texts and null
    WIRE_RECORD(CmdSendPushNotificationDesc)
};

/// The servers that will be shut down for maintenance.
struct MaintenanceDesc {
    struct AddressOrder {
        bool operator()(const BX::Network::IpAddress& a, const BX::Network::IpAddress& b) const {
            return std::ranges::lexicographical_compare(a.Bytes(), b.Bytes());
        }
    };
    std::set<BX::Network::IpAddress, AddressOrder> ServersToShutdown;
    WIRE_RECORD(MaintenanceDesc)

    /// True if the server with this address will be shut down.
    bool ShutdownServer(const BX::Network::IpAddress& server) const { return ServersToShutdown.contains(server); }
    bool operator==(const MaintenanceDesc&) const = default;
    std::string ToString() const;
};
struct CmdSetMaintenanceDesc : BX::MasterServer::CmdMasterServerDesc {
    ZR_MultiplayerCore::MaintenanceDesc MaintenanceDesc;
    WIRE_RECORD(CmdSetMaintenanceDesc)
};

}
