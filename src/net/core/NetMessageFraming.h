#pragma once

#include "net/core/CmdDesc.h"
#include "net/core/NetMessageRaw.h"

#include <exception>

// The binary format of a message. All numbers are little-endian:
//
//   uint16   NetMessageSendModes
//   int32    the type id of the class
//   int64    only with PreserveNewest: the time of sending, in UTC ticks
//   ...      the content written by the class; with Compress, as DEFLATE data
//
// The length isn't included, since transports keep messages separate.

namespace BX::Network {

ENUM(NetMessageFailureKind, uint8_t, NotEnoughBytes, MessageTypeNotKnown, InvalidTimestamp, OnWrite, OnRead, BytesLeft)

/// Why a message can't be written or read.
struct NetMessageFailure {
    NetMessageFailureKind Kind{};
    int32_t TypeId = 0;                                  ///< for MessageTypeNotKnown
    const NetMessageTypeInfo* MessageTypeInfo = nullptr; ///< for OnRead and BytesLeft
    size_t BytesCount = 0;                               ///< for BytesLeft
    std::exception_ptr Exception;                        ///< for OnWrite and OnRead
};

namespace NetMessageModule {

/// Returns whether the body of a serialised message is compressed.
bool IsCompressed(base::ByteView bytes) noexcept;

/// Appends the serialised message. Returns false if its class fails to write it; then a part of it may have been
/// appended.
bool TrySerialize(const CmdDesc& message, const NetMessageSendInfo& sendInfo, base::BinaryWriter& bytes,
                  NetMessageFailure& failure);

/// Returns null if the bytes aren't exactly one valid message.
base::Ref<CmdDesc> TryDeserializeNetMessage(const NetMessageRaw& raw, NetMessageFailure& failure);
/// For messages that don't come from a connection.
base::Ref<CmdDesc> TryDeserializeNetMessage(base::ByteView bytes);

/// Returns a copy that is made by writing and reading the message, or null if that fails.
base::Ref<CmdDesc> TryCopy(const CmdDesc& message, NetMessageFailure& failure);

}

}
