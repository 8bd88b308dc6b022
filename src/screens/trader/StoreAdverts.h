#pragma once

#include "game/data/records/Ads.h"
#include "game/data/records/RewardContents.h"
#include "ui/kit/ItemView.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/TextAdapter.h"
#include "ui/texts/ZRText.h"

// Rewarded adverts in the store ("Iap" in names), one a day. Each kind has its own widget, shown while the host offers
// such an advert.

class AdIapBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    /// Shows the current advert, or hides the widget if there is none.
    void Refresh();
    virtual void UpdateInfo(const ZR_Core::IapAdDesc& desc);

    // Called by the template's buttons.

    void OnWatchButtonClick();
    void OnCollectButtonClick() { CollectReward(); }
    RECORD(AdIapBehaviour)

protected:
    virtual void CollectReward();
    IapAdType Type() const noexcept { return _type; }

private:
    IapAdType _type{};
    engine::Handle<engine::SceneObject> _watchAdDummy, _collectRewardDummy, _rewardCollectedDummy;
    TextAdapter _time; // until the next advert
};

/// The reward is gold or silver.
class ResourcesAdIapBehaviour final : public AdIapBehaviour {
public:
    void UpdateInfo(const ZR_Core::IapAdDesc& desc) override;
    RECORD(ResourcesAdIapBehaviour)

private:
    TextAdapter _countText;
};

/// The reward is random cards, chosen by the host.
class AdIapCardBehaviour final : public AdIapBehaviour {
public:
    base::Ref<const ZR_Core::RandomCardsRewardDesc> Desc;
    void UpdateInfo(const ZR_Core::IapAdDesc& desc) override;
    RECORD(AdIapCardBehaviour)

private:
    void CollectReward() override { CollectAndShowCards(); }
    Duskel::Async::FireAndForget CollectAndShowCards();

    engine::Handle<ZRText> _count;
    engine::Handle<engine::Image> _imageOrdinary, _imageSpecial, _imageLegendary;
};

/// One of the rewards in a pack.
class UIIAPPackItem final : public engine::Component {
public:
    void SetDesc(const ZR_Core::RewardDesc& reward);
    RECORD(UIIAPPackItem)

private:
    engine::Handle<ZRText> m_name, m_count;
    engine::Handle<engine::Image> m_image;
};

/// The reward is a pack of several things.
class AdIapPackBehaviour final : public AdIapBehaviour {
public:
    void UpdateInfo(const ZR_Core::IapAdDesc& desc) override;
    RECORD(AdIapPackBehaviour)

private:
    const base::Ref<UIIAPPackItem>* TemplateFor(const ZR_Core::RewardDesc& reward) const;

    base::Ref<UIIAPPackItem> _goldItem, _silverItem, _materialSacksItem, _runeSacksItem;
    engine::Handle<engine::SceneObject> _holder;
};
