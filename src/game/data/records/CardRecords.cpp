/*
 * Creates card objects from a CardType and lists the fields of the card records for the wire and
 * the table. The type number decides everything: CardDesc writes it before the card, and reading
 * passes it to SetType, which builds an object of the right class to read the rest. Two sibling
 * functions use the same enum to pick the class for a card's result and for the player's choices.
 */
#include "game/data/records/CardRecords.h"

#include "base/DescribeWire.h"
#include "base/Errors.h"

namespace ZR_Core {

// CardFastExpirience takes these three fields over through Base and adds its finish time and the
// chosen character. InventoryCard adds nothing.
DESCRIBE_WIRE(InventoryCardBase, SettingsID, Quality, ID)

DESCRIBE_WIRE(InventoryCard, Base<InventoryCardBase>)
DESCRIBE_WIRE(CardFastExpirience, Base<InventoryCardBase>, FinishTime, ApplyData)

DESCRIBE_WIRE(CardBonusData)
DESCRIBE_WIRE(MaterialCardBonusData, Count)
DESCRIBE_WIRE(EquipmentCardBonusData, EquipmentItemDesc)
DESCRIBE_WIRE(RethrowDiceCardBonusData, HealthDiceValue, DamageDiceValue, Ability1DiceValue, Ability2DiceValue)
DESCRIBE_WIRE(ValorCardBonusData, Valor)

DESCRIBE_WIRE(RethrowDiceCardDataForApply, As<uint8_t>(ThrowMode), CharacterID, Level)
DESCRIBE_WIRE(FastExpirienceCardDataForApply, CharacterDBID)
DESCRIBE_WIRE(ValorCardDataForApply, CharacterID)
DESCRIBE_WIRE(RenameCardDataForApply, NewName)

namespace {
// Being noreturn, it lets the switches below end in a default case without a return value.
[[noreturn]] void ThrowUnsupportedType(CardType type) {
    throw base::NotImplementedException("This type " + base::EnumText(type) + " doesn't implemented!");
}
}

// Four types share InventoryCard because they need no data beyond the base fields, so the object
// alone doesn't tell its type. CardDesc has to keep the type next to it.
base::Ref<InventoryCardBase> CreateCardByCardType(CardType type) {
    switch (type) {
    case CardType::Material:
    case CardType::SomeEquipment:
    case CardType::RethrowDice:
    case CardType::AddValor: return base::Make<InventoryCard>();
    case CardType::FastExpirience: return base::Make<CardFastExpirience>();
    default: ThrowUnsupportedType(type);
    }
}

base::Ref<CardBonusData> CreateBonusDataByType(CardType type) {
    switch (type) {
    case CardType::Material: return base::Make<MaterialCardBonusData>();
    case CardType::SomeEquipment: return base::Make<EquipmentCardBonusData>();
    case CardType::RethrowDice: return base::Make<RethrowDiceCardBonusData>();
    // This card's result has no values to report, so the base class without fields is enough.
    case CardType::FastExpirience: return base::Make<CardBonusData>();
    case CardType::AddValor: return base::Make<ValorCardBonusData>();
    default: ThrowUnsupportedType(type);
    }
}

// Material and SomeEquipment involve no choice and end in the exception, so check the type before
// calling this.
base::Ref<CardDataForApply> CreateDataForApplyByType(CardType type) {
    switch (type) {
    case CardType::RethrowDice: return base::Make<RethrowDiceCardDataForApply>();
    case CardType::FastExpirience: return base::Make<FastExpirienceCardDataForApply>();
    case CardType::AddValor: return base::Make<ValorCardDataForApply>();
    default: ThrowUnsupportedType(type);
    }
}

void CardDesc::SetType(CardType type) {
    // Setting the same type again keeps the card and its contents. A change from Material to
    // AddValor makes a new InventoryCard with SettingsID 0, although the class is the same.
    if (type == m_type) return;
    // If this throws, neither Card nor m_type has changed, so the two still match.
    Card = type == CardType::None ? nullptr : CreateCardByCardType(type);
    m_type = type;
}

DESCRIBE(CardDesc, PROPERTY(Type), Card)

void CardDesc::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(static_cast<int32_t>(m_type));
    if (Card) Card->WriteTo(writer);
}
void CardDesc::ReadFrom(base::BinaryReader& reader) {
    // The type must be set first, as it creates the object that reads the remaining data. A number
    // without a card class throws here.
    SetType(static_cast<CardType>(reader.Read<int32_t>()));
    if (Card) Card->ReadFrom(reader);
}

DESCRIBE_WIRE(StoreCard, SettingsID, Quality, Count)

DESCRIBE(PlayerCardsDesc, Table("player_data.cards", "SelectAllByKey, UpdateSingleByKey"),
         Column(PlayerID, "c_player_id Integer key serial"), Column(PlayerCards, "c_player_cards Jsonb"),
         Column(ActiveCards, "c_active_cards Jsonb"), Column(StoreCards, "c_store_cards Jsonb"),
         Column(CurrentCardLotteryAttempt, "c_current_card_lottery_attempt Integer"))
WIRE(PlayerCardsDesc, PlayerCards, ActiveCards, StoreCards)

}
