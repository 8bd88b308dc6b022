#pragma once

#include "client/presentation/quality/ZRQualitySettings.h"
#include "core/events/Event.h"

/// The player's own preset: a copy of another one with some changed values. Changes are pending until the player
/// applies them, and are stored on the device once they are saved.
class ZRQualitySettingsCustom final : public ZRQualitySettings {
public:
    static constexpr const char* CustomQualityBaseIdSettingsString = "CustomQualityBaseId";

    /// Settings that the player changes for all arenas at once.
    struct BattleLocationSharedSettings {
        float DetailDistance = 0;
        bool DisableGrass = false, DisableWind = false;
    };

    ActionNative<> EventPendingStateChanged; ///< also raised if a value was rejected

    /// Copies `defaultSettings`. With `loadSettings`, the values that are stored on the device replace them.
    void PopulateSettings(bool loadSettings, const ZRQualitySettings& defaultSettings);
    void CopyFrom(const ZRQualitySettings& other) override;

    /// The values that the player is editing.
    const QualityValues& PendingQualitySettings() const noexcept { return m_pending; }
    const BattleLocationSharedSettings& SharedLocationSettings() const noexcept { return m_sharedSettings; }
    /// The ID of the preset that it was copied from.
    int32_t BaseSettingsId() const noexcept { return m_baseSettingsId; }

    /// Replaces the pending values with these settings.
    void UpdatePendingSettings(const ZRQualitySettings& settings);
    // Uses the names under which the values are stored on the device. Throws ArgumentException for an unknown name;
    // invalid values are ignored.
    void UpdatePendingSettings(std::string_view paramName, float value);
    void UpdatePendingSettings(std::string_view paramName, int32_t value);
    void UpdatePendingSettings(std::string_view paramName, bool value);

    void ApplyPending();
    void SavePending();
    /// Returns to the stored values.
    void RevertPending();
    RECORD(ZRQualitySettingsCustom)

private:
    void CopyValues(const QualityValues& values, int32_t baseId);
    void Save();
    void Load();

    QualityValues m_pending;
    BattleLocationSharedSettings m_sharedSettings;
    int32_t m_baseSettingsId = 0, m_pendingBaseId = 0;
};
