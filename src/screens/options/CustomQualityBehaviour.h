#pragma once

#include "ui/bars/OptionsSlider.h"
#include "ui/toggles/OptionSwitch.h"
#include "ui/toggles/UISlideableToggleBehaviour.h"

/// The controls of the player's own quality preset. Changes stay pending: see QualityManager.
class CustomQualityBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    /// Shows the pending settings.
    void ShowPending();
    RECORD(CustomQualityBehaviour)

private:
    using Toggle = engine::Handle<ZR_Client::UI::Common::UISlideableToggleBehaviour>;
    using Switch = engine::Handle<ZR_Client::UI::Common::UIOptionSwitchBehaviour>;
    using Slider = engine::Handle<OptionsSlider>;
    struct ToggleRow;
    struct SwitchRow;
    struct SliderRow;
    static const ToggleRow Toggles[];
    static const SwitchRow Switches[];
    static const SliderRow Sliders[];

    Toggle _halfResTexturesEnabledToggle, _halfResolutionEnabledToggle, _blurUseInVillageEnabledToggle,
        _postEffectsEnableSunshaftsEnabledToggle, _postEffectsEnableEnginePostProcessingStackEnabledToggle,
        _postEffectsEnableDecorationEffectsEnabledToggle, _enableHeadLookControllerEnabledToggle, _disableGrassToggle,
        _disableWindToggle;
    engine::Handle<ZR_Client::UI::Common::UISlideableToggleGroupBehaviour> _villageWaterToggleGroup;
    Switch _anisotropicFilteringSwitch, _shadowQualitySwitch, _lightmapQualitySwitch;
    Slider _targetFrameRateSlider, _detailDistanceSlider, _shadowDistanceSlider;
};
