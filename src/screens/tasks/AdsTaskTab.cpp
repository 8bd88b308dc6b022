/*
 * Builds the rows of the advert tab and turns their buttons into player actions. The AdsController
 * of the player's session owns the adverts, and each row keeps a copy of its own. The controller's
 * two events lead to UpdateScrollItems and UpdateOffer, which copy the current records into the
 * rows again. Fill must run before there are rows to update, and the list hands the rows over
 * through callbacks, so both update methods cope with rows that don't exist yet.
 */
#include "screens/tasks/AdsTaskTab.h"

#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/battle/session/HostLog.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/RewardActions.h"
#include "engine/template/Instantiate.h"
#include "game/data/kinds/RewardTypes.h"
#include "protocol/metagame/AdvertCommands.h"
#include "services/adverts/IAdverts.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/PanelExtentions.h"
#include "village/session/GameTime.h"
#include "village/trade/AdsController.h"
#include "village/trade/AdvertisementReward.h"

using namespace ZR_MultiplayerCore;
using ZR_Client::Utils::StringUtils;

DESCRIBE(AdTaskScrollItem, Base<ZRScrollListItem>, _numberText, _watchButtonDummy, _collectButtonDummy,
         _rewardTakenDummy, _rewardsHolder, _defaultRewardTemplate, _runeRewardTemplate,
         OPERATION(OnWatchAdButtonClicked), OPERATION(OnCollectButtonClicked))
DESCRIBE(AdsTaskTab, Base<UITabBehaviour>, _scrollList, _itemPrototype, m_offerPrototype, _timeToRefresh,
         m_attentionIcon)

static const ZR_Core::AdsDesc& Adverts() { return PlayerSession().AdsController->Desc(); }

// ---- An advert

void AdTaskScrollItem::UpdateInfo(const ZR_Core::AdDesc& ad, std::optional<int32_t> number) {
    // Both are kept for the button handlers, which run later. Whether there is a number also
    // decides there between the series and the offer.
    m_ad = ad;
    m_number = number;
    _numberText->SetText(number ? base::ToText(*number) : "");
    ShowRewards();
    // At most one of the three is active: an advert goes from watch to collect to taken. One that
    // isn't available shows none of them, whatever its other flags say.
    _watchButtonDummy->SetActive(ad.Available && !ad.Viewed);
    _collectButtonDummy->SetActive(ad.Available && ad.Viewed && !ad.RewardCollected);
    _rewardTakenDummy->SetActive(ad.Available && ad.Viewed && ad.RewardCollected);
}

// Rows are updated repeatedly, so the old rewards go first. The loop ends only because DestroyNow
// removes the child at once; with a deferred removal the count would never fall.
void AdTaskScrollItem::ShowRewards() {
    while (_rewardsHolder->ChildCount() > 0) engine::DestroyNow(_rewardsHolder->Child(0));
    for (const ZR_Core::RewardDesc& reward : m_ad.Rewards) {
        const auto& source = reward.Type() == RewardType::Runes ? _runeRewardTemplate : _defaultRewardTemplate;
        engine::Instantiate(*source, {.Parent = _rewardsHolder}).SetInfo(reward);
    }
}

void AdTaskScrollItem::OnWatchAdButtonClicked() {
    using namespace ZR_Core::Analytics;
    const AnalyticsAdType type = m_number ? AnalyticsAdType::Streak : AnalyticsAdType::Offer;
    HostLog::SendLogEventToHost("modern_advertisement", {{"type", base::EnumText(type)},
                                                         {"details", base::ToJson(AdvertisementRewardDetails(m_ad))},
                                                         {"action", "Begin"}});
    // Captures the number by value and not the row, because UpdateOffer can clear the list and its
    // rows while the advert runs.
    UIManager::ShowAd([number = m_number] {
        if (!HasVillage()) return; // it may have closed while the advert ran
        number ? PlayerActions::WatchAdvert(*number) : PlayerActions::WatchOfferedAdvert();
    });
}

