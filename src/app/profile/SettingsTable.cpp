#include "app/profile/SettingsTable.h"

#include "engine/device/DeviceStore.h"

namespace settings {

using BX::Core::IStorage;

std::string ReadText(const IStorage& storage, const std::string& key, SettingFormat form) {
    return form == SettingFormat::Secret ? engine::DeviceStore::Current().GetSecret(key) : storage.GetString(key);
}
void WriteText(IStorage& storage, const std::string& key, SettingFormat form, const std::string& text) {
    if (form == SettingFormat::Secret)
        engine::DeviceStore::Current().SetSecret(key, text);
    else
        storage.SetString(key, text);
}

base::DateTime ReadDate(const IStorage& storage, const std::string& key, SettingFormat form,
                        const base::DateTime& absent) {
    if (form == SettingFormat::Ticks) return storage.GetDateTime(key, absent);
    return base::DateTime::TryParse(storage.GetString(key)).value_or(absent);
}
void WriteDate(IStorage& storage, const std::string& key, SettingFormat form, const base::DateTime& date) {
    if (form == SettingFormat::Ticks)
        storage.SetDateTime(key, date);
    else
        storage.SetString(key, date.ToString());
}

}
