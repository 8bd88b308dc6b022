#pragma once

#include "base/BinaryWriter.h"

#include <string>

namespace base {

class BinaryReader;

template <class T>
concept ReadableRecord = requires(T& record, BinaryReader& reader) { record.ReadFrom(reader); };

/// Reads what a BinaryWriter wrote, in the same order. The bytes must outlive the reader.
///
/// Every read beyond the end throws EndOfStreamException; the bytes may come from anybody.
class BinaryReader {
public:
    explicit BinaryReader(ByteView bytes) noexcept
        : m_begin(bytes.data()), m_at(m_begin), m_end(m_begin + bytes.size()) {}

    template <BinaryNumber T> void Read(T& value) {
        const uint8_t* from = Take(sizeof value);
        if constexpr (std::same_as<T, bool>)
            value = *from != 0;
        else
            std::memcpy(&value, from, sizeof value);
    }
    void Read(std::string& text) {
        const ByteView bytes = ReadBytes(ReadLength());
        text.assign(AsText(bytes));
    }
    template <ReadableRecord T> void Read(T& record) { record.ReadFrom(*this); }
    /// A new value: reader.Read<int32_t>().
    template <class T> T Read() {
        T value{};
        Read(value);
        return value;
    }

    /// The next bytes, where they lie.
    ByteView ReadBytes(size_t count) { return {Take(count), count}; }
    /// The int32 count of a list whose elements take at least `elementSize` bytes each. Throws
    /// ArgumentOutOfRangeException when it is negative and EndOfStreamException when the data can't hold so many:
    /// whoever reserves memory for a list asks here first.
    size_t ReadCount(size_t elementSize = 1) {
        const auto count = Read<int32_t>();
        if (count < 0 || static_cast<size_t>(count) > Remaining() / elementSize) [[unlikely]]
            ThrowBadCount(count);
        return static_cast<size_t>(count);
    }

    size_t Position() const noexcept { return m_at - m_begin; }
    size_t Remaining() const noexcept { return m_end - m_at; }
    /// What was read since the reader stood at `position`.
    ByteView ReadSince(size_t position) const noexcept { return {m_begin + position, m_at}; }

private:
    const uint8_t* Take(size_t count) {
        if (Remaining() < count) [[unlikely]]
            ThrowEndOfStream();
        return std::exchange(m_at, m_at + count);
    }
    size_t ReadLength() {
        if (m_at != m_end && *m_at < 0x80) [[likely]]
            return *m_at++;
        return ReadLongLength();
    }
    size_t ReadLongLength();
    [[noreturn]] static void ThrowEndOfStream();
    [[noreturn]] static void ThrowBadCount(int32_t count);

    const uint8_t* m_begin;
    const uint8_t* m_at;
    const uint8_t* m_end;
};

}
