#pragma once

#include "base/RecordJson.h"
#include "base/RecordType.h"

namespace BX::Core::Serialization {

/// How dates are written: as ticks of universal time, or as ISO 8601 text with their kind.
ENUM(JsonSettingsType, int32_t, Default, PreserveDate)

/// The front end for JSON text of records and other values. base/Describe.h tells which members a record has in it.
struct JsonSerializer {
    template <class T>
    static std::string ToJson(const T& source, JsonSettingsType settingsType = JsonSettingsType::Default) {
        return base::ToJson(source, SerializerSettings(settingsType));
    }
    /// An empty text and null give T().
    template <class T>
    static T FromJson(std::string_view jsonString, JsonSettingsType settingsType = JsonSettingsType::Default) {
        return base::FromJson<T>(jsonString, SerializerSettings(settingsType));
    }
    template <class T>
    static T& Populate(T& target, std::string_view jsonString,
                       JsonSettingsType settingsType = JsonSettingsType::Default) {
        return base::Populate(target, jsonString, SerializerSettings(settingsType));
    }

    /// Throws KeyNotFoundException for any other number.
    static const base::JsonStyle& SerializerSettings(JsonSettingsType settingsType);

    static bool IsTableDesc(const base::RecordType& type);
    /// The members that the JSON of a table record has; none for any other record.
    static std::span<const base::Member* const> GetTableDescProperties(const base::RecordType& type);
};

}

using BX::Core::Serialization::JsonSerializer;
using BX::Core::Serialization::JsonSettingsType;
