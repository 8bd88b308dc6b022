/*
 * Encodes the larger values of the binary format and enlarges the buffer when the inline methods
 * of the header run out of space. All output goes through Claim, which calls Grow, so pointers
 * into the buffer are invalid after a write.
 */
#include "base/BinaryWriter.h"

#include "base/DateTime.h"
#include "base/Decimal.h"
#include "base/Guid.h"
#include "base/Text.h"

namespace base {

void BinaryWriter::Write(const DateTime& date) {
    const bool isLocal = date.Kind() == DateTimeKind::Local;
    const auto ticks = static_cast<uint64_t>((isLocal ? date.ToUniversalTime() : date).Ticks());
    Write(ticks | static_cast<uint64_t>(date.Kind()) << 62);
}

void BinaryWriter::Write(const Decimal& number) {
    for (const uint32_t word : number.ToWords()) Write(word);
}

void BinaryWriter::Write(const Guid& guid) { WriteBytes(guid.Bytes); }

void BinaryWriter::WriteValidText(std::string_view text) {
    const std::string valid = ToValidUtf8(std::string(text));
    WriteLength(valid.size());
    WriteBytes(AsBytes(valid));
}

void BinaryWriter::WriteLongLength(size_t length) {
    // Writes seven bits at a time, the lowest first; the high bit says that more follow. 300
    // becomes 0xAC 0x02.
    for (; length >= 0x80; length >>= 7) Write(static_cast<uint8_t>(length | 0x80));
    Write(static_cast<uint8_t>(length));
}

void BinaryWriter::Grow(size_t count) {
    const size_t size = Size();
    // Doubling keeps the total cost of copying proportional to the data.
    const size_t capacity = std::max<size_t>({256, size + count, 2 * static_cast<size_t>(m_end - m_buffer.get())});
    auto larger = std::make_unique_for_overwrite<uint8_t[]>(capacity);
    if (size) std::memcpy(larger.get(), m_buffer.get(), size);
    m_buffer = std::move(larger);
    m_next = m_buffer.get() + size;
    m_end = m_buffer.get() + capacity;
}

}
