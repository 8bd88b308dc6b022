/*
 * Takes an equipment offer from the first tap to the purchase on the host. TryBuy checks for a
 * free slot and hands Purchase two callbacks: one looks the offer up again and gives its current
 * price, the other leads through Buy to BuyFromHost. Each callback holds its own copy of the
 * offer, and FindOffer compares that copy with the store's present assortment, so goods that
 * change in between are noticed.
 */
#include "screens/shared/items/KnorrOffers.h"

#include "app/texts/TextProvider.h"
#include "client/village/KnorrEquipmentControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/TradeActions.h"
#include "logging/Logger.h"
#include "screens/shared/prices/Purchase.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/PanelExtentions.h"

static KnorrEquipmentControllerClient& Store() { return PlayerEquipmentStore(); }

/// Returns null if the trader's goods have changed.
static const KnorrOffers::Offer* FindOffer(const KnorrOffers::Offer& offer) {
    // An outdated assortment counts as having no offers, so IsAvailable returns false and the cost
    // callback gives no price.
    if (!Store().IsUpToDate()) return nullptr;
    // All three IDs must match. A slot with the same ID that now holds another item isn't the same
    // offer.
    return Store().Assortment.Find([&](const KnorrOffers::Offer& other) {
        return other.ID == offer.ID && other.Element.DBID == offer.Element.DBID &&
               other.Element.BalanceID == offer.Element.BalanceID;
    });
}

bool KnorrOffers::IsAvailable(const Offer& offer) { return FindOffer(offer); }

/// The format is fixed, so it contains old class names.
static void LogOffer(std::string_view what, const KnorrOffers::Offer& offer, const std::string& more = "") {
    BX::Core::Logger::Log(
        base::Format("KnorrStoreSlotDescExtensions: {0}: KnorrStoreSectionSlotDesc{1}{2}", what, offer.ID, more));
}

// Takes the offer by value because the coroutine still needs it for logging after it has been
// suspended.
static Duskel::Async::Task<> BuyFromHost(KnorrOffers::Offer offer) {
    LogOffer("Starting to buy slot", offer);
    try {
        co_await PlayerActions::BuyEquipment(offer);
    } catch (const base::OperationCanceledException&) {
        LogOffer("Cancelled buying slot", offer);
        // Rethrown, as below, because this function only logs; the caller must still learn that
        // nothing was bought.
        throw;
    } catch (const base::Exception&) {
        LogOffer("Failed to buy slot", offer, " Exception: " + base::ErrorText(std::current_exception()));
        throw;
    }
}

static void Buy(const engine::Handle<Panel>& panel, const KnorrOffers::Offer& offer, std::function<void()> done) {
    // An item from the smithy may have taken the last slot since TryBuy.
    if (Store().CanBuy(offer) == BuyFromKnorrError::NoSlotsAvailable)
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ClearEquipmentSlot);
    PanelExtentions::DoOnceAsync(
        *panel, [offer] { return BuyFromHost(offer); }, std::move(done));
}

void KnorrOffers::TryBuy(Panel& panel, const Offer& offer, std::function<void()> done) {
    LogOffer("Trying to buy knorr slot", offer);
    if (Store().CanBuy(offer) == BuyFromKnorrError::NoSlotsAvailable)
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ClearEquipmentSlot);
    const std::string name = TextProvider::GetEquipmentItem(offer.Element, UIManager::Instance().ColorSettings());
    Purchase{.Board = offer.IsFree() ? UIMessageBoardType::ConfirmTakeInKnorr : UIMessageBoardType::ConfirmBuy,
             .Args = Purchase::MakeArgs({name}, {offer.ResourceType, offer.DiscountPrice}),
             .Cost = [panel = engine::Handle(panel), offer]() -> std::optional<Cost> {
                 LogOffer("Validating buy request for slot", offer);
                 // The panel handle may be empty by now, which ends the purchase in the same way
                 // as a vanished or already bought offer: no cost is returned.
                 const Offer* const currentOffer = panel ? FindOffer(offer) : nullptr;
                 if (currentOffer && currentOffer->Bought) LogOffer("Already bought slot", offer);
                 if (!currentOffer || currentOffer->Bought) return {};
                 // The price comes from the store's current offer, not from the captured copy.
                 return Cost{currentOffer->ResourceType, currentOffer->DiscountPrice};
             },
             .SourceID = base::ToText(offer.ID),
             .Buy = [panel = engine::Handle(panel), offer, done] { Buy(panel, offer, done); }}
        .Confirm();
}
