/*
 * Connects toggles with leaderboard tabs: a change of a toggle shows or hides its tab, and the
 * panel tells every tab when it is itself shown or hidden. The type of the checked toggle is saved
 * on hiding and checked again on the next showing.
 */
#include "screens/rankings/LeaderboardsPanel.h"

#include "base/Describe.h"
#include "screens/shared/SubpanelsContainer.h"

DESCRIBE(LeaderboardToggle, Base<engine::Toggle>, _type, _tab)
DESCRIBE(LeaderboardsPanel, Base<VillagePanel>, _toggles, OPERATION(OnCloseClick))

void LeaderboardToggle::OnEnabled() {
    m_subscriptions.Add(EventChanged, [this](bool isOn) { isOn ? _tab->Show() : _tab->Hide(); });
}

void LeaderboardsPanel::Show() {
    VillagePanel::Show();
    if (const auto ranking = s_lastTab.Restore()) ForceShow(*ranking);
    // Comes after the saved toggle is checked, so the tabs hear of the panel when the selection is
    // already restored.
    for (const auto& toggle : _toggles) toggle->Tab().OnPanelShown();
}

void LeaderboardsPanel::Hide() {
    for (const auto& toggle : _toggles) {
        if (toggle->IsChecked()) s_lastTab.Save(toggle->Type());
        toggle->Tab().OnPanelHidden();
    }
    VillagePanel::Hide();
}

void LeaderboardsPanel::ForceShow(LeaderboardType type) {
    const auto* const toggle = _toggles.Find([type](const auto& each) { return each->Type() == type; });
    // A type without a toggle leaves the selection as it is.
    if (toggle) (*toggle)->SetChecked(true);
}

void LeaderboardsPanel::OnCloseClick() { SubpanelsContainer::Close(); }
