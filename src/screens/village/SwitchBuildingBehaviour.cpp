/*
 * Runs the menu that shows the current building and takes the player to another one. Events of the
 * buildings renderer keep the name, the icon and the buttons up to date through SetCurrent. A
 * choice goes through several steps: BuildingSelected stores it in m_chosenBuilding and closes
 * what is open, and ShowNext then opens the panel of the chosen building. m_navigationBlock is set
 * from the choice until that panel opens, the navigation is cancelled or OnDeInit runs, and other
 * choices are refused in the meantime.
 */
#include "screens/village/SwitchBuildingBehaviour.h"

#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/presentation/village/VillageRenderer.h"
#include "core/diagnostics/Assert.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/prices/BuildingLevels.h"
#include "screens/village/VillageBuildingBehaviour.h"
#include "ui/manager/UIManager.h"

using BX::Core::Assert;
using engine::Inactive;

DESCRIBE(SwitchBuildingBehaviour::BuildingTypeButtonPair, m_type, m_button, m_selectable, m_icon)
DESCRIBE(SwitchBuildingBehaviour, Base<AnimatedMenuBehaviour>, m_currentName, m_currentLevel, m_currentIcon, m_shipIcon,
         m_menu, m_buttons, m_buttonBack)

void SwitchBuildingBehaviour::OnInit() {
    AnimatedMenuBehaviour::OnInit();
    if (const auto village = VillageRenderer::Instance()) {
        auto& buildings = *village->VillageBuildingsRenderer;
        m_subscriptions.Add(buildings.EventBuildingShown, Method<&SwitchBuildingBehaviour::OnBuildingShown>(this));
        m_subscriptions.Add(buildings.EventBuildingHided, Method<&SwitchBuildingBehaviour::OnBuildingHided>(this));
    }
    // The type is copied into each handler, so the handler doesn't depend on the loop's `pair`.
    for (const auto& pair : m_buttons)
        m_subscriptions.Add(pair.m_button->EventOnActiveButtonClick,
                            [this, type = pair.m_type](UIButtonTwoState&) { BuildingSelected(type); });
    // This event, and not Hide, switches the menu's object off. Show switches it on itself.
    m_subscriptions.Add(EventAnimationPlayed, [this](bool isOpen) { m_menu->SetActive(isOpen); });
    m_menu->SetActive(false);
    if (auto* processors = UIManager::Instance().Processors()) processors->RegisterOwner(*this);
}

void SwitchBuildingBehaviour::OnDeInit() {
    m_buildingSubscriptions.Clear();
    m_subpanelSubscriptions.Clear();
    m_chosenBuilding = VillageBuildingType::Undefined;
    // A ShowNext that is still to come finds no block and returns at once.
    m_navigationBlock.reset();
    // Listeners that were told of the open menu also learn that it is gone.
    if (IsMenuOpened()) EventHide.SafeInvoke(*this);
    if (auto* processors = UIManager::Instance().Processors()) processors->DeregisterOwner(*this);
    AnimatedMenuBehaviour::OnDeInit();
}

// ---- Current building

/// OnBuildingHided has already been called for the previous building.
void SwitchBuildingBehaviour::OnBuildingShown(VillageBuildingRenderer& exterior) {
    VillageBuilding& building = exterior.VillageBuilding();
    m_currentName->SetText(TextProvider::Get(building.BuildingType()));
    // Must come before the subscription below, because it clears m_buildingSubscriptions, and
    // before ShowLevel, which reads m_currentBuilding.
    SetCurrent(&building);
    m_buildingSubscriptions.Add(building.EventUpgradeFinished, [this](VillageBuilding&, bool) { ShowLevel(); });
    ShowLevel();
    // The great hall and the ship show their level on their own screens.
    m_currentLevel->GetObject().SetActive(HasLevels(building.BuildingType()) &&
                                          building.BuildingType() != VillageBuildingType::GreatHall &&
                                          building.BuildingType() != VillageBuildingType::Drakkar);
}

void SwitchBuildingBehaviour::OnBuildingHided(VillageBuildingRenderer&) { SetCurrent(nullptr); }

// With null, all buttons are set active, while the icon stays that of the previous building. The
// ship matches no button, so it keeps the icon set before the loop.
void SwitchBuildingBehaviour::SetCurrent(base::Ptr<VillageBuilding> building) {
    m_buildingSubscriptions.Clear();
    m_currentBuilding = building;
    if (building) m_currentIcon->Sprite = m_shipIcon; // replaced below if the building has a button
    for (const auto& pair : m_buttons) {
        const bool isCurrent = building && building->BuildingType() == pair.m_type;
        pair.m_button->SetActive(!isCurrent);
        if (isCurrent) m_currentIcon->Sprite = pair.m_icon;
    }
}

// Needs a current building. The upgrade event can't break this, since its subscription is cleared
// whenever the current building changes.
void SwitchBuildingBehaviour::ShowLevel() {
    m_currentLevel->SetText(
        StringExt::SetMessageArgs(StringExt::Translate("lbl_building_level"), m_currentBuilding->Level()));
}

