#pragma once

#include "base/Guid.h"
#include "core/collections/BXDictionary.h"
#include "core/storage/IStorage.h"
#include "game/data/kinds/Metagame.h"

#include <optional>

// The small groups of the profile. The profile loads, saves and resets them all together.

/// Switches and volumes from 0 to 1, as the player has set them.
class SoundSettings {
public:
    bool MusicEnabled{}, SoundEnabled{}, NarrationEnabled{};
    bool VoiceIncomingEnabled{}, VoiceOutcomingEnabled{}; ///< the team's voice chat: hearing and speaking
    float MusicVolume{}, SoundVolume{}, NarrationVolume{}, VoiceIncomingVolume{}, VoiceOutcomingVolume{};

    void Load(const BX::Core::IStorage& storage);
    void Save(BX::Core::IStorage& storage) const;
    void Reset();
};

class LocalizationSettings {
public:
    /// The language that the player chose, in small letters: "english". Empty: that of the device.
    std::string CurrentLanguage;

    void Load(const BX::Core::IStorage& storage);
    void Save(BX::Core::IStorage& storage) const;
    void Reset() { CurrentLanguage.clear(); }
};

/// Where the user has put a widget that can be moved.
struct AnchorMemory {
    float PositionY = 0; ///< in the world
    float OffsetX = 0;   ///< of its anchor
};

/// The places of movable widgets, by their names. They survive a reset of the profile.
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

/// What the analytics service knows of this device, and how it calls it.
class DeviceInfoSettings {
public:
    int32_t DeviceID{}; ///< -1 until the service has given one
    std::string Platform, Language;
    int32_t CPUCount{}, CPUFrequency{}, MemoryTotal{};
    std::string GraphicsName, DeviceName, OSVersion, Model, BuildVersion, FacebookID, IMEI, WifiMAC, BluetoothMAC,
        PushToken, AdvertisingID, GameCenterID, VendorID, HardwareID, SerialNumber, AndroidID;
    std::string Password; ///< given by the service too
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

/// The battle that the player last chose.
class SelectedStorage {
public:
    /// The arenas that he can choose now. Whoever knows his village and his group says so; else it is all that there
    /// are.
    static BXList<ArenaType> (*SelectableArenas)();

    bool SelectedRaidMode{};
    BattleMode SelectedBattleMode{};
    std::optional<BXList<ArenaType>> SelectedArenaTypesInternal; ///< none: all that can be chosen
    int32_t SelectedRaidProgress{};

    /// Changes to the list are his choice.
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
