#pragma once

#include "base/Guid.h"
#include "base/Record.h"
#include "net/core/IpAddress.h"

namespace BX::MasterServer {

/// Where a game host is, and how full.
struct HostInfo {
    base::Guid Id = base::Guid::NewGuid();
    int32_t PlayersCount = 0;
    int32_t PlayersLimit = 0;
    std::optional<Network::IpAddress> IpAddres;
    std::optional<std::string> DomainName = "";
    uint16_t Port = 0;
    WIRE_RECORD(HostInfo)
};

}
