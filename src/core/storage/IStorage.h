#pragma once

#include "core/diagnostics/Assert.h"

namespace BX::Core {

/// A store of named settings that outlives the program. One key may hold a value of each kind at once.
class IStorage {
public:
    virtual ~IStorage() = default;
    /// Writes all values to the device.
    virtual bool Save() = 0;
    /// Replaces all values by the stored ones. When they can't be read, that is logged and none are left.
    virtual bool Load() = 0;
    /// True when the key has a value of any kind.
    virtual bool HasKey(std::string_view key) const = 0;
    virtual float GetFloat(std::string_view key, float defaultValue = 0) const = 0;
    virtual void SetFloat(std::string_view key, float value) = 0;
    virtual int32_t GetInt(std::string_view key, int32_t defaultValue = 0) const = 0;
    virtual void SetInt(std::string_view key, int32_t value) = 0;
    virtual std::string GetString(std::string_view key, std::string_view defaultValue = {}) const = 0;
    /// A missing text is refused and logged; the key keeps the value that it has.
    virtual void SetString(std::string_view key, MaybeText value) = 0;
    virtual bool GetBool(std::string_view key, bool defaultValue = false) const = 0;
    virtual void SetBool(std::string_view key, bool value) = 0;
    /// Deletes one value: the first found among the key's integer, float, text and bool.
    virtual void DeleteKey(std::string_view key) = 0;
};

}
