/*
 * Keeps trying random actions from the joined lists until one succeeds, and counts it by name. The
 * counts start at 0 for each action, so those never carried out are listed too.
 */
#include "village/player/RandomPlayer.h"

#include "village/player/PlayerActions.h"
#include "village/session/GameTime.h"

static const BXList<PlayerAction>& GetAllActions() {
    static const BXList<PlayerAction> s_actions = [] {
        BXList<PlayerAction> actions;
        for (const auto part : {WorkshopActions(), HeroActions(), TradeActions(), TaskActions()})
            actions.AddRange(part);
        return actions;
    }();
    return s_actions;
}

RandomPlayer::RandomPlayer(VillageSessionBase& village, IPlayerClient& client) : m_village(village), m_client(client) {
    for (const PlayerAction& action : GetAllActions()) m_actionCounts.Add(action.Name, 0);
}

void RandomPlayer::DoRandomAction() {
    ActionContext context{m_village, m_client};
    const bool isSaving = GameTime().DayOfYear() % 3 != 0;
    // The same action can be drawn repeatedly, so the limit ends the search if nothing is
    // possible; then no count changes.
    for (size_t tries = 0; tries < 10 * GetAllActions().size(); ++tries) {
        const PlayerAction action = BX::Core::RandomUtils::GetRandomElement(GetAllActions());
        if ((action.IsSkippedWhileSavingMoney && isSaving) || !action.Try(context)) continue;
        m_actionCounts[action.Name]++;
        return;
    }
}
