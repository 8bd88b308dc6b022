#include "base/BinaryReader.h"

#include "base/Errors.h"

namespace base {

void BinaryReader::Read(Bytes& bytes) {
    const auto length = Read<int32_t>();
    if (length < 0) ThrowBadCount(length);
    bytes = ToBytes(ReadBytes(std::min<size_t>(length, Remaining())));
}

size_t BinaryReader::ReadLongLength() {
    uint32_t length = 0;
    for (int shift = 0; shift < 35; shift += 7) {
        const auto byte = Read<uint8_t>();
        length |= static_cast<uint32_t>(byte & 0x7F) << shift;
        if (byte < 0x80) {
            if (static_cast<int32_t>(length) < 0) throw IOException("A text can't have a negative length.");
            return length;
        }
    }
    throw FormatException("The length of a text takes more than 5 bytes.");
}

void BinaryReader::ThrowEndOfStream() { throw EndOfStreamException(); }

void BinaryReader::ThrowBadCount(int32_t count) {
    if (count < 0) throw ArgumentOutOfRangeException("count", "A list can't have a negative count.");
    ThrowEndOfStream();
}

}
