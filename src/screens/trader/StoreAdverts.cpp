/*
 * Drives the store's widgets for rewarded adverts. Each widget looks up the advert of its own type
 * when it is initialised and whenever the adverts controller reports an update, hides itself if
 * there is nothing to offer, and otherwise hands the advert to the virtual UpdateInfo. The
 * overrides call the base version first, which picks the watch, collect or collected state, and
 * then fill in amounts, card images or pack items. The button handlers only send the player's
 * action for the type; they leave the widget as it is until Refresh runs again.
 */
#include "screens/trader/StoreAdverts.h"

#include "app/texts/Numbers.h"
#include "app/texts/StringUtils.h"
#include "async/TaskCompletionSource.h"
#include "async/TaskFunctions.h"
#include "base/Describe.h"
#include "client/battle/session/HostLog.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/RewardActions.h"
#include "engine/template/Instantiate.h"
#include "game/data/balance/CardBalance.h"
#include "game/data/records/RewardContents.h"
#include "logging/Logger.h"
#include "protocol/metagame/CardCommands.h"
#include "screens/shared/rewards/EarnedRewards.h"
#include "services/adverts/IAdverts.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/PanelExtentions.h"
#include "village/session/GameTime.h"
#include "village/trade/AdsController.h"
#include "village/trade/AdvertisementReward.h"

using namespace ZR_MultiplayerCore;
using ZR_Client::Utils::StringUtils;

DESCRIBE(AdIapBehaviour, Base<UIBehaviourBase>, _type, _watchAdDummy, _collectRewardDummy, _rewardCollectedDummy, _time,
         OPERATION(OnWatchButtonClick), OPERATION(OnCollectButtonClick))
DESCRIBE(ResourcesAdIapBehaviour, Base<AdIapBehaviour>, _countText)
DESCRIBE(AdIapCardBehaviour, Base<AdIapBehaviour>, _count, _imageOrdinary, _imageSpecial, _imageLegendary)
DESCRIBE(UIIAPPackItem, Base<engine::Component>, m_name, m_count, m_image)
DESCRIBE(AdIapPackBehaviour, Base<AdIapBehaviour>, _goldItem, _silverItem, _materialSacksItem, _runeSacksItem, _holder)

static AdsController& StoreAdverts() { return *PlayerSession().AdsController; }

// ---- Base class

void AdIapBehaviour::OnInit() {
    UIBehaviourBase::OnInit();
    // Refresh isn't virtual but ends in the virtual UpdateInfo, so this one subscription serves
    // the subclasses too.
    m_subscriptions.Add(StoreAdverts().EventOnAdIapUpdated, Method<&AdIapBehaviour::Refresh>(this));
    // The lambda captures nothing and asks the controller on each call, so the countdown follows a
    // changed description.
    PanelExtentions::BeginUpdateText(
        *Panel(), _time, [] { return StringUtils::Duration(StoreAdverts().Desc().TimeToRestoreIaps(GameTime())); });
    Refresh();
}

void AdIapBehaviour::Refresh() {
    const auto* const desc = StoreAdverts().GetIapOfType(_type);
    // desc is tested before it is read. Without an adverts service the widget stays hidden even if
    // the advert itself is available.
    const bool isAvailable = desc && desc->Available && BX::Core::SingletonManual<IAdverts>::Instance();
    GetObject().SetActive(isAvailable);
    // A hidden widget keeps its old contents, and UpdateInfo can rely on an existing advert.
    if (isAvailable) UpdateInfo(*desc);
}

// Not viewed shows the watch state, viewed but not collected the collect state, and both flags the
// collected state. The last object is optional; without it, a collected advert shows none of the
// three.
void AdIapBehaviour::UpdateInfo(const ZR_Core::IapAdDesc& desc) {
    _watchAdDummy->SetActive(!desc.Viewed);
    _collectRewardDummy->SetActive(desc.Viewed && !desc.RewardCollected);
    if (_rewardCollectedDummy) _rewardCollectedDummy->SetActive(desc.Viewed && desc.RewardCollected);
}

void AdIapBehaviour::OnWatchButtonClick() {
    using namespace ZR_Core::Analytics;
    const auto* const advert = StoreAdverts().GetAdIapReward(_type);
    if (!advert) return;
    HostLog::SendLogEventToHost("modern_advertisement", {{"type", base::EnumText(ToAnalyticsAdType(_type))},
                                                         {"details", base::ToJson(AdvertisementRewardDetails(*advert))},
                                                         {"action", "Begin"}});
    // The lambda holds a copy of the type instead of this, because the widget may be gone when the
    // advert ends.
    UIManager::ShowAd([type = _type] {
        if (HasVillage()) PlayerActions::WatchStoreAdvert(type); // the player may have left during the advert
    });
}

