/*
 * Holds the emotes that the player owns, has chosen for battles or can buy, and checks purchases
 * and replacements against these lists. Init builds them from the player's record and the balance,
 * and must run before CanBuy, which reads the session. The checks change nothing; Add and
 * ReplaceUsed do.
 */
#include "village/session/SmileyControllerBase.h"

#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageController.h"
#include "village/session/VillageSessionBase.h"

using ZR_Core::Managers::BalanceManager;

/// Returns both lists as one, without duplicates.
static BXList<SmileyType> MergeSmileys(BXList<SmileyType> smileys, const BXList<SmileyType>& others) {
    // Only the second list is checked for duplicates, and the order is kept: {A, B} and {B, C, C}
    // give {A, B, C}. Init therefore passes an empty first list to clean a single one.
    for (const SmileyType smiley : others)
        if (!smileys.Contains(smiley)) smileys.Add(smiley);
    return smileys;
}

void SmileyControllerBase::Init(VillageSessionBase& session, const SmileyDesc& smileyDesc) {
    m_session = &session;
    AllPlayerSmileys = MergeSmileys({}, smileyDesc.AllPlayerSmileys);
    UsedPlayerSmileys = MergeSmileys({}, smileyDesc.UsedPlayerSmileys);
    BuyableSmileys = MergeSmileys({}, SmileyBalanceDesc().BuyableSmileys);
    // Needs AllPlayerSmileys to be filled already.
    BuyableSmileys.RemoveAll([this](SmileyType smiley) { return AllPlayerSmileys.Contains(smiley); });
}

const ZR_Core::SmileyBalanceDesc& SmileyControllerBase::SmileyBalanceDesc() {
    return *BalanceManager::Instance().SmileyBalanceDesc;
}

BXList<SmileyType> SmileyControllerBase::AllAvailableSmileys() const {
    return MergeSmileys(AllPlayerSmileys, BuyableSmileys);
}

void SmileyControllerBase::Add(SmileyType smiley) {
    if (!AllPlayerSmileys.Contains(smiley)) AllPlayerSmileys.Add(smiley);
}

SmileyPurchaseError SmileyControllerBase::CanBuy(SmileyType smiley) const {
    if (!m_session->VillageController->HasResourceCount(ResourceType::Premium, SmileyPrice()))
        return SmileyPurchaseError::NotEnoughResources;
    // Has to come before the test for sale, because Add leaves a bought emote in BuyableSmileys.
    if (AllPlayerSmileys.Contains(smiley)) return SmileyPurchaseError::AlreadyBought;
    return BuyableSmileys.Contains(smiley) ? SmileyPurchaseError::NoError : SmileyPurchaseError::NotBuyable;
}

SmileyReplacementError
SmileyControllerBase::CanAddWithReplacementToSmileysUsedInBattle(SmileyType additionSmiley,
                                                                 SmileyType replaceableSmiley) const {
    if (!AllPlayerSmileys.Contains(additionSmiley)) return SmileyReplacementError::AdditionSmileyNotFound;
    if (!UsedPlayerSmileys.Contains(replaceableSmiley)) return SmileyReplacementError::ReplaceableSmileyNotFound;
    // Refusing an emote that is already in use keeps ReplaceUsed from putting it into two slots.
    return UsedPlayerSmileys.Contains(additionSmiley) ? SmileyReplacementError::AlreadyUsed
                                                      : SmileyReplacementError::NoError;
}
