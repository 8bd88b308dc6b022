/*
 * Builds the long, GUID and date accessors on the virtual string accessors, so an implementation
 * only has to store strings. Dates pass through the long accessors as their tick count. A missing
 * key and an empty stored string both give the default.
 */
#include "core/storage/IStorage.h"

#include "base/DateTime.h"
#include "base/Guid.h"
#include "base/Text.h"

namespace BX::Core {

int64_t IStorage::GetLong(std::string_view key, int64_t defaultValue) const {
    const std::string text = GetString(key);
    return text.empty() ? defaultValue : base::Parse<int64_t>(text);
}

void IStorage::SetLong(std::string_view key, int64_t value) { SetString(key, std::to_string(value)); }

base::Guid IStorage::GetGuid(std::string_view key, const base::Guid& defaultValue) const {
    const std::string text = GetString(key);
    return text.empty() ? defaultValue : base::Guid::Parse(text);
}

void IStorage::SetGuid(std::string_view key, const base::Guid& value) { SetString(key, value.ToString()); }

base::DateTime IStorage::GetDateTime(std::string_view key, const base::DateTime& defaultValue) const {
    // Even the default is rebuilt from its ticks.
    return base::DateTime(GetLong(key, defaultValue.Ticks()));
}

void IStorage::SetDateTime(std::string_view key, const base::DateTime& value) { SetLong(key, value.Ticks()); }

}