void AdIapBehaviour::CollectReward() { PlayerActions::CollectStoreAdvertReward(_type); }

// ---- Money

void ResourcesAdIapBehaviour::UpdateInfo(const ZR_Core::IapAdDesc& desc) {
    AdIapBehaviour::UpdateInfo(desc);
    // Only the first reward is shown. With no rewards, the previous text stays.
    if (!desc.Rewards.empty()) _countText.SetText(Numbers::FormatGrouped(desc.Rewards[0].RewardCount()));
}

// ---- Cards

void AdIapCardBehaviour::UpdateInfo(const ZR_Core::IapAdDesc& desc) {
    AdIapBehaviour::UpdateInfo(desc);
    // Desc may be null after this, so the lines below fall back to a count of 0 and the enum's
    // zero value.
    Desc = desc.Rewards.empty() ? nullptr : base::As<const ZR_Core::RandomCardsRewardDesc>(desc.Rewards[0].BalanceDesc);
    const CardQuality quality = Desc ? Desc->Quality : CardQuality();
    _count->SetText(Numbers::FormatGrouped(Desc ? Desc->Count : 0));
    _imageOrdinary->GetObject().SetActive(quality == CardQuality::Ordinary);
    _imageSpecial->GetObject().SetActive(quality == CardQuality::Special);
    _imageLegendary->GetObject().SetActive(quality == CardQuality::Legendary);
}

// Shows the cards only if the collection was accepted; otherwise the click has no visible result.
Duskel::Async::FireAndForget AdIapCardBehaviour::CollectAndShowCards() {
    const auto* const advert = StoreAdverts().GetIapOfType(Type());
    if (!advert || !PlayerActions::CollectStoreAdvertReward(Type())) co_return;
    // A local of the coroutine, so it lasts until ShowRandomCards has finished or thrown.
    const BX::Core::Engine::UIBlock block;
    co_await EarnedRewards::ShowRandomCards(advert->Rewards);
}

// ---- Packs

void UIIAPPackItem::SetDesc(const ZR_Core::RewardDesc& reward) {
    // Null for rewards that aren't resources. Those are named after the reward type, resources
    // after the kind of resource.
    const auto* const money = dynamic_cast<const ZR_Core::ChangeResourceCountRewardDesc*>(reward.BalanceDesc.Get());
    m_name->SetText(StringExt::Translate(money ? base::EnumText(money->ResourceType) : base::EnumText(reward.Type())));
    m_count->SetText(Numbers::FormatGrouped(reward.RewardCount()));
}

// Returns a pointer to one of the members, or null if there is no template for the reward.
const base::Ref<UIIAPPackItem>* AdIapPackBehaviour::TemplateFor(const ZR_Core::RewardDesc& reward) const {
    const auto* const money = dynamic_cast<const ZR_Core::ChangeResourceCountRewardDesc*>(reward.BalanceDesc.Get());
    switch (reward.Type()) {
    case RewardType::ChangeResourceCount:
        // Any resource except Premium gets the silver item, and so does a reward whose description
        // has another class.
        return money && money->ResourceType == ResourceType::Premium ? &_goldItem : &_silverItem;
    case RewardType::MaterialsSacks: return &_materialSacksItem;
    case RewardType::RunesSacks: return &_runeSacksItem;
    default: return nullptr;
    }
}

// Rebuilds the items from scratch, since this runs on every update. The loop ends only because
// DestroyNow removes the child at once; a delayed removal would leave ChildCount unchanged.
void AdIapPackBehaviour::UpdateInfo(const ZR_Core::IapAdDesc& desc) {
    AdIapBehaviour::UpdateInfo(desc);
    while (_holder->ChildCount() > 0) engine::DestroyNow(_holder->Child(0));
    // An unsupported reward is logged and skipped, and the others still appear in their order.
    for (const ZR_Core::RewardDesc& reward : desc.Rewards) {
        if (const auto* item = TemplateFor(reward))
            engine::Instantiate(**item, {.Parent = _holder}).SetDesc(reward);
        else
            BX::Core::Logger::LogWarning(
                base::Format("Reward type - {0} not supported.", base::EnumText(reward.Type())));
    }
}
