/*
 * Moves small groups of settings between their fields and the key-value storage. Sound and device
 * settings share one scheme: a static table pairs each key with a field, and Load, Save and Reset
 * all run through that table, so a field without an entry is neither stored nor reset. The
 * language, the widget positions and the selected battle read and write their keys by hand, so
 * there each key in Load must match the one in Save.
 */
#include "app/profile/SmallSettings.h"

#include "app/launch/ZRApplication.h"
#include "app/profile/SettingsTable.h"
#include "game/data/metagame/BattleResults.h"

// ---- Sound

static const SettingsTable<SoundSettings>& SoundTable() {
    using S = SoundSettings;
    // Built at the first call and then shared by all three methods. The key strings are what the
    // storage holds, so a changed key loses the value saved under the old one, while a member can
    // be renamed freely.
    static const SettingsTable<S> table{
        {"MusicEnabled", &S::MusicEnabled, {.Absent = true}},
        {"SoundEnabled", &S::SoundEnabled, {.Absent = true}},
        {"NarrationEnabled", &S::NarrationEnabled, {.Absent = true}},
        {"VoiceIncomingEnabled", &S::VoiceIncomingEnabled},
        {"VoiceOutcomingEnabled", &S::VoiceOutcomingEnabled},
        {"MusicVolume", &S::MusicVolume, {.Absent = 0.33f}},
        {"SoundVolume", &S::SoundVolume, {.Absent = 1}},
        {"NarrationVolume", &S::NarrationVolume, {.Absent = 1}},
        {"VoiceIncomingVolume", &S::VoiceIncomingVolume, {.Absent = 0.5f}},
        {"VoiceOutcomingVolume", &S::VoiceOutcomingVolume, {.Absent = 0.5f}},
    };
    return table;
}
void SoundSettings::Load(const BX::Core::IStorage& storage) { SoundTable().Load(*this, storage); }
void SoundSettings::Save(BX::Core::IStorage& storage) const { SoundTable().Save(*this, storage); }
void SoundSettings::Reset() { SoundTable().Reset(*this); }

// ---- Language

void LocalizationSettings::Load(const BX::Core::IStorage& storage) {
    CurrentLanguage = storage.GetString("CurrentLanguage");
}
void LocalizationSettings::Save(BX::Core::IStorage& storage) const {
    storage.SetString("CurrentLanguage", CurrentLanguage);
}

// ---- Positions of movable widgets, here called buttons

static const std::string ButtonsCount = "button_count";
// Index 0 gives "button_name0". The same text is also the prefix of the keys for the position,
// such as "button_name0_PositionY".
static std::string ButtonName(int32_t index) { return "button_name" + std::to_string(index); }

// Returns a copy, so the caller's value stays valid when the button is later moved or removed.
std::optional<AnchorMemory> DebugSettings::TryGetButton(const std::string& name) const {
    const AnchorMemory* memory = m_buttons.Find(name);
    return memory ? std::optional(*memory) : std::nullopt;
}

void DebugSettings::Load(const BX::Core::IStorage& storage) {
    // Positions set before loading would otherwise mix with the stored ones, and Reset doesn't
    // remove them.
    m_buttons.Clear();
    const int32_t count = storage.GetInt(ButtonsCount);
    // Stops at the count or at the first missing name, whichever comes first. With a count of 3
    // and no "button_name1", only button 0 is loaded.
    for (int32_t i = 0; i < count && storage.HasKey(ButtonName(i)); ++i)
        SetButton(storage.GetString(ButtonName(i)), {.PositionY = storage.GetFloat(ButtonName(i) + "_PositionY"),
                                                     .OffsetX = storage.GetFloat(ButtonName(i) + "_OffsetX")});
}

void DebugSettings::Save(BX::Core::IStorage& storage) const {
    // The count also hides leftovers: after a save of five buttons and then one of two, the keys
    // of indexes 2 to 4 are not removed here, but Load doesn't reach them.
    storage.SetInt(ButtonsCount, m_buttons.Count());
    int32_t index = 0;
    for (const auto& [name, memory] : m_buttons) {
        // The index is only the place in this pass over the dictionary, so a button can get
        // another number at the next save. The name stored under the key identifies it.
        const std::string key = ButtonName(index++);
        storage.SetString(key, name);
        storage.SetFloat(key + "_PositionY", memory.PositionY);
        storage.SetFloat(key + "_OffsetX", memory.OffsetX);
    }
}

// ---- Device information for analytics

