#include "client/presentation/quality/QualityManager.h"

#include "app/device/BXInfoHelperCombo.h"
#include "app/launch/ZRApplication.h"
#include "app/loading/LoadingScreen.h"
#include "base/Describe.h"
#include "base/Format.h"
#include "core/storage/ILocalPrefs.h"
#include "core/utils/CallIfRegistered.h"
#include "engine/device/Device.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/TimeManager.h"
#include "logging/Logger.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/devices/TimerSleepDevice.h"
#include "ui/measures/Screen.h"

using BX::Core::Logger;
using BX::Core::Engine::LocalPrefs;
using BX::Core::Engine::UILegacy::Screen;
using Duskel::Async::Task;

DESCRIBE(QualityManager, Base<engine::Component>, m_graphicCardsPerformance, m_disabledEffects,
         m_durationWithoutActivity, m_iosQuality, m_androidQuality, m_customQuality)
DESCRIBE(FramerateManager, Base<engine::Component>, FrameRate)

Task<> QualityManager::InitAsync() {
    if (!ZRApplication::IsRendererEnabled())
        throw base::Exception("QualityManager can only be used with IsRendererEnabled");
    m_availableSettings = m_androidQuality.AvailableSettings;
    m_availableSettings.Add(m_customQuality);
    const DeviceParams device{BXInfoHelperCombo::CPUFrequency(), BXInfoHelperCombo::SystemMemory(), GetFps()};
    const Vector2i display = Screen::CurrentResolution();
    m_defaultQuality = m_androidQuality.GetQualitySettings(device, {{display.X, display.Y}, int32_t(Screen::Dpi())});
    TimerSleepDevice::CreateTimer(m_durationWithoutActivity, GetObject());
    TimerSleepDevice::IsReplayRunning = [] {
        return BX::Core::CallIfRegistered(&IMainManager::IsReplay) && ZR_Core::Managers::TimeManager::TimeScale() > 0;
    };
    LoadSavedSettings();
    m_subscriptions.Add(m_customQuality->EventPendingStateChanged, [this] { EventBenchmarkStateUpdated.SafeInvoke(); });

    m_registered.emplace(*this);
    return {};
}

Task<> QualityManager::DisposeAsync() {
    m_registered.reset();
    m_subscriptions.Clear();
    m_availableSettings.Clear();
    return {};
}

float QualityManager::GetFps() {
    return Instance().m_graphicCardsPerformance->GetFps(BXInfoHelperCombo::GraphicDeviceName());
}

bool QualityManager::IsEffectDisabled(std::string_view effectName) const {
    return Settings().DisableSomeEffects && std::ranges::count(m_disabledEffects, effectName) > 0;
}

// ---- The player's choice

base::Ref<ZRQualitySettings> QualityManager::FindSettings(int32_t id) const {
    const auto found = std::ranges::find_if(m_availableSettings, [&](const auto& s) { return s->SettingsId() == id; });
    return found == m_availableSettings.end() ? nullptr : *found;
}

void QualityManager::LoadSavedSettings() {
    const int32_t id = LocalPrefs().GetInt(SelectedQualitySettingsString, -1);
    base::Ref<ZRQualitySettings> selected = FindSettings(id);
    if (!selected) {
        selected = m_defaultQuality;
        Logger::Log(base::Format("Quality with id: {0} not found, loaded default: {1} instead", id,
                                 m_defaultQuality->SettingsId()));
    }
    const auto customBase =
        FindSettings(LocalPrefs().GetInt(ZRQualitySettingsCustom::CustomQualityBaseIdSettingsString, -1));
    m_customQuality->PopulateSettings(m_customQuality->SettingsId() == id,
                                      customBase ? *customBase : *m_defaultQuality);
    Logger::Log(base::Format("Loading current saved quality id: {0}", id));
    SetPendingSettings(selected);
    ApplySettings(selected, /*saveApplied*/ true);
}

void QualityManager::SetPendingSettings(base::Ref<ZRQualitySettings> settings) {
    if (settings != m_customQuality) m_customQuality->UpdatePendingSettings(*settings);
    m_pendingSettings = std::move(settings);
    EventBenchmarkStateUpdated.SafeInvoke();
}

