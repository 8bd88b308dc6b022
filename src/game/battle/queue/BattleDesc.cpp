/*
 * Converts the descriptions of battles and their hosts between memory and their binary, JSON and
 * database forms, and derives from them what a client needs to connect. NetworkPort writes its own
 * binary form, while the other records rely on the field lists below. ToClientBattleInfo narrows a
 * BattleDesc to one port and fills in defaults for values that aren't set.
 */
#include "game/battle/queue/BattleDesc.h"

#include "base/DescribeWire.h"
#include "base/Format.h"
#include "base/RecordJson.h"
#include "game/data/kinds/Arenas.h"

namespace ZR_Core {

DESCRIBE(NetworkPort, Ports)
void NetworkPort::WriteTo(base::BinaryWriter& writer) const {
    // The count comes first, then one byte for the transport and four for the port of each entry.
    // ReadFrom depends on this order.
    writer.Write(Ports.Count());
    for (const auto& [transport, port] : Ports) {
        writer.Write(static_cast<uint8_t>(transport));
        writer.Write(port);
    }
}
void NetworkPort::ReadFrom(base::BinaryReader& reader) {
    // Without this, ports from an earlier use of the record would mix with those being read.
    Ports.Clear();
    // One byte for the transport plus four for the port; it has to change together with WriteTo.
    constexpr size_t EntrySize = 5;
    for (size_t left = reader.ReadCount(EntrySize); left > 0; left--) {
        // The transport is read in a statement of its own because C++ doesn't fix the order in
        // which arguments are evaluated.
        const auto transport = static_cast<NetworkTransportType>(reader.Read<uint8_t>());
        Ports.Add(transport, reader.Read<int32_t>());
    }
}

DESCRIBE(IpDnsEndPoint, Address, Host)
DESCRIBE(BattleHostClusterDesc, Name, EndPoints)
DESCRIBE(BattleDesc, Table("player_data.battles"), Column(ID, "b_id Integer key"),
         Column(BattleHostIP, "b_battlehost_ip Text"), Column(BattleHostAddress, "b_battlehost_address Text"),
         Column(PROPERTY(BattleHostPortInternal), "b_battlehost_port Text"),
         Column(BattleStartTime, "b_start_time Timestamp"), Column(BattleEndTime, "b_end_time Timestamp"),
         Column(PROPERTY(ArenaTypeInternal), "b_arena_type Text"), Column(Pid, "b_pid Integer"),
         Column(PROPERTY(BattleModeInternal), "b_battle_mode Text"), Column(ModsInternal, "b_weekly_mods Jsonb"))
WIRE(BattleDesc, ID, BattleHostIP, BattleHostAddress, BattleHostPort, BattleStartTime, BattleEndTime,
     PresentFlag(ArenaType), PresentFlag(BattleMode), Pid, ModsInternal)

std::string NetworkPort::ToString() const { return base::ToJson(*this); }
NetworkPort NetworkPort::Parse(std::string_view json) { return base::FromJson<NetworkPort>(json); }

IpDnsEndPoint IpDnsEndPoint::With(std::optional<std::string> address, std::optional<std::string> host) const {
    IpDnsEndPoint changed = *this;
    // A missing argument keeps the old part, so this method can't clear one.
    if (address) changed.Address = std::move(address);
    if (host) changed.Host = std::move(host);
    return changed;
}

std::string IpDnsEndPoint::ToString() const { return base::ToJson(*this); }

std::string BattleHostClusterDesc::GetFirstHostOrAddress() const {
    // A host name wins over an address even if it belongs to a later end point.
    const auto* found = EndPoints.Find([](const IpDnsEndPoint& endPoint) { return endPoint.Host.has_value(); });
    return found ? *found->Host : GetFirstAddress();
}

std::string BattleHostClusterDesc::GetFirstAddress() const {
    const auto* found = EndPoints.Find([](const IpDnsEndPoint& endPoint) { return endPoint.Address.has_value(); });
    if (!found) throw base::InvalidOperationException("The cluster of battle hosts has no end point with an address.");
    return *found->Address;
}

std::optional<BattleModsArenaDesc> BattleDesc::Mods() const {
    // An empty list of mods stands for unchanged rules.
    return ModsInternal.Mods.empty() ? std::nullopt : std::optional(ModsInternal);
}

ClientBattleInfo BattleDesc::ToClientBattleInfo() const {
    const int32_t port = BattleHostPort.Ports[NetworkTransportType::ReliableUdp];
    // The port is stored in 32 bits but sent in 16. Without this check, 70000 would silently
    // become 4464.
    if (port < 0 || port > UINT16_MAX)
        throw base::OverflowException(base::Format("Invalid port of a battle host: {0}.", port));
    ClientBattleInfo info;
    info.IpAddres = BX::Network::IpAddress::Parse(BattleHostIP);
    info.Port = static_cast<uint16_t>(port);
    info.Pid = Pid;
    info.EndTime = BattleEndTime;
    // A battle without a stored arena type or mode still gives the client definite values.
    info.ArenaType = ArenaType.value_or(::ArenaType::Lindisfarne);
    info.BattleMode = BattleMode.value_or(::BattleMode{});
    info.Mods = Mods();
    return info;
}

std::string BattleDesc::ToString() const { return base::ToJson(*this); }

}
