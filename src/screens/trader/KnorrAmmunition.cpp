/*
 * Shows the trader's equipment offers, sells them, and replaces them when a timer ends or the
 * player pays. PlayerEquipmentStore() holds the data and ShowOffers() draws it, so loading, buying
 * and refreshing end with another ShowOffers(). A row keeps its own offer and hands clicks to the
 * subpanel it lies on, which takes care of selection and payment. The end of the timer starts
 * LoadOffers(), which sets the timer again and so keeps the cycle going.
 */
#include "screens/trader/KnorrAmmunition.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "client/village/KnorrEquipmentControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/TradeActions.h"
#include "screens/shared/ListRows.h"
#include "screens/shared/prices/Purchase.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/panels/PanelExtentions.h"
#include "village/session/GameTime.h"

DESCRIBE(KnorrStoreItemBehaviour, Base<UIBehaviourBase>, m_buyButton, m_cost, m_priceBefore, m_takeLabel, m_freeLabel,
         m_boughtLabel, m_takenLabel, m_discountBackground)
DESCRIBE(KnorrEquipmentScrollItem, Base<ZRScrollListItem>, m_view, m_price)
DESCRIBE(KnorrAmmunitionSubpanel, Base<VillageBuildingSubpanel>, m_content, m_scrollList, m_itemPrototype,
         m_refreshTimer, m_refreshButton, m_refreshCost)

// ---- Price

void KnorrStoreItemBehaviour::OnInit() {
    m_subscriptions.Add(m_buyButton->EventClick, [this] { EventOnBuyButtonClick.SafeInvoke(); });
}

// Bought and IsFree() select one of four looks. With a price of 100 and a discount price of 80, an
// unbought offer has the button with 80 and the old 100; once it is bought, m_boughtLabel replaces
// the button and both prices. The discount background depends on HasDiscount() alone and stays
// after the purchase.
void KnorrStoreItemBehaviour::SetDesc(const ZR_Core::KnorrStoreSectionSlotDesc<>& offer) const {
    const bool isForSale = !offer.Bought && !offer.IsFree();
    const bool isGift = !offer.Bought && offer.IsFree();
    m_buyButton->GetObject().SetActive(!offer.Bought);
    m_cost->GetObject().SetActive(isForSale);
    m_takeLabel->SetActive(isGift);
    m_freeLabel->SetActive(isGift);
    m_priceBefore->GetObject().SetActive(isForSale && offer.HasDiscount());
    m_boughtLabel->SetActive(offer.Bought && !offer.IsFree());
    m_takenLabel->SetActive(offer.Bought && offer.IsFree());
    m_discountBackground->SetActive(offer.HasDiscount());
    m_cost->SetInfo(offer.DiscountPrice, offer.ResourceType, /*useEnoughResourceColor*/ false);
    m_priceBefore->SetInfo(offer.Price, offer.ResourceType, /*useEnoughResourceColor*/ false);
}

// ---- Offer

static KnorrAmmunitionSubpanel& GetStore(const KnorrEquipmentScrollItem& item) {
    // The cast throws std::bad_cast if the item lies on another kind of panel.
    return dynamic_cast<KnorrAmmunitionSubpanel&>(*item.Panel());
}

void KnorrEquipmentScrollItem::OnInit() {
    EquipmentScrollItemBase::OnInit();
    m_subscriptions.Add(m_price->EventOnBuyButtonClick, [this] { GetStore(*this).Buy(m_offer); });
}

void KnorrEquipmentScrollItem::SetOffer(const KnorrOffers::Offer& offer) {
    m_offer = offer;
    SetDesc(base::Make<ZR_Core::EquipmentItemDesc>(offer.Element));
    m_price->SetDesc(offer);
    // A row that kept its selection would answer the first click on its new offer with the details
    // instead of selecting it.
    ResetSelection();
}

void KnorrEquipmentScrollItem::PerformClick() {
    if (IsFirstSelected()) return ShowInfo();
    GetStore(*this).Select(*this);
}

/// An item for sale is shown like one of another player: without buttons to wear or destroy it.
void KnorrEquipmentScrollItem::ShowInfo() const {
    const KnorrAmmunitionSubpanel& store = GetStore(*this);
    store.Container()->ShowEquipmentInfo({.Item = m_equipment, .StoreSlot = &m_offer, .IsOtherPlayer = true},
                                         store.PanelSide());
}

