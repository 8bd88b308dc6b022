/*
 * Keeps a player's cards in three dictionaries by ID: in hand, active on heroes, and for sale in
 * the store. Init fills them from the stored session and Pack writes them back, with deep copies
 * for the first two, so that the session data and the live cards don't share objects. A bought
 * card goes from the store into the hand, and ApplyCard passes it on to the functions for its
 * type, which may make it active until Tick finds that its time is up. Pack and the purchase
 * methods use the session, so they have to run between Init and DeInit.
 */
#include "village/cards/CardsControllerBase.h"

#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardTypeInfo.h"
#include "village/session/Calendar.h"
#include "village/session/GameTime.h"
#include "village/session/VillageSessionBase.h"
#include "village/session/VillageSessionDesc.h"

using Aldermoor::Logging::AotLog;
using ZR_Core::Managers::BalanceManager;

// ---- From login to logout

void CardsControllerBase::Init(VillageSessionBase& session, const PlayerCardsDesc& playerCardsDesc,
                               const KnorrCardsDesc& desc, base::DateTime nextRefreshTime) {
    m_session = &session;
    m_lotteryAttempt = playerCardsDesc.CurrentCardLotteryAttempt;
    // Entries without a card object are skipped, because its ID is the key.
    for (const CardDesc& card : playerCardsDesc.PlayerCards)
        if (card.Card) m_playerCards.Add(card.Card->ID, DeepCopy(card));
    for (const CardDesc& card : playerCardsDesc.ActiveCards) {
        const CardDesc copy = DeepCopy(card);
        // The cast is made on the copy, so the active card is independent of the description. A
        // card of another class gives null and is left out.
        const ActiveCard active(dynamic_cast<CardFastExpirience*>(copy.Card.Get()));
        if (active) m_activeCards.Add(active->ID, active);
    }
    UpdateStoreCards(playerCardsDesc.StoreCards, nextRefreshTime, desc.PaidRefreshCount);
}

void CardsControllerBase::DeInit() {
    m_playerCards.Clear();
    m_activeCards.Clear();
    m_storeCards.Clear();
    m_session = nullptr;
}

void CardsControllerBase::Pack(VillageSessionDesc& desc) const {
    PlayerCardsDesc& cards = desc.PlayerCards;
    // Replaces the whole description, so nothing from an earlier Pack remains in the lists.
    cards = {.PlayerID = m_session->AccountID, .CurrentCardLotteryAttempt = m_lotteryAttempt};
    for (const auto& [id, card] : m_playerCards) cards.PlayerCards.Add(DeepCopy(card));
    for (const auto& [id, card] : m_activeCards) {
        // The dictionary holds bare card objects, so the description with its type is rebuilt
        // here. The type can be fixed, because only CardFastExpirience objects become active.
        CardDesc active;
        active.SetType(CardType::FastExpirience);
        active.Card = card;
        cards.ActiveCards.Add(DeepCopy(active));
    }
    for (const auto& [id, card] : m_storeCards) cards.StoreCards.Add(card->Desc());
    desc.VillageDesc.KnorrStoreDesc.KnorrCards.PaidRefreshCount = m_paidRefreshCount;
    desc.VillageDesc.KnorrStoreDesc.NextRefreshKnorrStoreTime = m_nextRefreshTime;
}

void CardsControllerBase::Tick() {
    if (m_activeCards.empty()) return;
    const base::DateTime now = GameTime();
    // The finished cards are collected first, so that ActivatedCardRemove isn't called while this
    // loop walks through m_activeCards. A card whose finish time equals now stays until a later
    // tick.
    for (const auto& [id, card] : m_activeCards)
        if (card->FinishTime < now) m_finishedCards.Add(card);
    for (const ActiveCard& card : m_finishedCards) ActivatedCardRemove(card);
    // The list is a member that outlives the tick. Without this, the next removal would handle the
    // same cards again.
    m_finishedCards.Clear();
}

// ---- In hand

const CardDesc& CardsControllerBase::GetPlayerCardByID(int32_t cardID) const {
    const CardDesc* card = m_playerCards.Find(cardID);
    if (!card) throw base::Exception("Can't find card with id = " + base::ToText(cardID));
    return *card;
}

