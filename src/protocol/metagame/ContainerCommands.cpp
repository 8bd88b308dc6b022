/*
 * Reads and writes the commands that carry containers, including the case that there is no
 * container.
 */
#include "protocol/metagame/ContainerCommands.h"

#include "base/DescribeWire.h"
#include "protocol/core/ValidateException.h"

namespace ZR_MultiplayerCore {

// Must never become the number of a real class, or the reader would take that container for a
// missing one.
constexpr int32_t NoContainer = -1; // sent instead of a container's class number

DESCRIBE(CmdReceiveContainerDesc, Base<CmdDesc>, Container)
void CmdReceiveContainerDesc::WriteTo(base::BinaryWriter& writer) const {
    Container ? WriteContainer(writer, *Container) : writer.Write(NoContainer);
}
void CmdReceiveContainerDesc::ReadFrom(base::BinaryReader& reader) {
    // The copy has its own position. For -1 the reader takes over that position and so skips the
    // number. Otherwise it still stands before the class number, which ReadContainer needs to
    // choose the class.
    base::BinaryReader lookahead = reader;
    if (lookahead.Read<int32_t>() == NoContainer)
        reader = lookahead, Container = nullptr;
    else
        Container = ZR::MetagameService::ReadContainer(reader);
}

// A missing container can be read without an error, so it is rejected here, before listeners
// dereference it.
void CmdReceiveContainer::Validate() {
    if (!Desc->Container) throw ValidateException(*Desc, "The message contains no container.");
}

DESCRIBE_WIRE(CmdRetranslateDataDesc, Base<CmdDesc>, MessageData)
DESCRIBE_WIRE(CmdRetranslateDataAnswerDesc, Base<CmdDesc>, MessageData)

}
