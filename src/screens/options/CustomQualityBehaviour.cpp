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

static ZRQualitySettingsCustom& Own() { return *QualityManager::Instance().CustomQuality(); }
/// The settings that are the same for all arenas.
static const BattleLocationQuality& Everywhere(Values q) { return q.LocationQualityOf(ArenaType{}); }

// ---- Each widget with the name and the getter of its setting

struct Self::ToggleRow {
    Toggle Self::*Widget;
    std::string_view Name;
    bool (*Value)(Values);
};
const Self::ToggleRow Self::Toggles[] = {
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
    {&Self::_disableGrassToggle, "DisableGrassSettingsString", [](Values q) { return Everywhere(q).DisableGrass; }},
    {&Self::_disableWindToggle, "DisableWindSettingsString", [](Values q) { return Everywhere(q).DisableWind; }},
};

struct Self::SwitchRow {
    Switch Self::*Widget;
    std::string_view Name;
    int32_t (*Value)(Values);
    int32_t First = 0; // the value of the first entry
};
const Self::SwitchRow Self::Switches[] = {
    {&Self::_anisotropicFilteringSwitch, "AnisotropicFilteringSettingsString",
     [](Values q) { return q.AnisotropicFiltering; }},
    {&Self::_shadowQualitySwitch, "ShadowQualitySettingsString",
     [](Values q) { return int32_t(q.Shadows.CombinedShadowQuality()); }},
    {&Self::_lightmapQualitySwitch, "LightmapQualitySettingsString", [](Values q) { return int32_t(q.Lightmap); },
     int32_t(LightmapQuality::Middle)},
};

struct Self::SliderRow {
    Slider Self::*Widget;
    std::string_view Name;
    float (*Value)(Values);
    bool IsWhole = false;
};
const Self::SliderRow Self::Sliders[] = {
    {&Self::_targetFrameRateSlider, "TargetFramerate", [](Values q) { return float(q.TargetFramerate); }, true},
    {&Self::_detailDistanceSlider, "DetailDistanceSettingsString",
     [](Values q) { return Everywhere(q).DetailDistance; }},
    {&Self::_shadowDistanceSlider, "ShadowDistanceSettingsString",
     [](Values q) { return float(q.Shadows.BattleShadowDistance); }},
};

constexpr std::string_view WaterName = "VillageWaterSettingsString";

// ---- Synchronisation with the preset

void Self::OnInit() {
    for (const ToggleRow& row : Toggles)
        m_subscriptions.Add((this->*row.Widget)->EventToggleStateChanged, [&row](bool isOn, auto& toggle) {
            Own().UpdatePendingSettings(row.Name, isOn);
            toggle.SetInitialToggleValue(isOn);
        });
    for (const SwitchRow& row : Switches)
        m_subscriptions.Add((this->*row.Widget)->EventSwitched,
                            [&row](int32_t index) { Own().UpdatePendingSettings(row.Name, index + row.First); });
    for (const SliderRow& row : Sliders)
        m_subscriptions.Add((this->*row.Widget)->EventValueChanged, [&row](float value) {
            row.IsWhole ? Own().UpdatePendingSettings(row.Name, int32_t(value))
                        : Own().UpdatePendingSettings(row.Name, value);
        });
    m_subscriptions.Add(_villageWaterToggleGroup->EventToggled,
                        [](int32_t index) { Own().UpdatePendingSettings(WaterName, index); });
}

/// Hides a widget that has no entry for the current value, because it would show a wrong one.
void Self::ShowPending() {
    const QualityValues values = Own().PendingQualitySettings(); // a copy, because the widgets report their new values
    for (const ToggleRow& row : Toggles) (this->*row.Widget)->SetInitialToggleValue(row.Value(values));
    _villageWaterToggleGroup->GetObject().SetActive(_villageWaterToggleGroup->SetToggled(int32_t(values.WaterQuality)));
    for (const SwitchRow& row : Switches) {
        const Switch& widget = this->*row.Widget;
        const bool hasEntry = widget->SetSwitchIndex(row.Value(values) - row.First);
        ShowLook(hasEntry, widget->GetObject(), widget->GetObject().Parent()->Find("none"));
    }
    for (const SliderRow& row : Sliders) (this->*row.Widget)->SetValue(row.Value(values));
}
