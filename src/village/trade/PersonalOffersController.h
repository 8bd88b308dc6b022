#pragma once

#include "core/events/Event.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

/// Offers for this player alone, which last some time. The village host decides when they come and go; the client is
/// told. What he has seen lowers prices.
class PersonalOffersController : public base::Object {
public:
    using Offer = PersonalOfferProgressDesc;

    ActionNative<Offer&, const std::string&> EventOfferRegistered; ///< by which rule; empty for none
    ActionNative<Offer*, bool> EventOfferDeregistered; ///< whether he has used it; null when there was none of the type
    ActionNative<Offer&> EventOfferViewed;

    virtual void Init(const PersonalOffersDesc& desc, ::VillageController& controller);
    virtual void DeInit();
    virtual void Tick() {}
    virtual void Pack(PersonalOffersDesc& desc) const;

    // ---- What there is

    const BXList<base::Ref<Offer>>& CurrentOffers() const { return m_desc.CurrentOffers; } ///< oldest first
    int32_t CreatedOffersCount() const { return m_desc.CreatedOffersCount; }
    base::DateTime NextWeekendOfferStartTime() const { return m_desc.NextWeekendOfferStartTime; }
    // Each one once.
    const BXList<PremiumCharacterType>& EarlyAccessCharacterTypesViewed() const {
        return m_desc.EarlyAccessCharacterTypesViewed;
    }
    const BXList<PersonalOfferType>& InstantOffersViewed() const { return m_desc.InstantOffersViewed; }
    const BXList<PersonalOfferType>& OffersBought() const { return m_desc.OffersBought; }
    const BXList<PersonalOfferType>& OffersStarted() const { return m_desc.OffersStarted; }

    // The first one, or none.
    base::Ref<Offer> TryGetPersonalOffer(PersonalOfferType type) const;
    base::Ref<Offer> TryGetPersonalOffer(PersonalOfferType type, bool isViewedByPlayer) const;
    /// An offer that hasn't run out.
    base::Ref<Offer> TryGetPersonalOffer(bool isViewedByPlayer) const;
    bool IsPersonalOfferExists(PersonalOfferType type) const { return bool(TryGetPersonalOffer(type)); }
    bool IsPersonalOfferExists(PersonalOfferType type, bool isViewedByPlayer) const {
        return bool(TryGetPersonalOffer(type, isViewedByPlayer));
    }
    bool IsPersonalOfferExists(PersonalOfferCategory category) const;

    /// Calls `add` for all, and then for each that comes; `remove` for each that goes.
    void StartCollection(const Handler<Offer&, const std::string&>& add, const Handler<Offer*, bool>& remove);
    void StopCollection(const Handler<Offer&, const std::string&>& add, const Handler<Offer*, bool>& remove);

    // ---- They come and go

    /// Throws Exception for None. There may be several of one type.
    void RegisterOffer(PersonalOfferType type, base::DateTime finishTime, bool isViewed,
                       const std::string& activationRule);
    /// A new one. After that of a weekend the next weekend's comes later.
    virtual void RegisterOffer(PersonalOfferType type, base::DateTime finishTime, const std::string& activationRule);
    virtual void DeregisterOffer(PersonalOfferType type, bool hasBeenUsed);
    /// Throws KeyNotFoundException for an offer that the balance lacks.
    static base::DateTime GetFinishOfferTime(PersonalOfferType type, base::DateTime startTime);
    /// The first weekend that begins at this time or later, as the player's clock has it.
    void UpdateNextWeekendOfferStartTime(base::DateTime minStartTime);
    void BringDatesBack(base::DateTime now);

    // ---- The player has seen one

    void SetPersonalOfferViewed(PersonalOfferType type);
    void SetPersonalOfferViewed(Offer& offer);
    void SetInstantOfferViewed(PersonalOfferType type);

protected:
    virtual void OnPackageFinished(int32_t packageID);
    virtual void UpdateAfterFirstTutorial();

    base::Ptr<::VillageController> m_controller;
    PersonalOffersDesc m_desc; ///< also what the host's rules remember
};
