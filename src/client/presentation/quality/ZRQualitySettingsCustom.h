#pragma once

#include "client/presentation/quality/ZRQualitySettings.h"
#include "core/events/Event.h"

/// The player's own preset. It begins as a copy of another one, of which he changes some values. What he changes is
/// pending until he applies it, and is kept on the device once he saves it.
class ZRQualitySettingsCustom final : public ZRQualitySettings {
public:
    static constexpr const char* CustomQualityBaseIdSettingsString = "CustomQualityBaseId";

    /// What he decides for all arenas at once.
    struct BattleLocationSharedSettings {
        float DetailDistance = 0;
        bool DisableGrass = false, DisableWind = false;
    };

    ActionNative<> EventPendingStateChanged; ///< also when a value was refused

    /// Takes over `defaultSettings`, and what the device keeps.
    void PopulateSettings(bool loadSettings, const ZRQualitySettings& defaultSettings);
    void CopyFrom(const ZRQualitySettings& other) override;

    /// What he edits.
    const QualityValues& PendingQualitySettings() const noexcept { return m_pending; }
    const BattleLocationSharedSettings& SharedLocationSettings() const noexcept { return m_shared; }
    /// The id of the preset which it was copied from.
    int32_t BaseSettingsId() const noexcept { return m_baseSettingsId; }

    /// The player goes on from these settings.
    void UpdatePendingSettings(const ZRQualitySettings& settings);
    // By the names under which the device keeps them. Throw ArgumentException for another one; values that make no
    // sense are ignored.
    void UpdatePendingSettings(std::string_view paramName, float value);
    void UpdatePendingSettings(std::string_view paramName, int32_t value);
    void UpdatePendingSettings(std::string_view paramName, bool value);

    void ApplyPending();
    void SavePending();
    /// Back to what the device keeps.
    void RevertPending();
    RECORD(ZRQualitySettingsCustom)

private:
    void Take(const QualityValues& values, int32_t baseId);
    void Save();
    void Load();

    QualityValues m_pending;
    BattleLocationSharedSettings m_shared;
    int32_t m_baseSettingsId = 0, m_pendingBaseId = 0;
};
