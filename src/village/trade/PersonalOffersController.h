#pragma once

#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

/// Offers for this player alone.
class PersonalOffersController : public base::Object {
public:
    virtual void Init(const PersonalOffersDesc& desc, ::VillageController& controller) {}
    virtual void DeInit() {}
    virtual void Tick() {}
    virtual void Pack(PersonalOffersDesc& desc) const {}
};
