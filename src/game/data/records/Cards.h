#pragma once

#include "core/collections/BXList.h"
#include "game/data/kinds/Cards.h"
#include "game/data/records/Payload.h"

namespace ZR_Core {

/// What a card does. The village has a class for each type, and registers it.
struct InventoryCardBase : SharedRecord {
    virtual void WriteTo(base::BinaryWriter& writer) const = 0;
    virtual void ReadFrom(base::BinaryReader& reader) = 0;
};
using CardFactory = PayloadFactory<CardType, InventoryCardBase>;

class CardDesc {
public:
    CardType Type() const { return m_type; }
    /// Another type makes a new card, and None takes it away. Throws NotImplementedException for a type without cards.
    void SetType(CardType type);
    base::Ref<InventoryCardBase> Card; // none while the type is None; shared by copies
    WIRE_RECORD(CardDesc)

private:
    CardType m_type = CardType::None;
};

/// A card that the store offers.
struct StoreCard {
    int32_t SettingsID = 0;
    CardQuality Quality = CardQuality::Ordinary;
    int32_t Count = 0; // still for sale
    WIRE_RECORD(StoreCard)
};

struct PlayerCardsDesc {
    int32_t PlayerID = 0;
    BXList<CardDesc> PlayerCards;
    BXList<CardDesc> ActiveCards;
    BXList<StoreCard> StoreCards;
    int32_t CurrentCardLotteryAttempt = 0;
    WIRE_RECORD(PlayerCardsDesc)
};

}
