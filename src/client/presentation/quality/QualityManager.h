#pragma once

#include "app/effects/EffectManager.h"
#include "app/singletons/SingletonSceneObjectManual.h"
#include "client/presentation/camera/CameraStage.h"
#include "client/presentation/outlines/OutlineManager.h"
#include "client/presentation/quality/DeviceTiers.h"
#include "client/presentation/quality/ZRQualitySettingsCustom.h"
#include "core/events/ViewSubscriptions.h"

/// Manages the presets with which players choose between the quality and the speed of the graphics. New objects read
/// the current one:
///
///     if (QualityManager::Instance().Settings().DisablePets) return;
///
/// A preset that the player selects is pending until they save it.
class QualityManager final : public BX::Core::Engine::SingletonSceneObjectManual<QualityManager>,
                             public ICameraQuality,
                             public IEffectQuality,
                             public IOutlineQuality {
public:
    static constexpr const char* SelectedQualitySettingsString = "SelectedQualitySettings";

    ActionNative<> EventBenchmarkStateUpdated; ///< the pending preset or the current one has changed

    const ZRQualitySettings& Settings() const noexcept { return *m_settings; }
    /// The quality of the current arena. The code that shows a battle sets it to Settings().LocationQualityOf(arena).
    BattleLocationQuality LocationQuality;
    const BXList<base::Ref<ZRQualitySettings>>& AvailableSettings() const noexcept { return m_availableSettings; }
    const base::Ref<ZRQualitySettingsCustom>& CustomQuality() const noexcept { return m_customQuality; }
    const BXList<std::string>& DisabledEffects() const noexcept { return m_disabledEffects; }

    void SetPendingSettings(base::Ref<ZRQualitySettings> settings);
    /// Applies the pending settings, so that the player can try them.
    void ApplyPendingSettings();
    void SavePendingSettings();
    /// With `loadSavedSettings`, also reverts settings that were only tried.
    void RevertPendingSettings(bool loadSavedSettings);
    bool HasPendingChanges() const;

    static constexpr bool IsDeviceSupported() { return true; }
    /// The known frame rate of the device's graphics chip; 0 if it is unknown.
    static float GetFps();
    RECORD(QualityManager)

private:
    Duskel::Async::Task<> InitAsync() override;
    Duskel::Async::Task<> DisposeAsync() override;
    void LoadSavedSettings();
    void ApplySettings(base::Ref<ZRQualitySettings> settings, bool saveApplied);
    void ApplyPending(std::string_view action, bool saveApplied);
    base::Ref<ZRQualitySettings> FindSettings(int32_t id) const;

    float FarClipPlane() const override { return LocationQuality.FarClipPlane; }
    bool HasDepths() const override { return HasAnyFlag(LocationQuality.DepthTextureMode, AllDepths); }
    std::array<float, engine::Layers::Count> GetCameraLayerDistances() const override {
        return LocationQuality.GetCameraLayerDistances();
    }
    bool UseBlurInBattle() const override { return Settings().Blur.UseInBattle; }
    bool UseBlurInVillage() const override { return Settings().Blur.UseInVillage; }
    int32_t MaxBlurIteration() const override { return Settings().Blur.MaxBlurIteration; }
    bool IsEffectDisabled(std::string_view effectName) const override;
    OutlineQuality Outline() const override { return Settings().Outline; }

    static constexpr DepthTextureMode AllDepths = DepthTextureMode::Depth | DepthTextureMode::DepthNormals;

    // Set by designers.
    base::Ref<GraphicCardsPerformance> m_graphicCardsPerformance;
    BXList<std::string> m_disabledEffects;
    float m_durationWithoutActivity = 1; // seconds after which the device may sleep
    IOSQualityMapping m_iosQuality;
    AndroidQualityMapping m_androidQuality; // the one that is used
    base::Ref<ZRQualitySettingsCustom> m_customQuality;

    BXList<base::Ref<ZRQualitySettings>> m_availableSettings;
    base::Ref<ZRQualitySettings> m_defaultQuality; // for this device
    base::Ref<ZRQualitySettings> m_settings, m_pendingSettings;
    QualityValues m_savedQuality;
    ViewSubscriptions m_subscriptions;
    std::optional<BX::Core::Registered<ICameraQuality, IEffectQuality, IOutlineQuality>> m_registered;
};

/// Limits the frame rate, whatever the preset says: a tool for developers.
class FramerateManager final : public engine::Component {
public:
    int32_t FrameRate = 0; ///< 0: half the refresh rate of the display
    RECORD(FramerateManager)

private:
    void OnFrame() override;
};
