#pragma once

#include "engine/ui/Image.h"
#include "screens/shared/prices/IOfferCost.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

struct ResourceChangedDetailedInfo;

namespace ZR_Client::UI::Village {

/// A price with the icon of its currency.
class PriceBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    /// The colour can show whether the player has enough, and then changes with the player's money. Gold counts as a
    /// replacement for missing silver.
    void SetInfo(int32_t price, ResourceType resourceType, bool useEnoughResourceColor);
    /// Updates the colour.
    void RefreshState();
    RECORD(PriceBehaviour)

private:
    void OnMoneyChanged(int32_t, int32_t, const ResourceChangedDetailedInfo&) { RefreshState(); }

    engine::Handle<ZRText> _price; // null in a StoreDescCostBehaviour that only reports the end of an offer
    engine::Handle<engine::Image> _resourceImage; // optional

    int32_t m_cost = 0;
    ResourceType m_resourceType = ResourceType::Premium;
    bool m_useEnoughResourceColor = false;
};

/// The price of an offer, which can end while it is shown. The colour shows whether the player has enough.
class StoreDescCostBehaviour : public PriceBehaviour, public IOfferCost {
public:
    void OnInit() override;
    void SetDesc(int32_t cost, ResourceType resourceType) {
        SetDesc(cost, resourceType, ZR_Core::PersonalOfferType::None, nullptr);
    }
    void SetDesc(int32_t cost, ResourceType resourceType, ZR_Core::PersonalOfferType offer,
                 Handler<> onWithdrawn) override;
    RECORD(StoreDescCostBehaviour)

private:
    void OnOfferDeregistered(ZR_Core::PersonalOfferProgressDesc* offer, bool hasBeenUsed);

    ZR_Core::PersonalOfferType m_offer{};
    Handler<> m_onWithdrawn;
};

}

using ZR_Client::UI::Village::PriceBehaviour;
using ZR_Client::UI::Village::StoreDescCostBehaviour;
