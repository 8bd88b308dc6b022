#pragma once

#include "net/core/CmdDesc.h"
#include "net/core/NetMessageRaw.h"

#include <exception>

// A message as bytes, all numbers little-endian:
//
//   uint16   NetMessageSendModes
//   int32    the number of the class
//   int64    with PreserveNewest: the time of sending, in ticks of universal time
//   ...      what the class writes; with Compress as DEFLATE data
//
// Nothing tells the length: a transport carries each message apart.

namespace BX::Network {

ENUM(NetMessageFailureKind, uint8_t, NotEnoughBytes, MessageTypeNotKnown, InvalidTimestamp, OnWrite, OnRead, BytesLeft)

/// Why a message can't be written, or bytes are no message.
struct NetMessageFailure {
    NetMessageFailureKind Kind{};
    int32_t TypeId = 0;                                  ///< of MessageTypeNotKnown
    const NetMessageTypeInfo* MessageTypeInfo = nullptr; ///< of OnRead and BytesLeft
    size_t BytesCount = 0;                               ///< of BytesLeft
    std::exception_ptr Exception;                        ///< of OnWrite and OnRead
};

namespace NetMessageModule {

/// Whether a framed message has a compressed body.
bool IsCompressed(base::ByteView bytes) noexcept;

/// Appends the message. False when its class can't write it, which leaves a part of it behind.
bool TrySerialize(const CmdDesc& message, const NetMessageSendInfo& sendInfo, base::BinaryWriter& bytes,
                  NetMessageFailure& failure);

/// The one message that the bytes are, or null.
base::Ref<CmdDesc> TryDeserializeNetMessage(const NetMessageRaw& raw, NetMessageFailure& failure);

/// Another message that reads the same, or null.
base::Ref<CmdDesc> TryCopy(const CmdDesc& message, NetMessageFailure& failure);

}

}
