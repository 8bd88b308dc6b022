#pragma once

#include "core/storage/IStorage.h"

namespace BX::Core::Engine {

/// Writes every value straight to the engine's store, under its key with a prefix. Save brings them to the device.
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
    /// Empties the whole store, keys with other prefixes included.
    void DeleteAll();

private:
    std::string GetFullKey(std::string_view key) const { return m_keyPrefix + std::string(key); }
    std::string m_keyPrefix;
};

}
