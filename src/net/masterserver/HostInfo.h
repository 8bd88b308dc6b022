#pragma once

#include "base/Errors.h"
#include "base/Guid.h"
#include "base/Object.h"
#include "base/Record.h"
#include "net/core/IpAddress.h"

namespace BX::MasterServer {

struct IHostInfo : base::Object, base::IRecord {
    virtual void WriteTo(base::BinaryWriter& writer) const = 0;
    virtual void ReadFrom(base::BinaryReader& reader) = 0;
};

/// The address of a game host, and its number of players. A game can add information in a derived class.
struct HostInfo : IHostInfo {
    base::Guid Id = base::Guid::NewGuid();
    int32_t PlayersCount = 0;
    int32_t PlayersLimit = 0;
    std::optional<Network::IpAddress> IpAddres;
    std::optional<std::string> DomainName = "";
    uint16_t Port = 0;
    WIRE_RECORD(HostInfo)

    /// "Host_3f2a9c"
    std::string HostName() const;

    /// Creates the objects that are read from the messages of hosts. A game with a derived class sets this at start-up.
    static inline base::Ref<HostInfo> (*HostInfoType)() = [] { return base::Make<HostInfo>(); };
    /// Throws InvalidCastException if HostInfoType creates another class.
    template <class T> static base::Ref<T> GetHostInfo() {
        auto host = base::As<T>(HostInfoType());
        if (!host) throw base::InvalidCastException("The host info has another class.");
        return host;
    }
};

}
