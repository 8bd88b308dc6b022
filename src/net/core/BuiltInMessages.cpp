/*
 * Registers the built-in messages under fixed numbers and defines how those with contents are
 * written and read. Each ReadFrom must take the values in the order in which WriteTo writes them.
 */
#include "net/core/BuiltInMessages.h"

#include "base/Describe.h"
#include "base/Wire.h"

namespace BX::Network {

DESCRIBE(CmdPingAnswerDesc, Base<CmdDesc>)
WIRE(CmdPingAnswerDesc)
MESSAGE(CmdPingAnswerDesc, 0, .PoolSize = 8, .EventLevel = Debug)

DESCRIBE(CmdPingDesc, Base<CmdDesc>)
WIRE(CmdPingDesc)
MESSAGE(CmdPingDesc, 1, .PoolSize = 8, .EventLevel = Debug)

DESCRIBE(CmdSyncGameTimeDesc, Base<CmdDesc>, HostTime, HostSlowdown, ClientTime)
void CmdSyncGameTimeDesc::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(HostTime);
    // Travels as a double in milliseconds, so a delay of 1.5 seconds is written as 1500.0.
    writer.Write(HostSlowdown.TotalMilliseconds());
    writer.Write(ClientTime);
}
void CmdSyncGameTimeDesc::ReadFrom(base::BinaryReader& reader) {
    reader.Read(HostTime);
    HostSlowdown = base::TimeSpan::FromMilliseconds(reader.Read<double>());
    reader.Read(ClientTime);
}
MESSAGE(CmdSyncGameTimeDesc, 98, .PoolSize = 8, .EventLevel = Debug)

DESCRIBE(CmdPayloadDesc, Base<CmdDesc>, IsPayloadValid)
void CmdPayloadDesc::WriteTo(base::BinaryWriter& writer) const {
    Core::WriteObject(writer, Payload, /*canBeNull*/ true);
}
void CmdPayloadDesc::ReadFrom(base::BinaryReader& reader) {
    IsPayloadValid = Core::ReadObject(reader, Payload, /*canBeNull*/ true);
    // Skips what is left of an unreadable payload, so that no extra bytes remain and the message
    // itself still counts as read.
    if (!IsPayloadValid) reader.ReadBytes(reader.Remaining());
}
MESSAGE(CmdPayloadDesc, 99, .PoolSize = 8)

}
