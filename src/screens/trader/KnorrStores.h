#pragma once

#include "game/data/balance/StoreBalance.h"
#include "game/data/kinds/VillageTypes.h"
#include "screens/shared/DoubleClick.h"
#include "screens/shared/Timers.h"
#include "screens/shared/items/Wearables.h"
#include "screens/shared/subpanels/VillageBuildingSubpanel.h"

class VillageStoreCard;

/// Sacks of materials or runes, in packs of three sizes.
class KnorrStoreSubpanel final : public VillageBuildingSubpanel {
public:
    void OnInit() override;
    RECORD(KnorrStoreSubpanel)

    struct Pack {
        ZR_Core::SackStoreType m_size{};
        engine::Handle<ItemView> m_view;
        engine::Handle<StoreDescCostBehaviour> m_cost;
        engine::Handle<BX::Core::Engine::UILegacy::Control> m_buyButton;
        RECORD(Pack)
    };

private:
    void FillLabels();
    void BuyResources(const Pack& pack);

    ZR_Core::CraftingResourceType m_resourceType{};
    engine::Handle<ZRText> m_descriptionText;
    BXList<Pack> m_packs;
    base::Ref<engine::SceneObject> m_sackPrototype; // flies to the header after a purchase
};

class KnorrRingsStoreSubpanel final : public VillageBuildingSubpanel {
public:
    void OnInit() override;
    void OnTick() override;
    void ResetSelection() override { m_rings->ResetSelection(); }
    RECORD(KnorrRingsStoreSubpanel)

private:
    void Refresh() const;

    engine::Handle<WearablesList> m_rings;
    bool m_mayHaveNewRings = false; // the player may have a new title, which comes with a free ring
};

/// A card for sale. A click shows its details.
class KnorrCardOffer final : public ZRScrollListItemOf<KnorrCardOffer> {
public:
    void SetCard(const base::Ref<VillageStoreCard>& card);
    RECORD(KnorrCardOffer)

private:
    void PerformClick() override;

    engine::Handle<ItemView> m_view;
    engine::Handle<PriceBehaviour> m_goldPrice, m_silverPrice;

    base::Ref<VillageStoreCard> m_card;
};

/// Cards for sale. The offers change after some time, or immediately for money.
class KnorrCardsStoreSubpanel final : public VillageBuildingSubpanel {
public:
    void OnInit() override;
    void OnRefreshClick();
    RECORD(KnorrCardsStoreSubpanel)

private:
    void Refresh();

    engine::Handle<ZRScrollList> m_scrollList;
    base::Ref<engine::SceneObject> m_itemPrototype;
    engine::Handle<VillageTimerBehaviour> m_updateTimer;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_refreshButton;
    engine::Handle<StoreDescCostBehaviour> m_refreshCost;

    DoubleClick m_refreshDoubleClick;
};
