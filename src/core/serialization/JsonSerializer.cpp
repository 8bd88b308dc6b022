/*
 * Selects the JSON date format for a settings type, and finds the JSON members of table records.
 */
#include "core/serialization/JsonSerializer.h"

namespace BX::Core::Serialization {

const base::JsonStyle& JsonSerializer::SerializerSettings(JsonSettingsType settingsType) {
    // Static because the function returns references to them.
    static constexpr base::JsonStyle Default, PreserveDate{.HasDateTicks = false};
    switch (settingsType) {
    case JsonSettingsType::Default: return Default;
    case JsonSettingsType::PreserveDate: return PreserveDate;
    }
    // Reached only if a number outside the enumeration was cast to it.
    throw base::KeyNotFoundException();
}

bool JsonSerializer::IsTableDesc(const base::RecordType& type) { return type.Table(); }

std::span<const base::Member* const> JsonSerializer::GetTableDescProperties(const base::RecordType& type) {
    return IsTableDesc(type) ? type.JsonMembers() : std::span<const base::Member* const>();
}

}
