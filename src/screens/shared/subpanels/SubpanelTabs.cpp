/*
 * Opens a half of the great hall when its tab is clicked, and marks the tab if the ship's crew
 * could be improved. CanImproveCrew decides about the mark each time the tab appears and after
 * village events that can change the result. The trader and profile tabs only have their fields
 * described here.
 */
#include "screens/shared/subpanels/SubpanelTabs.h"

#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/VillageMetascore.h"
#include "village/items/InventoryEquip.h"

DESCRIBE(ArsenalTab, Base<UIBehaviourBase>, _panelSide, _subpanelType, m_mark)
DESCRIBE(KnorrTabBehaviour, Base<UIToggleBehaviour>, _state)
DESCRIBE(ProfileTabBehaviour, Base<UIToggleBehaviour>, _type)

void ArsenalTab::OnInit() {
    m_subscriptions.Add(Control()->EventClick, Method<&ArsenalTab::Open>(this));
    if (!m_mark) return;
    SubscribeToPanel();
    // Accepts any arguments, so that one handler fits all four events.
    const auto update = [this](auto&&...) { UpdateMark(); };
    m_subscriptions.Add(Village().Arsenal().EventCharactersChanged, update);
    m_subscriptions.Add(Village().Arsenal().EventCharacterLevelIncreased, update);
    m_subscriptions.Add(Village().InventoryEquip->EventItemEquipped, update);
    m_subscriptions.Add(Village().EventAdditionalCharacterSlotsCountChanged, update);
}

/// True if the strongest character isn't on the ship, or if the ship has space for a character that raids don't need.
/// The strength of new characters is 0 until they get dice or forged equipment. Until then, their level is compared.
static bool CanImproveCrew() {
    const Arsenal& arsenal = Village().Arsenal();
    // Both stay 0 for an empty ship, so a raider with a strength or level above 0 then counts as
    // missing.
    int32_t shipMetascore = 0, shipLevel = 0;
    for (const auto& [id, hero] : arsenal.DrakkarCharacters()) {
        shipMetascore = std::max(shipMetascore, MetascoreOf(Village(), *hero));
        shipLevel = std::max(shipLevel, hero->Level());
    }
    const bool isStrongestMissing = std::ranges::any_of(arsenal.RaidCharacters(), [&](const auto& raider) {
        const int32_t metascore = MetascoreOf(Village(), *raider.Value);
        return metascore > shipMetascore || (metascore == 0 && raider.Value->Level() > shipLevel);
    });
    // With a minimum of 3 and space on the ship, 4 raiders set the mark even if none is stronger,
    // but 3 don't. While raids aren't available, a single raider is enough.
    const int32_t neededRaiders = Village().IsRaidAvalible() ? Balance().GeneralSettings->MinCharactersCountForRaid : 0;
    return isStrongestMissing || (!arsenal.DrakkarIsFull() && arsenal.RaidCharactersCount() > neededRaiders);
}
void ArsenalTab::UpdateMark() {
    if (m_mark) m_mark->SetActive(CanImproveCrew());
}

void ArsenalTab::Open() const {
    // Does nothing while there are no current VillageSubpanels.
    if (auto* const halves = VillageSubpanels::Current()) halves->ShowArsenalTab(_panelSide, _subpanelType);
}
