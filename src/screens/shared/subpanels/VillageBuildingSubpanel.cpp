/*
 * Connects one half-screen to the VillageSubpanels that holds it. Preparing takes the container
 * from Parent, and cleaning up gives it back and reports this through the container's event. While
 * the half is shown, a change of the container's building reaches it as OnBuildingChanged. The
 * rest answers the container's questions about tabs and gamepad selection.
 */
#include "screens/shared/subpanels/VillageBuildingSubpanel.h"

#include "base/Describe.h"
#include "core/utils/CallIfRegistered.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/panels/FirstError.h"

DESCRIBE(VillageBuildingSubpanel, Base<Subpanel>, m_startGamepad, m_itemsForCheckSelected, m_panelSide, _subpanelType)

void VillageBuildingSubpanel::Prepare(engine::Handle<engine::Camera> camera) {
    // Parent must already be set, which VillageSubpanels::Place does before initialization. The
    // cast to a reference throws std::bad_cast for any other parent.
    m_container = dynamic_cast<VillageSubpanels&>(*Parent);
    Subpanel::Prepare(std::move(camera));
    m_subscriptions.Add(EventAppearFinish, Method<&VillageSubpanels::SelectGamepadPanel>(m_container.Get()));
    if (const auto start = StartGamepad())
        m_subscriptions.Add(start->EventSelectionStateChanged, [this](const Selectable&, SelectionState state) {
            if (state == SelectionState::Idle && CursorController::Instance().IsNavigating()) OnGamepadFocusLost();
        });
}

void VillageBuildingSubpanel::CleanUp() {
    FirstError errors;
    errors.Try([&] { Subpanel::CleanUp(); });
    // The member is emptied before the event, so handlers already get null from Building(), and a
    // second CleanUp raises nothing. The event is raised even if the base clean-up threw.
    if (const auto container = std::exchange(m_container, nullptr))
        errors.Try([&] { container->EventSubpanelDeInited.SafeInvoke(*this); });
    errors.Throw();
}

base::Ptr<VillageBuilding> VillageBuildingSubpanel::Building() const {
    return m_container ? m_container->Building() : nullptr;
}

bool VillageBuildingSubpanel::HasArsenalTabs() const {
    using enum ::SubpanelType;
    static constexpr auto TypesWithoutTabs = {ArsenalCharacter, GreatHallCharacter, SmithEquipmentInfo,
                                              ProfilePlayerStatistics};
    return std::ranges::find(TypesWithoutTabs, _subpanelType) == TypesWithoutTabs.end();
}

void VillageBuildingSubpanel::Show() {
    // Changes of the building aren't received while hidden, so the half catches up here before it
    // appears.
    OnBuildingChanged();
    Subpanel::Show();
    m_containerSubscriptions.Add(m_container->EventBuildingChanged,
                                 Method<&VillageBuildingSubpanel::OnContainerBuildingChanged>(this));
}

void VillageBuildingSubpanel::Hide() {
    CallIfRegistered(&IDragAndDrop::TryStopDrag, *this);
    m_containerSubscriptions.Clear();
    m_container->LastSubpanel = *this;
    Subpanel::Hide();
}

bool VillageBuildingSubpanel::IsGamepadSelected() const {
    const auto isChosen = [](const auto& item) { return item && item->State() == SelectionState::Selected; };
    return isChosen(StartGamepad()) || m_itemsForCheckSelected.Exists(isChosen);
}

void VillageBuildingSubpanel::SelectStartItem(ZR_Client::UI::Common::GamepadBase& gamepad) {
    if (const auto start = StartGamepad()) gamepad.SelectItem(start);
}
