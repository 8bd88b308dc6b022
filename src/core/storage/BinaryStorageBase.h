#pragma once

#include "base/Bytes.h"
#include "core/collections/BXDictionary.h"
#include "core/storage/IStorage.h"

namespace BX::Core {

/// Keeps the settings in memory and saves and loads them as one image. Where the image lies is up to derived classes.
///
/// The image has four sections: integers, floats, texts, bools. Each is an int32 count and its keys with their values.
/// A key or text is its length in bytes and its UTF-16 units.
class BinaryStorageBase : public IStorage {
public:
    bool Save() override;
    /// Saves an empty image first when there is none yet. Of an image that can't be read, that is logged and nothing
    /// is kept.
    bool Load() override;
    bool HasKey(std::string_view key) const override;
    float GetFloat(std::string_view key, float defaultValue = 0) const override;
    void SetFloat(std::string_view key, float value) override;
    int32_t GetInt(std::string_view key, int32_t defaultValue = 0) const override;
    void SetInt(std::string_view key, int32_t value) override;
    std::string GetString(std::string_view key, std::string_view defaultValue = {}) const override;
    /// A missing text is refused and logged; the key keeps the value that it has.
    void SetString(std::string_view key, MaybeText value) override;
    bool GetBool(std::string_view key, bool defaultValue = false) const override;
    void SetBool(std::string_view key, bool value) override;
    /// Deletes one value: the first that the key has among integers, floats, texts and bools.
    void DeleteKey(std::string_view key) override;

    /// Forgets all values, the stored image included.
    virtual void Clear() { DeleteAll(); }
    /// Forgets the values in memory.
    virtual void DeleteAll();
    /// True when an image is stored.
    virtual bool IsAvailable() const = 0;

    base::Bytes GetAsByteArray() const;
    /// Puts the values of an image in place of those in memory. Throws for a damaged one, and may have read a part by
    /// then.
    void LoadFromBytes(base::ByteView data);

protected:
    virtual bool SaveBytes(base::ByteView data) = 0;
    virtual base::Bytes LoadBytes() const = 0;
    /// Where a storage may give the image another form, by encryption for example.
    virtual base::Bytes PackData(base::Bytes data) const { return data; }
    virtual base::Bytes UnpackData(base::Bytes data) const { return data; }

private:
    BXDictionary<std::string, int32_t> m_keyInt;
    BXDictionary<std::string, float> m_keyFloat;
    BXDictionary<std::string, std::string> m_keyString;
    BXDictionary<std::string, bool> m_keyBool;
};

}
