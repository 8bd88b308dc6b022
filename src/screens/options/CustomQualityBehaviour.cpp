/*
 * Connects the widgets of the custom quality page with the pending values of the player's own
 * preset. Three static tables pair a widget with the name and the getter of its setting, and both
 * directions loop over them. OnInit subscribes handlers that write a widget's change under that
 * name, and ShowPendingSettings reads the values with the getters and puts them into the widgets.
 * The village water group has no table and is handled separately in both methods. A new toggle,
 * switch or slider needs a member, an entry in DESCRIBE and a row in its table.
 */
#include "screens/options/CustomQualityBehaviour.h"

#include "base/Describe.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/presentation/quality/ZRQualitySettingsCustom.h"
#include "ui/panels/ShowEither.h"

DESCRIBE(CustomQualityBehaviour, Base<UIBehaviourBase>, _halfResTexturesEnabledToggle, _halfResolutionEnabledToggle,
         _blurUseInVillageEnabledToggle, _postEffectsEnableSunshaftsEnabledToggle,
         _postEffectsEnableEnginePostProcessingStackEnabledToggle, _postEffectsEnableDecorationEffectsEnabledToggle,
         _enableHeadLookControllerEnabledToggle, _disableGrassToggle, _disableWindToggle, _villageWaterToggleGroup,
         _anisotropicFilteringSwitch, _shadowQualitySwitch, _lightmapQualitySwitch, _targetFrameRateSlider,
         _detailDistanceSlider, _shadowDistanceSlider)

using Values = const QualityValues&;

static ZRQualitySettingsCustom& CustomSettings() { return *QualityManager::Instance().CustomQuality(); }
/// The settings for arenas, without the exceptions for single arenas.
static const BattleLocationQuality& CommonQuality(Values q) { return q.LocationQualityOf(ArenaType{}); }

// ---- Each widget with the name and the getter of its setting

struct CustomQualityBehaviour::ToggleInfo {
    // A pointer to a member, so that one static table serves each instance: it is combined with
    // this to get the actual widget.
    Toggle CustomQualityBehaviour::*Widget;
    // The name is used to write the setting and the getter to read it back, so both have to refer
    // to the same one.
    std::string_view Name;
    // A plain function pointer, so the lambdas in the table can't capture anything.
    bool (*Value)(Values);
};
// The last two settings are negative: switching them on turns grass or wind off. They are read
// from the common arena settings.
const CustomQualityBehaviour::ToggleInfo CustomQualityBehaviour::Toggles[] = {
    {&CustomQualityBehaviour::_halfResTexturesEnabledToggle, "HalfResTexturesSettingsString",
     [](Values q) { return q.HalfResTextures; }},
    {&CustomQualityBehaviour::_halfResolutionEnabledToggle, "HalfResolutionSettingsString",
     [](Values q) { return q.HalfResolution; }},
    {&CustomQualityBehaviour::_blurUseInVillageEnabledToggle, "BlurUseInVillageSettingsString",
     [](Values q) { return q.Blur.UseInVillage; }},
    {&CustomQualityBehaviour::_postEffectsEnableSunshaftsEnabledToggle, "PostEffectsEnableSunshaftsSettingsString",
     [](Values q) { return q.PostEffects.EnableSunshafts; }},
    {&CustomQualityBehaviour::_postEffectsEnableEnginePostProcessingStackEnabledToggle,
     "PostEffectsEnableEnginePostProcessingStack",
     [](Values q) { return q.PostEffects.EnableEnginePostProcessingStack; }},
    {&CustomQualityBehaviour::_postEffectsEnableDecorationEffectsEnabledToggle,
     "PostEffectsEnableDecorationEffectsSettingsString",
     [](Values q) { return q.PostEffects.EnableDecorationEffects; }},
    {&CustomQualityBehaviour::_enableHeadLookControllerEnabledToggle, "EnableHeadLookControllerSettingsString",
     [](Values q) { return q.EnableHeadLookController; }},
    {&CustomQualityBehaviour::_disableGrassToggle, "DisableGrassSettingsString",
     [](Values q) { return CommonQuality(q).DisableGrass; }},
    {&CustomQualityBehaviour::_disableWindToggle, "DisableWindSettingsString",
     [](Values q) { return CommonQuality(q).DisableWind; }},
};

