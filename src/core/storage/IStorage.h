#pragma once

#include "core/diagnostics/Assert.h"

namespace base {
class DateTime;
struct Guid;
}

namespace BX::Core {

/// A persistent store of named settings.
class IStorage {
public:
    virtual ~IStorage() = default;
    /// Writes all values to disk.
    virtual bool Save() = 0;
    /// Replaces all values with the stored ones.
    virtual bool Load() = 0;
    /// True if the key has a value of any type.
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

    // These types are stored as strings. A string that can't be parsed throws FormatException.
    int64_t GetLong(std::string_view key, int64_t defaultValue) const;
    void SetLong(std::string_view key, int64_t value);
    base::Guid GetGuid(std::string_view key, const base::Guid& defaultValue) const;
    void SetGuid(std::string_view key, const base::Guid& value);
    /// The kind of a date (UTC or local) isn't stored. Loaded dates have DateTimeKind::Unspecified.
    base::DateTime GetDateTime(std::string_view key, const base::DateTime& defaultValue) const;
    void SetDateTime(std::string_view key, const base::DateTime& value);
};

}
