/*
 * Decides whether hints about news, versions, arenas, league rewards and new buildings still
 * apply, and records which ones the player has seen. The IsActive methods read the profile, the
 * village or the league at each call. One-time notifications and buildings share one list of
 * viewed IDs, so an ID must differ from the building names. TryShow runs in OnInit and again when
 * the settings change or the league timer runs out.
 */
#include "screens/shared/Notifications.h"

#include "app/device/BXInfoHelperCombo.h"
#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/routine/Time.h"
#include "game/balance/BalanceManager.h"
#include "ui/manager/UIManager.h"
#include "village/session/TutorialController.h"

using ZR_Core::Managers::BalanceManager;

namespace ZR_Client::UI {

DESCRIBE(Notification, Base<UIBehaviourBase>, _control, _affectByAnyClick)
DESCRIBE(OneTimeNotification, Base<Notification>, _type)
DESCRIBE(UpdateNotification, Base<OneTimeNotification>, _version)
DESCRIBE(PlayArenaNotification, Base<Notification>, _arenaType)
DESCRIBE(LeagueRewardsNotification, Base<Notification>)

void Notification::OnInit() {
    if (_control) m_subscriptions.Add(_control->EventClick, Method<&Notification::OnClick>(this));
    if (_affectByAnyClick)
        m_subscriptions.Add(UIManager::Instance().ControlInput().EventControlDown,
                            Method<&Notification::OnAnyControlDown>(this));
    TryShow();
}

void Notification::OnClick() {
    // A click that arrives while the object or a parent is hidden must not count as a view.
    if (!GetObject().IsActiveInHierarchy()) return;
    GetObject().SetActive(false);
    View();
}

// Returns a reference, so that additions go straight into the profile's settings.
static BXList<std::string>& ViewedIDs() { return Profile::Instance().MiscSettings.ViewedNewsNotifications; }

bool OneTimeNotification::IsActive() const { return !ViewedIDs().Contains(Id()); }
void OneTimeNotification::View() {
    if (!ViewedIDs().Contains(Id())) ViewedIDs().Add(Id());
}

bool UpdateNotification::IsActive() const {
    // _version is a prefix: "1.2" also covers the bundle version "1.2.5".
    return OneTimeNotification::IsActive() && BXInfoHelperCombo::BundleVersion().starts_with(_version);
}
void UpdateNotification::UpdateSettings(OneTimeNotificationType type, std::string version) {
    _type = type;
    _version = std::move(version);
    // The check in OnInit may have used the previous type and version.
    TryShow();
}

/// Players who have completed the building's lesson know the building, even if they did so on another device.
bool NewBuilding::IsNew(VillageBuildingType building) {
    const int32_t lesson = BalanceManager::Instance().GetTutorialPackageIdForOpen(building);
    // A building without a lesson in the player's tutorial is never new.
    return PlayerTutorial().HasTutorialPackage(lesson) &&
           !PlayerTutorial().IsTutorialFinished(lesson, /*inProgress*/ false) &&
           PlayerTutorial().IsBuildingAvailable(building) && !ViewedIDs().Contains(base::EnumText(building));
}
void NewBuilding::MarkVisited(VillageBuildingType building) {
    // Checking IsNew first avoids duplicate entries, and a visit before the building is available
    // isn't stored, so the building can still become new later.
    if (IsNew(building)) ViewedIDs().Add(base::EnumText(building));
}

bool PlayArenaNotification::IsActive() const {
    const auto& village = ::Village();
    return village.PlayerStatisticDesc.GetTotalBattlesAtArena(_arenaType) == 0;
}

bool LeagueRewardsNotification::IsActive() const {
    // AnyLeague accepts a reward of any league; without claimable rewards the result is false.
    return PlayerLeague().ClaimableRewards().Exists(
        [this](const auto& reward) { return m_league == AnyLeague || reward.League == m_league; });
}

void LeagueRewardsNotification::Tick() {
    // Counts down by the frame time: 0.02 left minus a frame of 0.03 gives -0.01, so the check
    // runs and the delay restarts at 1.
    if ((m_updateDelay -= engine::Time::FrameTime()) > 0) return;
    m_updateDelay = 1;
    TryShow();
}

}
