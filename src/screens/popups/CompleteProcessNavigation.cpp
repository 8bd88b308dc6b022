#include "screens/popups/CompleteProcessNavigation.h"

#include "base/FindRow.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/PanelType.h"
#include "village/session/TutorialController.h"

using Move = CompleteProcessMoveType;
using Callback = std::function<void()>;

// ---- Steps

template <class T> static T* CurrentScreen() {
    const auto* const village = UIVillageFrontend::Current();
    return village ? dynamic_cast<T*>(village->CurrentPanel().Get()) : nullptr;
}

static void EnterBuilding(VillageBuildingType type, PanelContainer::OnShown then = nullptr) {
    VillageOverlayUpperContainer::Clear([=] { BuildingPanel::Enter(type, then); });
}

/// Leaves the current building, if any.
static void LeaveBuilding(const Callback& then) {
    CurrentScreen<BuildingPanel>() ? BuildingPanel::Leave(then) : then();
}

template <class F> static void ShowCommunications(F show) {
    VillageOverlayUpperContainer::Clear(
        [=] { SubpanelsContainer::Open<ICommunicationsPanel>(PanelType::CommunicationsPanel, show); });
}
template <class F> static void ShowChallenges(F show) {
    EnterBuilding(VillageBuildingType::Ting, [=](const engine::Handle<Panel>& panel) {
        if (auto* const ting = dynamic_cast<ITingPanel*>(panel.Get())) show(*ting);
    });
}

// ---- Routes

namespace {

struct Route {
    Move Type;
    void (*Go)(const CompleteProcessArgs& popup);
};
constexpr Route Routes[] = {
    {Move::Building, [](const CompleteProcessArgs& popup) { EnterBuilding(*popup.BuildingType); }},
    {Move::Squad,
     [](const CompleteProcessArgs&) {
         if (!PlayerTutorial().IsGreatHallCompleted()) return EnterBuilding(VillageBuildingType::GreatHall);
         VillageSubpanels::OpenIn(VillageBuildingType::GreatHall, [](auto& halves) {
             halves.ShowStartArsenalFrom(CharactersSubpanelOpenSourceType::None);
         });
     }},
    {Move::Glyphs, [](const CompleteProcessArgs&) { EnterBuilding(VillageBuildingType::Shrine); }},
    {Move::Cards, [](const CompleteProcessArgs&) { VillageSubpanels::OpenTrader(KnorrPanelState::Cards); }},
    {Move::Drakkar,
     [](const CompleteProcessArgs&) {
         VillageSubpanels::OpenIn(VillageBuildingType::Shipyard,
                                  [](auto& halves) { halves.ShowStartShipyard(ShipyardPanelState::Drakkar); });
     }},
    {Move::RegionSelection,
     [](const CompleteProcessArgs&) {
         if (!SubpanelsContainer::IsOpen(PanelType::RegionSelectionPanel))
             SubpanelsContainer::Open(PanelType::RegionSelectionPanel);
     }},
    {Move::MailClanInfo,
     [](const CompleteProcessArgs&) { ShowCommunications([](auto& screen) { screen.OpenClanInvitesSubpanel(); }); }},
    {Move::DailyTasks,
     [](const CompleteProcessArgs&) {
         LeaveBuilding([] {
             if (auto* const main = CurrentScreen<IMainVillagePanel>()) main->ShowDailyTasks();
         });
     }},
    {Move::ChallengeRewards,
     [](const CompleteProcessArgs& popup) {
         ShowChallenges([id = popup.ChallengeID.value_or(0)](auto& ting) { ting.ShowChallengeRewards(id); });
     }},
    {Move::ChallengeLeaders,
     [](const CompleteProcessArgs& popup) {
         ShowChallenges([id = popup.ChallengeID.value_or(0)](auto& ting) { ting.ShowChallengeLeaders(id); });
     }},
    {Move::Profile,
     [](const CompleteProcessArgs&) {
         VillageOverlayUpperContainer::Clear([] {
             VillageSubpanels::Open([](auto& halves) { halves.ForceShowAccount(/*showWithMailArrow*/ false); });
         });
     }},
    {Move::Friends,
     [](const CompleteProcessArgs&) {
         ShowCommunications([](auto& screen) { screen.OpenChatSubpanel(ChatChannelType::FriendList); });
     }},
};

}

bool CompleteProcessNavigation::Exists(Move type) {
    if (type != Move::RegionSelection) return type != Move::None;
    return ZR_Core::Managers::BalanceManager::Instance().CanSelectRegions(PlayerLeague().TotalBattles());
}
void CompleteProcessNavigation::NavigateTo(Move type, const CompleteProcessArgs& popup) {
    if (Exists(type)) base::FindRow(Routes, &Route::Type, type).Go(popup);
}
