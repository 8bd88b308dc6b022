#pragma once

#include "base/Bytes.h"
#include "core/collections/BXDictionary.h"
#include "core/storage/IStorage.h"

namespace BX::Core {

/// Keeps settings in memory, and saves and loads them as one binary image. Derived classes decide where the image is
/// stored.
///
/// The image has four sections: integers, floats, strings, bools. Each consists of an int32 count and the keys with
/// their values. A key or string is stored as its length in bytes and its UTF-16 code units.
class BinaryStorageBase : public IStorage {
public:
    bool Save() override;
    /// If no image exists, saves an empty one first. If the image can't be read, logs this and clears the values.
    bool Load() override;
    bool HasKey(std::string_view key) const override;
    float GetFloat(std::string_view key, float defaultValue = 0) const override;
    void SetFloat(std::string_view key, float value) override;
    int32_t GetInt(std::string_view key, int32_t defaultValue = 0) const override;
    void SetInt(std::string_view key, int32_t value) override;
    std::string GetString(std::string_view key, std::string_view defaultValue = {}) const override;
    /// A null value is rejected and logged, and the key keeps its value.
    void SetString(std::string_view key, MaybeText value) override;
    bool GetBool(std::string_view key, bool defaultValue = false) const override;
    void SetBool(std::string_view key, bool value) override;
    /// Deletes one value: the first that is found for the key among integers, floats, strings and bools.
    void DeleteKey(std::string_view key) override;

    /// Deletes all values. Derived classes also delete the stored image.
    virtual void Clear() { DeleteAll(); }
    /// Clears the values in memory.
    virtual void DeleteAll();
    /// True if an image is stored.
    virtual bool IsAvailable() const = 0;

    base::Bytes GetAsByteArray() const;
    /// Replaces the values in memory with those of an image. Throws if the image is damaged; some of its values may
    /// have been read by then.
    void LoadFromBytes(base::ByteView data);

protected:
    virtual bool SaveBytes(base::ByteView data) = 0;
    virtual base::Bytes LoadBytes() const = 0;
    /// Derived classes can override these to convert the image, for example to encrypt it.
    virtual base::Bytes PackData(base::Bytes data) const { return data; }
    virtual base::Bytes UnpackData(base::Bytes data) const { return data; }

private:
    BXDictionary<std::string, int32_t> m_keyInt;
    BXDictionary<std::string, float> m_keyFloat;
    BXDictionary<std::string, std::string> m_keyString;
    BXDictionary<std::string, bool> m_keyBool;
};

}