struct CustomQualityBehaviour::SwitchInfo {
    Switch CustomQualityBehaviour::*Widget;
    std::string_view Name;
    int32_t (*Value)(Values);
    // A switch counts its entries from 0, but the setting may start higher. The stored value is
    // the index plus First, and the index is the value minus First. The lightmap switch starts at
    // Middle, so its index 0 stores Middle, and a quality below Middle gives a negative index that
    // has no entry.
    int32_t First = 0; // the value of the first entry
};
const CustomQualityBehaviour::SwitchInfo CustomQualityBehaviour::Switches[] = {
    {&CustomQualityBehaviour::_anisotropicFilteringSwitch, "AnisotropicFilteringSettingsString",
     [](Values q) { return q.AnisotropicFiltering; }},
    {&CustomQualityBehaviour::_shadowQualitySwitch, "ShadowQualitySettingsString",
     [](Values q) { return int32_t(q.Shadows.CombinedShadowQuality()); }},
    {&CustomQualityBehaviour::_lightmapQualitySwitch, "LightmapQualitySettingsString",
     [](Values q) { return int32_t(q.Lightmap); }, int32_t(LightmapQuality::Middle)},
};

struct CustomQualityBehaviour::SliderInfo {
    Slider CustomQualityBehaviour::*Widget;
    std::string_view Name;
    float (*Value)(Values);
    bool IsInteger = false;
};
const CustomQualityBehaviour::SliderInfo CustomQualityBehaviour::Sliders[] = {
    {&CustomQualityBehaviour::_targetFrameRateSlider, "TargetFramerate",
     [](Values q) { return float(q.TargetFramerate); }, true},
    {&CustomQualityBehaviour::_detailDistanceSlider, "DetailDistanceSettingsString",
     [](Values q) { return CommonQuality(q).DetailDistance; }},
    {&CustomQualityBehaviour::_shadowDistanceSlider, "ShadowDistanceSettingsString",
     [](Values q) { return float(q.Shadows.BattleShadowDistance); }},
};

// The water setting is stored as the index of the toggle, without an offset, so the toggles have
// to be in the order of the WaterQuality values.
constexpr std::string_view WaterName = "VillageWaterSettingsString";

// ---- Synchronisation with the player's own preset

void CustomQualityBehaviour::OnInit() {
    // The handlers keep a reference to the row. This works because the tables are static and
    // outlive the subscriptions. A row in a local variable would be gone when the event comes.
    for (const ToggleInfo& row : Toggles)
        m_subscriptions.Add((this->*row.Widget)->EventToggleStateChanged, [&row](bool isOn, auto& toggle) {
            CustomSettings().UpdatePendingSettings(row.Name, isOn);
            toggle.SetInitialToggleValue(isOn); // skips the animation
        });
    for (const SwitchInfo& row : Switches)
        m_subscriptions.Add((this->*row.Widget)->EventSwitched, [&row](int32_t index) {
            CustomSettings().UpdatePendingSettings(row.Name, index + row.First);
        });
    for (const SliderInfo& row : Sliders)
        m_subscriptions.Add((this->*row.Widget)->EventValueChanged, [&row](float value) {
            // The slider reports a float. For an integer setting the fraction is cut off, so 59.9
            // is stored as 59.
            row.IsInteger ? CustomSettings().UpdatePendingSettings(row.Name, int32_t(value))
                          : CustomSettings().UpdatePendingSettings(row.Name, value);
        });
    m_subscriptions.Add(_villageWaterToggleGroup->EventToggled,
                        [](int32_t index) { CustomSettings().UpdatePendingSettings(WaterName, index); });
}

/// Hides a widget that has no entry for the current value, because it would show a wrong one.
void CustomQualityBehaviour::ShowPendingSettings() {
    // A copy, because the widgets report their new values, which changes the settings.
    const QualityValues values = CustomSettings().PendingQualitySettings();
    for (const ToggleInfo& row : Toggles) (this->*row.Widget)->SetInitialToggleValue(row.Value(values));
    // SetToggled both selects the entry and reports whether there is one, so the result serves
    // directly as the visibility of the group.
    _villageWaterToggleGroup->GetObject().SetActive(_villageWaterToggleGroup->SetToggled(int32_t(values.WaterQuality)));
    for (const SwitchInfo& row : Switches) {
        const Switch& widget = this->*row.Widget;
        const bool hasEntry = widget->SetSwitchIndex(row.Value(values) - row.First);
        // In place of the hidden switch its sibling named "none" is shown. The layout has to
        // provide it under the same parent.
        ShowEither(hasEntry, widget->GetObject(), widget->GetObject().Parent()->Find("none"));
    }
    // The getters return floats for integer settings too, so both kinds of slider are set in the
    // same way.
    for (const SliderInfo& row : Sliders) (this->*row.Widget)->SetValue(row.Value(values));
}
