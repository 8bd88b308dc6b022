#include "village/trade/PersonalOffersController.h"

#include "core/events/Collecting.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageController.h"
#include "village/session/Calendar.h"
#include "village/session/DeepCopy.h"
#include "village/session/GameTime.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageSessionBase.h"

using ZR_Core::Managers::BalanceManager;

template <class T> static void AddOnce(BXList<T>& list, T item) {
    if (!list.Contains(item)) list.Add(item);
}

// ---- From login to logout

void PersonalOffersController::Init(const PersonalOffersDesc& desc, ::VillageController& controller) {
    m_controller = &controller;
    m_desc = desc;
    m_desc.CurrentOffers.Clear();
    for (const auto& offer : desc.CurrentOffers)
        RegisterOffer(offer->OfferType, offer->FinishTime, offer->IsViewedByPlayer, "");

    const base::DateTime now = GameTime(), weekend = m_desc.NextWeekendOfferStartTime;
    const bool hasWeekends = BalanceManager::Instance().PersonalOffers.ContainsKey(PersonalOfferType::IAPPackWeekend);
    if (now > weekend && (!hasWeekends || now > GetFinishOfferTime(PersonalOfferType::IAPPackWeekend, weekend)))
        UpdateNextWeekendOfferStartTime(now);
    controller.Session.TutorialController->EventPackageFinished +=
        Method<&PersonalOffersController::OnPackageFinished>(this);
}

void PersonalOffersController::DeInit() {
    m_controller->Session.TutorialController->EventPackageFinished -=
        Method<&PersonalOffersController::OnPackageFinished>(this);
    for (const auto& offer : BXList(CurrentOffers())) EventOfferDeregistered.SafeInvoke(offer.Get(), false);
    m_desc = {};
    m_controller = nullptr;
}

void PersonalOffersController::Pack(PersonalOffersDesc& desc) const { desc = DeepCopy(m_desc); }

void PersonalOffersController::OnPackageFinished(int32_t packageID) {
    if (packageID == TutorialController::FirstTutorialPackageID) UpdateAfterFirstTutorial();
}
void PersonalOffersController::UpdateAfterFirstTutorial() { UpdateNextWeekendOfferStartTime(GameTime()); }

// ---- Current offers

template <class Match>
static base::Ref<PersonalOfferProgressDesc> FindFirstOffer(const BXList<base::Ref<PersonalOfferProgressDesc>>& offers,
                                                           Match match) {
    const auto* found = offers.Find([&](const auto& offer) { return match(*offer); });
    return found ? *found : nullptr;
}

base::Ref<PersonalOfferProgressDesc> PersonalOffersController::TryGetPersonalOffer(PersonalOfferType type) const {
    return FindFirstOffer(CurrentOffers(), [&](const Offer& offer) { return offer.OfferType == type; });
}
base::Ref<PersonalOfferProgressDesc> PersonalOffersController::TryGetPersonalOffer(PersonalOfferType type,
                                                                                   bool isViewedByPlayer) const {
    return FindFirstOffer(CurrentOffers(), [&](const Offer& offer) {
        return offer.OfferType == type && offer.IsViewedByPlayer == isViewedByPlayer;
    });
}
base::Ref<PersonalOfferProgressDesc> PersonalOffersController::TryGetPersonalOffer(bool isViewedByPlayer) const {
    return FindFirstOffer(CurrentOffers(), [&, now = GameTime()](const Offer& offer) {
        return offer.IsViewedByPlayer == isViewedByPlayer && offer.FinishTime > now;
    });
}
bool PersonalOffersController::IsPersonalOfferExists(PersonalOfferCategory category) const {
    return CurrentOffers().Exists([&](const auto& offer) { return GetCategory(offer->OfferType) == category; });
}

void PersonalOffersController::StartCollection(const Handler<Offer&, const std::string&>& add,
                                               const Handler<Offer*, bool>& remove) {
    InvokeForAll(CurrentOffers(), add, std::string());
    EventOfferRegistered += add;
    EventOfferDeregistered += remove;
}
void PersonalOffersController::StopCollection(const Handler<Offer&, const std::string&>& add,
                                              const Handler<Offer*, bool>& remove) {
    EventOfferRegistered -= add;
    EventOfferDeregistered -= remove;
    for (const auto& offer : BXList(CurrentOffers())) remove.SafeInvoke(offer.Get(), false);
}

