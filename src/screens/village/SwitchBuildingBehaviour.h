#pragma once

#include "engine/ui/Image.h"
#include "screens/shared/AnimatedMenus.h"
#include "ui/navigation/SelectableItem.h"
#include "ui/texts/ZRText.h"
#include "ui/toggles/UIButtonTwoState.h"
#include "village/buildings/VillageBuilding.h"

class VillageBuildingRenderer;

/// Shows which building the player is in. Its menu opens another building, and so does BuildingSelected.
class SwitchBuildingBehaviour final : public AnimatedMenuBehaviour, public ZR_Client::UI::Common::IPanel {
public:
    struct BuildingTypeButtonPair {
        VillageBuildingType m_type = VillageBuildingType::Arsenal;
        engine::Handle<UIButtonTwoState> m_button; // inactive for the current building
        engine::Handle<SelectableItem> m_selectable;
        base::Ref<engine::Sprite> m_icon;
        RECORD(BuildingTypeButtonPair)
    };

    /// Raised when the player can't reach the chosen building.
    ActionNative<> EventNavigationFailed;

    void OnInit() override;
    void OnDeInit() override;

    /// Null outside of buildings.
    const base::Ptr<VillageBuilding>& CurrentBuilding() const noexcept { return m_currentBuilding; }
    /// The building that is being opened; otherwise Undefined.
    VillageBuildingType ChosenBuilding() const noexcept { return m_chosenBuilding; }
    /// Opens a building. Blocks input until its screen appears. Returns false during the menu's animation, or if a
    /// building is already being opened.
    bool BuildingSelected(VillageBuildingType type);
    bool IsCanHide() const override {
        return AnimatedMenuBehaviour::IsCanHide() && m_chosenBuilding == VillageBuildingType::Undefined;
    }

    // Gamepads use the menu like a separate screen.

    Selectable GetStartSelectableItem() override;
    void HandleInputCollection(IInputContainer& container, bool isAdded) override;
    bool NeedSaveLastElement() const override { return true; }
    RECORD(SwitchBuildingBehaviour)

protected:
    std::string GetAnimationName() const override;
    void Show() override;
    void Hide() override;

private:
    void OnBuildingShown(VillageBuildingRenderer& exterior);
    void OnBuildingHided(VillageBuildingRenderer&);
    void SetCurrent(base::Ptr<VillageBuilding> building);
    void ShowLevel();

    void OnPanelShown(const engine::Handle<::Panel>& panel, bool);
    void ShowNext();
    void CancelNavigation();

    engine::Handle<ZRText> m_currentName, m_currentLevel;
    engine::Handle<engine::Image> m_currentIcon;
    base::Ref<engine::Sprite> m_shipIcon;       // the ship has no button
    engine::Handle<engine::SceneObject> m_menu; // the part that opens
    BXList<BuildingTypeButtonPair> m_buttons;
    engine::Handle<engine::SceneObject> m_buttonBack; // closes the menu, also with a key or a gamepad

    VillageBuildingType m_chosenBuilding{};
    std::optional<UIBlock> m_navigationBlock;
    base::Ptr<VillageBuilding> m_currentBuilding;
    Subscriptions m_buildingSubscriptions; // for the current building
    Subscriptions m_subpanelSubscriptions; // for the screen that must close before the chosen building opens
};
