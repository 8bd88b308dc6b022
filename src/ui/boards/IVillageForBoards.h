#pragma once

#include "core/events/Handler.h"
#include "game/data/kinds/Items.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/VillageRecords.h"

namespace ZR_Client::UI {

/// What boards that sell something ask of the village. Whoever has it registers itself as
/// SingletonManual<IVillageForBoards>.
struct IVillageForBoards {
    virtual ~IVillageForBoards() = default;
    virtual std::string PlayerName() const = 0;
    virtual int32_t GetResourceCount(ResourceType type) const = 0;
    /// Whether he has so much, or enough gold to change it into what is missing.
    virtual bool HasEnoughtResourceOrEquivalentPremium(ResourceType type, int32_t count) const = 0;
    /// Buys so much of the pair's second resource. `sourceID` tells what it is for. `onAnswer` runs when it is there.
    virtual void ConvertResource(ResourceConversionPair pair, int32_t amount, const std::string& sourceID,
                                 Handler<> onAnswer) = 0;
    /// The player has seen an offer for him alone.
    virtual void SendPersonalOfferViewed(ZR_Core::PersonalOfferType offer) = 0;
    /// Leads the player into the great hall, and shows him the hero who costs him less.
    virtual void ShowHeroOfOffer(ZR_Core::PersonalOfferType offer) = 0;
    /// Has the host write that down.
    virtual void SendLogEventToHost(const std::string& name, const std::string& key, const std::string& value) = 0;
};

}
