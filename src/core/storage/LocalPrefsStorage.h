#pragma once

#include "core/storage/IStorage.h"

namespace BX::Core::Engine {

/// Writes every value directly to the engine's key-value store, under a prefixed key. Save writes the store to disk.
class LocalPrefsStorage : public IStorage {
public:
    explicit LocalPrefsStorage(std::string keyPrefix) : m_keyPrefix(std::move(keyPrefix)) {}

    bool Save() override;
    bool Load() override { return true; }
    bool HasKey(std::string_view key) const override;
    float GetFloat(std::string_view key, float defaultValue = 0) const override;
    void SetFloat(std::string_view key, float value) override;
    int32_t GetInt(std::string_view key, int32_t defaultValue = 0) const override;
    void SetInt(std::string_view key, int32_t value) override;
    std::string GetString(std::string_view key, std::string_view defaultValue = {}) const override;
    void SetString(std::string_view key, MaybeText value) override;
    bool GetBool(std::string_view key, bool defaultValue = false) const override;
    void SetBool(std::string_view key, bool value) override;
    void DeleteKey(std::string_view key) override;
    /// Clears the whole store, including keys with other prefixes.
    void DeleteAll();

private:
    std::string GetFullKey(std::string_view key) const { return m_keyPrefix + std::string(key); }
    std::string m_keyPrefix;
};

}
