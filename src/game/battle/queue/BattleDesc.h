#pragma once

#include "base/DateTime.h"
#include "base/Text.h"
#include "base/ValueType.h"
#include "game/data/records/BattleHostRecords.h"

// Where a battle is and how it is reached, as the servers hand it out.

namespace ZR_Core {

ENUM(NetworkTransportType, uint8_t, TCP = 1, ReliableUdp, WebSocket)

constexpr bool IsTcpBased(NetworkTransportType type) { return type != NetworkTransportType::ReliableUdp; }
constexpr bool IsUdpBased(NetworkTransportType type) { return type == NetworkTransportType::ReliableUdp; }

/// The port of a battle host for each transport.
struct NetworkPort {
    BXDictionary<NetworkTransportType, int32_t> Ports;
    WIRE_RECORD(NetworkPort)

    // As JSON: { "ReliableUdp": 7000 }.
    std::string ToString() const;
    static NetworkPort Parse(std::string_view json);
};
}

/// JSON has no name for the one thing that it holds.
template <>
inline constexpr base::ValueType base::ValueTypeOf<ZR_Core::NetworkPort> =
    base::ValueTypeOf<decltype(ZR_Core::NetworkPort::Ports)>;

namespace ZR_Core {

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

    // As the servers store them. Setting throws for text that is none of these.
    std::string BattleHostPortInternal() const { return BattleHostPort.ToString(); }
    void SetBattleHostPortInternal(const std::string& json) { BattleHostPort = NetworkPort::Parse(json); }
    std::optional<std::string> ArenaTypeInternal() const { return NameOf(ArenaType); }
    void SetArenaTypeInternal(const std::optional<std::string>& name) { SetByName(ArenaType, name); }
    std::optional<std::string> BattleModeInternal() const { return NameOf(BattleMode); }
    void SetBattleModeInternal(const std::optional<std::string>& name) { SetByName(BattleMode, name); }

    /// None without a change of the rules.
    std::optional<BattleModsArenaDesc> Mods() const;
    /// What a player needs to join it. Throws OverflowException for a port that is none.
    ClientBattleInfo ToClientBattleInfo() const;
    void SetMods(std::optional<BattleModsArenaDesc> mods) { ModsInternal = mods.value_or(BattleModsArenaDesc()); }
    std::string ToString() const;

private:
    template <class E> static std::optional<std::string> NameOf(std::optional<E> value) {
        return value ? std::optional(base::EnumText(*value)) : std::nullopt;
    }
    template <class E> static void SetByName(std::optional<E>& value, const std::optional<std::string>& name) {
        value = name && !base::Trim(*name).empty() ? std::optional(base::ParseEnum<E>(*name)) : std::nullopt;
    }
};

}
