#pragma once

#include "base/Bytes.h"
#include "base/Object.h"

#include <bit>
#include <concepts>
#include <cstring>
#include <memory>
#include <string_view>
#include <utility>

namespace base {

static_assert(std::endian::native == std::endian::little, "The binary format is little-endian");

class BinaryWriter;
class DateTime;
class Decimal;
struct Guid;

/// Types that are written as their little-endian bytes. Enumerations aren't included, since each record chooses their
/// width.
template <class T>
concept BinaryNumber =
    (std::integral<T> && !std::same_as<T, char>) || std::same_as<T, float> || std::same_as<T, double>;

/// A record that writes itself field by field, without a length or type in front.
template <class T>
concept WritableRecord = requires(const T& record, BinaryWriter& writer) {
    record.WriteTo(writer);
};

template <class T>
concept DictionaryLike = requires {
    typename T::key_type;
    typename T::mapped_type;
};
template <class T>
concept ListLike = !DictionaryLike<T> && !std::convertible_to<const T&, std::string_view> && requires(const T& list) {
    typename T::value_type;
    list.size();
};
/// A list whose elements have the same layout in memory as in the binary format.
template <class T>
concept NumberArray =
    ListLike<T> && BinaryNumber<typename T::value_type> && !std::same_as<typename T::value_type, bool> &&
    requires(const T& list) {
    list.data();
};

/// Appends values to a buffer in memory, in the binary format shared by messages, records and files.
///
/// After Clear(), a writer reuses its buffer and allocates only when it needs more space than ever before.
class BinaryWriter {
public:
    BinaryWriter() noexcept = default;
    BinaryWriter(BinaryWriter&& other) noexcept { *this = std::move(other); }
    BinaryWriter& operator=(BinaryWriter&& other) noexcept {
        m_buffer = std::move(other.m_buffer);
        m_next = std::exchange(other.m_next, nullptr);
        m_end = std::exchange(other.m_end, nullptr);
        return *this;
    }

    template <BinaryNumber T> void Write(T value) { std::memcpy(Claim(sizeof value), &value, sizeof value); }
    /// Writes the number of UTF-8 bytes, then the bytes.
    void Write(std::string_view text) {
        if (text.find(SurrogateLead) != text.npos) [[unlikely]]
            return WriteValidText(text);
        WriteLength(text.size());
        WriteBytes(AsBytes(text));
    }
    /// Writes the ticks, with the kind in the two highest bits. A local time is converted to UTC.
    void Write(const DateTime& date);
    void Write(const Decimal& number);
    void Write(const Guid& guid);
    template <WritableRecord T> void Write(const T& record) { record.WriteTo(*this); }
    /// Writes an object that must not be null.
    template <class T> void Write(const Ref<T>& object) { Write(*object); }

    /// Writes a list or dictionary: an int32 count, then each element, or each key followed by its value.
    template <ListLike T> void Write(const T& list) {
        if constexpr (NumberArray<T>) {
            WriteCount(list.size());
            WriteBytes({reinterpret_cast<const uint8_t*>(list.data()), list.size() * sizeof(typename T::value_type)});
        } else {
            Write(list, [this](const auto& item) { this->Write(item); });
        }
    }
    template <DictionaryLike T> void Write(const T& dictionary) {
        const auto write = [this](const auto& part) { this->Write(part); };
        Write(dictionary, write, write);
    }
    /// Writes elements in a custom format: writer.Write(sides, [&](Side side) { ... }).
    template <ListLike T, class WriteItem> void Write(const T& list, WriteItem writeItem) {
        WriteCount(list.size());
        for (const auto& item : list) writeItem(item);
    }
    template <DictionaryLike T, class WriteKey, class WriteValue>
    void Write(const T& dictionary, WriteKey writeKey, WriteValue writeValue) {
        WriteCount(dictionary.size());
        for (const auto& [key, value] : dictionary) {
            writeKey(key);
            writeValue(value);
        }
    }

    /// Writes an optional value: a flag, followed by the value if there is one.
    template <class T> void WriteNullable(const T& value) {
        Write(static_cast<bool>(value));
        if (value) Write(*value);
    }

    /// Writes the bytes without a length.
    void WriteBytes(ByteView bytes) {
        if (!bytes.empty()) std::memcpy(Claim(bytes.size()), bytes.data(), bytes.size());
    }

    /// Writes the int32 count that comes before the elements of a list.
    void WriteCount(size_t count) { Write(static_cast<int32_t>(count)); }

    size_t Size() const noexcept { return m_next - m_buffer.get(); }
    /// Everything written so far; valid until the next write.
    ByteView Written() const noexcept { return {m_buffer.get(), Size()}; }
    /// Discards the content but keeps the memory.
    void Clear() noexcept { m_next = m_buffer.get(); }

private:
    uint8_t* Claim(size_t count) {
        if (static_cast<size_t>(m_end - m_next) < count) [[unlikely]]
            Grow(count);
        return std::exchange(m_next, m_next + count);
    }
    void WriteLength(size_t length) {
        if (length < 0x80) [[likely]]
            Write(static_cast<uint8_t>(length));
        else
            WriteLongLength(length);
    }
    void WriteLongLength(size_t length);

    /// The first byte of an encoded surrogate. Our strings may contain unpaired surrogates, but valid UTF-8 doesn't.
    /// Few other characters start with this byte.
    static constexpr char SurrogateLead = '\xED';
    void WriteValidText(std::string_view text);
    void Grow(size_t count);

    std::unique_ptr<uint8_t[]> m_buffer;
    uint8_t* m_next = nullptr;
    uint8_t* m_end = nullptr;
};

}
