#pragma once

#include "base/Bytes.h"

#include <bit>
#include <concepts>
#include <cstring>
#include <memory>
#include <string_view>
#include <utility>

namespace base {

static_assert(std::endian::native == std::endian::little, "Numbers are copied as they lie in memory");

class BinaryWriter;

/// What is written as its little-endian bytes. Enumerations aren't among them: their width on the wire is the
/// record's choice.
template <class T>
concept BinaryNumber =
    (std::integral<T> && !std::same_as<T, char>) || std::same_as<T, float> || std::same_as<T, double>;

/// A record that writes itself field by field, with no length or type before it.
template <class T>
concept BinaryRecord = requires(const T& record, BinaryWriter& writer) { record.WriteTo(writer); };

/// Appends values to a buffer in memory, in the one binary form that messages, records and files share.
///
/// A writer that is used again after Clear() doesn't allocate until it needs more room than ever before.
class BinaryWriter {
public:
    BinaryWriter() noexcept = default;
    BinaryWriter(BinaryWriter&& other) noexcept { *this = std::move(other); }
    BinaryWriter& operator=(BinaryWriter&& other) noexcept {
        m_buffer = std::move(other.m_buffer);
        m_at = std::exchange(other.m_at, nullptr);
        m_end = std::exchange(other.m_end, nullptr);
        return *this;
    }

    template <BinaryNumber T> void Write(T value) { std::memcpy(Claim(sizeof value), &value, sizeof value); }
    /// The number of UTF-8 bytes, then the bytes.
    void Write(std::string_view text) {
        WriteLength(text.size());
        WriteBytes(AsBytes(text));
    }
    template <BinaryRecord T> void Write(const T& record) { record.WriteTo(*this); }

    /// The bytes alone.
    void WriteBytes(ByteView bytes) {
        if (!bytes.empty()) std::memcpy(Claim(bytes.size()), bytes.data(), bytes.size());
    }

    size_t Size() const noexcept { return m_at - m_buffer.get(); }
    /// Everything written; valid until the next write.
    ByteView Written() const noexcept { return {m_buffer.get(), Size()}; }
    /// Forgets what was written and keeps the memory.
    void Clear() noexcept { m_at = m_buffer.get(); }

private:
    uint8_t* Claim(size_t count) {
        if (static_cast<size_t>(m_end - m_at) < count) [[unlikely]]
            Grow(count);
        return std::exchange(m_at, m_at + count);
    }
    void WriteLength(size_t length) {
        if (length < 0x80) [[likely]]
            Write(static_cast<uint8_t>(length));
        else
            WriteLongLength(length);
    }
    void WriteLongLength(size_t length);
    void Grow(size_t count);

    std::unique_ptr<uint8_t[]> m_buffer;
    uint8_t* m_at = nullptr;
    uint8_t* m_end = nullptr;
};

}
