#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/data/balance/StoreBalance.h"
#include "game/data/records/CharacterRecords.h"
#include "village/cards/VillageStoreCard.h"
#include "village/trade/KnorrEquipmentControllerBase.h"

/// The cards of a player: in hand, at work, and for sale. The village host makes them, gives each a number, and draws
/// what it gives.
class CardsControllerBase : public base::Object {
public:
    ActionNative<const CardDesc&> EventCardAdded;
    /// A card that was for a hero, and a level of his: before a card of valor, after all others.
    ActionNative<CardType, CharacterDesc&, int32_t> EventCardActivatedOnCharacter;

    virtual void Init(VillageSessionBase& session, const PlayerCardsDesc& playerCardsDesc, const KnorrCardsDesc& desc,
                      base::DateTime nextRefreshTime);
    virtual void DeInit();
    virtual void Tick();
    virtual void Pack(VillageSessionDesc& desc) const;
    VillageSessionBase& Session() const { return *m_session; }

    // ---- In hand, by their IDs

    const BXDictionary<int32_t, CardDesc>& PlayerCards() const { return m_playerCards; }
    /// Throws Exception for a card that he hasn't.
    const CardDesc& GetPlayerCardByID(int32_t cardID) const;
    virtual void AddCardToPlayer(const CardDesc& card);
    /// Only the village host makes cards: here nothing happens.
    virtual void AddCardToPlayer(int32_t cardSettingID, CardQuality quality, int32_t count) {}
    void RemovePlayerCard(int32_t cardID) { m_playerCards.Remove(cardID); }
    /// Uses up a card in hand. The host has drawn the bonus, and the player has chosen; null for a card without such.
    /// Throws an exception, and leaves the card, where they don't fit it.
    virtual void ApplyCard(CardDesc card, const CardBonusData* bonus, const CardDataForApply* choice);

    // ---- At work, by the same IDs

    using ActiveCard = base::Ref<CardFastExpirience>;
    const BXDictionary<int32_t, ActiveCard>& ActiveCards() const { return m_activeCards; }
    // The first one, or none.
    ActiveCard TryGetActiveCardByType(int32_t settingID, CardQuality quality) const;
    ActiveCard TryGetActiveCardByType(int32_t settingID, CardQuality quality, int32_t characterDBID) const;
    /// Ends those of lower quality that the hero has.
    void Activate(const ActiveCard& card);
    void BringDatesBack(base::DateTime now);

    // ---- For sale, by their store IDs

    const BXDictionary<int32_t, base::Ref<VillageStoreCard>>& StoreCards() const { return m_storeCards; }
    base::DateTime NextRefreshTime() const { return m_nextRefreshTime; }
    /// What the host has chosen.
    void UpdateStoreCards(const BXList<StoreCard>& cards, base::DateTime nextRefreshTime, int32_t paidRefreshCount);
    /// Both may be missing: NotEnoughPremium and NotEnoughSilver added. Throws ArgumentException for another mode.
    CardBoughtResultType IsBuyCardAllowed(int32_t storeCardID, CardCostType costMode) const;
    /// Whether the trader has it, and the player can pay for it.
    bool CanBuyCard(int32_t storeCardID, CardCostType costMode) const;
    /// Pays for `card`, which the host has made. Throws an exception, and takes nothing, when none is left.
    virtual void BuyCard(int32_t storeCardID, const CardDesc& card, CardCostType costMode);

    /// Whether the player may get other cards at once.
    RefreshKnorrAssortmentError CanRefresh(ResourceType refreshResourceType, int32_t refreshCost) const;
    static const KnorrCardsBalanceDesc& BalanceDesc();
    static ResourceType RefreshResourceType() { return BalanceDesc().RefreshResourceType; }
    int32_t RefreshCost() const; ///< more each time
    int32_t PaidRefreshCount() const { return m_paidRefreshCount; }

protected:
    /// It has run out, or a better one has come.
    virtual void ActivatedCardRemove(const ActiveCard& card) { m_activeCards.Remove(card->ID); }

private:
    base::Ptr<VillageSessionBase> m_session;
    BXDictionary<int32_t, CardDesc> m_playerCards;
    BXDictionary<int32_t, ActiveCard> m_activeCards;
    BXDictionary<int32_t, base::Ref<VillageStoreCard>> m_storeCards;
    BXList<ActiveCard> m_finishedCards; // of one tick
    base::DateTime m_nextRefreshTime;
    int32_t m_paidRefreshCount = 0;
    int32_t m_lotteryAttempt = 0;
};
