#pragma once

#include "base/BinaryReader.h"

// A block of data with its hash behind it. The hasher turns the bytes of the block into the bytes of the hash.

namespace BX::Core {

template <class WriteData, class Hasher>
void WriteDataHashed(base::BinaryWriter& writer, WriteData writeData, Hasher hasher) {
    const size_t start = writer.Size();
    writeData(writer);
    const base::Bytes hash = hasher(writer.Written().subspan(start));
    writer.Write(hash);
}

/// False when the block isn't what was hashed; it has been read all the same.
template <class ReadData, class Hasher>
[[nodiscard]] bool ReadDataHashed(base::BinaryReader& reader, ReadData readData, Hasher hasher) {
    const size_t start = reader.Position();
    readData(reader);
    const base::Bytes hash = hasher(reader.ReadSince(start));
    return reader.Read<base::Bytes>() == hash;
}

}
