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
    /// When the host has other cards for sale.
    base::DateTime NextUpdateCardsStoreTime() const { return NextRefreshTime(); }
    /// The last one is the newest.
    BXList<base::Ref<VillageStoreCard>> TryGetStoreCardByCategory(CardCategory category) const;

    using CardsControllerBase::CanRefresh;
    RefreshKnorrAssortmentError CanRefresh() const { return CanRefresh(RefreshResourceType(), RefreshCost()); }
    /// Other cards at once, for what the host says. They come with his next message.
    Duskel::Async::Task<> Refresh(base::CancellationToken token);

    /// False while the host is asked about it already: nobody uses a card twice.
    bool BeginToUse(int32_t card) { return m_inUse.insert(card).second; }
    /// The same for one that the host has for sale: it may be the last.
    bool BeginToBuy(int32_t storeCard) { return m_inPurchase.insert(storeCard).second; }
    void EndPurchase(int32_t storeCard) { m_inPurchase.erase(storeCard); }
    void ApplyCard(CardDesc card, const CardBonusData* bonus, const CardDataForApply* choice) override;

private:
    void OnNeedUpdateCardsStore(const base::Ref<ZR_MultiplayerCore::CmdUpdateCardsStoreDesc>& store);
    void OnAddCardToPlayer(const base::Ref<ZR_MultiplayerCore::CmdAddCardToPlayerDesc>& message);
    void OnApplyCardAnswer(const base::Ref<ZR_MultiplayerCore::CmdApplyCardAnswerDesc>& answer);
    VillageSessionClient& Client() const;

    std::set<int32_t> m_inUse, m_inPurchase; // until the host has answered
    Subscriptions m_subscriptions;
};
