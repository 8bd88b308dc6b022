#pragma once

#include "base/Guid.h"
#include "core/collections/BXDictionary.h"
#include "core/storage/IStorage.h"
#include "game/data/kinds/Metagame.h"

#include <optional>

// Small groups of settings. The profile loads, saves and resets them together.

/// The player's sound settings. Volumes are from 0 to 1.
class SoundSettings {
public:
    bool MusicEnabled{}, SoundEnabled{}, NarrationEnabled{};
    bool VoiceIncomingEnabled{}, VoiceOutcomingEnabled{}; ///< receiving and sending in the team's voice chat
    float MusicVolume{}, SoundVolume{}, NarrationVolume{}, VoiceIncomingVolume{}, VoiceOutcomingVolume{};

    void Load(const BX::Core::IStorage& storage);
    void Save(BX::Core::IStorage& storage) const;
    void Reset();
};

class LocalizationSettings {
public:
    /// The language that the player has chosen, in lower case: "english". Empty means the device's language.
    std::string CurrentLanguage;

    void Load(const BX::Core::IStorage& storage);
    void Save(BX::Core::IStorage& storage) const;
    void Reset() { CurrentLanguage.clear(); }
};

/// The position to which the user has moved a widget.
struct AnchorMemory {
    float PositionY = 0; ///< in world space
    float OffsetX = 0;   ///< from its anchor
};

/// The positions of movable widgets, by name. A reset of the profile doesn't change them.
class DebugSettings {
public:
    std::optional<AnchorMemory> TryGetButton(const std::string& name) const;
    void SetButton(const std::string& name, const AnchorMemory& memory) { m_buttons.Set(name, memory); }
    void RemoveButton(const std::string& name) { m_buttons.Remove(name); }

    void Load(const BX::Core::IStorage& storage);
    void Save(BX::Core::IStorage& storage) const;
    void Reset() {}

private:
    BXDictionary<std::string, AnchorMemory> m_buttons;
};

/// The device information that the analytics service has received, and the device's ID there.
class DeviceInfoSettings {
public:
    int32_t DeviceID{}; ///< -1 until the service has assigned one
    std::string Platform, Language;
    int32_t CPUCount{}, CPUFrequency{}, MemoryTotal{};
    std::string GraphicsName, DeviceName, OSVersion, Model, BuildVersion, FacebookID, IMEI, WifiMAC, BluetoothMAC,
        PushToken, AdvertisingID, GameCenterID, VendorID, HardwareID, SerialNumber, AndroidID;
    std::string Password; ///< also assigned by the service
    uint64_t TimeStamp{};
    std::string Engine3dUniqueID, DisplayResolution, QualityName;
    base::Guid PrivacyPolicyEventId;
    float DPI{};
    std::string DeferredAppLinkTargetUrl, DeferredAppLinkRawResult;

    void Load(const BX::Core::IStorage& storage);
    void Save(BX::Core::IStorage& storage) const;
    void Reset();
};

namespace ZR_Client::UI::Common {

/// The battle that the player selected last.
class SelectedStorage {
public:
    /// Returns the arenas that the player can select now. Set by code that knows the player's village and group; by
    /// default, it returns all enabled arenas.
    static BXList<ArenaType> (*SelectableArenas)();

    bool SelectedRaidMode{};
    BattleMode SelectedBattleMode{};
    std::optional<BXList<ArenaType>> SelectedArenaTypesInternal; ///< not set: all selectable arenas
    int32_t SelectedRaidProgress{};                              ///< the index of the raid

    /// Changes to the returned list change the selection.
    BXList<ArenaType>& SelectedArenaTypes() {
        if (!SelectedArenaTypesInternal) SelectedArenaTypesInternal = SelectableArenas();
        return *SelectedArenaTypesInternal;
    }
    void SetSelectedArenaTypes(std::optional<BXList<ArenaType>> arenas) {
        SelectedArenaTypesInternal = std::move(arenas);
    }

    void Load(const BX::Core::IStorage& storage);
    void Save(BX::Core::IStorage& storage) const;
    void Reset() { *this = {}; }
};

}
