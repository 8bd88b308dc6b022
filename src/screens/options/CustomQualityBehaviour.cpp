#include "screens/options/CustomQualityBehaviour.h"

#include "base/Describe.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/presentation/quality/ZRQualitySettingsCustom.h"
#include "ui/panels/Looks.h"

DESCRIBE(CustomQualityBehaviour, Base<UIBehaviourBase>, _halfResTexturesEnabledToggle, _halfResolutionEnabledToggle,
         _blurUseInVillageEnabledToggle, _postEffectsEnableSunshaftsEnabledToggle,
         _postEffectsEnableEnginePostProcessingStackEnabledToggle, _postEffectsEnableDecorationEffectsEnabledToggle,
         _enableHeadLookControllerEnabledToggle, _disableGrassToggle, _disableWindToggle, _villageWaterToggleGroup,
         _anisotropicFilteringSwitch, _shadowQualitySwitch, _lightmapQualitySwitch, _targetFrameRateSlider,
         _detailDistanceSlider, _shadowDistanceSlider)

using Self = CustomQualityBehaviour;
using Values = const QualityValues&;

static ZRQualitySettingsCustom& CustomSettings() { return *QualityManager::Instance().CustomQuality(); }
/// The settings that are the same for all arenas.
static const BattleLocationQuality& CommonQuality(Values q) { return q.LocationQualityOf(ArenaType{}); }

// ---- Each widget with the name and the getter of its setting

struct Self::ToggleInfo {
    Toggle Self::*Widget;
    std::string_view Name;
    bool (*Value)(Values);
};
const Self::ToggleInfo Self::Toggles[] = {
    {&Self::_halfResTexturesEnabledToggle, "HalfResTexturesSettingsString", [](Values q) { return q.HalfResTextures; }},
    {&Self::_halfResolutionEnabledToggle, "HalfResolutionSettingsString", [](Values q) { return q.HalfResolution; }},
    {&Self::_blurUseInVillageEnabledToggle, "BlurUseInVillageSettingsString",
     [](Values q) { return q.Blur.UseInVillage; }},
    {&Self::_postEffectsEnableSunshaftsEnabledToggle, "PostEffectsEnableSunshaftsSettingsString",
     [](Values q) { return q.PostEffects.EnableSunshafts; }},
    {&Self::_postEffectsEnableEnginePostProcessingStackEnabledToggle, "PostEffectsEnableEnginePostProcessingStack",
     [](Values q) { return q.PostEffects.EnableEnginePostProcessingStack; }},
    {&Self::_postEffectsEnableDecorationEffectsEnabledToggle, "PostEffectsEnableDecorationEffectsSettingsString",
     [](Values q) { return q.PostEffects.EnableDecorationEffects; }},
    {&Self::_enableHeadLookControllerEnabledToggle, "EnableHeadLookControllerSettingsString",
     [](Values q) { return q.EnableHeadLookController; }},
    {&Self::_disableGrassToggle, "DisableGrassSettingsString", [](Values q) { return CommonQuality(q).DisableGrass; }},
    {&Self::_disableWindToggle, "DisableWindSettingsString", [](Values q) { return CommonQuality(q).DisableWind; }},
};

struct Self::SwitchInfo {
    Switch Self::*Widget;
    std::string_view Name;
    int32_t (*Value)(Values);
    int32_t First = 0; // the value of the first entry
};
const Self::SwitchInfo Self::Switches[] = {
    {&Self::_anisotropicFilteringSwitch, "AnisotropicFilteringSettingsString",
     [](Values q) { return q.AnisotropicFiltering; }},
    {&Self::_shadowQualitySwitch, "ShadowQualitySettingsString",
     [](Values q) { return int32_t(q.Shadows.CombinedShadowQuality()); }},
    {&Self::_lightmapQualitySwitch, "LightmapQualitySettingsString", [](Values q) { return int32_t(q.Lightmap); },
     int32_t(LightmapQuality::Middle)},
};

struct Self::SliderInfo {
    Slider Self::*Widget;
    std::string_view Name;
    float (*Value)(Values);
    bool IsInteger = false;
};
const Self::SliderInfo Self::Sliders[] = {
    {&Self::_targetFrameRateSlider, "TargetFramerate", [](Values q) { return float(q.TargetFramerate); }, true},
    {&Self::_detailDistanceSlider, "DetailDistanceSettingsString",
     [](Values q) { return CommonQuality(q).DetailDistance; }},
    {&Self::_shadowDistanceSlider, "ShadowDistanceSettingsString",
     [](Values q) { return float(q.Shadows.BattleShadowDistance); }},
};

constexpr std::string_view WaterName = "VillageWaterSettingsString";

// ---- Synchronisation with the preset

void Self::OnInit() {
    for (const ToggleInfo& row : Toggles)
        m_subscriptions.Add((this->*row.Widget)->EventToggleStateChanged, [&row](bool isOn, auto& toggle) {
            CustomSettings().UpdatePendingSettings(row.Name, isOn);
            toggle.SetInitialToggleValue(isOn);
        });
    for (const SwitchInfo& row : Switches)
        m_subscriptions.Add((this->*row.Widget)->EventSwitched,
                            [&row](int32_t index) { CustomSettings().UpdatePendingSettings(row.Name, index + row.First); });
    for (const SliderInfo& row : Sliders)
        m_subscriptions.Add((this->*row.Widget)->EventValueChanged, [&row](float value) {
            row.IsInteger ? CustomSettings().UpdatePendingSettings(row.Name, int32_t(value))
                        : CustomSettings().UpdatePendingSettings(row.Name, value);
        });
    m_subscriptions.Add(_villageWaterToggleGroup->EventToggled,
                        [](int32_t index) { CustomSettings().UpdatePendingSettings(WaterName, index); });
}

/// Hides a widget that has no entry for the current value, because it would show a wrong one.
void Self::ShowPendingSettings() {
    const QualityValues values = CustomSettings().PendingQualitySettings(); // a copy, because the widgets report their new values
    for (const ToggleInfo& row : Toggles) (this->*row.Widget)->SetInitialToggleValue(row.Value(values));
    _villageWaterToggleGroup->GetObject().SetActive(_villageWaterToggleGroup->SetToggled(int32_t(values.WaterQuality)));
    for (const SwitchInfo& row : Switches) {
        const Switch& widget = this->*row.Widget;
        const bool hasEntry = widget->SetSwitchIndex(row.Value(values) - row.First);
        ShowEither(hasEntry, widget->GetObject(), widget->GetObject().Parent()->Find("none"));
    }
    for (const SliderInfo& row : Sliders) (this->*row.Widget)->SetValue(row.Value(values));
}
