/*
 * Takes the player into and out of buildings and keeps the widgets of a building's panel in step
 * with it. Enter settles the simple cases itself and otherwise asks the village header to show the
 * building. Leave works from the top down, closing subpanels, then the header's menu, then the
 * screens, with each step started by the callback of the one before. A visible panel listens to
 * its building's upgrades.
 */
#include "screens/shared/BuildingPanel.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "core/utils/CallIfRegistered.h"
#include "screens/shared/DisableBehaviours.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/Notifications.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/prices/BuildingLevels.h"
#include "ui/manager/UIManager.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/session/TutorialController.h"

DESCRIBE(BuildingPanel, Base<VillagePanel>)
DESCRIBE(BuildingComponent, Base<UIBehaviourBase>)
DESCRIBE(BuildingComponentScrollItem, Base<ZRScrollListItem>)
DESCRIBE(BuildingPanelHeader, Base<BuildingComponent>, m_nameLabel, m_levelLabel)
DESCRIBE(BuildingPicture, Base<BuildingComponent>, m_image)

base::Ptr<VillageBuilding> IBuildingPanel::SelectedBuilding() {
    const auto* screens = UIVillageFrontend::Current();
    if (!screens || !HasVillage()) return nullptr;
    // Find gives a pointer to the entry, or null if the village has no such building, so it is
    // checked before it is dereferenced.
    const auto* found = ::Buildings().Buildings().Find(screens->Navigation.SelectedBuilding);
    return found ? *found : nullptr;
}

/// Returns the building's panel if the player is in the building.
static engine::Handle<::Panel> FindOpenPanel(VillageBuildingType building) {
    const auto* const screens = UIVillageFrontend::Current();
    const auto* const panel = screens ? dynamic_cast<const BuildingPanel*>(screens->CurrentPanel().Get()) : nullptr;
    // Being in some building isn't enough: the panel must have a building, and of the type asked
    // for.
    const bool isInBuilding = panel && panel->Building() && panel->Building()->BuildingType() == building;
    return isInBuilding ? screens->CurrentPanel() : nullptr;
}

bool BuildingPanel::IsIn(VillageBuildingType building) { return bool(FindOpenPanel(building)); }

void BuildingPanel::Enter(VillageBuildingType building, PanelContainer::OnShown then) {
    if (!HasVillage()) return; // a battle has started in the meantime
    // Already inside: the callback gets the open panel at once, and the tutorial isn't consulted.
    if (const auto panel = FindOpenPanel(building)) return then.SafeInvoke(panel);
    // For a locked building the player sees the task that unlocks it, and `then` isn't called.
    if (!PlayerTutorial().IsBuildingAvailable(building))
        return TutorialDisableBuildingBehaviour::ShowRequiredTask(building);
    CallIfRegistered(&IVillageHeader::ShowBuilding, building, then);
}

static void LeaveBuilding(const std::function<void()>& then) {
    auto* const screens = UIVillageFrontend::Current();
    if (!screens) return;
    // On the main village panel there is nothing to go back from, so `then` runs immediately.
    if (dynamic_cast<IMainVillagePanel*>(screens->CurrentPanel().Get())) return then();
    screens->BackToFirstPanel([then](const engine::Handle<::Panel>&) { then(); });
}

void BuildingPanel::Leave(const std::function<void()>& then) {
    // Captured by value, because the callbacks below may run after Leave has returned and its
    // parameter is gone.
    const auto leave = [then] {
        auto* const header = HeaderPanel::Current();
        header ? header->HideCurrentMenu([then] { LeaveBuilding(then); }) : LeaveBuilding(then);
    };
    auto* const subpanels = SubpanelsContainer::Current();
    if (!subpanels || !subpanels->CurrentPanel()) return leave();
    subpanels->HideAllPanels([leave](const engine::Handle<::Panel>&) { leave(); });
}

/// Tells all widgets about the building before the panel becomes visible.
void BuildingPanel::Show() {
    OnBuildingChanged();
    VillagePanel::Show();
    const auto building = Building();
    if (!building) return;
    NewBuilding::MarkVisited(building->BuildingType());
    m_buildingSubscriptions.Add(building->EventUpgradeStarted, Method<&BuildingPanel::OnBuildingUpgradeStarted>(this));
    m_buildingSubscriptions.Add(building->EventUpgradeFinished,
                                Method<&BuildingPanel::OnBuildingUpgradeFinished>(this));
}

void BuildingPanel::Hide() {
    // Show subscribes anew each time, so without this an upgrade would be handled twice after the
    // second visit.
    m_buildingSubscriptions.Clear();
    VillagePanel::Hide();
}

// The cast to a reference throws std::bad_cast for a panel that isn't an IBuildingPanel, so a
// misplaced widget fails here and not later.
void BuildingComponent::SetOwner(::Panel& panel) { m_buildingPanel = &dynamic_cast<::IBuildingPanel&>(panel); }

void BuildingPanelHeader::OnBuildingChanged(IBuildingPanel& panel) {
    const auto building = panel.Building();
    if (!building) return;
    m_nameLabel->SetText(TextProvider::Get(building->BuildingType()));
    if (!HasLevels(building->BuildingType())) m_levelLabel->GetObject().SetActive(false);
    // For a building at level 3, the translated text gets 3 as its argument.
    m_levelLabel->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_building_level"), building->Level()));
}

void BuildingPicture::OnBuildingChanged(IBuildingPanel& panel) {
    // The icon depends on the level as well as the type, so the picture has to be set again after
    // an upgrade.
    if (const auto building = panel.Building())
        SetSprite(m_image, AssetPathProvider::BuildingUpgradeIcon(building->BuildingType(), building->Level()));
}
