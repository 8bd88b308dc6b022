/*
 * Serializes push notifications and maintenance lists that servers exchange. The notification's
 * parameters are JSON values in memory but typed objects on the wire, so they are converted in
 * both directions.
 */
#include "protocol/services/ServerCommands.h"

#include "base/DescribeWire.h"
#include "core/serialization/ObjectGraph.h"

namespace ZR_MultiplayerCore {

using base::Json;
using BX::Core::PlainObject;

namespace {
// Throws for JSON arrays and objects, which have no counterpart here.
PlainObject ToPlainObject(const Json& value) {
    if (value.IsNull()) return {};
    if (const auto* flag = value.As<bool>()) return *flag;
    if (const auto* number = value.As<int64_t>()) {
        // Integers that fit are sent with 32 bits. For example, 5 becomes an int32_t, but
        // 3000000000 would turn into -1294967296, so the comparison fails and it stays an int64_t.
        const auto small = static_cast<int32_t>(*number);
        return small == *number ? PlainObject(small) : PlainObject(*number);
    }
    if (const auto* number = value.As<uint64_t>()) return *number;
    if (const auto* number = value.As<double>()) return *number;
    if (const auto* text = value.As<std::string>()) return *text;
    throw base::NotSupportedException("Parameters must be numbers, booleans, texts or null.");
}

// The reverse of ToPlainObject, with one overload for types that Json doesn't take as they are.
// The template handles the rest.
struct ToJsonValue {
    Json operator()(std::monostate) const { return {}; }
    Json operator()(const base::Bytes&) const { return {}; } // ReadObjects never returns bytes
    Json operator()(float number) const { return static_cast<double>(number); }
    template <class T> Json operator()(const T& value) const { return value; }
};
}

DESCRIBE(CmdSendPushNotificationDesc, Base<CmdDesc>, PlayerId, Message, Prms)
void CmdSendPushNotificationDesc::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(PlayerId);
    writer.Write(Message);
    WriteObjects(writer, Prms.ConvertAll(ToPlainObject));
}
// Must read in the same order as WriteTo writes.
void CmdSendPushNotificationDesc::ReadFrom(base::BinaryReader& reader) {
    reader.Read(PlayerId);
    reader.Read(Message);
    Prms = BX::Core::ReadObjects(reader).ConvertAll(
        [](const PlainObject& value) { return std::visit(ToJsonValue(), value); });
}

DESCRIBE(MaintenanceDesc, ServersToShutdown)
void MaintenanceDesc::WriteTo(base::BinaryWriter& writer) const { writer.Write(ServersToShutdown); }
void MaintenanceDesc::ReadFrom(base::BinaryReader& reader) {
    // Without this, addresses from an earlier use of the object would remain. The set also merges
    // duplicates and sorts what arrives.
    ServersToShutdown.clear();
    for (size_t left = reader.ReadCount(); left > 0; --left)
        ServersToShutdown.insert(reader.Read<BX::Network::IpAddress>());
}
std::string MaintenanceDesc::ToString() const { return base::ToJson(*this); }

DESCRIBE_WIRE(CmdSetMaintenanceDesc, Base<BX::MasterServer::CmdMasterServerDesc>, MaintenanceDesc)

}
