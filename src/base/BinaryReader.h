#pragma once

#include "base/BinaryWriter.h"

#include <algorithm>
#include <optional>
#include <string>

namespace base {

class BinaryReader;

template <class T>
concept ReadableRecord = requires(T& record, BinaryReader& reader) {
    record.ReadFrom(reader);
};

/// Reads what a BinaryWriter wrote, in the same order. The bytes must outlive the reader.
///
/// The data may be untrusted: reading beyond the end throws EndOfStreamException, except for byte arrays.
class BinaryReader {
public:
    explicit BinaryReader(ByteView bytes) noexcept
        : m_begin(bytes.data()), m_next(m_begin), m_end(m_begin + bytes.size()) {}

    template <BinaryNumber T> void Read(T& value) {
        const uint8_t* from = Consume(sizeof value);
        if constexpr (std::same_as<T, bool>)
            value = *from != 0;
        else
            std::memcpy(&value, from, sizeof value);
    }
    /// Bytes that aren't valid UTF-8 become U+FFFD.
    void Read(std::string& text) {
        const ByteView bytes = ReadBytes(ReadLength());
        text.assign(AsText(bytes));
        if (!IsAscii(bytes)) MakeValid(text);
    }
    /// A local time is converted to the local time of this device. Throws ArgumentException if the ticks aren't a valid
    /// date.
    void Read(DateTime& date);
    void Read(Decimal& number);
    void Read(Guid& guid);
    template <ReadableRecord T> void Read(T& record) { record.ReadFrom(*this); }
    /// Reads into a new object.
    template <class T> void Read(Ref<T>& object) {
        object = Make<T>();
        Read(*object);
    }
    /// Reads a byte array: an int32 length, then that many bytes, or fewer if the data ends first.
    void Read(Bytes& bytes);
    /// Replaces the content of a list or dictionary. A negative count leaves it empty, while Read<T>(), which returns a
    /// new list, throws.
    template <ListLike T> void Read(T& list) {
        list.clear();
        ReadItems(list, ReadCountOrZero());
    }
    template <DictionaryLike T> void Read(T& dictionary) {
        Read(
            dictionary, [this] { return Read<typename T::key_type>(); },
            [this] { return Read<typename T::mapped_type>(); });
    }
    /// Reads elements in a custom format: reader.Read(sides, [&] { return Side(...); }).
    template <ListLike T, class ReadItem> void Read(T& list, ReadItem readItem) {
        list.clear();
        AddItems(list, ReadCountOrZero(), std::move(readItem));
    }
    template <DictionaryLike T, class ReadKey, class ReadValue>
    void Read(T& dictionary, ReadKey readKey, ReadValue readValue) {
        dictionary.clear();
        for (size_t left = ReadCountOrZero(); left > 0; --left) {
            auto key = readKey();
            dictionary.Add(std::move(key), readValue());
        }
    }

    /// Returns a new value: reader.Read<int32_t>().
    template <class T> T Read() {
        T value{};
        Read(value);
        return value;
    }
    template <class T>
    requires(ListLike<T> && !std::same_as<T, Bytes>) T Read() {
        T list;
        ReadItems(list, ReadCount());
        return list;
    }

    /// Reads what BinaryWriter::WriteNullable wrote.
    template <class T> void ReadNullable(std::optional<T>& value) {
        value.reset();
        if (Read<bool>()) Read(value.emplace());
    }

    /// Returns a view of the next bytes without copying them.
    ByteView ReadBytes(size_t count) { return {Consume(count), count}; }
    /// Reads the int32 count before elements of at least `elementSize` bytes each. Call it before reserving memory: it
    /// throws ArgumentOutOfRangeException if the count is negative, and EndOfStreamException if the data can't hold
    /// that many.
    size_t ReadCount(size_t elementSize = 1) { return CheckCount(Read<int32_t>(), elementSize); }

    size_t Position() const noexcept { return m_next - m_begin; }
    size_t Remaining() const noexcept { return m_end - m_next; }
    /// The bytes read since the reader was at `position`.
    ByteView ReadSince(size_t position) const noexcept { return {m_begin + position, m_next}; }

private:
    const uint8_t* Consume(size_t count) {
        if (Remaining() < count) [[unlikely]]
            ThrowEndOfStream();
        return std::exchange(m_next, m_next + count);
    }
    size_t ReadLength() {
        if (m_next != m_end && *m_next < 0x80) [[likely]]
            return *m_next++;
        return ReadLongLength();
    }
    size_t ReadLongLength();

    static bool IsAscii(ByteView bytes) {
        uint64_t combined = 0;
        for (const uint8_t byte : bytes) combined |= byte;
        return combined < 0x80;
    }
    static void MakeValid(std::string& text);

    size_t CheckCount(int32_t count, size_t elementSize) const {
        if (count < 0 || static_cast<size_t>(count) > Remaining() / elementSize) [[unlikely]]
            ThrowBadCount(count);
        return static_cast<size_t>(count);
    }
    size_t ReadCountOrZero() { return CheckCount(std::max(0, Read<int32_t>()), 1); }

    template <ListLike T> void ReadItems(T& list, size_t count) {
        using Item = typename T::value_type;
        if constexpr (NumberArray<T>) {
            const ByteView items = ReadBytes(count * sizeof(Item));
            list.resize(count);
            if (count) std::memcpy(list.data(), items.data(), items.size());
        } else {
            AddItems(list, count, [this] { return Read<Item>(); });
        }
    }
    /// Doesn't reserve memory for a long list at once, since its elements may take far more space in memory than in the
    /// data.
    template <class T, class ReadItem> static void AddItems(T& list, size_t count, ReadItem readItem) {
        constexpr size_t MaxReserved = (1 << 20) / sizeof(typename T::value_type);
        list.reserve(std::min(count, MaxReserved));
        for (size_t i = 0; i < count; ++i) list.push_back(readItem());
    }

    [[noreturn]] static void ThrowEndOfStream();
    [[noreturn]] static void ThrowBadCount(int32_t count);

    const uint8_t* m_begin;
    const uint8_t* m_next;
    const uint8_t* m_end;
};

}
