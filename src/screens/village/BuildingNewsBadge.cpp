/*
 * Shows a badge on a building's sign while the building has something new, by checking on every
 * tick instead of subscribing to events.
 */
#include "screens/village/BuildingNewsBadge.h"

#include "base/Describe.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "village/buildings/Videzevud.h"

DESCRIBE(BuildingNewsBadge, Base<UIBehaviourBase>, m_badge)

static bool HasNews(VillageBuildingType building) {
    switch (building) {
    case VillageBuildingType::Videzevud: return Village().Videzevud().AllChests().Exists(CanOpen);
    case VillageBuildingType::Ting: return PlayersChallenges().HasChallengesToView();
    default: return false;
    }
}

void BuildingNewsBadge::Tick() {
    const auto& building = m_sign->Building();
    // The order matters: the building may be null, and news is looked up only while the sign is
    // visible.
    m_badge->SetActive(building && m_sign->ShowDummy()->IsActive() && HasNews(building->BuildingType()));
}
