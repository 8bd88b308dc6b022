#pragma once

#include "base/BinaryWriter.h"

namespace ZR_MultiplayerCore::test {

/// Returns the bytes of a message, without a header.
template <class M> base::Bytes Serialize(const M& message) {
    base::BinaryWriter writer;
    message.WriteTo(writer);
    return base::ToBytes(writer.Written());
}

}