// The card object must not be null, because its ID is the key. The listeners get the stored copy,
// not the caller's object.
void CardsControllerBase::AddCardToPlayer(const CardDesc& card) {
    const CardDesc copy = DeepCopy(card);
    m_playerCards.Add(copy.Card->ID, copy);
    EventCardAdded.SafeInvoke(copy);
}

// The card is taken by value to keep its object alive: the caller may pass the entry from
// m_playerCards, which is removed before the effect is applied.
void CardsControllerBase::ApplyCard(CardDesc card, const CardBonusData* bonus, const CardDataForApply* choice) {
    const CardTypeInfo* info = FindCardTypeInfo(card.Type());
    // The text is fixed, including the missing space.
    if (!info) throw base::NotImplementedException("This card " + base::EnumText(card.Type()) + "doesn't implemented!");
    info->Apply(*this, card.Card, bonus, choice);
}

// ---- Active

template <class Match>
static base::Ref<CardFastExpirience>
FindFirstActiveCard(const BXDictionary<int32_t, base::Ref<CardFastExpirience>>& cards, Match match) {
    // If several cards match, the first in the order of the dictionary wins.
    const auto found = std::ranges::find_if(cards, [&](const auto& entry) { return match(*entry.Value); });
    return found == cards.end() ? nullptr : found->Value;
}

base::Ref<CardFastExpirience> CardsControllerBase::TryGetActiveCardByType(int32_t settingID,
                                                                          CardQuality quality) const {
    return FindFirstActiveCard(
        m_activeCards, [&](const auto& card) { return card.SettingsID == settingID && card.Quality == quality; });
}
base::Ref<CardFastExpirience> CardsControllerBase::TryGetActiveCardByType(int32_t settingID, CardQuality quality,
                                                                          int32_t characterDBID) const {
    return FindFirstActiveCard(m_activeCards, [&](const auto& card) {
        return card.SettingsID == settingID && card.Quality == quality && card.ApplyData.CharacterDBID == characterDBID;
    });
}

// Removes the hero's active cards of lower quality, whatever their settings. Cards of equal or
// higher quality stay active beside the new one.
void CardsControllerBase::Activate(const ActiveCard& card) {
    for (const ActiveCard& previous : m_activeCards.Values())
        if (previous->ApplyData.CharacterDBID == card->ApplyData.CharacterDBID && previous->Quality < card->Quality)
            ActivatedCardRemove(previous);
    m_activeCards.Add(card->ID, card);
}

// Limits each date to the latest value it could have if it were set now. A 24-hour card used at
// 10:00 on Monday can't end after 10:00 on Tuesday, so a finish on Wednesday is moved there, while
// one at 08:00 on Tuesday stays.
void CardsControllerBase::ClampFutureDates(base::DateTime now) {
    const BalanceManager& balance = BalanceManager::Instance();
    ClampDate(m_nextRefreshTime, NextTimeOfDay(now, balance.KnorrStoreBalanceDesc->StoreRefreshMinutesAfterMidnight));
    for (const auto& [id, card] : m_activeCards) {
        const auto kind = balance.GetCardSettings(card->SettingsID);
        // If the balance no longer has the card or this quality, settings is null and the finish
        // time is left as it is.
        const auto* settings = kind ? kind->Qualities.Find(card->Quality) : nullptr;
        if (const auto* fastExperience =
                settings ? dynamic_cast<const FastExperienceCardSettings*>(settings->Get()) : nullptr)
            ClampDate(card->FinishTime, now.AddHours(fastExperience->DurationInHours));
    }
}

// ---- For sale

void CardsControllerBase::UpdateStoreCards(const BXList<StoreCard>& cards, base::DateTime nextRefreshTime,
                                           int32_t paidRefreshCount) {
    m_storeCards.Clear();
    // The try block is inside the loop, so an unknown card drops out alone and the rest still go
    // on sale. Pack writes only the cards that were kept.
    for (const StoreCard& desc : cards) try {
            const auto card = base::Make<VillageStoreCard>(desc);
            m_storeCards.Add(card->ID(), card);
        } catch (const base::KeyNotFoundException&) {
            AotLog::Warning(std::current_exception(), "The store skips the card {ID}, which isn't in the balance.",
                            desc.SettingsID);
        }
    m_nextRefreshTime = nextRefreshTime;
    m_paidRefreshCount = paidRefreshCount;
}

