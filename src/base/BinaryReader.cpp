/*
 * Holds the less frequent and the failing paths of BinaryReader. Everything is read through the
 * bounds-checked functions of the header, so a short input throws before any byte beyond its end
 * is touched.
 */
#include "base/BinaryReader.h"

#include "base/DateTime.h"
#include "base/Decimal.h"
#include "base/Errors.h"
#include "base/Guid.h"
#include "base/Text.h"

namespace base {

void BinaryReader::Read(DateTime& date) {
    const auto bits = Read<uint64_t>();
    // The top two bits hold the kind; shifting the unsigned value left and back clears them.
    const auto ticks = static_cast<int64_t>(bits << 2 >> 2);
    if (bits >> 63) // a local time, which is written in UTC
        date = DateTime(ticks, DateTimeKind::Utc).ToLocalTime();
    else
        date = DateTime(ticks, static_cast<DateTimeKind>(bits >> 62));
}

void BinaryReader::Read(Decimal& number) {
    Decimal::Words words;
    for (uint32_t& word : words) Read(word);
    number = Decimal::FromWords(words);
}

void BinaryReader::Read(Guid& guid) { std::ranges::copy(ReadBytes(guid.Bytes.size()), guid.Bytes.begin()); }

void BinaryReader::Read(Bytes& bytes) {
    const auto length = Read<int32_t>();
    // Must come before the conversion to size_t, which would turn a negative length into a huge
    // one.
    if (length < 0) ThrowBadCount(length);
    const ByteView read = ReadBytes(std::min<size_t>(length, Remaining())); // the data may end earlier
    bytes.assign(read.begin(), read.end());
}

size_t BinaryReader::ReadLongLength() {
    uint32_t length = 0;
    for (int shift = 0; shift < 35; shift += 7) {
        const auto byte = Read<uint8_t>();
        // Seven bits per byte, lowest first: 0xAC 0x02 gives 44 + (2 << 7) = 300. Of a fifth byte,
        // only the low four bits fit.
        length |= static_cast<uint32_t>(byte & 0x7F) << shift;
        if (byte < 0x80) {
            if (static_cast<int32_t>(length) < 0) throw IOException("The length of a string is negative.");
            return length;
        }
    }
    throw FormatException("The length of a string takes more than 5 bytes.");
}

void BinaryReader::MakeValid(std::string& text) { text = ToValidUtf8(std::move(text)); }

void BinaryReader::ThrowEndOfStream() { throw EndOfStreamException(); }

void BinaryReader::ThrowBadCount(int32_t count) {
    if (count < 0) throw ArgumentOutOfRangeException("count", "The count of a list is negative.");
    // A count that isn't negative gets here only if the remaining data is too short for it.
    ThrowEndOfStream();
}

}
