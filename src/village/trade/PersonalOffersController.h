#pragma once

#include "core/events/Event.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

/// Offers for this player only, which last for some time. The village host starts and ends them, and notifies the
/// client. An offer only lowers prices after the player has seen it.
class PersonalOffersController : public base::Object {
public:
    using Offer = PersonalOfferProgressDesc;

    ActionNative<Offer&, const std::string&> EventOfferRegistered; ///< the rule that activated it, or empty
    ActionNative<Offer*, bool> EventOfferDeregistered; ///< the offer (null if there was none), and whether it was used
    ActionNative<Offer&> EventOfferViewed;

    virtual void Init(const PersonalOffersDesc& desc, ::VillageController& controller);
    virtual void DeInit();
    virtual void Tick() {}
    virtual void Pack(PersonalOffersDesc& desc) const;

    // ---- Current offers

    const BXList<base::Ref<Offer>>& CurrentOffers() const { return m_desc.CurrentOffers; } ///< oldest first
    int32_t CreatedOffersCount() const { return m_desc.CreatedOffersCount; }
    base::DateTime NextWeekendOfferStartTime() const { return m_desc.NextWeekendOfferStartTime; }
    // The following lists have no duplicates.
    const BXList<PremiumCharacterType>& EarlyAccessCharacterTypesViewed() const {
        return m_desc.EarlyAccessCharacterTypesViewed;
    }
    const BXList<PersonalOfferType>& InstantOffersViewed() const { return m_desc.InstantOffersViewed; }
    const BXList<PersonalOfferType>& OffersBought() const { return m_desc.OffersBought; }
    const BXList<PersonalOfferType>& OffersStarted() const { return m_desc.OffersStarted; }

    // Return the first match, or null.
    base::Ref<Offer> TryGetPersonalOffer(PersonalOfferType type) const;
    base::Ref<Offer> TryGetPersonalOffer(PersonalOfferType type, bool isViewedByPlayer) const;
    /// Unlike the functions above, ignores offers that have expired.
    base::Ref<Offer> TryGetPersonalOffer(bool isViewedByPlayer) const;
    bool IsPersonalOfferExists(PersonalOfferType type) const { return bool(TryGetPersonalOffer(type)); }
    bool IsPersonalOfferExists(PersonalOfferType type, bool isViewedByPlayer) const {
        return bool(TryGetPersonalOffer(type, isViewedByPlayer));
    }
    bool IsPersonalOfferExists(PersonalOfferCategory category) const;

    /// Calls `add` for all offers and for each new one, and `remove` for each one that ends.
    void StartCollection(const Handler<Offer&, const std::string&>& add, const Handler<Offer*, bool>& remove);
    void StopCollection(const Handler<Offer&, const std::string&>& add, const Handler<Offer*, bool>& remove);

    // ---- Starting and ending offers

    /// Adds a new or stored offer. Throws Exception for None. There can be several offers of one type.
    void RegisterOffer(PersonalOfferType type, base::DateTime finishTime, bool isViewed,
                       const std::string& activationRule);
    /// Starts a new offer. For a weekend offer, also sets the start of the next one.
    virtual void RegisterOffer(PersonalOfferType type, base::DateTime finishTime, const std::string& activationRule);
    virtual void DeregisterOffer(PersonalOfferType type, bool hasBeenUsed);
    /// Throws KeyNotFoundException for an offer that is missing from the balance.
    static base::DateTime GetFinishOfferTime(PersonalOfferType type, base::DateTime startTime);
    /// Chooses the first weekend that starts at this time or later, in the player's time zone.
    void UpdateNextWeekendOfferStartTime(base::DateTime minStartTime);
    /// Limits dates that were set while the clock was wrong.
    void ClampFutureDates(base::DateTime now);

    // ---- Seen offers

    void SetPersonalOfferViewed(PersonalOfferType type);
    void SetPersonalOfferViewed(Offer& offer);
    /// Only records that the player has seen an instant offer. No price depends on that.
    void SetInstantOfferViewed(PersonalOfferType type);

protected:
    virtual void OnPackageFinished(int32_t packageID);
    virtual void UpdateAfterFirstTutorial();

    base::Ptr<::VillageController> m_controller;
    PersonalOffersDesc m_desc;
};