/// If both gold and silver are missing, the result is the sum of the two errors.
CardBoughtResultType CardsControllerBase::IsBuyCardAllowed(int32_t storeCardID, CardCostType costMode) const {
    const VillageStoreCard& card = *m_storeCards[storeCardID];
    const VillageController& village = *m_session->VillageController;
    // Returns numbers rather than the enum so that two errors can be added. This relies on Allowed
    // being 0, the result when nothing is missing.
    const auto errorIfMissing = [&](ResourceType type, int32_t cost, CardBoughtResultType result) {
        return village.HasResourceCount(type, cost) ? 0 : static_cast<int32_t>(result);
    };
    const int32_t premiumError =
        errorIfMissing(ResourceType::Premium, card.PremiumCost(), CardBoughtResultType::NotEnoughPremium);
    const int32_t silverError =
        errorIfMissing(ResourceType::Silver, card.SilverCost(), CardBoughtResultType::NotEnoughSilver);
    // Both errors are worked out in advance, but only those for the chosen currency count: missing
    // silver doesn't matter for a purchase with gold.
    switch (costMode) {
    case CardCostType::Premium: return static_cast<CardBoughtResultType>(premiumError);
    case CardCostType::Silver: return static_cast<CardBoughtResultType>(silverError);
    case CardCostType::PremiumAndSilver: return static_cast<CardBoughtResultType>(premiumError + silverError);
    default: throw base::ArgumentException("Invalid cost type " + base::EnumText(costMode));
    }
}

bool CardsControllerBase::CanBuyCard(int32_t storeCardID, CardCostType costMode) const {
    const auto* card = m_storeCards.Find(storeCardID);
    // The order matters: IsBuyCardAllowed indexes the store directly, so it is asked only about a
    // card that is there and not empty.
    return card && !(*card)->IsEmpty() && IsBuyCardAllowed(storeCardID, costMode) == CardBoughtResultType::Allowed;
}

// Doesn't check whether the player can afford the card, so callers have to ask CanBuyCard or
// IsBuyCardAllowed first. The card that the player receives comes from the caller, while the store
// card supplies the prices.
void CardsControllerBase::BuyCard(int32_t storeCardID, const CardDesc& card, CardCostType costMode) {
    const base::Ref<VillageStoreCard> storeCard = m_storeCards[storeCardID];
    // Checked before any payment, because the conditions below only exclude one currency each: an
    // unknown mode would pay both prices.
    if (costMode != CardCostType::Premium && costMode != CardCostType::Silver &&
        costMode != CardCostType::PremiumAndSilver)
        throw base::ArgumentException("Invalid cost type " + base::EnumText(costMode));
    if (storeCard->IsEmpty())
        throw base::InvalidOperationException("Attempt to buy empty card " + base::EnumText(costMode));
    const auto pay = [&](ResourceType type, int32_t cost) {
        m_session->VillageController->ChangeResourceCount(type, -cost, ResourceChangeReason::BuyCard,
                                                          base::ToText(storeCard->ID()),
                                                          base::EnumText(storeCard->Quality()));
    };
    // PremiumAndSilver passes both conditions. For a card at 50 gold and 2000 silver, it takes
    // both amounts, while Premium takes only the 50 gold.
    if (costMode != CardCostType::Silver) pay(ResourceType::Premium, storeCard->PremiumCost());
    if (costMode != CardCostType::Premium) pay(ResourceType::Silver, storeCard->SilverCost());
    storeCard->BuyCard();
    AddCardToPlayer(card);
}

RefreshKnorrAssortmentError CardsControllerBase::CanRefresh(ResourceType refreshResourceType,
                                                            int32_t refreshCost) const {
    return CanRefreshAssortment(*m_session->VillageController, refreshResourceType, refreshCost);
}

const KnorrCardsBalanceDesc& CardsControllerBase::BalanceDesc() {
    return BalanceManager::Instance().KnorrStoreBalanceDesc->CardsBalanceDesc;
}
int32_t CardsControllerBase::RefreshCost() const {
    // Grows in equal steps: with a start of 10 and a delta of 5, the price after 3 paid refreshes
    // is 10 + 3 * 5 = 25.
    return BalanceDesc().StartRefreshCost + m_paidRefreshCount * BalanceDesc().DeltaRefreshCost;
}
