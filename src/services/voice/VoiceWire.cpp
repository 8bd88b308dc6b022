#include "services/voice/VoiceWire.h"

#include "async/TaskFunctions.h"
#include "base/BinaryReader.h"
#include "base/DescribeWire.h"
#include "net/core/BuiltInMessages.h"

using namespace BX::Network;

DESCRIBE_WIRE(VoiceControlMessage, As<uint8_t>(What), Channel, Secret(Text), Speaker, As<uint8_t>(Type), Transmits)

/// Transports need a message type for everything they send. This uses pings, because they aren't logged.
static void SendRaw(INetTransport& transport, DeliveryMethod method,
                    const std::function<void(base::BinaryWriter&)>& write) {
    auto task = SendMessageTask::Rent(CmdDesc::Get<CmdPingDesc>(), {});
    task->Bytes = NetMessageRaw::Rent(method, 0);
    write(task->Bytes->Bytes);
    Duskel::Async::Ignore(transport.PushSendMessageTaskAsync(std::move(task)));
}

void VoiceProtocol::Send(INetTransport& transport, const VoiceControlMessage& message) {
    SendRaw(transport, DeliveryMethod::ReliableOrdered, [&](base::BinaryWriter& bytes) { bytes.Write(message); });
}
void VoiceProtocol::Send(INetTransport& transport, const VoicePacket& packet) {
    SendRaw(transport, DeliveryMethod::Unreliable, [&](base::BinaryWriter& bytes) {
        bytes.Write(packet.Speaker);
        bytes.Write(packet.Number);
        bytes.WriteBytes(packet.Sound);
    });
}

bool VoiceProtocol::IsVoicePacket(const NetMessageRaw& message) {
    return message.DeliveryMethod == DeliveryMethod::Unreliable;
}
VoiceControlMessage VoiceProtocol::ReadControlMessage(const NetMessageRaw& message) {
    return base::BinaryReader(message.Bytes.Written()).Read<VoiceControlMessage>();
}
VoicePacket VoiceProtocol::ReadPacket(const NetMessageRaw& message) {
    const base::ByteView bytes = message.Bytes.Written();
    constexpr size_t HeaderSize = 2 * sizeof(uint16_t);
    if (bytes.size() <= HeaderSize || bytes.size() > HeaderSize + VoicePacket::MaxSize)
        throw base::FormatException("The voice packet is empty or too large.");
    base::BinaryReader reader(bytes);
    VoicePacket packet;
    reader.Read(packet.Speaker);
    reader.Read(packet.Number);
    packet.Sound = base::ToBytes(bytes.subspan(HeaderSize));
    return packet;
}
