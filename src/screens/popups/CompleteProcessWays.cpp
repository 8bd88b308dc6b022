/*
 * Finds the row for a destination in a table and runs the test or the action stored there. Exists
 * runs just the test, while Go runs the test and then the action. The actions are built from a few
 * steps that clear the overlays, enter or leave a building and open a screen. What must happen
 * after such a step is passed to it as a callback, so the rest of an action may run after Go has
 * returned.
 */
#include "screens/popups/CompleteProcessWays.h"

#include "base/RowOf.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "core/utils/Ask.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/PanelType.h"
#include "village/session/TutorialController.h"

using Move = CompleteProcessMoveType;
using Then = std::function<void()>;

// ---- Steps

template <class T> static T* CurrentScreen() {
    // Null without a village, without a current panel or if that panel isn't a T, so callers need
    // a single check.
    const auto* const village = UIVillageFrontend::Current();
    return village ? dynamic_cast<T*>(village->CurrentPanel().Get()) : nullptr;
}

// The callback copies `type` and `then`, because these parameters end with the call and the
// overlays may be cleared later.
static void GoTo(VillageBuildingType type, PanelContainer::OnShown then = nullptr) {
    VillageOverlayUpperContainer::Clear([=] { BuildingPanel::Enter(type, then); });
}

/// Out of the building, if he is in one.
static void GoOutside(const Then& then) { CurrentScreen<BuildingPanel>() ? BuildingPanel::Leave(then) : then(); }

template <class F> static void ShowCommunications(F show) {
    VillageOverlayUpperContainer::Clear(
        [=] { SubpanelsContainer::Open<ICommunicationsPanel>(PanelType::CommunicationsPanel, show); });
}
// Enters the Ting first and passes its panel to `show`. If the room that appears is another kind
// of panel, the player just stays there.
template <class F> static void ShowChallenges(F show) {
    GoTo(VillageBuildingType::Ting, [=](const engine::Handle<Panel>& room) {
        if (auto* const ting = dynamic_cast<ITingPanel*>(room.Get())) show(*ting);
    });
}

// ---- Ways

namespace {

// The test for destinations without a condition of their own.
bool Always() { return true; }
template <PanelType Type> bool HasScreen() { return SubpanelsContainer::Exists(Type); }
template <SubpanelType Type> bool HasHalf() { return VillageSubpanels::Exists(Type); }

// The screen must exist, and the player's total number of battles must satisfy the balance rules.
bool CanSelectRegion() {
    const int64_t battles = PlayersLeague().TotalBattles();
    return HasScreen<PanelType::RegionSelectionPanel>() &&
           ZR_Core::Managers::BalanceManager::Instance().CanSelectRegions(battles);
}

// Plain function pointers keep the table constexpr, so the lambdas can't capture. An action gets
// its data from the pop-up or from global functions.
struct Way {
    Move Type;
    bool (*IsThere)();
    void (*Go)(const CompleteProcessArgs& popup);
};
// Rows are found by Type. The values have gaps, such as 11 for Building and 21 for Squad, so they
// can't serve as indices. None has a row too, whose test fails. The Building row needs a pop-up
// with a BuildingType.
constexpr Way Ways[] = {
    {Move::None, [] { return false; }, [](const CompleteProcessArgs&) {}},
    {Move::Building, Always, [](const CompleteProcessArgs& popup) { GoTo(*popup.BuildingType); }},
    {Move::Squad, HasHalf<SubpanelType::DrakkarCharacters>,
     [](const CompleteProcessArgs&) {
         // Until the tutorial of the Great Hall is completed, the click just enters the building,
         // without opening the arsenal.
         if (!PlayersTutorial().IsGreatHallCompleted()) return GoTo(VillageBuildingType::GreatHall);
         VillageSubpanels::OpenIn(VillageBuildingType::GreatHall, [](auto& halves) {
             halves.ShowStartArsenalFrom(CharactersSubpanelOpenSourceType::None);
         });
     }},
    {Move::Glyphs, Always, [](const CompleteProcessArgs&) { GoTo(VillageBuildingType::Shrine); }},
    {Move::Cards, HasHalf<SubpanelType::KnorrCardsStore>,
     [](const CompleteProcessArgs&) { VillageSubpanels::OpenTrader(KnorrPanelState::Cards); }},
    {Move::Drakkar, HasHalf<SubpanelType::ShipyardSupplies>,
     [](const CompleteProcessArgs&) {
         VillageSubpanels::OpenIn(VillageBuildingType::Shipyard,
                                  [](auto& halves) { halves.ShowStartShipyard(ShipyardPanelState::Drakkar); });
     }},
    {Move::RegionSelection, CanSelectRegion,
     [](const CompleteProcessArgs&) {
         // If the screen is already open, it stays as it is.
         if (!SubpanelsContainer::IsOpen(PanelType::RegionSelectionPanel))
             SubpanelsContainer::Open(PanelType::RegionSelectionPanel);
     }},
    {Move::MailClanInfo, HasScreen<PanelType::CommunicationsPanel>,
     [](const CompleteProcessArgs&) { ShowCommunications([](auto& screen) { screen.OpenClanInvitesSubpanel(); }); }},
    {Move::DailyTasks, HasScreen<PanelType::DailyTasksPanel>,
     [](const CompleteProcessArgs&) {
         // The main village screen shows the tasks, so it is looked up after leaving the building.
         // Before that, the current screen would still be the building's.
         GoOutside([] {
             if (auto* const main = CurrentScreen<IMainVillagePanel>()) main->ShowDailyTasks();
         });
     }},
    {Move::ChallengeRewards, Always,
     [](const CompleteProcessArgs& popup) {
         // Copies the ID, because the callback may run when the pop-up's arguments are gone.
         // Without an ID, the Ting gets 0.
         ShowChallenges([id = popup.ChallengeID.value_or(0)](auto& ting) { ting.ShowChallengeRewards(id); });
     }},
    {Move::ChallengeLeaders, Always,
     [](const CompleteProcessArgs& popup) {
         ShowChallenges([id = popup.ChallengeID.value_or(0)](auto& ting) { ting.ShowChallengeLeaders(id); });
     }},
    {Move::Profile, HasHalf<SubpanelType::ProfileAccount>,
     [](const CompleteProcessArgs&) {
         VillageOverlayUpperContainer::Clear(
             [] { VillageSubpanels::Open([](auto& halves) { halves.ForceShowAccount(false); }); });
     }},
    {Move::Friends, HasScreen<PanelType::CommunicationsPanel>,
     [](const CompleteProcessArgs&) {
         ShowCommunications([](auto& screen) { screen.OpenChatSubpanel(ChatChannelType::FriendList); });
     }},
    {Move::ClanChat, HasScreen<PanelType::CommunicationsPanel>,
     [](const CompleteProcessArgs&) {
         ShowCommunications([](auto& screen) { screen.OpenChatSubpanel(ChatChannelType::Clan); });
     }},
};

}

bool CompleteProcessWays::Exists(Move type) { return base::RowOf(Ways, &Way::Type, type).IsThere(); }
// Repeats the test, so going to None or to a destination that isn't available does nothing.
void CompleteProcessWays::Go(Move type, const CompleteProcessArgs& popup) {
    const Way& way = base::RowOf(Ways, &Way::Type, type);
    if (way.IsThere()) way.Go(popup);
}
