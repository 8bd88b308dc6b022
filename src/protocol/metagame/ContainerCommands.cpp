#include "protocol/metagame/ContainerCommands.h"

#include "base/DescribeWire.h"
#include "protocol/core/ValidateException.h"

namespace ZR_MultiplayerCore {

constexpr int32_t NoContainer = -1; // sent instead of the number of its class

DESCRIBE(CmdReceiveContainerDesc, Base<CmdDesc>, Container)
void CmdReceiveContainerDesc::WriteTo(base::BinaryWriter& writer) const {
    Container ? WriteContainer(writer, *Container) : writer.Write(NoContainer);
}
void CmdReceiveContainerDesc::ReadFrom(base::BinaryReader& reader) {
    base::BinaryReader ahead = reader;
    if (ahead.Read<int32_t>() == NoContainer)
        reader = ahead, Container = nullptr;
    else
        Container = ZR::MetagameService::ReadContainer(reader);
}

void CmdReceiveContainer::Validate() {
    if (!Desc->Container) throw ValidateException(*Desc, "The message has no container.");
}

DESCRIBE_WIRE(CmdRetranslateDataDesc, Base<CmdDesc>, MessageData)
DESCRIBE_WIRE(CmdRetranslateDataAnswerDesc, Base<CmdDesc>, MessageData)

}
