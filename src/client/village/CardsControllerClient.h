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

/// The player's cards, and those that the host has for sale.
class CardsControllerClient final : public CardsControllerBase {
public:
    void Init(VillageSessionBase& session, const PlayerCardsDesc& playerCardsDesc, const KnorrCardsDesc& desc,
              base::DateTime nextRefreshTime) override;
    void DeInit() override;

    ActionNative<const CardDesc&> EventCardActivate; ///< he has used it
    /// The time at which the host has other cards for sale.
    base::DateTime NextUpdateCardsStoreTime() const { return NextRefreshTime(); }
    /// The last one is the newest.
    BXList<base::Ref<VillageStoreCard>> TryGetStoreCardByCategory(CardCategory category) const;

    using CardsControllerBase::CanRefresh;
    RefreshKnorrAssortmentError CanRefresh() const { return CanRefresh(RefreshResourceType(), RefreshCost()); }
    /// Asks for other cards at once, for what the host says. They come with his next message.
    Duskel::Async::Task<> Refresh(base::CancellationToken token);

    /// Cards about which the host is asked, until he has answered.
    class Asked {
    public:
        /// False while he is asked about it already.
        bool Begin(int32_t card) { return m_cards.insert(card).second; }
        void End(int32_t card) { m_cards.erase(card); }

    private:
        std::set<int32_t> m_cards;
    };
    Asked InUse, InPurchase; ///< nobody uses a card twice, and one for sale may be the last

    void ApplyCard(CardDesc card, const CardBonusData* bonus, const CardDataForApply* choice) override;

private:
    void OnNeedUpdateCardsStore(const base::Ref<ZR_MultiplayerCore::CmdUpdateCardsStoreDesc>& store);
    void OnAddCardToPlayer(const base::Ref<ZR_MultiplayerCore::CmdAddCardToPlayerDesc>& message);
    void OnApplyCardAnswer(const base::Ref<ZR_MultiplayerCore::CmdApplyCardAnswerDesc>& answer);
    VillageSessionClient& Client() const;

    Subscriptions m_subscriptions;
};
