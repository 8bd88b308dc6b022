/*
 * Narrows the arena types down to those that get a card and those the player can pick now, and
 * takes the range of battle lengths from the second group. Cards depend on the display flag and
 * the development switch, while selection asks for settings, a sufficient level and room for the
 * online group. The lists are computed anew on each call, so they follow changes of level and
 * group size.
 */
#include "screens/queue/ArenaSelectorUtils.h"

#include "app/launch/ZRApplication.h"
#include "app/profile/SmallSettings.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/GroupActions.h"
#include "game/balance/BalanceManager.h"
#include "village/session/TutorialController.h"

using namespace ZR::MetagameService;
using ZR_Client::UI::Common::SelectedStorage;
using ZR_Core::Managers::BalanceManager;

static bool IsForPlayers(ArenaType arena) { return ZRApplication::IsDevelopmentEnabled() || !IsDevelopmentOnly(arena); }

BXList<ArenaType> ArenaSelectorUtils::DisplayableArenaTypes() {
    auto arenas =
        ArenaTypes().FindAll([](ArenaType arena) { return !IsDisplayDisabled(arena) && IsForPlayers(arena); });
    // The sort is stable, so arenas with the same Order keep their sequence from ArenaTypes().
    std::ranges::stable_sort(arenas, {}, Order);
    return arenas;
}

BXList<ArenaType> ArenaSelectorUtils::SelectableArenas() { return ArenaTypesEnabled().FindAll(IsSelectableArena); }

/// Installs the function that selects arenas for players who haven't chosen any yet: all that they can select.
static const auto registeredSelectableArenas = SelectedStorage::SelectableArenas = [] {
    // Without a village there is no level or group to check, so just the development filter
    // applies.
    return HasVillage() ? ArenaSelectorUtils::SelectableArenas() : ArenaTypesEnabled().FindAll(IsForPlayers);
};

bool ArenaSelectorUtils::IsSelectableArena(ArenaType arena) {
    const auto* const settings = BalanceManager::Instance().BattleSettings.Find(arena);
    if (!settings || !IsForPlayers(arena)) return false;
    // With a limit of 3 players per team, a group of 3 passes and a group of 4 doesn't.
    return PlayerTutorial().IsArenaTypeAvailable(arena, Village().Level()) &&
           (*settings)->MaxPlayersPerTeam >= PlayerActions::OnlineGroupSize();
}

ArenaSelectorUtils::BattleTimes ArenaSelectorUtils::CalculateBattleTimes() {
    BXList<float> minutes;
    // The lookup by key relies on IsSelectableArena having dropped arenas without settings.
    for (const ArenaType arena : SelectableArenas())
        minutes.Add(BalanceManager::Instance().BattleSettings[arena]->BattleTime / 60);
    // minmax must not get an empty range. The zeros returned here make RandomArenaView::Duration()
    // show "-".
    if (minutes.empty()) return {};
    const auto [shortest, longest] = std::ranges::minmax(minutes);
    return {shortest, longest};
}

bool ArenaSelectorUtils::IsNovice() { return PlayerLeague().League()->IsNovice(); }
