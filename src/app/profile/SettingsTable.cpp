/*
 * Moves texts and dates between settings and the place that their format selects: the device's
 * store for secrets, otherwise the profile's storage. Each reader mirrors its writer, so both must
 * change together, or values that are already stored can't be read.
 */
#include "app/profile/SettingsTable.h"

#include "engine/device/DeviceStore.h"

namespace settings {

using BX::Core::IStorage;

std::string ReadText(const IStorage& storage, const std::string& key, SettingFormat format) {
    return format == SettingFormat::Secret ? engine::DeviceStore::Current().GetSecret(key) : storage.GetString(key);
}
void WriteText(IStorage& storage, const std::string& key, SettingFormat format, const std::string& text) {
    if (format == SettingFormat::Secret)
        engine::DeviceStore::Current().SetSecret(key, text);
    else
        storage.SetString(key, text);
}

base::DateTime ReadDate(const IStorage& storage, const std::string& key, SettingFormat format,
                        const base::DateTime& absent) {
    if (format == SettingFormat::Ticks) return storage.GetDateTime(key, absent);
    return base::DateTime::TryParse(storage.GetString(key)).value_or(absent);
}
// Except with Ticks, the text drops fractions of a second, so a loaded date may differ slightly
// from the saved one.
void WriteDate(IStorage& storage, const std::string& key, SettingFormat format, const base::DateTime& date) {
    if (format == SettingFormat::Ticks)
        storage.SetDateTime(key, date);
    else
        storage.SetString(key, date.ToString());
}

}