// ---- Menu

std::string SwitchBuildingBehaviour::GetAnimationName() const {
    // The open state gives "top_panel_context_menu_open", so the state must have changed before
    // the name is asked for. The names must match those of the animations.
    return std::string("top_panel_context_menu_") + (IsMenuOpened() ? "open" : "close");
}

void SwitchBuildingBehaviour::Show() {
    // Comes first because an animation needs an active object, and the menu is inactive while
    // closed.
    m_menu->SetActive(true);
    AnimatedMenuBehaviour::Show();
    EventShow.SafeInvoke(*this);
}

void SwitchBuildingBehaviour::Hide() {
    AnimatedMenuBehaviour::Hide();
    EventHide.SafeInvoke(*this);
}

Selectable SwitchBuildingBehaviour::GetStartSelectableItem() {
    const auto findButton = [this](VillageBuildingType type) {
        return m_buttons.Find([type](const auto& entry) { return entry.m_type == type; });
    };
    const auto* pair = m_currentBuilding ? findButton(m_currentBuilding->BuildingType()) : nullptr;
    if (!pair) pair = findButton(VillageBuildingType::Smithy); // no building, or the ship, which has no button
    return pair ? Selectable(pair->m_selectable) : nullptr;
}

void SwitchBuildingBehaviour::HandleInputCollection(IInputContainer& container, bool isAdded) {
    // Inactive keys are included so that the same ones are found for adding and removing, whatever
    // is visible at the time.
    const auto keys = m_buttonBack->GetAllInChildren<IInputableGamepadItem>(Inactive::Included);
    if (isAdded) {
        for (const auto& pair : m_buttons) container.OnSelectableRegistered(*this, pair.m_selectable);
        for (const auto& key : keys) container.OnInputableRegistered(*this, key);
    } else {
        for (const auto& key : keys) container.OnInputableDeregistered(*this, key);
        for (const auto& pair : m_buttons) container.OnSelectableDeregistered(*this, pair.m_selectable);
    }
}

// ---- Going to another building

bool SwitchBuildingBehaviour::BuildingSelected(VillageBuildingType type) {
    if (IsAnimPlaying() || m_navigationBlock) return false;
    if (IsMenuOpened()) OnChangeMenuState();
    m_chosenBuilding = type;
    // Set before anything is closed, since ShowNext does nothing without it.
    m_navigationBlock.emplace();
    auto* const screens = SubpanelsContainer::Current();
    if (screens && screens->CurrentPanel()) {
        // Subscribes before HidePanel, so that a report sent during that call isn't missed.
        m_subpanelSubscriptions.Add(screens->EventPanelShown, Method<&SwitchBuildingBehaviour::OnPanelShown>(this));
        screens->HidePanel();
    } else {
        WaitClose(Method<&SwitchBuildingBehaviour::ShowNext>(this));
    }
    return true;
}

/// Another screen may have opened instead of the one that was closed.
void SwitchBuildingBehaviour::OnPanelShown(const engine::Handle<::Panel>& panel, bool) {
    // One report is enough: either nothing is open now and the navigation goes on, or it ends
    // here.
    m_subpanelSubscriptions.Clear();
    if (!panel) return WaitClose(Method<&SwitchBuildingBehaviour::ShowNext>(this));
    Assert::Throw("Wrong way!!");
    CancelNavigation();
}

void SwitchBuildingBehaviour::ShowNext() {
    if (!m_navigationBlock) return; // OnDeInit was called in the meantime
    // Takes the choice and clears the field in one step, so that it can't be used twice.
    const VillageBuildingType type = std::exchange(m_chosenBuilding, VillageBuildingType::Undefined);
    const auto village = VillageRenderer::Instance();
    const auto exterior = village ? village->VillageBuildingsRenderer->GetBuildingExterior(type) : nullptr;
    const auto building =
        exterior ? exterior->GetObject().GetInChildren<VillageBuildingBehaviour>(Inactive::Included) : nullptr;
    if (!building) {
        Assert::Throw("Exterior for " + base::EnumText(type) + " not found!");
        return CancelNavigation();
    }
    // Holds back an exception from ShowBuildingPanel until the block is released; otherwise the
    // menu would refuse all later choices. After an exception isPanelOpening is still false, so
    // the navigation is cancelled before the error is passed on.
    FirstError errors;
    bool isPanelOpening = false;
    errors.Try([&] { isPanelOpening = building->ShowBuildingPanel(); });
    if (isPanelOpening)
        m_navigationBlock.reset();
    else
        CancelNavigation();
    errors.Throw();
}

void SwitchBuildingBehaviour::CancelNavigation() {
    m_chosenBuilding = VillageBuildingType::Undefined;
    // Released before the event, so that a listener can start a new navigation from its handler.
    m_navigationBlock.reset();
    EventNavigationFailed.SafeInvoke();
}
