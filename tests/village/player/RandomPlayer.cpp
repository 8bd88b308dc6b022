#include "village/player/RandomPlayer.h"

#include "village/player/Deeds.h"
#include "village/session/GameTime.h"

static const BXList<Deed>& AllDeeds() {
    static const BXList<Deed> s_deeds = [] {
        BXList<Deed> deeds;
        for (const auto part : {WorkshopDeeds(), HeroDeeds(), TradeDeeds(), TaskDeeds()}) deeds.AddRange(part);
        return deeds;
    }();
    return s_deeds;
}

RandomPlayer::RandomPlayer(VillageSessionBase& village, IPlayersClient& host) : m_village(village), m_host(host) {
    for (const Deed& deed : AllDeeds()) m_deeds.Add(deed.Name, 0);
}

void RandomPlayer::Act() {
    Place place{m_village, m_host};
    const bool isSaving = GameTime().DayOfYear() % 3 != 0;
    for (size_t tries = 0; tries < 10 * AllDeeds().size(); ++tries) {
        const Deed deed = BX::Core::RandomUtils::GetRandomElement(AllDeeds());
        if ((deed.IsSpending && isSaving) || !deed.Try(place)) continue;
        m_deeds[deed.Name]++;
        return;
    }
}