void AdTaskScrollItem::OnCollectButtonClicked() {
    m_number ? PlayerActions::CollectAdvertReward(*m_number) : PlayerActions::CollectOfferedAdvertReward();
}

// ---- List

static bool HasOffer() {
    const auto offer = PlayerSession().AdsController->GetAdOffer();
    return offer && offer->Desc.Available;
}

bool AdsTaskTab::HasAdverts() {
    return BX::Core::SingletonManual<IAdverts>::Instance() && (HasOffer() || !Adverts().StreakAds.empty());
}

bool AdsTaskTab::HasAdvertToWatch() {
    const auto canWatch = [](const ZR_Core::AdDesc& ad) {
        return AdsController::ValidateAdToWatch(ad) == AdsController::WatchAdError::None;
    };
    // HasAdverts comes first, so nothing counts as watchable without an advert service. OfferAd is
    // considered only while HasOffer is true.
    return HasAdverts() && ((HasOffer() && canWatch(Adverts().OfferAd)) ||
                            Adverts().StreakAds.Exists([&](const auto& ad) { return canWatch(*ad); }));
}

void AdsTaskTab::OnInit() {
    UITabBehaviour::OnInit();
    m_subscriptions.Add(PlayerSession().AdsController->EventOnAdStreakUpdated,
                        Method<&AdsTaskTab::UpdateScrollItems>(this));
    m_subscriptions.Add(PlayerSession().AdsController->EventOnAdOfferUpdated,
                        [this](const ZR_Core::AdDesc&) { UpdateOffer(); });
    PanelExtentions::BeginUpdateText(*Panel(), *_timeToRefresh, [] {
        return StringUtils::Duration(Adverts().TimeToRestoreStreak(AdsController::BalanceDesc(), GameTime()));
    });
}

void AdsTaskTab::OnDeInit() { Clear(); }

void AdsTaskTab::Clear() {
    _scrollList->Clear();
    m_items.Clear();
    m_hasOfferRow = false;
}

void AdsTaskTab::SetState() {
    UITabBehaviour::SetState();
    // This also runs when the tab is switched off, which must not count as seeing the offer.
    if (!Toggled()) return;
    PlayerActions::ViewOfferedAdvert();
    UpdateOffer();
}

void AdsTaskTab::Fill() {
    // Must be set before UpdateOffer is called below. Otherwise that would find an offer without a
    // row, clear the list and call Fill again.
    m_hasOfferRow = HasOffer();
    if (m_hasOfferRow)
        _scrollList->AddItems<AdTaskScrollItem>(m_offerPrototype->GetObject(), 1,
                                                [this](AdTaskScrollItem& item) { m_offerRow = item; });
    _scrollList->AddItems<AdTaskScrollItem>(_itemPrototype->GetObject(), Adverts().StreakAds.Count(),
                                            [this](AdTaskScrollItem& item) { m_items.Add(item); });
    UpdateScrollItems();
    UpdateOffer();
}

/// Adds the offer's row if the first offer arrives after the list was filled. The row stays after the player has
/// claimed the reward.
void AdsTaskTab::UpdateOffer() {
    // While m_items is empty, the list hasn't been filled yet, and the first Fill will add the
    // offer's row itself.
    if (HasOffer() && !m_hasOfferRow && !m_items.empty()) {
        Clear();
        return Fill();
    }
    m_attentionIcon->SetActive(HasOffer() && !Adverts().OfferViewed);
    if (m_offerRow) m_offerRow->UpdateInfo(Adverts().OfferAd, {});
}

/// The host may have added adverts since the list was filled.
void AdsTaskTab::UpdateScrollItems() {
    const auto& ads = Adverts().StreakAds;
    // Stops at the shorter of the two lists. With 5 adverts and 3 rows, the rows get adverts 0 to
    // 2 and show the numbers 1 to 3.
    for (int32_t i = 0; i < std::min(ads.Count(), m_items.Count()); ++i) m_items[i]->UpdateInfo(*ads[i], i + 1);
}
