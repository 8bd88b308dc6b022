/*
 * Lets the player select a graphics preset, edit the custom one, and try or undo the selection.
 * Selecting a preset only makes it pending in QualityManager. RunBenchmark applies it and starts a
 * test battle, while RevertBenchmarkSettings discards it and raises EventSettingsReverted, after
 * which the page selects the applied preset again. Rows are identified by their index in
 * AvailableSettings, so the order of that list has to stay the same while the rows exist.
 */
#include "screens/options/GraphicsOptionsSubpanel.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/workflow/ClientWorkflow.h"
#include "client/workflow/MainManager.h"
#include "game/data/kinds/Arenas.h"
#include "ui/panels/ShowEither.h"

DESCRIBE(BenchmarkQualityBehaviour, Base<UIBehaviourBase>, _unchangedDummy, _benchmarkDummy, OPERATION(RunBenchmark),
         OPERATION(RevertBenchmarkSettings))
DESCRIBE(GraphicsOptionsSubpanel, Base<ChoicesSubpanel>, _availableSettingsMenu, _customSettingsMenu,
         _customQualityBehaviour, _benchmarkQualityBehaviour, OPERATION(HideCustomSettings))

static QualityManager& Quality() { return QualityManager::Instance(); }

// ---- Test battle

void BenchmarkQualityBehaviour::OnInit() {
    m_subscriptions.Add(Quality().EventBenchmarkStateUpdated, Method<&BenchmarkQualityBehaviour::UpdateState>(this));
    // The event only tells of later changes, so the state at the start is shown here.
    UpdateState();
}

void BenchmarkQualityBehaviour::UpdateState() {
    ShowEither(Quality().HasPendingChanges(), _benchmarkDummy, _unchangedDummy);
}

void BenchmarkQualityBehaviour::RunBenchmark() {
    auto& workflow = MainManager::Instance()->Workflow();
    // Checked first, so that the selection stays pending if no battle can start.
    if (!workflow.CanStartBattle()) return;
    Quality().ApplyPendingSettings();
    workflow.LoadTutorialBattle(BattleMode::Benchmark, ArenaType::Lindisfarne);
}

void BenchmarkQualityBehaviour::RevertBenchmarkSettings() {
    Quality().RevertPendingSettings(/*loadSavedSettings*/ false);
    // Raised after the revert, because the page reads the settings again in its handler.
    EventSettingsReverted.SafeInvoke();
}

// ---- Presets

void GraphicsOptionsSubpanel::OnInit() {
    m_subscriptions.Add(_benchmarkQualityBehaviour->EventSettingsReverted,
                        Method<&GraphicsOptionsSubpanel::OnSettingsReverted>(this));
}

BXList<int32_t> GraphicsOptionsSubpanel::GetChoices() const {
    BXList<int32_t> all;
    for (int32_t i = 0; i < Quality().AvailableSettings().Count(); ++i) all.Add(i);
    return all;
}

void GraphicsOptionsSubpanel::InitItem(ChoiceItem& item) const {
    const ZRQualitySettings& preset = *Quality().AvailableSettings()[item.Value];
    item.SetLook("", StringExt::Translate(preset.LocalizationId()), StringExt::Translate(preset.DescriptionId()));
}

void GraphicsOptionsSubpanel::UpdateItem(ChoiceItem& item) const {
    const bool isChosen = item.Value == m_chosenPreset;
    const bool isCustom = Quality().AvailableSettings()[item.Value] == Quality().CustomQuality();
    // Only the custom preset has details, and only while it is selected: ShowDetails ignores the
    // row and shows the values that are pending.
    item.SetChosen(isChosen, /*canBeChosen*/ true, /*hasMore*/ isChosen && isCustom);
    item.SetHighlighted(isChosen);
}

/// The player's own preset starts with the values of the preset that was selected before it: SetPendingSettings copies
/// them. If the player's own preset is already in use, it keeps its values: RevertPendingSettings restores them.
void GraphicsOptionsSubpanel::Choose(int32_t value) {
    m_chosenPreset = value;
    if (Quality().Settings().SettingsId() == Quality().CustomQuality()->SettingsId())
        Quality().RevertPendingSettings(/*loadSavedSettings*/ false);
    Quality().SetPendingSettings(Quality().AvailableSettings()[value]);
}

void GraphicsOptionsSubpanel::Show() {
    ShowCustomSettings(false);
    // Has to come before the base class shows the page, because that updates the rows, which read
    // m_chosenPreset.
    SelectAppliedPreset();
    ChoicesSubpanel::Show();
}

/// Discards a selection that the player hasn't tested.
void GraphicsOptionsSubpanel::SelectAppliedPreset() {
    const auto& all = Quality().AvailableSettings();
    const int32_t applied = Quality().Settings().SettingsId();
    const auto preset = std::ranges::find_if(all, [&](const auto& each) { return each->SettingsId() == applied; });
    // The distance from the start is the index of the row, for example 2 for the third preset. If
    // no preset has the applied id, the selection stays as it was.
    if (preset != all.end()) Choose(int32_t(preset - all.begin()));
}

void GraphicsOptionsSubpanel::ShowDetails(ChoiceItem&) {
    // Filled before the menu appears, so that it doesn't show old values.
    _customQualityBehaviour->ShowPendingSettings();
    ShowCustomSettings(true);
}

void GraphicsOptionsSubpanel::ShowCustomSettings(bool areShown) {
    ShowEither(areShown, _customSettingsMenu, _availableSettingsMenu);
}

void GraphicsOptionsSubpanel::OnSettingsReverted() {
    SelectAppliedPreset();
    // SelectAppliedPreset changes the selected index but not the rows, so they are updated here.
    // The widgets come last and show the values that it has made pending.
    UpdateItems();
    _customQualityBehaviour->ShowPendingSettings();
}
