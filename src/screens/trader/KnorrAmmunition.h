#pragma once

#include "async/Task.h"
#include "screens/shared/DoubleClick.h"
#include "screens/shared/Timers.h"
#include "screens/shared/items/EquipmentScrollItem.h"
#include "screens/shared/items/KnorrOffers.h"
#include "screens/shared/prices/Prices.h"
#include "screens/shared/subpanels/VillageBuildingSubpanel.h"
#include "ui/kit/PieceStates.h"
#include "ui/lists/ZRScrollList.h"

/// The price of an offer, or a note that the player already has it.
class KnorrStoreItemBehaviour final : public UIBehaviourBase {
public:
    ActionNative<> EventOnBuyButtonClick;

    void OnInit() override;
    void SetDesc(const ZR_Core::KnorrStoreSectionSlotDesc<>& offer) const;
    RECORD(KnorrStoreItemBehaviour)

private:
    using Part = engine::Handle<engine::SceneObject>;

    engine::Handle<BX::Core::Engine::UILegacy::Control> m_buyButton;
    engine::Handle<PriceBehaviour> m_cost, m_priceBefore; // on the button; the old price is crossed out above it
    Part m_takeLabel, m_freeLabel;                        // on the button of a free offer, and above it
    Part m_boughtLabel, m_takenLabel;                     // after the player has bought the offer, or taken it for free
    Part m_discountBackground;
};

/// A weapon or armour for sale. A click on the selected one shows its details.
class KnorrEquipmentScrollItem final : public EquipmentScrollItemBase<KnorrEquipmentScrollItem> {
public:
    void OnInit() override;
    void SetOffer(const KnorrOffers::Offer& offer);
    RECORD(KnorrEquipmentScrollItem)

private:
    void PerformClick() override;
    void ShowInfo() const;

    engine::Handle<KnorrStoreItemBehaviour> m_price;

    KnorrOffers::Offer m_offer;
};

/// Equipment for sale. Each offer can be bought once. The offers change after some time, or immediately for money.
class KnorrAmmunitionSubpanel final : public VillageBuildingSubpanel {
public:
    void OnInit() override;
    void Show() override;
    void ResetSelection() override;
    void Select(KnorrEquipmentScrollItem& item);
    void Buy(const KnorrOffers::Offer& offer);
    void RefreshAssortment();
    RECORD(KnorrAmmunitionSubpanel)

private:
    void ShowOffers();
    Duskel::Async::Task<> LoadOffers(base::CancellationToken token);

    engine::Handle<PieceStates> m_content;
    engine::Handle<ZRScrollList> m_scrollList;
    base::Ref<engine::SceneObject> m_itemPrototype;
    engine::Handle<VillageTimerBehaviour> m_refreshTimer;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_refreshButton;
    engine::Handle<PriceBehaviour> m_refreshCost;

    DoubleClick m_refreshDoubleClick;
};
