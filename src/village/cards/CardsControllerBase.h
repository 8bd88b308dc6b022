#pragma once

#include "game/data/records/Cards.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

/// The cards of a player: in hand, at work, and for sale.
class CardsControllerBase : public base::Object {
public:
    virtual void Init(VillageSessionBase& session, const PlayerCardsDesc& playerCardsDesc, const KnorrCardsDesc& desc,
                      base::DateTime nextRefreshTime) {}
    virtual void DeInit() {}
    virtual void Tick() {}
    virtual void Pack(VillageSessionDesc& desc) const {}

    /// Only the village host makes cards: here nothing happens.
    virtual void AddCardToPlayer(int32_t cardSettingID, CardQuality quality, int32_t count) {}
};
