#pragma once

#include "screens/shared/BuildingPanel.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/navigation/SelectableItem.h"
#include "ui/panels/PanelSide.h"
#include "ui/screens/Subpanel.h"

/// The half-screens of the village. Those in use have a template with the same name: see VillageSubpanels.
ENUM(SubpanelType, int32_t, SmithEquipment, SmithGlyphInfo, SmithSchemes, SmithSupplies, SmithCraft, SmithProcesses,
     SmithEquipmentInfo, SmithChangeMaterial, SmithChangeGlyph, ShrineLocket, ShrineRunescripts, ShrineRunescript,
     ShrineSupplies, KnorrAmmunition, KnorrCardsStore, KnorrGlyphs, KnorrMaterialExchange, KnorrMaterialStore,
     KnorrRingsStore, KnorrRunesExchange, KnorrRunesStore, KnorrSupplies, DrakkarCharacters, ArsenalCharacters,
     ArsenalCharacter, GreatHallCharacter, ArsenalGlyph, ShipyardDrakkarStore, ShipyardHeadsStore, ShipyardSupplies,
     ProfileChangeAvatar, ProfileChangePassword, ProfilePlayerStatistics, ProfileAccount, ProfilePlayer,
     ProfileSocialNetwork, ProfileCollection)

class VillageSubpanels;

/// Drag and drop between halves. The implementation registers itself as SingletonManual<IDragAndDrop>.
struct IDragAndDrop {
    virtual ~IDragAndDrop() = default;
    /// Ends the drag if it started in this panel, as if the finger had been lifted.
    virtual void TryStopDrag(Panel& initiator) = 0;
};

/// A half-screen of the village. Belongs to the building that the player has entered.
class VillageBuildingSubpanel : public Subpanel, public IBuildingPanel {
public:
    void Show() override;
    void Hide() override;

    /// Set between Init and DeInit.
    const engine::Handle<VillageSubpanels>& Container() const noexcept { return m_container; }
    base::Ptr<VillageBuilding> Building() const override;
    ::PanelSide PanelSide() const noexcept { return m_panelSide; }
    ::SubpanelType SubpanelType() const noexcept { return _subpanelType; }
    /// True if the tabs of the great hall can be shown above this half.
    virtual bool HasArsenalTabs() const;

    // For gamepads.

    virtual engine::Handle<SelectableItem> StartGamepad() const { return m_startGamepad; }
    virtual bool IsGamepadSelected() const;
    virtual void SelectStartItem(ZR_Client::UI::Common::GamepadBase& gamepad);
    RECORD(VillageBuildingSubpanel)

protected:
    void Prepare(engine::Handle<engine::Camera> camera) override;
    void CleanUp() override;
    virtual void OnBuildingChanged() { EventBuildingChanged.SafeInvoke(*this); }
    /// Called when the gamepad selects something outside of this half. Clears the selection.
    virtual void OnGamepadFocusLost() { ResetSelection(); }

private:
    friend VillageSubpanels;
    void OnContainerBuildingChanged(IBuildingPanel&) { OnBuildingChanged(); }

    engine::Handle<SelectableItem> m_startGamepad; // null if nothing is selected at first
    // If one of these is selected, the gamepad is in this half.
    BXList<engine::Handle<SelectableItem>> m_itemsForCheckSelected;
    // Set by the container.
    ::PanelSide m_panelSide{};
    ::SubpanelType _subpanelType{};

    engine::Handle<VillageSubpanels> m_container;
    Subscriptions m_containerSubscriptions; // cleared when the half is hidden
};
