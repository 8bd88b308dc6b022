#pragma once

#include "client/avatars/UIAvatar.h"
#include "client/presentation/utils/MaterialBehaviours.h"
#include "screens/shared/HeaderPanel.h"
#include "ui/devices/NavigationReference.h"
#include "ui/navigation/InputableButton.h"
#include "ui/navigation/SelectableItem.h"

class FlyingRewards;
class KnorrSacksCounterBehaviour;
class LeagueProgressBehaviour;
class SwitchBuildingBehaviour;

/// The content of the village's header. Outside of buildings, it shows the player and their league; in a building, the
/// building's name, level and next upgrade. In buildings and on most other screens, there is also a button to go back.
class VillageHeaderPanel final : public Panel, public HeaderPanel, public ZR_Client::UI::IVillageHeaderPanel {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Show() override;

    /// Opens a building from any screen and passes its screen to `callback`. Does nothing during a menu's animation, or
    /// if a building is already being opened. `callback` isn't called if the building isn't reached.
    void ShowBuilding(VillageBuildingType type, PanelContainer::OnShown callback);
    /// If true, the header blocks all clicks on the screen.
    void SetBlockForClicksAllScreen(bool isBlocked);

    // ---- HeaderPanel

    void PlayRewardAnimations(const BXDictionary<ResourceAnimationType, ObjectHandle>& from) override;
    void CreateMovingSack(const engine::SceneObject& source, const engine::SceneObject& spawnPoint,
                          CraftingResourceType type, int32_t amount) override;
    const ObjectHandle& GetMaterialPackagesPosition() const override { return m_tagMaterialPuckages; }
    const ObjectHandle& GetRunePackagesPosition() const override { return m_tagRunePuckages; }
    base::Ptr<VillageBuilding> CurrentBuilding() const override;
    bool IsShortcutNow() const override { return m_showBuildingCallback.has_value(); }
    const engine::Handle<PlayerInfoBehaviour>& PlayerInfoBlock() const override { return m_playerInfoBlock; }
    const engine::Handle<UpgradeBuildingBehaviour>& BuildingUpgradeBehaviour() const override {
        return _buildingUpgradeBehaviour;
    }
    void ShowCommunicationsBar(bool isShown) override;
    void SetBlockForClicks(bool isBlock, engine::Handle<engine::SpriteRenderer> syncSprites, bool isSyncPos) override;
    void HideElements() override { MoveElements(m_headerOffsetForHideFromScreen); }
    void ShowElements() override { MoveElements(-m_headerOffsetForHideFromScreen); }
    void ComicsShown() override { GetObject().SetActive(false); }
    void ComicsHided() override { GetObject().SetActive(true); }

    // ---- IVillageHeaderPanel

    Selectable GetMenuButton() const override;
    bool IsChangingInProgress() const override;

    // ---- Button handlers

    void OnBackButtonClick();
    void OnCloseButtonClick();
    void OnEscapeButtonClick();
    void OnLevelClick();
    void OnLeaguesButtonClick();
    void OnTitleButtonClick();
    RECORD(VillageHeaderPanel)

protected:
    void CollectAndAddBehaviours() override { AddBehaviours(GetObject()); }

private:
    using Item = engine::Handle<SelectableItem>;
    using Screen = engine::Handle<::Panel>;

    void SubscribeToScreens();
    void SubscribeToPlayer();
    void OnVillageFrontendPanelShow(IPanelContainer&, ::Panel& panel);
    void OnVillageFrontendPanelHide(IPanelContainer&, ::Panel&) {} // StartShowedPanelCollection needs two handlers
    void OnStartSubpanelShow();
    void OnSubpanelShown(const Screen& panel, bool);
    void OnSwitchBuildingMenuChanged(bool isOpen);
    void OnShortcutEnd(const Screen& panel);
    void ClearShortcut();

    void ShowMainParts(bool isOnMain);
    void SetUpgradeOwner(::Panel* panel);
    void UpdateNavigationButtons(bool isBlocked);
    void UpdateProfile();
    void UpdateRing();
    void UpdateTitleButton() const;
    void MoveElements(float distance);

    // Buttons
    Item m_backButton, m_closeButton;
    Item m_showMenuButton, m_placeMenuButton; // outside of buildings, and inside
    // The keys that ask whether to quit the game, and those that close the menu of buildings.
    engine::Handle<InputableButton> m_escapeInputableButton, m_switchBuildingActiveOnVillage;
    ObjectHandle m_titleButton;
    BXList<ZR_Client::UI::NavigationRuleContainer> m_buttonBackOrExitBlockRules; // applied during the tutorial

    // Parts
    engine::Handle<SwitchBuildingBehaviour> m_switchBuilding;
    engine::Handle<UpgradeBuildingBehaviour> _buildingUpgradeBehaviour;
    engine::Handle<PlayerInfoBehaviour> m_playerInfoBlock;
    engine::Handle<LeagueProgressBehaviour> m_league;
    engine::Handle<KnorrSacksCounterBehaviour> m_resourcesSacksCounter;
    engine::Handle<FlyingRewards> m_flyingRewards;
    engine::Handle<ICommunicationsBar> m_communicationsBar; // optional
    engine::Handle<UIAvatar> _profileAvatar;
    engine::Handle<engine::Image> _ringIcon;                     // the ring that the player wears
    engine::Handle<SynchonizerSpritesColor> m_syncronizerColors; // a dark surface that blocks clicks
    ObjectHandle m_tagMaterialPuckages, m_tagRunePuckages;

    // Visible only at times
    BXList<ObjectHandle> m_playerInfoDummies, m_disableInBuildingsObjects;   // only on the main screen
    ObjectHandle m_buildingInfoDummy;                                        // only in buildings
    ObjectHandle _profileDummy, _profileAvatarDummy, _profileGroupViewDummy; // hidden by some screens above the village
    ObjectHandle m_drakkarSprite; // on the ship's screen while the lobby is available
    ObjectHandle m_xmasHeader;    // on the main screen at Christmas
    BXList<ObjectHandle> m_headerUIElementsGroup;
    float m_headerOffsetForHideFromScreen = 0; // upwards

    SoundItem _buildingStartSoundItem;

    std::optional<PanelContainer::OnShown> m_showBuildingCallback; // from the caller of ShowBuilding
    Subscriptions m_shortcutSubscriptions;                         // until ShowBuilding is done
};
