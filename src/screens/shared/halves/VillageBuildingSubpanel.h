#pragma once

#include "screens/shared/BuildingPanel.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/navigation/SelectableItem.h"
#include "ui/panels/PanelSide.h"
#include "ui/screens/Subpanel.h"

/// All half-screens of the village. The template of each has its name: see VillageSubpanels.
ENUM(SubpanelType, int32_t, SmithEquipment, SmithGlyphInfo, SmithSchemes, SmithSupplies, SmithCraft, SmithProcesses,
     SmithEquipmentInfo, SmithChangeMaterial, SmithChangeGlyph, ShrineLocket, ShrineRunescripts, ShrineRunescript,
     ShrineSupplies, KnorrAmmunition, KnorrCardsStore, KnorrGlyphs, KnorrMaterialExchange, KnorrMaterialStore,
     KnorrRingsStore, KnorrRunesExchange, KnorrRunesStore, KnorrSupplies, DrakkarCharacters, ArsenalCharacters,
     ArsenalCharacter, GreatHallCharacter, ArsenalGlyph, ShipyardDrakkarStore, ShipyardHeadsStore, ShipyardSupplies,
     ProfileChangeAvatar, ProfileChangePassword, ProfilePlayerStatistics, ProfileAccount, ProfilePlayer,
     ProfileSocialNetwork, ProfileCollection)

class VillageSubpanels;

/// Drag and drop between halves. Whoever has it registers itself as SingletonManual<IDragAndDrop>.
struct IDragAndDrop {
    virtual ~IDragAndDrop() = default;
    /// Where the drag began there.
    virtual void TryStopDrag(Panel& initiator) = 0;
};

/// A half-screen of the village. It shows something of the building in which the player is.
class VillageBuildingSubpanel : public Subpanel, public IBuildingPanel {
public:
    void Show() override;
    void Hide() override;

    /// From Init to DeInit.
    const engine::Handle<VillageSubpanels>& Container() const noexcept { return m_container; }
    base::Ptr<VillageBuilding> Building() const override;
    ::PanelSide PanelSide() const noexcept { return m_panelSide; }
    ::SubpanelType SubpanelType() const noexcept { return _subpanelType; }
    /// Whether the tabs of the great hall stand above it.
    virtual bool HasArsenalTabs() const;

    // For players with a gamepad.

    virtual engine::Handle<SelectableItem> StartGamepad() const { return m_startGamepad; }
    virtual bool IsGamepadSelected() const;
    virtual void SelectStartItem(ZR_Client::UI::Common::GamepadBase& gamepad);
    RECORD(VillageBuildingSubpanel)

protected:
    void Prepare(engine::Handle<engine::Camera> camera) override;
    void CleanUp() override;
    virtual void OnBuildingChanged() { EventBuildingChanged.SafeInvoke(*this); }
    /// The gamepad goes elsewhere, such as to the other half. Nothing stays chosen here.
    virtual void OnGamepadLeft() { ResetSelection(); }

private:
    friend VillageSubpanels;
    void OnContainerBuildingChanged(IBuildingPanel&) { OnBuildingChanged(); }

    engine::Handle<SelectableItem> m_startGamepad; // none: nothing is chosen at first
    BXList<engine::Handle<SelectableItem>>
        m_itemsForCheckSelected; // the gamepad is here too when one of them is chosen
    ::PanelSide m_panelSide{};   // the container sets both
    ::SubpanelType _subpanelType{};

    engine::Handle<VillageSubpanels> m_container;
    Subscriptions m_shown; // while it is to be seen
};
