#pragma once

#include "base/DateTime.h"
#include "game/data/kinds/CardTypes.h"
#include "game/data/records/EquipmentRecords.h"

// A player's cards, the results of applying them, and the choices a player makes when applying a card.

namespace ZR_Core {

struct InventoryCardBase : SharedRecord {
    int32_t SettingsID = 0; // the ID of its CardSettingsDesc in the balance
    CardQuality Quality = CardQuality::Ordinary;
    int32_t ID = 0; // unique among the player's cards
    virtual void WriteTo(base::BinaryWriter& writer) const = 0;
    virtual void ReadFrom(base::BinaryReader& reader) = 0;
    RECORD(InventoryCardBase)
};
/// A card that is used up when it is applied.
struct InventoryCard : InventoryCardBase {
    WIRE_RECORD(InventoryCard)
};

// The result of applying a card. Determined by the village host.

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

// The player's choices when applying a card. CharacterID and CharacterDBID both contain the hero's DBID.

struct CardDataForApply : SharedRecord {
    virtual void WriteTo(base::BinaryWriter& writer) const = 0;
    virtual void ReadFrom(base::BinaryReader& reader) = 0;
};
struct RethrowDiceCardDataForApply : CardDataForApply {
    ::ThrowMode ThrowMode = ::ThrowMode::All;
    int32_t CharacterID = 0;
    int32_t Level = 0; // the level-up whose dice are thrown again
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

/// The data for a card that renames the player. No card type uses it yet.
struct RenameCardDataForApply : CardDataForApply {
    std::string NewName;
    WIRE_RECORD(RenameCardDataForApply)
};

/// A card that works for a limited time after it has been applied.
struct CardFastExpirience : InventoryCardBase {
    base::DateTime FinishTime;
    FastExpirienceCardDataForApply ApplyData;
    WIRE_RECORD(CardFastExpirience)
};

// These functions create an empty object, or throw NotImplementedException if the card type has none.

base::Ref<InventoryCardBase> CreateCardByCardType(CardType type);
base::Ref<CardBonusData> CreateBonusDataByType(CardType type);
base::Ref<CardDataForApply> CreateDataForApplyByType(CardType type);

class CardDesc {
public:
    CardType Type() const { return m_type; }
    /// Changing the type creates a new card; None removes it. Throws NotImplementedException if the type has no cards.
    void SetType(CardType type);
    base::Ref<InventoryCardBase> Card; // null if the type is None; shared by copies
    WIRE_RECORD(CardDesc)

private:
    CardType m_type = CardType::None;
};

/// A card for sale in the store.
struct StoreCard {
    int32_t SettingsID = 0;
    CardQuality Quality = CardQuality::Ordinary;
    int32_t Count = 0; // remaining stock
    WIRE_RECORD(StoreCard)
};

struct PlayerCardsDesc {
    int32_t PlayerID = 0;
    BXList<CardDesc> PlayerCards;
    BXList<CardDesc> ActiveCards;
    BXList<StoreCard> StoreCards;
    int32_t CurrentCardLotteryAttempt = 0; // stored, but not used at the moment
    WIRE_RECORD(PlayerCardsDesc)
};

}
