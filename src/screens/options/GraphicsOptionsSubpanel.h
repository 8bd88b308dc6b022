#pragma once

#include "screens/options/ChoicesSubpanel.h"
#include "screens/options/CustomQualityBehaviour.h"

/// The line below the presets. If the player has selected settings that aren't in use yet, it has buttons to try them
/// in a short battle and to undo the selection.
class BenchmarkQualityBehaviour final : public UIBehaviourBase {
public:
    ActionNative<> EventSettingsReverted;

    void OnInit() override;
    void RunBenchmark();
    void RevertBenchmarkSettings();
    RECORD(BenchmarkQualityBehaviour)

private:
    void UpdateState();

    engine::Handle<engine::SceneObject> _unchangedDummy, _benchmarkDummy;
};

/// The graphics presets. The player tries a new selection in a short battle, and then decides whether to keep it.
class GraphicsOptionsSubpanel final : public ChoicesSubpanel {
public:
    void OnInit() override;
    void Show() override;
    void HideCustomSettings() { ShowCustomSettings(false); }
    RECORD(GraphicsOptionsSubpanel)

private:
    BXList<int32_t> GetChoices() const override;
    void InitItem(ChoiceItem& item) const override;
    void UpdateItem(ChoiceItem& item) const override;
    void Choose(int32_t value) override;
    void ShowDetails(ChoiceItem& item) override;

    void ShowCustomSettings(bool areShown);
    void SelectAppliedPreset();
    void OnSettingsReverted();

    engine::Handle<engine::SceneObject> _availableSettingsMenu, _customSettingsMenu;
    engine::Handle<CustomQualityBehaviour> _customQualityBehaviour;
    engine::Handle<BenchmarkQualityBehaviour> _benchmarkQualityBehaviour;

    int32_t m_chosenPreset = -1; // index in QualityManager::AvailableSettings
};
