/*
 * Declares the widgets of the player's own quality preset and the tables that tie them to
 * settings. OnInit connects the widgets, and from then on their changes go to the pending
 * settings. The other direction isn't automatic: after the pending settings change elsewhere,
 * ShowPendingSettings has to be called.
 */
#pragma once

#include "ui/bars/OptionsSlider.h"
#include "ui/toggles/OptionSwitch.h"
#include "ui/toggles/UISlideableToggleBehaviour.h"

/// The controls of the player's own quality preset. Changes stay pending: see QualityManager.
class CustomQualityBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void ShowPendingSettings();
    RECORD(CustomQualityBehaviour)

private:
    using Toggle = engine::Handle<ZR_Client::UI::Common::UISlideableToggleBehaviour>;
    using Switch = engine::Handle<ZR_Client::UI::Common::UIOptionSwitchBehaviour>;
    using Slider = engine::Handle<OptionsSlider>;
    // The row types are nested because their tables refer to private widgets of this class.
    struct ToggleInfo;
    struct SwitchInfo;
    struct SliderInfo;
    static const ToggleInfo Toggles[];
    static const SwitchInfo Switches[];
    static const SliderInfo Sliders[];

    Toggle _halfResTexturesEnabledToggle, _halfResolutionEnabledToggle, _blurUseInVillageEnabledToggle,
        _postEffectsEnableSunshaftsEnabledToggle, _postEffectsEnableEnginePostProcessingStackEnabledToggle,
        _postEffectsEnableDecorationEffectsEnabledToggle, _enableHeadLookControllerEnabledToggle, _disableGrassToggle,
        _disableWindToggle;
    // One toggle for each water quality, addressed by its index.
    engine::Handle<ZR_Client::UI::Common::UISlideableToggleGroupBehaviour> _villageWaterToggleGroup;
    Switch _anisotropicFilteringSwitch, _shadowQualitySwitch, _lightmapQualitySwitch;
    Slider _targetFrameRateSlider, _detailDistanceSlider, _shadowDistanceSlider;
};