void QualityManager::ApplyPendingSettings() {
    if (m_pendingSettings == m_customQuality) m_customQuality->ApplyPending();
    ApplyPending("Applying", /*saveApplied*/ false);
}

void QualityManager::SavePendingSettings() {
    LocalPrefs().SetInt(SelectedQualitySettingsString, m_pendingSettings->SettingsId());
    if (m_pendingSettings == m_customQuality) m_customQuality->SavePending();
    ApplyPending("Saving", /*saveApplied*/ true);
}

void QualityManager::ApplyPending(std::string_view action, bool saveApplied) {
    Logger::Log(base::Format("{0} pending quality with id: {1}", action, m_pendingSettings->SettingsId()));
    ApplySettings(m_pendingSettings, saveApplied);
    EventBenchmarkStateUpdated.SafeInvoke();
}

void QualityManager::RevertPendingSettings(bool loadSavedSettings) {
    m_customQuality->RevertPending();
    m_pendingSettings = m_settings;
    if (loadSavedSettings) LoadSavedSettings();
    EventBenchmarkStateUpdated.SafeInvoke();
}

bool QualityManager::HasPendingChanges() const {
    if (m_pendingSettings->SettingsId() != m_settings->SettingsId()) return true;
    return m_pendingSettings == m_customQuality &&
           !m_savedQuality.IsEquivalent(m_customQuality->PendingQualitySettings());
}

// ---- Applying it to the engine

void QualityManager::ApplySettings(base::Ref<ZRQualitySettings> settings, bool saveApplied) {
    Logger::Log("Setting current quality to " + settings->Name() +
                " with Id: " + std::to_string(settings->SettingsId()));
    m_settings = settings;
    engine::Quality& engine = engine::Quality::Current();
    engine.TargetFrameRate = settings->TargetFramerate;
    // Stays set until the next start, because textures that are already loaded don't change.
    if (settings->HalfResTextures) engine.TextureLimit = 1;
    engine.PixelLightCount = settings->PixelLightCount;
    engine.AnisotropicFiltering = settings->AnisotropicFiltering;
    engine.SoftParticles = settings->SoftParticles;
    engine.RealtimeReflectionProbes = settings->RealtimeReflectionProbes;
    engine.Shadows = settings->Shadows.ShadowQuality();
    engine.ShadowProjection = settings->Shadows.ShadowProjection();
    engine.ShadowResolution = settings->Shadows.ShadowResolution();
    engine.HasGlow = engine.HasPostProcessing = settings->PostEffects.EnableEnginePostProcessingStack;
    engine.HasSunShafts = settings->PostEffects.EnableSunshafts;
    // Multisampling would take a processor up to sixteen times as long: without a graphics chip, edges are smoothed
    // afterwards.
    const bool hasChip = engine::Device::Current().Facts.HasGraphicsChip;
    engine.Samples = settings->Shaders == ShaderQuality::Hight && hasChip ? 4 : 1;
    if (hasChip) engine.ShadowCascades = settings->Shaders == ShaderQuality::Hight ? 4 : 2; // stays 1 without a chip
    constexpr int32_t MinRows = 540; // with fewer, players couldn't recognise their enemies
    engine.MaxRenderHeight = settings->HalfResolution ? std::max(Screen::OrigHeight() / 2, MinRows) : 0;
    engine.HasMovingProjectors = settings->EnablePathDrawer;
    LoadingScreen::HasPicture = !settings->DisableLoadingScreen;
    const BlurQuality& blur = settings->Blur;
    UIMessageBoard::BlurIterations = blur.UseBlurHeaderPanel ? blur.MaxBlurIterationHeaderPanel : 0;
    if (saveApplied) m_savedQuality = *settings;
}

void FramerateManager::OnFrame() {
    engine::Quality& quality = engine::Quality::Current();
    if (quality.TargetFrameRate == FrameRate) return;
    quality.VerticalSync = FrameRate > 0 ? 0 : 2;
    quality.TargetFrameRate = FrameRate;
}