static const SettingsTable<DeviceInfoSettings>& DeviceInfoTable() {
    using D = DeviceInfoSettings;
// Makes the key from the field's name: DPI gives "DeviceInfo_DPI". Renaming a field here therefore
// changes its key as well. __VA_OPT__ adds the comma only if more arguments follow.
#define DEVICE_INFO(Field, ...)                                                                                        \
    { "DeviceInfo_" #Field, &D::Field __VA_OPT__(, ) __VA_ARGS__ }
    // Entries with a format but no special options pass {} first, because the format is the last
    // argument.
    static const SettingsTable<D> table{
        DEVICE_INFO(DeviceID, {.Absent = -1}),
        DEVICE_INFO(Platform),
        DEVICE_INFO(Language),
        DEVICE_INFO(CPUCount),
        DEVICE_INFO(CPUFrequency),
        DEVICE_INFO(MemoryTotal),
        DEVICE_INFO(GraphicsName),
        DEVICE_INFO(DeviceName),
        DEVICE_INFO(OSVersion),
        DEVICE_INFO(Model),
        DEVICE_INFO(BuildVersion),
        DEVICE_INFO(FacebookID),
        DEVICE_INFO(IMEI),
        DEVICE_INFO(WifiMAC),
        DEVICE_INFO(BluetoothMAC),
        DEVICE_INFO(PushToken, {}, SettingFormat::Secret),
        DEVICE_INFO(AdvertisingID),
        DEVICE_INFO(GameCenterID),
        DEVICE_INFO(VendorID),
        DEVICE_INFO(HardwareID),
        DEVICE_INFO(SerialNumber),
        DEVICE_INFO(AndroidID),
        DEVICE_INFO(Password, {}, SettingFormat::Secret),
        DEVICE_INFO(TimeStamp),
        DEVICE_INFO(Engine3dUniqueID),
        DEVICE_INFO(DisplayResolution),
        DEVICE_INFO(QualityName),
        DEVICE_INFO(PrivacyPolicyEventId),
        DEVICE_INFO(DPI),
        DEVICE_INFO(DeferredAppLinkTargetUrl),
        DEVICE_INFO(DeferredAppLinkRawResult),
    };
#undef DEVICE_INFO
    return table;
}
void DeviceInfoSettings::Load(const BX::Core::IStorage& storage) { DeviceInfoTable().Load(*this, storage); }
void DeviceInfoSettings::Save(BX::Core::IStorage& storage) const { DeviceInfoTable().Save(*this, storage); }
void DeviceInfoSettings::Reset() { DeviceInfoTable().Reset(*this); }

// ---- The selected battle

namespace ZR_Client::UI::Common {

// A lambda without captures converts to a plain function pointer, so other code can replace this
// default by assignment. SelectedArenaTypes() calls it only when no selection is set.
BXList<ArenaType> (*SelectedStorage::SelectableArenas)() = [] {
    return ZR::MetagameService::ArenaTypesEnabled().FindAll([](ArenaType arena) {
        // With development enabled, every enabled arena passes. Otherwise those marked as
        // development only are dropped.
        return ZRApplication::IsDevelopmentEnabled() || !ZR::MetagameService::IsDevelopmentOnly(arena);
    });
};

void SelectedStorage::Load(const BX::Core::IStorage& storage) {
    // Save writes the bool as 1 or 0, and any number other than 1 is read as false.
    SelectedRaidMode = storage.GetInt("SelectedRaidMode") == 1;
    SelectedBattleMode = static_cast<BattleMode>(storage.GetInt("SelectedBattleMode"));
    // The second argument is an unset optional, which stands for all selectable arenas. An unset
    // list is filled at the first call of SelectedArenaTypes(), not here.
    SelectedArenaTypesInternal =
        settings::ReadJson(storage.GetString("SelectedArenaTypesInternal"), decltype(SelectedArenaTypesInternal)());
    SelectedRaidProgress = storage.GetInt("SelectedRaidProgress");
}

void SelectedStorage::Save(BX::Core::IStorage& storage) const {
    storage.SetInt("SelectedRaidMode", SelectedRaidMode);
    // The mode is stored as its number, so renumbering the enumerators would change the meaning of
    // saved selections.
    storage.SetInt("SelectedBattleMode", static_cast<int32_t>(SelectedBattleMode));
    storage.SetString("SelectedArenaTypesInternal", JsonSerializer::ToJson(SelectedArenaTypesInternal));
    storage.SetInt("SelectedRaidProgress", SelectedRaidProgress);
}

}
