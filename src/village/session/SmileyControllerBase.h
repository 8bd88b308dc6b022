#pragma once

#include "game/data/balance/VillageBalance.h"
#include "game/data/records/Progress.h"
#include "village/Forward.h"

ENUM(SmileyPurchaseError, int32_t, NoError, NotEnoughResources, AlreadyBought, NotBuyable)
ENUM(SmileyReplacementError, int32_t, NoError, AdditionSmileyNotFound, ReplaceableSmileyNotFound, AlreadyUsed)

/// The player's emotes, and those for sale. Lists have no duplicates.
class SmileyControllerBase : public base::Object {
public:
    BXList<SmileyType> AllPlayerSmileys;
    BXList<SmileyType> UsedPlayerSmileys; ///< chosen for battles
    BXList<SmileyType> BuyableSmileys;    ///< for sale at login; the player may have bought some since then

    virtual void Init(VillageSessionBase& session, const SmileyDesc& smileyDesc);
    virtual void DeInit() { m_session = nullptr; }
    void Tick() {}
    virtual void Pack(SmileyDesc& desc) const { desc = {AllPlayerSmileys, UsedPlayerSmileys}; }

    static const ZR_Core::SmileyBalanceDesc& SmileyBalanceDesc();
    static int32_t SmileyPrice() { return SmileyBalanceDesc().PremiumCost; }
    /// The player's emotes, and those for sale.
    BXList<SmileyType> AllAvailableSmileys() const;

    void Add(SmileyType smiley);
    SmileyPurchaseError CanBuy(SmileyType smiley) const;
    /// Whether the player can replace one emote with another for battles.
    SmileyReplacementError CanAddWithReplacementToSmileysUsedInBattle(SmileyType additionSmiley,
                                                                      SmileyType replaceableSmiley) const;
    /// `chosen` gets the slot of `previous`.
    void ReplaceUsed(SmileyType previous, SmileyType chosen) {
        if (auto* const slot = UsedPlayerSmileys.Find([=](SmileyType used) { return used == previous; }))
            *slot = chosen;
    }

protected:
    base::Ptr<VillageSessionBase> m_session;
};
