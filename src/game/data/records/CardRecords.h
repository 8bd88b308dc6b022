#pragma once

#include "base/DateTime.h"
#include "game/data/kinds/CardTypes.h"
#include "game/data/records/EquipmentRecords.h"

// The cards of a player, what they give, and what he chooses for them. What a card does stands in the balance.

namespace ZR_Core {

struct InventoryCardBase : SharedRecord {
    int32_t SettingsID = 0;
    CardQuality Quality = CardQuality::Ordinary;
    int32_t ID = 0; // among the cards of the player
    virtual void WriteTo(base::BinaryWriter& writer) const = 0;
    virtual void ReadFrom(base::BinaryReader& reader) = 0;
    RECORD(InventoryCardBase)
};
/// A card that is gone once it has been applied.
struct InventoryCard : InventoryCardBase {
    WIRE_RECORD(InventoryCard)
};

// What cards give. The village host decides it when a card is applied.

struct CardBonusData : SharedRecord {
    virtual void WriteTo(base::BinaryWriter& writer) const;
    virtual void ReadFrom(base::BinaryReader& reader);
    RECORD(CardBonusData)
};
struct MaterialCardBonusData : CardBonusData {
    int32_t Count = 0;
    WIRE_RECORD(MaterialCardBonusData)
};
struct EquipmentCardBonusData : CardBonusData {
    ZR_Core::EquipmentItemDesc EquipmentItemDesc;
    WIRE_RECORD(EquipmentCardBonusData)
};
struct RethrowDiceCardBonusData : CardBonusData {
    int32_t HealthDiceValue = 0;
    int32_t DamageDiceValue = 0;
    int32_t Ability1DiceValue = 0;
    int32_t Ability2DiceValue = 0;
    WIRE_RECORD(RethrowDiceCardBonusData)
};
struct ValorCardBonusData : CardBonusData {
    int32_t Valor = 0;
    WIRE_RECORD(ValorCardBonusData)
};

// What the player chooses when he applies a card.

struct CardDataForApply : SharedRecord {
    virtual void WriteTo(base::BinaryWriter& writer) const = 0;
    virtual void ReadFrom(base::BinaryReader& reader) = 0;
};
struct RethrowDiceCardDataForApply : CardDataForApply {
    ::ThrowMode ThrowMode = ::ThrowMode::All;
    int32_t CharacterID = 0;
    int32_t Level = 0;
    WIRE_RECORD(RethrowDiceCardDataForApply)
};
struct FastExpirienceCardDataForApply : CardDataForApply {
    int32_t CharacterDBID = 0;
    WIRE_RECORD(FastExpirienceCardDataForApply)
};
struct ValorCardDataForApply : CardDataForApply {
    int32_t CharacterID = 0;
    WIRE_RECORD(ValorCardDataForApply)
};

/// What a card needs that gives the player another name. No type has such cards yet.
struct RenameCardDataForApply : CardDataForApply {
    std::string NewName;
    WIRE_RECORD(RenameCardDataForApply)
};

/// A card that works for a time once it has been applied.
struct CardFastExpirience : InventoryCardBase {
    base::DateTime FinishTime;
    FastExpirienceCardDataForApply ApplyData;
    WIRE_RECORD(CardFastExpirience)
};

// New and empty ones. They throw NotImplementedException for a type that has none.

base::Ref<InventoryCardBase> CreateCardByCardType(CardType type);
base::Ref<CardBonusData> CreateBonusDataByType(CardType type);
base::Ref<CardDataForApply> CreateDataForApplyByType(CardType type);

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
