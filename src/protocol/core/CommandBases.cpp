/*
 * Defines how the base commands are sent: most by a plain list of fields, a JSON request as its
 * base part followed by one JSON string.
 */
#include "protocol/core/CommandBases.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE(CmdJsonDesc, Base<CmdDesc>)
WIRE_JSON(CmdJsonDesc)

DESCRIBE(CmdJsonRequestDesc<>, Base<CmdRequestDesc<>>)
void CmdJsonRequestDesc<>::WriteTo(base::BinaryWriter& writer) const {
    CmdRequestDesc::WriteTo(writer);
    writer.Write(base::ToJson(AsRecord(), Style()));
}
void CmdJsonRequestDesc<>::ReadFrom(base::BinaryReader& reader) {
    // Same order as WriteTo, or the text would be read from the wrong position.
    CmdRequestDesc::ReadFrom(reader);
    base::Populate(AsRecord(), reader.Read<std::string>(), Style());
}

DESCRIBE_WIRE(CmdTimeDesc, Base<CmdDesc>, Time)
DESCRIBE_WIRE(CmdAllowValidationFailDesc, Base<CmdDesc>)
DESCRIBE_WIRE(PingRequest, Base<CmdRequestDesc<PingResponse>>)
DESCRIBE_WIRE(PingResponse, Base<CmdResponseDesc>)

}
