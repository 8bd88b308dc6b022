#include "screens/tasks/AdsTaskTab.h"

#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/battle/session/HostLog.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/deeds/RewardDeeds.h"
#include "engine/template/Instantiate.h"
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
DESCRIBE(AdsTaskTab, Base<UITabBehaviour>, _scrollList, _itemPrototype, _timeToRefresh)

static const ZR_Core::AdsDesc& Adverts() { return PlayersSession().AdsController->Desc(); }

// ---- An advert

void AdTaskScrollItem::UpdateInfo(const ZR_Core::AdDesc& ad, int32_t index) {
    m_ad = ad;
    m_index = index;
    _numberText->SetText(base::ToText(index));
    ShowRewards();
    _watchButtonDummy->SetActive(ad.Available && !ad.Viewed);
    _collectButtonDummy->SetActive(ad.Available && ad.Viewed && !ad.RewardCollected);
    _rewardTakenDummy->SetActive(ad.Available && ad.Viewed && ad.RewardCollected);
}

void AdTaskScrollItem::ShowRewards() {
    while (_rewardsHolder->ChildCount() > 0) engine::DestroyNow(_rewardsHolder->Child(0));
    for (const ZR_Core::RewardDesc& reward : m_ad.Rewards) {
        const auto& source = reward.Type() == RewardType::Runes ? _runeRewardTemplate : _defaultRewardTemplate;
        engine::Instantiate(*source, {.Parent = _rewardsHolder}).SetInfo(reward);
    }
}

void AdTaskScrollItem::OnWatchAdButtonClicked() {
    using namespace ZR_Core::Analytics;
    HostLog::SendLogEventToHost("modern_advertisement", {{"type", base::EnumText(AnalyticsAdType::Streak)},
                                                         {"details", base::ToJson(AdvertisementRewardDetails(m_ad))},
                                                         {"action", "Begin"}});
    UIManager::ShowAd([index = m_index] {
        if (HasVillage()) Deeds::WatchAdvert(index); // or the player has left while it ran
    });
}

void AdTaskScrollItem::OnCollectButtonClicked() { Deeds::CollectAdvertReward(m_index); }

// ---- All of them

bool AdsTaskTab::HasAdverts() {
    return BX::Core::SingletonManual<IAdverts>::Instance() && !Adverts().StreakAds.empty();
}

void AdsTaskTab::OnInit() {
    UITabBehaviour::OnInit();
    m_subscriptions.Add(PlayersSession().AdsController->EventOnAdStreakUpdated,
                        Method<&AdsTaskTab::UpdateScrollItems>(this));
    PanelExtentions::BeginUpdateText(*Panel(), *_timeToRefresh, [] {
        return StringUtils::Duration(Adverts().TimeToRestoreStreak(AdsController::BalanceDesc(), GameTime()));
    });
}

void AdsTaskTab::OnDeInit() {
    _scrollList->Clear();
    m_items.Clear();
}

void AdsTaskTab::Fill() {
    _scrollList->AddItems<AdTaskScrollItem>(_itemPrototype->GetObject(), Adverts().StreakAds.Count(),
                                            [this](AdTaskScrollItem& item) { m_items.Add(item); });
    UpdateScrollItems();
}

/// The host may have brought more of them than there were at first.
void AdsTaskTab::UpdateScrollItems() {
    const auto& ads = Adverts().StreakAds;
    for (int32_t i = 0; i < std::min(ads.Count(), m_items.Count()); ++i) m_items[i]->UpdateInfo(*ads[i], i + 1);
}
