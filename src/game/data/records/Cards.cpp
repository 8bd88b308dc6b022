/*
 * Keeps a card's type and its object in step, with CardFactory supplying the object, and lists the
 * stored and transmitted fields of a player's cards. On the wire the type comes first, because the
 * reader needs it to create the card.
 */
#include "game/data/records/Cards.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "base/Wire.h"

namespace ZR_Core {

void CardDesc::SetType(CardType type) {
    if (type == m_type) return;
    auto card = CardFactory::Create(type);
    // A null result is fine for None, but an error for another type.
    if (!card && type != CardType::None)
        throw base::NotImplementedException("This type " + base::EnumText(type) + " doesn't implemented!");
    // Both members change only after the check, so an exception leaves the old card and type in
    // place.
    Card = std::move(card);
    m_type = type;
}

DESCRIBE(CardDesc, PROPERTY(Type), Card)

void CardDesc::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(static_cast<int32_t>(m_type));
    if (Card) Card->WriteTo(writer);
}
void CardDesc::ReadFrom(base::BinaryReader& reader) {
    SetType(static_cast<CardType>(reader.Read<int32_t>()));
    if (Card) Card->ReadFrom(reader);
}

DESCRIBE(StoreCard, SettingsID, Quality, Count)
WIRE(StoreCard, SettingsID, Quality, Count)

DESCRIBE(PlayerCardsDesc, Table("player_data.cards", "SelectAllByKey, UpdateSingleByKey"),
         Column(PlayerID, "c_player_id Integer key serial"), Column(PlayerCards, "c_player_cards Jsonb"),
         Column(ActiveCards, "c_active_cards Jsonb"), Column(StoreCards, "c_store_cards Jsonb"),
         Column(CurrentCardLotteryAttempt, "c_current_card_lottery_attempt Integer"))
WIRE(PlayerCardsDesc, PlayerCards, ActiveCards, StoreCards)

}
