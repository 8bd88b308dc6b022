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

static_assert(std::endian::native == std::endian::little, "Numbers are copied as they lie in memory");

class BinaryWriter;
class DateTime;
class Decimal;
struct Guid;

/// What is written as its little-endian bytes. Enumerations aren't among them: their width on the wire is the
/// record's choice.
template <class T>
concept BinaryNumber =
    (std::integral<T> && !std::same_as<T, char>) || std::same_as<T, float> || std::same_as<T, double>;

/// A record that writes itself field by field, with no length or type before it.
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
/// A list whose elements lie in memory just as they are written.
template <class T>
concept NumberArray =
    ListLike<T> && BinaryNumber<typename T::value_type> && !std::same_as<typename T::value_type, bool> &&
    requires(const T& list) {
    list.data();
};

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
        if (text.find(HalfPairLead) != text.npos) [[unlikely]]
            return WriteValidText(text);
        WriteLength(text.size());
        WriteBytes(AsBytes(text));
    }
    /// The ticks, with the kind in the two highest bits. A local time is written as the universal time that it is.
    void Write(const DateTime& date);
    void Write(const Decimal& number);
    void Write(const Guid& guid);
    template <WritableRecord T> void Write(const T& record) { record.WriteTo(*this); }
    /// The object that must be there.
    template <class T> void Write(const Ref<T>& object) { Write(*object); }

    /// A list or dictionary: an int32 count, then each element, or each key with its value.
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
    /// The same with elements in another form than their own: writer.Write(sides, [&](Side side) { ... }).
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

    /// What may be absent: a flag, which is followed by the value if it is there.
    template <class T> void WriteNullable(const T& value) {
        Write(static_cast<bool>(value));
        if (value) Write(*value);
    }

    /// The bytes alone.
    void WriteBytes(ByteView bytes) {
        if (!bytes.empty()) std::memcpy(Claim(bytes.size()), bytes.data(), bytes.size());
    }

    /// The int32 count that stands before the elements of a list.
    void WriteCount(size_t count) { Write(static_cast<int32_t>(count)); }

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

    /// The byte that begins half a surrogate pair, which texts may hold but UTF-8 doesn't, and few other characters.
    static constexpr char HalfPairLead = '\xED';
    void WriteValidText(std::string_view text);
    void Grow(size_t count);

    std::unique_ptr<uint8_t[]> m_buffer;
    uint8_t* m_at = nullptr;
    uint8_t* m_end = nullptr;
};

}
