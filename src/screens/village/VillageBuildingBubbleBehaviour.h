#pragma once

#include "app/effects/EffectInfo.h"
#include "client/presentation/village/VillageBuildingRenderer.h"
#include "engine/ui/Image.h"
#include "screens/shared/IBuildingBubble.h"
#include "screens/shared/Timers.h"

class LockBuildingBehaviour;

/// The sign over a building of the village: its name and level, what goes on there, and the way in. It lies on the
/// canvas of the village's main screen, where the player sees the building.
class VillageBuildingBubbleBehaviour final : public UIBehaviourBase, public IBuildingBubble {
public:
    struct BuildigIcon {
        VillageBuildingType Type{};
        engine::Handle<engine::SceneObject> Icon;
        RECORD(BuildigIcon)
    };

    void OnInit() override { FollowPanel(); }
    void OnDeInit() override;
    void Tick() override;

    /// A building that changes its looks gets another model, and keeps its sign.
    void SetBuilding(VillageBuildingRenderer& exterior);
    void UnsetBuilding();
    /// The way in, if it is open.
    void OnClick();

    /// What it tells of: the shipyard's sign follows the drakkar. None while there is no model.
    const base::Ref<VillageBuilding>& Building() const noexcept { return m_building; }
    const engine::Handle<VillageBuildingRenderer>& BuildingRenderer() const noexcept { return m_buildingRenderer; }
    /// The player can use it now.
    bool Interactable() const noexcept { return m_isInteractable; }
    bool HasEventIcon() const { return m_eventIcon->ChildCount() > 0; }
    engine::Handle<::LockBuildingBehaviour> LockBuildingBehaviour; ///< none: it can be built

    engine::Handle<engine::SceneObject> ShowDummy() const override { return m_showDummy; }
    engine::Handle<engine::SceneObject> HideDummy() const override { return m_hideDummy; }
    engine::Handle<engine::SceneObject> EnabledDummy() const override { return m_enabledDummy; }
    engine::Handle<engine::Button> Button() const override { return m_button; }
    RECORD(VillageBuildingBubbleBehaviour)

private:
    using Icons = BXList<engine::Handle<engine::SceneObject>>;

    void OnAppearStart() override { m_isInteractable = true; }
    void OnHideStart() override { m_isInteractable = false; }
    void StayAboveBuilding();
    void ShowRemainingTime();

    void ShowName(VillageBuildingType type);
    void ShowLevel();
    void FollowUpgrades();
    void FollowPremiumTime();

    // What goes on there, by building.
    void FollowEvents();
    void FollowGreatHall();
    void FollowVisits();
    void FollowSmithy();
    void FollowShrine();
    void FollowDrakkar();
    void FollowKnorr();
    void FollowOfferings();
    void FollowChallenges();
    void UpdateSmithWorkingIcons();
    void UpdateKnorrEvents();
    void SetEvent(bool isOn);
    void SetEffect(bool isOn);
    void SetWorking(int32_t count);
    Icons MakeIcons(const std::string& path) const;
    static engine::Handle<engine::SceneObject> MakeIcon(const std::string& path, engine::SceneObject& place);

    engine::Handle<ZRText> m_buildingName, m_buildingNameDisable, m_buildingLevel, m_timeRemaining;
    engine::Handle<engine::Image> m_upgradeBar;
    engine::Handle<engine::SceneObject> m_progressBarDummy, m_premiumAccountDummy, m_enabledDummy;
    engine::Handle<engine::SceneObject> m_waitDummy;              // the look of one where something takes time
    engine::Handle<engine::SceneObject> m_hideDummy, m_showDummy; // the looks of a locked building, and of an open one
    engine::Handle<VillageTimerBehaviour> m_premiumTimeTimer;
    // Templates of icons.
    std::string m_smithyProcessIconPath, m_shrineProcessIconPath, m_shipyardProcessIconPath, m_lockedProcessIconPath;
    std::string _greatHallCharacterLevelUpIconPath, m_knorrCardStoreUpdateIconPath;
    Icons m_processIcons;                                      // the places of those who work there
    BXList<BuildigIcon> m_buildigIcons, m_buildigIconsDisable; // of the two looks
    engine::Handle<engine::SceneObject> m_eventIcon;           // the place of its icon
    engine::Handle<engine::SceneObject> m_news;                // of chests and contests
    engine::Handle<engine::Button> m_button;                   // switched off: nobody comes in

    base::Ref<VillageBuilding> m_building;
    engine::Handle<VillageBuildingRenderer> m_buildingRenderer;
    Icons m_processRunningIcons, m_processLockedIcons; // of the smithy
    base::Ref<EffectInfo::Reference> m_eventEffect;
    int32_t m_effectId = -1;
    bool m_hasIcons = false; // of those that stay
    bool m_isInteractable = false;
    int32_t m_shownSeconds = -1;                            // of the upgrade
    base::DateTime m_nextOffers = base::DateTime::MaxValue; // when the trader has other arms than the player has seen
    Subscriptions m_events;                                 // of the building
    Subscriptions m_processes;                              // of what is forged there
};
