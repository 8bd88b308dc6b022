/*
 * Passes calls on to the engine's store that LocalPrefs() returns, with the prefix put before each
 * key. No value is kept here, which is why Load has nothing to replace.
 */
#include "core/storage/LocalPrefsStorage.h"

#include "core/storage/ILocalPrefs.h"

namespace BX::Core::Engine {

bool LocalPrefsStorage::Save() {
    LocalPrefs().Save();
    // The store's Save reports no result, so this is true whenever that call returns.
    return true;
}

bool LocalPrefsStorage::HasKey(std::string_view key) const { return LocalPrefs().HasKey(GetFullKey(key)); }

float LocalPrefsStorage::GetFloat(std::string_view key, float defaultValue) const {
    return LocalPrefs().GetFloat(GetFullKey(key), defaultValue);
}
void LocalPrefsStorage::SetFloat(std::string_view key, float value) { LocalPrefs().SetFloat(GetFullKey(key), value); }

int32_t LocalPrefsStorage::GetInt(std::string_view key, int32_t defaultValue) const {
    return LocalPrefs().GetInt(GetFullKey(key), defaultValue);
}
void LocalPrefsStorage::SetInt(std::string_view key, int32_t value) { LocalPrefs().SetInt(GetFullKey(key), value); }

std::string LocalPrefsStorage::GetString(std::string_view key, std::string_view defaultValue) const {
    return LocalPrefs().GetString(GetFullKey(key), defaultValue);
}
void LocalPrefsStorage::SetString(std::string_view key, MaybeText value) {
    // A missing text is stored as an empty string; the key isn't deleted.
    LocalPrefs().SetString(GetFullKey(key), value.value_or(""));
}

bool LocalPrefsStorage::GetBool(std::string_view key, bool defaultValue) const {
    // Booleans are stored as the integers 1 and 0. Another stored number, such as 2, reads as
    // false, whatever the default is.
    return GetInt(key, defaultValue) == 1;
}
void LocalPrefsStorage::SetBool(std::string_view key, bool value) { SetInt(key, value); }

void LocalPrefsStorage::DeleteKey(std::string_view key) { LocalPrefs().DeleteKey(GetFullKey(key)); }
void LocalPrefsStorage::DeleteAll() { LocalPrefs().DeleteAll(); }

}
