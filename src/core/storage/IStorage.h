#pragma once

#include "core/diagnostics/Assert.h"

namespace base {
class DateTime;
struct Guid;
}

namespace BX::Core {

/// A store of named settings that outlives the program. One key may hold a value of each kind at once.
class IStorage {
public:
    virtual ~IStorage() = default;
    /// Writes all values to the device.
    virtual bool Save() = 0;
    /// Replaces all values by the stored ones.
    virtual bool Load() = 0;
    /// True when the key has a value of any kind.
    virtual bool HasKey(std::string_view key) const = 0;
    virtual float GetFloat(std::string_view key, float defaultValue = 0) const = 0;
    virtual void SetFloat(std::string_view key, float value) = 0;
    virtual int32_t GetInt(std::string_view key, int32_t defaultValue = 0) const = 0;
    virtual void SetInt(std::string_view key, int32_t value) = 0;
    virtual std::string GetString(std::string_view key, std::string_view defaultValue = {}) const = 0;
    virtual void SetString(std::string_view key, MaybeText value) = 0;
    virtual bool GetBool(std::string_view key, bool defaultValue = false) const = 0;
    virtual void SetBool(std::string_view key, bool value) = 0;
    virtual void DeleteKey(std::string_view key) = 0;

    // Kept as texts. A text that can't be read as such a value throws FormatException.
    int64_t GetLong(std::string_view key, int64_t defaultValue) const;
    void SetLong(std::string_view key, int64_t value);
    base::Guid GetGuid(std::string_view key, const base::Guid& defaultValue) const;
    void SetGuid(std::string_view key, const base::Guid& value);
    /// The kind of a date isn't stored: it comes back unspecified.
    base::DateTime GetDateTime(std::string_view key, const base::DateTime& defaultValue) const;
    void SetDateTime(std::string_view key, const base::DateTime& value);
};

}
