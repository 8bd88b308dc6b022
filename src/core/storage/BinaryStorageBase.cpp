/*
 * Holds settings in four dictionaries, one for each value type, and converts them to and from a
 * single image. Setters change only the memory; Save passes the image through PackData to
 * SaveBytes, and Load takes it from LoadBytes through UnpackData to LoadFromBytes. GetAsByteArray
 * and LoadFromBytes must handle the sections in the same order and with the same types.
 */
#include "core/storage/BinaryStorageBase.h"

#include "base/BinaryReader.h"
#include "base/Errors.h"
#include "base/Text.h"

namespace BX::Core {

namespace {
// D is the type of the default, not of the table. GetString passes a string_view, so a found
// string is copied only once, when GetString builds its result.
template <class T, class D> D ValueOr(const BXDictionary<std::string, T>& table, std::string_view key, D defaultValue) {
    const T* value = table.Find(key);
    return value ? D(*value) : defaultValue;
}

void WriteText(base::BinaryWriter& writer, std::string_view text) {
    const std::u16string units = base::ToUtf16(text);
    // The count is in bytes, not in code units: "ab" is written as the count 4 and four bytes.
    const size_t size = units.size() * sizeof(char16_t);
    writer.WriteCount(size);
    writer.WriteBytes({reinterpret_cast<const uint8_t*>(units.data()), size});
}

std::string ReadText(base::BinaryReader& reader) {
    const base::ByteView bytes = reader.ReadBytes(reader.ReadCount());
    if (bytes.size() % sizeof(char16_t) != 0)
        throw base::FormatException("A string ends in the middle of a character.");
    // Copied into a string of its own, because the bytes may not be aligned for char16_t.
    std::u16string units(bytes.size() / sizeof(char16_t), u'\0');
    std::ranges::copy(bytes, reinterpret_cast<uint8_t*>(units.data()));
    return base::ToUtf8(units);
}
}

bool BinaryStorageBase::Save() {
    base::Bytes image;
    try {
        // Packing finishes before anything is stored, so a failure here leaves the stored image as
        // it was.
        image = PackData(GetAsByteArray());
    } catch (...) {
        // Despite its name, this only logs.
        Assert::Throw("Error while encrypt data! Exception:\n" + base::ErrorText(std::current_exception()));
        return false;
    }
    return SaveBytes(image);
}

bool BinaryStorageBase::Load() {
    DeleteAll();
    // Saves the dictionaries just cleared, so the new image holds four zero counts. Without
    // DeleteAll before it, the old values would be stored.
    if (!IsAvailable()) Save();
    try {
        LoadFromBytes(UnpackData(LoadBytes()));
        return true;
    } catch (...) {
        Assert::Throw("Error while loading progress! " + base::ErrorText(std::current_exception()));
        // LoadFromBytes may have filled some dictionaries before it threw.
        DeleteAll();
        return false;
    }
}

// The dictionaries are independent, so one key can have a value in several of them.
bool BinaryStorageBase::HasKey(std::string_view key) const {
    return m_keyInt.ContainsKey(key) || m_keyFloat.ContainsKey(key) || m_keyString.ContainsKey(key) ||
           m_keyBool.ContainsKey(key);
}

float BinaryStorageBase::GetFloat(std::string_view key, float defaultValue) const {
    return ValueOr(m_keyFloat, key, defaultValue);
}
void BinaryStorageBase::SetFloat(std::string_view key, float value) { m_keyFloat.Set(std::string(key), value); }

int32_t BinaryStorageBase::GetInt(std::string_view key, int32_t defaultValue) const {
    return ValueOr(m_keyInt, key, defaultValue);
}
void BinaryStorageBase::SetInt(std::string_view key, int32_t value) { m_keyInt.Set(std::string(key), value); }

std::string BinaryStorageBase::GetString(std::string_view key, std::string_view defaultValue) const {
    return std::string(ValueOr(m_keyString, key, defaultValue));
}
void BinaryStorageBase::SetString(std::string_view key, MaybeText value) {
    if (value)
        m_keyString.Set(std::string(key), std::string(*value));
    else
        Assert::Throw("Value by key \"" + std::string(key) +
                      "\" wasn't added to binary storage, because it equals NULL!");
}

bool BinaryStorageBase::GetBool(std::string_view key, bool defaultValue) const {
    return ValueOr(m_keyBool, key, defaultValue);
}
void BinaryStorageBase::SetBool(std::string_view key, bool value) { m_keyBool.Set(std::string(key), value); }

void BinaryStorageBase::DeleteKey(std::string_view key) {
    // The || stops at the first successful Remove. If a key has an integer and a string, the first
    // call removes the integer and a second one the string.
    m_keyInt.Remove(key) || m_keyFloat.Remove(key) || m_keyString.Remove(key) || m_keyBool.Remove(key);
}

void BinaryStorageBase::DeleteAll() {
    m_keyInt.Clear();
    m_keyFloat.Clear();
    m_keyString.Clear();
    m_keyBool.Clear();
}

base::Bytes BinaryStorageBase::GetAsByteArray() const {
    base::BinaryWriter writer;
    const auto writeText = [&writer](const std::string& text) { WriteText(writer, text); };
    // The type of `value` decides how many bytes are written, so it must match the type read in
    // LoadFromBytes.
    const auto writeValue = [&writer](auto value) { writer.Write(value); };
    writer.Write(m_keyInt, writeText, writeValue);
    writer.Write(m_keyFloat, writeText, writeValue);
    writer.Write(m_keyString, writeText, writeText);
    writer.Write(m_keyBool, writeText, writeValue);
    return base::ToBytes(writer.Written());
}

void BinaryStorageBase::LoadFromBytes(base::ByteView data) {
    base::BinaryReader reader(data);
    const auto readText = [&reader] { return ReadText(reader); };
    reader.Read(m_keyInt, readText, [&reader] { return reader.Read<int32_t>(); });
    reader.Read(m_keyFloat, readText, [&reader] { return reader.Read<float>(); });
    reader.Read(m_keyString, readText, readText);
    reader.Read(m_keyBool, readText, [&reader] { return reader.Read<bool>(); });
}

}
