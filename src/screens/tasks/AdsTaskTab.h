#pragma once

#include "game/data/records/Ads.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/toggles/UITabBehaviour.h"

/// An advert that pays. The player watches it, and then takes what it has brought.
class AdTaskScrollItem final : public ZRScrollListItem {
public:
    /// Adverts count from 1; the offered one has no number.
    void UpdateInfo(const ZR_Core::AdDesc& ad, std::optional<int32_t> number);

    // What the template's buttons do.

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

/// A few adverts, of which each opens the next, and above them the one that is offered. The host brings new ones after
/// some hours.
class AdsTaskTab final : public UITabBehaviour {
public:
    /// Whether the game can show adverts at all. Without them the tab isn't shown.
    static bool HasAdverts();
    static bool HasAdvertToWatch();

    void OnInit() override;
    void OnDeInit() override;
    /// Makes the rows. The screen calls it when its widgets have started.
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
    engine::Handle<engine::SceneObject> m_attentionIcon; // until he has seen what is offered

    bool m_hasOffer = false;                          // a row for it
    engine::Handle<AdTaskScrollItem> m_offer;         // none for a beginner
    BXList<engine::Handle<AdTaskScrollItem>> m_items; // one after the other
};
