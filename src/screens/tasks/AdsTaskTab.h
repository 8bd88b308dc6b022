#pragma once

#include "game/data/records/Ads.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/toggles/UITabBehaviour.h"

/// A rewarded advert. The player watches it and then claims the reward.
class AdTaskScrollItem final : public ZRScrollListItem {
public:
    /// `number` is the advert's position in the series, from 1. Nullopt for the offer, see AdsTaskTab.
    void UpdateInfo(const ZR_Core::AdDesc& ad, std::optional<int32_t> number);

    // Called by the template's buttons.

    void OnWatchAdButtonClicked();
    void OnCollectButtonClicked();
    RECORD(AdTaskScrollItem)

private:
    void ShowRewards();

    engine::Handle<ZRText> _numberText;
    engine::Handle<engine::SceneObject> _watchButtonDummy, _collectButtonDummy, _rewardTakenDummy;
    engine::Handle<engine::SceneObject> _rewardsHolder;
    base::Ref<UIRewardItem> _defaultRewardTemplate, _runeRewardTemplate;

    ZR_Core::AdDesc m_ad;
    std::optional<int32_t> m_number;
};

/// A series of adverts, each of which unlocks the next, and above them an occasional one, the offer. The host sends new
/// adverts every few hours.
class AdsTaskTab final : public UITabBehaviour {
public:
    /// True if the game can show adverts and the host has sent some. Otherwise the tab is hidden.
    static bool HasAdverts();
    static bool HasAdvertToWatch();

    void OnInit() override;
    void OnDeInit() override;
    /// Creates the rows. Called by the screen when its widgets have started.
    void Fill();
    void UpdateScrollItems();
    RECORD(AdsTaskTab)

protected:
    void SetState() override;

private:
    void UpdateOffer();
    void Clear();

    engine::Handle<ZRScrollList> _scrollList;
    base::Ref<AdTaskScrollItem> _itemPrototype, m_offerPrototype;
    engine::Handle<ZRText> _timeToRefresh;
    engine::Handle<engine::SceneObject> m_attentionIcon; // shown until the player has seen the offer

    bool m_hasOfferRow = false;                       // also true before the list has created the row
    engine::Handle<AdTaskScrollItem> m_offerRow;      // null until the list has created it
    BXList<engine::Handle<AdTaskScrollItem>> m_items; // the rows of the series, in order
};
