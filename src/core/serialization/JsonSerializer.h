#pragma once

#include "base/RecordJson.h"
#include "base/RecordType.h"

namespace BX::Core::Serialization {

/// The format of dates: ticks in UTC, or ISO 8601 text that preserves their DateTimeKind.
ENUM(JsonSettingsType, int32_t, Default, PreserveDate)

/// Converts records and other values to and from JSON. base/Describe.h explains which members of a record the JSON
/// contains.
struct JsonSerializer {
    template <class T>
    static std::string ToJson(const T& source, JsonSettingsType settingsType = JsonSettingsType::Default) {
        return base::ToJson(source, SerializerSettings(settingsType));
    }
    /// Returns T() for an empty string and for null.
    template <class T>
    static T FromJson(std::string_view jsonString, JsonSettingsType settingsType = JsonSettingsType::Default) {
        return base::FromJson<T>(jsonString, SerializerSettings(settingsType));
    }
    template <class T>
    static T& Populate(T& target, std::string_view jsonString,
                       JsonSettingsType settingsType = JsonSettingsType::Default) {
        return base::Populate(target, jsonString, SerializerSettings(settingsType));
    }

    /// Throws KeyNotFoundException if the value is not one of the enumeration.
    static const base::JsonStyle& SerializerSettings(JsonSettingsType settingsType);

    /// True for a table record: one whose description contains Table(...).
    static bool IsTableDesc(const base::RecordType& type);
    /// Returns the members that the JSON of a table record contains. Empty for all other records.
    static std::span<const base::Member* const> GetTableDescProperties(const base::RecordType& type);
};

}

using BX::Core::Serialization::JsonSerializer;
using BX::Core::Serialization::JsonSettingsType;
