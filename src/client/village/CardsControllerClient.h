#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "client/village/Forward.h"
#include "village/cards/CardsControllerBase.h"

#include <set>

namespace ZR_MultiplayerCore {
struct CmdAddCardToPlayerDesc;
class CmdApplyCardAnswerDesc;
struct CmdUpdateCardsStoreDesc;
}

/// The player's cards, and those that the host offers for sale.
class CardsControllerClient final : public CardsControllerBase {
public:
    void Init(VillageSessionBase& session, const PlayerCardsDesc& playerCardsDesc, const KnorrCardsDesc& desc,
              base::DateTime nextRefreshTime) override;
    void DeInit() override;

    ActionNative<const CardDesc&> EventCardActivate; ///< the player has used it
    /// The time when the host offers other cards for sale.
    base::DateTime NextUpdateCardsStoreTime() const { return NextRefreshTime(); }
    /// In the order in which the host sent them.
    BXList<base::Ref<VillageStoreCard>> TryGetStoreCardByCategory(CardCategory category) const;

    using CardsControllerBase::CanRefresh;
    RefreshKnorrAssortmentError CanRefresh() const { return CanRefresh(RefreshResourceType(), RefreshCost()); }
    /// Immediately requests other cards, for the price that the host demands. They arrive in its next message.
    Duskel::Async::Task<> Refresh(base::CancellationToken token);

    /// Cards with a request that the host hasn't answered yet.
    class PendingCards {
    public:
        /// Returns false if there is already a request for the card.
        bool Begin(int32_t card) { return m_cards.insert(card).second; }
        void End(int32_t card) { m_cards.erase(card); }

    private:
        std::set<int32_t> m_cards;
    };
    PendingCards InUse, InPurchase; ///< so that a double click doesn't use or buy a card twice

    void ApplyCard(CardDesc card, const CardBonusData* bonus, const CardDataForApply* choice) override;

private:
    void OnNeedUpdateCardsStore(const base::Ref<ZR_MultiplayerCore::CmdUpdateCardsStoreDesc>& store);
    void OnAddCardToPlayer(const base::Ref<ZR_MultiplayerCore::CmdAddCardToPlayerDesc>& message);
    void OnApplyCardAnswer(const base::Ref<ZR_MultiplayerCore::CmdApplyCardAnswerDesc>& answer);
    VillageSessionClient& Client() const;

    Subscriptions m_subscriptions;
};
