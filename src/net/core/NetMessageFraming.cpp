#include "net/core/NetMessageFraming.h"

#include "base/BinaryReader.h"
#include "base/Deflate.h"
#include "net/core/NetMessagePool.h"

namespace BX::Network::NetMessageModule {

bool IsCompressed(base::ByteView bytes) noexcept {
    // The first byte is enough, since no mode uses the second one.
    return !bytes.empty() && HasAnyFlag(NetMessageSendModes(bytes[0]), NetMessageSendModes::Compress);
}

// Internally, errors are thrown as NetMessageFailure.
namespace {
void Write(const CmdDesc& message, base::BinaryWriter& bytes) {
    try {
        message.WriteTo(bytes);
    } catch (...) {
        throw NetMessageFailure{.Kind = NetMessageFailureKind::OnWrite, .Exception = std::current_exception()};
    }
}

void WriteCompressed(const CmdDesc& message, base::BinaryWriter& bytes) {
    base::BinaryWriter body;
    Write(message, body);
    bytes.WriteBytes(base::Deflate(body.Written()));
}

void RequireBytes(const base::BinaryReader& reader, size_t count) {
    if (reader.Remaining() < count) throw NetMessageFailure{.Kind = NetMessageFailureKind::NotEnoughBytes};
}

const NetMessageTypeInfo& ReadType(base::BinaryReader& reader) {
    const auto typeId = reader.Read<int32_t>();
    const NetMessageTypeInfo* type = MayGetNetMessageTypeInfo(typeId);
    if (!type) throw NetMessageFailure{.Kind = NetMessageFailureKind::MessageTypeNotKnown, .TypeId = typeId};
    return *type;
}

base::DateTime ReadTimestamp(base::BinaryReader& reader) {
    RequireBytes(reader, sizeof(int64_t));
    const auto ticks = reader.Read<int64_t>();
    if (ticks < 0 || ticks > base::DateTime::MaxValue.Ticks())
        throw NetMessageFailure{.Kind = NetMessageFailureKind::InvalidTimestamp};
    return base::DateTime(ticks, base::DateTimeKind::Utc);
}

/// Fails if any bytes are left after the message.
void ReadBody(CmdDesc& message, base::ByteView body, NetMessageSendModes modes = {}) {
    size_t left = 0;
    try {
        base::Bytes inflated;
        if (HasAnyFlag(modes, NetMessageSendModes::Compress))
            body = inflated = base::Inflate(body, NetMessageRaw::MaxReceivedSize);
        base::BinaryReader reader(body);
        message.ReadFrom(reader);
        left = reader.Remaining();
    } catch (...) {
        throw NetMessageFailure{.Kind = NetMessageFailureKind::OnRead,
                                .MessageTypeInfo = &message.TypeInfo(),
                                .Exception = std::current_exception()};
    }
    if (left)
        throw NetMessageFailure{
            .Kind = NetMessageFailureKind::BytesLeft, .MessageTypeInfo = &message.TypeInfo(), .BytesCount = left};
}

base::Ref<CmdDesc> Rent(const NetMessageTypeInfo& type, DeliveryMethod deliveryMethod, int32_t sequenceChannel) {
    base::Ref<CmdDesc> message = type.Pool->Rent();
    message->DeliveryMethod = deliveryMethod;
    message->SequenceChannel = sequenceChannel;
    return message;
}

base::Ref<CmdDesc> ReadMessage(const NetMessageRaw& raw) {
    base::BinaryReader reader(raw.Bytes.Written());
    RequireBytes(reader, sizeof(uint16_t) + sizeof(int32_t));
    NetMessageSendInfo sendInfo;
    sendInfo.Modes = static_cast<NetMessageSendModes>(reader.Read<uint16_t>());
    const NetMessageTypeInfo& type = ReadType(reader);
    if (HasAnyFlag(sendInfo.Modes, NetMessageSendModes::PreserveNewest)) sendInfo.Timestamp = ReadTimestamp(reader);

    base::Ref<CmdDesc> message = Rent(type, raw.DeliveryMethod, raw.SequenceChannel);
    ReadBody(*message, reader.ReadBytes(reader.Remaining()), sendInfo.Modes);
    message->InitializeSendInfo(sendInfo);
    return message;
}

/// Returns the result of `work`, or an empty one if it throws a NetMessageFailure.
template <class F> std::invoke_result_t<F> Try(NetMessageFailure& failure, F work) {
    try {
        return work();
    } catch (NetMessageFailure& thrown) {
        failure = std::move(thrown);
        return {};
    }
}
}

bool TrySerialize(const CmdDesc& message, const NetMessageSendInfo& sendInfo, base::BinaryWriter& bytes,
                  NetMessageFailure& failure) {
    bytes.Write(static_cast<uint16_t>(sendInfo.Modes));
    bytes.Write(message.TypeInfo().TypeId);
    if (HasAnyFlag(sendInfo.Modes, NetMessageSendModes::PreserveNewest))
        bytes.Write(sendInfo.Timestamp.value().Ticks());
    return Try(failure, [&] {
        (HasAnyFlag(sendInfo.Modes, NetMessageSendModes::Compress) ? WriteCompressed : Write)(message, bytes);
        return true;
    });
}

base::Ref<CmdDesc> TryDeserializeNetMessage(const NetMessageRaw& raw, NetMessageFailure& failure) {
    return Try(failure, [&] { return ReadMessage(raw); });
}

base::Ref<CmdDesc> TryDeserializeNetMessage(base::ByteView bytes) {
    const auto raw = NetMessageRaw::Rent(DeliveryMethod::ReliableOrdered, /*sequenceChannel*/ 0);
    raw->Bytes.WriteBytes(bytes);
    NetMessageFailure failure;
    return TryDeserializeNetMessage(*raw, failure);
}

base::Ref<CmdDesc> TryCopy(const CmdDesc& message, NetMessageFailure& failure) {
    return Try(failure, [&] {
        const auto raw = NetMessageRaw::Rent(message.DeliveryMethod, message.SequenceChannel);
        Write(message, raw->Bytes);
        base::Ref<CmdDesc> copy = Rent(message.TypeInfo(), message.DeliveryMethod, message.SequenceChannel);
        ReadBody(*copy, raw->Bytes.Written());
        return copy;
    });
}

}
