#pragma once

#include "base/DateTime.h"
#include "game/data/records/BattleHost.h"

// Where a battle is and how it is reached, as the servers hand it out.

namespace ZR_Core {

ENUM(NetworkTransportType, uint8_t, TCP = 1, ReliableUdp, WebSocket)

constexpr bool IsTcpBased(NetworkTransportType type) { return type != NetworkTransportType::ReliableUdp; }
constexpr bool IsUdpBased(NetworkTransportType type) { return type == NetworkTransportType::ReliableUdp; }

/// The port of a battle host for each transport.
struct NetworkPort {
    BXDictionary<NetworkTransportType, int32_t> Ports;
    WIRE_RECORD(NetworkPort)

    /// As JSON: { "ReliableUdp": 7000 }.
    std::string ToString() const;
    static NetworkPort Parse(std::string_view json);
};

/// By address, by name, or by both.
struct IpDnsEndPoint {
    std::optional<std::string> Address;
    std::optional<std::string> Host;
    RECORD(IpDnsEndPoint)

    bool operator==(const IpDnsEndPoint& other) const { return Address == other.Address && Host == other.Host; }
    /// Either is the same.
    bool PartialEquals(const IpDnsEndPoint& other) const {
        return (Address && Address == other.Address) || (Host && Host == other.Host);
    }
    /// With what is given in place of its own.
    IpDnsEndPoint With(std::optional<std::string> address, std::optional<std::string> host) const;
    std::string ToString() const;
};

/// Hosts of one provider.
struct BattleHostClusterDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "host_battle_host_cluster_desc";
    std::string Name;
    BXList<IpDnsEndPoint> EndPoints;
    RECORD(BattleHostClusterDesc)

    // Throw InvalidOperationException when there is none.
    std::string GetFirstHostOrAddress() const;
    std::string GetFirstAddress() const;
};

struct BattleDesc {
    int32_t ID = 0;
    std::string BattleHostIP;
    std::string BattleHostAddress;
    NetworkPort BattleHostPort;
    base::DateTime BattleStartTime;
    base::DateTime BattleEndTime;
    std::optional<::ArenaType> ArenaType;
    std::optional<::BattleMode> BattleMode;
    int32_t Pid = 0;
    BattleModsArenaDesc ModsInternal;
    WIRE_RECORD(BattleDesc)

    /// None without a change of the rules.
    std::optional<BattleModsArenaDesc> Mods() const;
    /// For a player who is to join it. Throws OverflowException for a port that is none.
    ClientBattleInfo ToClientBattleInfo() const;
    void SetMods(std::optional<BattleModsArenaDesc> mods) { ModsInternal = mods.value_or(BattleModsArenaDesc()); }
    std::string ToString() const;
};

}
