#pragma once

#include "app/effects/EffectInfo.h"
#include "client/presentation/village/VillageBuildingRenderer.h"
#include "engine/ui/Image.h"
#include "screens/shared/IBuildingBubble.h"
#include "screens/shared/Timers.h"

class LockBuildingBehaviour;

/// The bubble over a building of the village: its name, its level and what is happening there. A click opens the
/// building. Placed on the canvas of the village's main screen, where the building appears.
class VillageBuildingBubbleBehaviour final : public UIBehaviourBase, public IBuildingBubble {
public:
    struct BuildigIcon {
        VillageBuildingType Type{};
        engine::Handle<engine::SceneObject> Icon;
        RECORD(BuildigIcon)
    };

    void OnInit() override { SubscribeToPanel(); }
    void OnDeInit() override;
    void Tick() override;

    /// When a building's model is replaced, the new one gets the same bubble.
    void SetBuilding(VillageBuildingRenderer& exterior);
    void UnsetBuilding();
    /// Opens the building, if it isn't locked.
    void OnClick();

    /// The building that the bubble describes: for the shipyard, that is the ship. Null while there is no model.
    const base::Ref<VillageBuilding>& Building() const noexcept { return m_building; }
    const engine::Handle<VillageBuildingRenderer>& BuildingRenderer() const noexcept { return m_buildingRenderer; }
    /// True if the player can click it now.
    bool Interactable() const noexcept { return m_isInteractable; }
    bool HasEventIcon() const { return m_eventIcon->ChildCount() > 0; }
    engine::Handle<::LockBuildingBehaviour> LockBuildingBehaviour; ///< set if the building isn't in the game yet

    engine::Handle<engine::SceneObject> ShowDummy() const override { return m_showDummy; }
    engine::Handle<engine::SceneObject> HideDummy() const override { return m_hideDummy; }
    engine::Handle<engine::SceneObject> EnabledDummy() const override { return m_enabledDummy; }
    engine::Handle<engine::Button> Button() const override { return m_button; }
    RECORD(VillageBuildingBubbleBehaviour)

private:
    using Icons = BXList<engine::Handle<engine::SceneObject>>;

    void OnAppearStart() override { m_isInteractable = true; }
    void OnHideStart() override { m_isInteractable = false; }
    void UpdatePosition();
    void ShowRemainingTime();

    void ShowName(VillageBuildingType type);
    void ShowLevel();
    void SubscribeToUpgrades();
    void SubscribeToPremiumTime();

    // What to show for each building.
    void SubscribeToEvents();
    void SubscribeToGreatHall();
    void SubscribeToFirstVisit();
    void SubscribeToSmithy();
    void SubscribeToShrine();
    void SubscribeToDrakkar();
    void SubscribeToKnorr();
    void SubscribeToChests();
    void SubscribeToChallenges();
    void UpdateSmithWorkingIcons();
    void UpdateKnorrEvents();
    void SetEventShown(bool isOn);
    void SetEffect(bool isOn);
    void SetWorkerCount(int32_t count);
    Icons MakeIcons(const std::string& path) const;
    static engine::Handle<engine::SceneObject> MakeIcon(const std::string& path, engine::SceneObject& parent);

    engine::Handle<ZRText> m_buildingName, m_buildingNameDisable, m_buildingLevel, m_timeRemaining;
    engine::Handle<engine::Image> m_upgradeBar;
    engine::Handle<engine::SceneObject> m_progressBarDummy, m_premiumAccountDummy, m_enabledDummy;
    engine::Handle<engine::SceneObject> m_waitDummy; // shown while something is in progress
    engine::Handle<engine::SceneObject> m_hideDummy; // shown for locked buildings
    engine::Handle<engine::SceneObject> m_showDummy; // shown for open buildings
    engine::Handle<VillageTimerBehaviour> m_premiumTimeTimer;
    // Paths of the icons' templates.
    std::string m_smithyProcessIconPath, m_shrineProcessIconPath, m_shipyardProcessIconPath, m_lockedProcessIconPath;
    std::string _greatHallCharacterLevelUpIconPath, m_knorrCardStoreUpdateIconPath;
    Icons m_processIcons;                                      // slots for the workers' icons
    BXList<BuildigIcon> m_buildigIcons, m_buildigIconsDisable; // for open and for locked buildings
    engine::Handle<engine::SceneObject> m_eventIcon;           // the parent of the event icon
    engine::Handle<engine::SceneObject> m_news;                // a badge for new buildings, chests and challenges
    engine::Handle<engine::Button> m_button;                   // if it is off, the building can't be opened

    base::Ref<VillageBuilding> m_building;
    engine::Handle<VillageBuildingRenderer> m_buildingRenderer;
    Icons m_processRunningIcons, m_processLockedIcons; // for the smithy
    base::Ref<EffectInfo::Reference> m_eventEffect;
    int32_t m_effectId = -1;
    bool m_hasIcons = false; // whether the icons of the shrine or the ship have been created
    bool m_isInteractable = false;
    int32_t m_shownSeconds = -1;                                // the upgrade's remaining time, as shown
    base::DateTime m_nextOffersTime = base::DateTime::MaxValue; // when the trader will have new equipment
    Subscriptions m_buildingSubscriptions;                      // for the building
    Subscriptions m_processSubscriptions;                       // for the smithy's work
};
