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

/// What the village's header shows. Outside that is the player and his league, in a building its name, level and next
/// level; over both lies the way back from any other screen.
class VillageHeaderPanel final : public Panel, public HeaderPanel, public ZR_Client::UI::IVillageHeaderPanel {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Show() override;

    /// Leads him there from wherever he is, and calls back with the screen of the building. Nothing while a menu moves
    /// or he is on his way already; and nobody is called when he doesn't arrive.
    void ShowBuilding(VillageBuildingType type, PanelContainer::OnShown callback);

    // ---- HeaderPanel

    void PlayRewardAnimations(const BXDictionary<ResourceAnimationType, Place>& from) override;
    void CreateMovingSack(const engine::SceneObject& source, const engine::SceneObject& spawnPoint,
                          CraftingResourceType type, int32_t amount) override;
    const Place& GetMaterialPackagesPosition() const override { return m_tagMaterialPuckages; }
    const Place& GetRunePackagesPosition() const override { return m_tagRunePuckages; }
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

    // ---- Others

    /// Whether it takes every click.
    void SetBlockForClicksAllScreen(bool isBlocked);
    Selectable GetMenuButton() const override;
    bool IsChangingInProgress() const override;

    // ---- What the template's buttons do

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

    void FollowScreens();
    void FollowPlayer();
    void OnVillageFrontendPanelShow(IPanelContainer&, ::Panel& panel);
    void OnVillageFrontendPanelHide(IPanelContainer&, ::Panel&) {}
    void OnStartSubpanelShow();
    void OnSubpanelShown(const Screen& panel, bool);
    void OnSwitchBuildingMenuChanged(bool isOpen);
    void OnShortcutEnd(const Screen& panel);
    void ForgetShortcut();

    void ShowMainParts(bool isOnMain);
    void SetOwnerOfUpgrade(::Panel* panel);
    void UpdateNavigationButtons(bool isBlocked);
    void UpdateProfile();
    void UpdateRing();
    void UpdateTitleButton() const;
    void MoveElements(float distance);

    // Buttons
    Item m_backButton, m_closeButton;
    Item m_showMenuButton, m_placeMenuButton; // outside and in buildings
    engine::Handle<InputableButton> m_escapeInputableButton, m_switchBuildingActiveOnVillage;
    Place m_titleButton;
    BXList<ZR_Client::UI::NavigationRuleContainer> m_buttonBackOrExitBlockRules; // while the tutorial leads the player

    // Its parts
    engine::Handle<SwitchBuildingBehaviour> m_switchBuilding;
    engine::Handle<UpgradeBuildingBehaviour> _buildingUpgradeBehaviour;
    engine::Handle<PlayerInfoBehaviour> m_playerInfoBlock;
    engine::Handle<LeagueProgressBehaviour> m_league;
    engine::Handle<KnorrSacksCounterBehaviour> m_resourcesSacksCounter;
    engine::Handle<FlyingRewards> m_flyingRewards;
    engine::Handle<ICommunicationsBar> m_communicationsBar; // or none
    engine::Handle<UIAvatar> _profileAvatar;
    engine::Handle<engine::Image> _ringIcon; // that the player wears
    engine::Handle<SynchonizerSpritesColor> m_syncronizerColors;
    Place m_tagMaterialPuckages, m_tagRunePuckages;

    // What comes and goes
    BXList<Place> m_playerInfoDummies, m_disableInBuildingsObjects; // on the main screen only
    Place m_buildingInfoDummy;                                      // in buildings only
    Place _profileDummy, _profileAvatarDummy, _profileGroupViewDummy;
    Place m_drakkarSprite, m_xmasHeader;
    BXList<Place> m_headerUIElementsGroup;
    float m_headerOffsetForHideFromScreen = 0; // upwards

    SoundItem _buildingStartSoundItem;

    std::optional<PanelContainer::OnShown> m_showBuildingCallback; // of who leads the player into a building
    Subscriptions m_shortcut;                                      // to the end of that
};
