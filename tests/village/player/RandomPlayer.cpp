#include "village/player/RandomPlayer.h"

#include "village/player/PlayerActions.h"
#include "village/session/GameTime.h"

static const BXList<PlayerAction>& GetAllActions() {
    static const BXList<PlayerAction> s_deeds = [] {
        BXList<PlayerAction> deeds;
        for (const auto part : {WorkshopActions(), HeroActions(), TradeActions(), TaskActions()}) deeds.AddRange(part);
        return deeds;
    }();
    return s_deeds;
}

RandomPlayer::RandomPlayer(VillageSessionBase& village, IPlayerClient& host) : m_village(village), m_host(host) {
    for (const PlayerAction& deed : GetAllActions()) m_actionCounts.Add(deed.Name, 0);
}

void RandomPlayer::DoRandomAction() {
    ActionContext place{m_village, m_host};
    const bool isSaving = GameTime().DayOfYear() % 3 != 0;
    for (size_t tries = 0; tries < 10 * GetAllActions().size(); ++tries) {
        const PlayerAction deed = BX::Core::RandomUtils::GetRandomElement(GetAllActions());
        if ((deed.SpendsMoney && isSaving) || !deed.Try(place)) continue;
        m_actionCounts[deed.Name]++;
        return;
    }
}
