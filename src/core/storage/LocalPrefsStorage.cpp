#include "core/storage/LocalPrefsStorage.h"

#include "core/storage/ILocalPrefs.h"

namespace BX::Core::Engine {

namespace {
ILocalPrefs& Prefs() { return *ILocalPrefs::Installed; }
}

bool LocalPrefsStorage::Save() {
    Prefs().Save();
    return true;
}

bool LocalPrefsStorage::HasKey(std::string_view key) const { return Prefs().HasKey(GetFullKey(key)); }

float LocalPrefsStorage::GetFloat(std::string_view key, float defaultValue) const {
    return Prefs().GetFloat(GetFullKey(key), defaultValue);
}
void LocalPrefsStorage::SetFloat(std::string_view key, float value) { Prefs().SetFloat(GetFullKey(key), value); }

int32_t LocalPrefsStorage::GetInt(std::string_view key, int32_t defaultValue) const {
    return Prefs().GetInt(GetFullKey(key), defaultValue);
}
void LocalPrefsStorage::SetInt(std::string_view key, int32_t value) { Prefs().SetInt(GetFullKey(key), value); }

std::string LocalPrefsStorage::GetString(std::string_view key, std::string_view defaultValue) const {
    return Prefs().GetString(GetFullKey(key), defaultValue);
}
void LocalPrefsStorage::SetString(std::string_view key, MaybeText value) {
    Prefs().SetString(GetFullKey(key), value.value_or(""));
}

bool LocalPrefsStorage::GetBool(std::string_view key, bool defaultValue) const {
    return GetInt(key, defaultValue) == 1;
}
void LocalPrefsStorage::SetBool(std::string_view key, bool value) { SetInt(key, value); }

void LocalPrefsStorage::DeleteKey(std::string_view key) { Prefs().DeleteKey(GetFullKey(key)); }
void LocalPrefsStorage::DeleteAll() { Prefs().DeleteAll(); }

}
