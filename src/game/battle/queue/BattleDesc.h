#pragma once

#include "base/DateTime.h"
#include "base/Text.h"
#include "base/ValueType.h"
#include "game/data/records/BattleHostRecords.h"

// The location of a battle and how to reach it, as provided by the servers.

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

/// In JSON, the ports are written directly, without the member name.
template <>
inline constexpr base::ValueType base::ValueTypeOf<ZR_Core::NetworkPort> =
    base::ValueTypeOf<decltype(ZR_Core::NetworkPort::Ports)>;

namespace ZR_Core {

/// An address, a host name, or both.
struct IpDnsEndPoint {
    std::optional<std::string> Address;
    std::optional<std::string> Host;
    RECORD(IpDnsEndPoint)

    bool operator==(const IpDnsEndPoint& other) const { return Address == other.Address && Host == other.Host; }
    /// True if either part matches.
    bool PartialEquals(const IpDnsEndPoint& other) const {
        return (Address && Address == other.Address) || (Host && Host == other.Host);
    }
    /// Returns a copy with the given parts replaced.
    IpDnsEndPoint With(std::optional<std::string> address, std::optional<std::string> host) const;
    std::string ToString() const;
};

/// The battle hosts at one location.
struct BattleHostClusterDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "host_battle_host_cluster_desc";
    std::string Name;
    BXList<IpDnsEndPoint> EndPoints;
    RECORD(BattleHostClusterDesc)

    // Throw InvalidOperationException if there is none.
    std::string GetFirstHostOrAddress() const;
    std::string GetFirstAddress() const;
};

struct BattleDesc {
    int32_t ID = 0;
    std::string BattleHostIP;
    std::string BattleHostAddress; // its host name; players only get the IP
    NetworkPort BattleHostPort;
    base::DateTime BattleStartTime;
    base::DateTime BattleEndTime;
    std::optional<::ArenaType> ArenaType;
    std::optional<::BattleMode> BattleMode;
    int32_t Pid = 0; // the process ID of the battle host
    BattleModsArenaDesc ModsInternal;
    WIRE_RECORD(BattleDesc)

    // Three of these members as text, the form in which the servers store them. The setters throw for invalid text.
    std::string BattleHostPortInternal() const { return BattleHostPort.ToString(); }
    void SetBattleHostPortInternal(const std::string& json) { BattleHostPort = NetworkPort::Parse(json); }
    std::optional<std::string> ArenaTypeInternal() const { return NameOf(ArenaType); }
    void SetArenaTypeInternal(const std::optional<std::string>& name) { SetByName(ArenaType, name); }
    std::optional<std::string> BattleModeInternal() const { return NameOf(BattleMode); }
    void SetBattleModeInternal(const std::optional<std::string>& name) { SetByName(BattleMode, name); }

    /// Returns nullopt if the rules aren't changed.
    std::optional<BattleModsArenaDesc> Mods() const;
    /// The data that a player needs to join the battle. Throws OverflowException for an invalid port.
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