// ---- List

void KnorrAmmunitionSubpanel::OnInit() {
    VillageBuildingSubpanel::OnInit();
    m_subscriptions.Add(m_refreshButton->EventClick, Method<&KnorrAmmunitionSubpanel::RefreshAssortment>(this));
    m_subscriptions.Add(m_refreshTimer->EventTimerFinished, [this] {
        PanelExtentions::ProcessBackgroundTaskAsync(
            *this, [this](base::CancellationToken token) { return LoadOffers(std::move(token)); });
    });
}

/// If the offers have expired or were never loaded, the timer ends immediately, and new ones are loaded.
void KnorrAmmunitionSubpanel::Show() {
    VillageBuildingSubpanel::Show();
    ShowOffers();
    m_refreshTimer->SetFinishTime(PlayerEquipmentStore().NextRefreshTime);
}

Duskel::Async::Task<> KnorrAmmunitionSubpanel::LoadOffers(base::CancellationToken token) {
    constexpr double MinWait = 10; // in seconds, even if the next offers are overdue
    co_await PlayerEquipmentStore().GetAssortment(token);
    // Ends the task if it was cancelled during the wait, before the rows and the timer are
    // touched.
    token.ThrowIfCancellationRequested();
    ShowOffers();
    // Offers due in 60 seconds set the timer to 60, overdue ones to 10. Without the minimum, an
    // overdue time would end the timer at once and load again without a pause.
    m_refreshTimer->SetFinishTime(std::max(PlayerEquipmentStore().NextRefreshTime, GameTime().AddSeconds(MinWait)));
}

void KnorrAmmunitionSubpanel::ShowOffers() {
    const auto& store = PlayerEquipmentStore();
    // A default DateTime means that no offers have been loaded. The saved refresh time and
    // ViewAssortment() are then left alone as well.
    const bool isLoaded = store.NextRefreshTime != base::DateTime();
    m_content->Show(isLoaded ? PieceState::Ready : PieceState::Loading);
    if (!isLoaded) return;
    ShowRows<KnorrEquipmentScrollItem>(
        *m_scrollList, *m_itemPrototype, store.Assortment.Count(),
        [&](KnorrEquipmentScrollItem& item, int32_t i) { item.SetOffer(store.Assortment[i]); });
    m_refreshCost->SetInfo(store.RefreshCost, store.RefreshResourceType, /*useEnoughResourceColor*/ false);
    auto& settings = Profile::Instance().MiscSettings;
    settings.KnorrEquipmentAssortmentLastRefresh = store.NextRefreshTime; // the next refresh, despite its name
    settings.NotifyKnorrAssortmentRefresh();
    PlayerActions::ViewAssortment();
}

// ---- Selection and buying

void KnorrAmmunitionSubpanel::Select(KnorrEquipmentScrollItem& item) {
    // Clearing both subpanels leaves a single selected item between them.
    ResetSelection();
    item.SetFirstSelected();
    if (const auto& other = OtherSubpanel()) other->ResetSelection();
}

void KnorrAmmunitionSubpanel::ResetSelection() {
    VillageBuildingSubpanel::ResetSelection();
    for (const auto& item : m_scrollList->Items()) item->GetObject().Get<KnorrEquipmentScrollItem>()->ResetSelection();
}

void KnorrAmmunitionSubpanel::Buy(const KnorrOffers::Offer& offer) {
    // A row passes its own m_offer by reference, and ShowOffers() overwrites it, so `offer` may
    // describe something else once the callback has run.
    KnorrOffers::TryBuy(*this, offer, [this] { ShowOffers(); });
}

void KnorrAmmunitionSubpanel::RefreshAssortment() {
    if (!m_refreshDoubleClick.TryBegin()) return; // the player hasn't seen the new items yet
    // Paying can outlast the panel, hence a handle that is tested before use.
    const auto refresh = [self = engine::Handle(*this)] {
        if (self) PanelExtentions::DoOnceAsync(*self, &PlayerActions::RefreshEquipment, [self] { self->ShowOffers(); });
    };
    // A function, so that the price is read from the store when Purchase asks for it.
    const auto cost = [] {
        return Cost{PlayerEquipmentStore().RefreshResourceType, PlayerEquipmentStore().RefreshCost};
    };
    Purchase{.Cost = cost, .SourceID = "RefreshShop", .Buy = refresh}.Pay();
}