// ---- Starting and ending offers

void PersonalOffersController::RegisterOffer(PersonalOfferType type, base::DateTime finishTime, bool isViewed,
                                             const std::string& activationRule) {
    if (type == PersonalOfferType::None) throw base::Exception("Can't register offer with type None.");
    const auto offer = base::Make<Offer>();
    offer->OfferType = type;
    offer->FinishTime = finishTime;
    offer->IsViewedByPlayer = isViewed;
    m_desc.CurrentOffers.Add(offer);
    AddOnce(m_desc.OffersStarted, type);
    EventOfferRegistered.SafeInvoke(*offer, activationRule);
}

void PersonalOffersController::RegisterOffer(PersonalOfferType type, base::DateTime finishTime,
                                             const std::string& activationRule) {
    RegisterOffer(type, finishTime, /*isViewed*/ false, activationRule);
    if (type == PersonalOfferType::IAPPackWeekend) UpdateNextWeekendOfferStartTime(finishTime);
}

void PersonalOffersController::DeregisterOffer(PersonalOfferType type, bool hasBeenUsed) {
    const auto offer = TryGetPersonalOffer(type);
    m_desc.CurrentOffers.Remove(offer);
    EventOfferDeregistered.SafeInvoke(offer.Get(), hasBeenUsed);
}

base::DateTime PersonalOffersController::GetFinishOfferTime(PersonalOfferType type, base::DateTime startTime) {
    return startTime.AddMinutes(BalanceManager::Instance().PersonalOffers[type]->Duration);
}

void PersonalOffersController::UpdateNextWeekendOfferStartTime(base::DateTime minStartTime) {
    const auto& settings = Rules();
    const base::TimeSpan offset = m_controller->Session.PlayerDesc.TimeZoneOffset;
    const base::DateTime localTime = minStartTime + offset;
    const int32_t today = static_cast<int32_t>(localTime.DayOfWeek());
    const int32_t daysLeft = (static_cast<int32_t>(settings.WeekendOfferDayOfWeek) + 7 - today) % 7;
    const base::DateTime start = localTime.Date().AddDays(daysLeft).AddHours(settings.WeekendOfferStartHour) - offset;
    m_desc.NextWeekendOfferStartTime = start < minStartTime ? start.AddDays(7) : start;
}

void PersonalOffersController::ClampFutureDates(base::DateTime now) {
    for (const auto& offer : CurrentOffers())
        if (BalanceManager::Instance().PersonalOffers.ContainsKey(offer->OfferType))
            ClampDate(offer->FinishTime, GetFinishOfferTime(offer->OfferType, now));
    // The time zone may have changed. The offer still starts on the same weekend, unless the clock was ahead.
    UpdateNextWeekendOfferStartTime(std::min(NextWeekendOfferStartTime(), now.AddDays(7)).AddDays(-1));
}

// ---- Seen offers

void PersonalOffersController::SetPersonalOfferViewed(PersonalOfferType type) {
    if (const auto offer = TryGetPersonalOffer(type, /*isViewedByPlayer*/ false)) SetPersonalOfferViewed(*offer);
}

void PersonalOffersController::SetPersonalOfferViewed(Offer& offer) {
    offer.IsViewedByPlayer = true;
    if (offer.OfferType == PersonalOfferType::IAPEarlyAccessCharacter ||
        offer.OfferType == PersonalOfferType::IAPEarlyAccessCharacterAndSlot)
        for (const PremiumCharacterType hero : Rules().EarlyAccessPackCharacters)
            AddOnce(m_desc.EarlyAccessCharacterTypesViewed, hero);
    EventOfferViewed.SafeInvoke(offer);
}

void PersonalOffersController::SetInstantOfferViewed(PersonalOfferType type) {
    AddOnce(m_desc.InstantOffersViewed, type);
}
