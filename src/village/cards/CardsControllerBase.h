#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/data/balance/StoreBalance.h"
#include "game/data/records/CharacterRecords.h"
#include "village/cards/VillageStoreCard.h"
#include "village/trade/KnorrEquipmentControllerBase.h"

/// The cards of a player: in hand, active and for sale. The village host creates them, assigns their IDs and draws
/// their bonuses.
class CardsControllerBase : public base::Object {
public:
    ActionNative<const CardDesc&> EventCardAdded;
    /// The type of a card that was used on a hero, the hero, and the hero's level. Valor cards can raise the level, but
    /// report the previous one.
    ActionNative<CardType, CharacterDesc&, int32_t> EventCardActivatedOnCharacter;

    virtual void Init(VillageSessionBase& session, const PlayerCardsDesc& playerCardsDesc, const KnorrCardsDesc& desc,
                      base::DateTime nextRefreshTime);
    virtual void DeInit();
    virtual void Tick();
    virtual void Pack(VillageSessionDesc& desc) const;
    VillageSessionBase& Session() const { return *m_session; }

    // ---- In hand, by ID

    const BXDictionary<int32_t, CardDesc>& PlayerCards() const { return m_playerCards; }
    /// Throws Exception if the player doesn't have the card.
    const CardDesc& GetPlayerCardByID(int32_t cardID) const;
    virtual void AddCardToPlayer(const CardDesc& card);
    /// Does nothing here, since only the village host creates cards.
    virtual void AddCardToPlayer(int32_t cardSettingID, CardQuality quality, int32_t count) {}
    void RemovePlayerCard(int32_t cardID) { m_playerCards.Remove(cardID); }
    /// Uses a card in hand. The host has picked the bonus, and the player has made the choice; both are null for cards
    /// without them. Throws an exception and keeps the card if the bonus or the choice doesn't fit.
    virtual void ApplyCard(CardDesc card, const CardBonusData* bonus, const CardDataForApply* choice);

    // ---- Active, by the same IDs

    using ActiveCard = base::Ref<CardFastExpirience>;
    const BXDictionary<int32_t, ActiveCard>& ActiveCards() const { return m_activeCards; }
    // Return the first match, or null.
    ActiveCard TryGetActiveCardByType(int32_t settingID, CardQuality quality) const;
    ActiveCard TryGetActiveCardByType(int32_t settingID, CardQuality quality, int32_t characterDBID) const;
    /// Also ends the hero's active cards of lower quality.
    void Activate(const ActiveCard& card);
    /// Limits dates that were set while the clock was wrong.
    void ClampFutureDates(base::DateTime now);

    // ---- For sale, by store ID

    const BXDictionary<int32_t, base::Ref<VillageStoreCard>>& StoreCards() const { return m_storeCards; }
    base::DateTime NextRefreshTime() const { return m_nextRefreshTime; }
    /// Replaces the cards with those that the host has chosen.
    void UpdateStoreCards(const BXList<StoreCard>& cards, base::DateTime nextRefreshTime, int32_t paidRefreshCount);
    /// If both gold and silver are missing, returns the sum of the two errors. Throws ArgumentException for an unknown
    /// mode.
    CardBoughtResultType IsBuyCardAllowed(int32_t storeCardID, CardCostType costMode) const;
    /// True if the trader has the card and the player can pay for it.
    bool CanBuyCard(int32_t storeCardID, CardCostType costMode) const;
    /// Pays for `card`, which the host has created. If the trader has none left, throws an exception and takes no
    /// money.
    virtual void BuyCard(int32_t storeCardID, const CardDesc& card, CardCostType costMode);

    /// Whether the player can get new cards immediately.
    RefreshKnorrAssortmentError CanRefresh(ResourceType refreshResourceType, int32_t refreshCost) const;
    static const KnorrCardsBalanceDesc& BalanceDesc();
    static ResourceType RefreshResourceType() { return BalanceDesc().RefreshResourceType; }
    int32_t RefreshCost() const; ///< rises with each refresh
    int32_t PaidRefreshCount() const { return m_paidRefreshCount; }

protected:
    /// Called when the card has expired, or was replaced by a better one.
    virtual void ActivatedCardRemove(const ActiveCard& card) { m_activeCards.Remove(card->ID); }

private:
    base::Ptr<VillageSessionBase> m_session;
    BXDictionary<int32_t, CardDesc> m_playerCards;
    BXDictionary<int32_t, ActiveCard> m_activeCards;
    BXDictionary<int32_t, base::Ref<VillageStoreCard>> m_storeCards;
    BXList<ActiveCard> m_finishedCards; // in the current tick
    base::DateTime m_nextRefreshTime;
    int32_t m_paidRefreshCount = 0;
    int32_t m_lotteryAttempt = 0; // stored, but not used at the moment
};
