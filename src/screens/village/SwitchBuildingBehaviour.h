#pragma once

#include "engine/ui/Image.h"
#include "screens/shared/AnimatedMenus.h"
#include "ui/navigation/SelectableItem.h"
#include "ui/texts/ZRText.h"
#include "ui/toggles/UIButtonTwoState.h"
#include "village/buildings/VillageBuilding.h"

class VillageBuildingRenderer;

/// Tells which building the player is in. Its menu leads him from wherever he is into any other, and code can send him
/// the same way.
class SwitchBuildingBehaviour final : public AnimatedMenuBehaviour, public ZR_Client::UI::Common::IPanel {
public:
    struct BuildingTypeButtonPair {
        VillageBuildingType m_type = VillageBuildingType::Arsenal;
        engine::Handle<UIButtonTwoState> m_button; // inactive for the building that he is in
        engine::Handle<SelectableItem> m_selectable;
        base::Ref<engine::Sprite> m_icon;
        RECORD(BuildingTypeButtonPair)
    };

    /// The player won't come to the building that he was sent to.
    ActionNative<> EventWalkFailed;

    void OnInit() override;
    void OnDeInit() override;

    /// None outside.
    const base::Ptr<VillageBuilding>& CurrentBuilding() const noexcept { return m_currentBuilding; }
    /// To which he is on his way; Undefined when he stays.
    VillageBuildingType ChosenBuilding() const noexcept { return m_chosenBuilding; }
    /// Sends him there. Input is blocked until its screen comes. False while the menu moves, or he is on his way.
    bool BuildingSelected(VillageBuildingType type);
    bool IsCanHide() const override {
        return AnimatedMenuBehaviour::IsCanHide() && m_chosenBuilding == VillageBuildingType::Undefined;
    }

    // Gamepads choose in the menu as on a screen of its own.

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
    void GiveUp();

    engine::Handle<ZRText> m_currentName, m_currentLevel;
    engine::Handle<engine::Image> m_currentIcon;
    engine::Handle<engine::SceneObject> m_menu; // what folds out
    BXList<BuildingTypeButtonPair> m_buttons;
    engine::Handle<engine::SceneObject> m_buttonBack; // closes the menu; its keys lie there and below

    VillageBuildingType m_chosenBuilding{};
    std::optional<UIBlock> m_walk;
    base::Ptr<VillageBuilding> m_currentBuilding;
    Subscriptions m_building, m_subpanel; // to the current one; to the screen that has to go first
};
