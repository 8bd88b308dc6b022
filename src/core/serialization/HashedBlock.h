#pragma once

#include "base/BinaryReader.h"

// A block of data followed by its hash. The hasher computes the bytes of the hash from the bytes of the block.

namespace BX::Core {

template <class WriteData, class Hasher>
void WriteDataHashed(base::BinaryWriter& writer, WriteData writeData, Hasher hasher) {
    const size_t start = writer.Size();
    writeData(writer);
    const base::Bytes hash = hasher(writer.Written().subspan(start));
    writer.Write(hash);
}

/// Returns false if the hash doesn't match. The data has been read in either case.
template <class ReadData, class Hasher>
[[nodiscard]] bool ReadDataHashed(base::BinaryReader& reader, ReadData readData, Hasher hasher) {
    const size_t start = reader.Position();
    readData(reader);
    const base::Bytes hash = hasher(reader.ReadSince(start));
    return reader.Read<base::Bytes>() == hash;
}

}
