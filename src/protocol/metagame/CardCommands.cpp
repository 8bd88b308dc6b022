/*
 * Describes and serialises the messages for applying, buying and receiving cards and for the card
 * store. The apply messages are written by hand, because the class of their data depends on the
 * card's type. The type therefore goes before the data, and the reader uses it to create the right
 * object. Setting CardType replaces that data, so set the type before filling the data in.
 */
#include "protocol/metagame/CardCommands.h"

#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

using namespace ZR_Core;

namespace {

/// No card has the type Silver, so CreateBonusDataByType doesn't know it.
bool HasBonus(CardType type) { return type != CardType::None && type != CardType::Silver; }
/// True if the player has to choose something for this card.
bool HasChoice(CardType type) { return type != CardType::None && GetCategory(type) == CardCategory::Action; }

/// `has` is only called if there is data, because HasChoice throws for unknown types.
template <class T>
void WriteData(base::BinaryWriter& writer, const base::Ref<T>& data, CardType type, bool (*has)(CardType)) {
    // The flag is written even without data, because ReadData always takes one bool first. Data
    // that doesn't suit the type, such as a bonus for Silver, is left out and gives just false.
    const bool hasData = data && has(type);
    writer.Write(hasData);
    if (hasData) data->WriteTo(writer);
}
/// `create` throws for cards without such data.
template <class T>
void ReadData(base::BinaryReader& reader, base::Ref<T>& data, CardType type, base::Ref<T> (*create)(CardType)) {
    data = reader.Read<bool>() ? create(type) : nullptr;
    if (data) data->ReadFrom(reader);
}

}

DESCRIBE(CmdApplyCardDesc, Base<CmdDesc>, CardID, PROPERTY(CardType), DataForApply)
void CmdApplyCardDesc::SetCardType(::CardType type) {
    // May throw for an unknown type. The type is stored only afterwards, so the old type and its
    // data then still belong together.
    DataForApply = HasChoice(type) ? CreateDataForApplyByType(type) : nullptr;
    m_cardType = type;
}
void CmdApplyCardDesc::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(CardID);
    writer.Write(static_cast<int32_t>(m_cardType));
    WriteData(writer, DataForApply, m_cardType, HasChoice);
}
void CmdApplyCardDesc::ReadFrom(base::BinaryReader& reader) {
    reader.Read(CardID);
    // Set directly, not through SetCardType, because the flag that follows decides whether there
    // is data. An unknown type without data can thus still be read.
    m_cardType = static_cast<::CardType>(reader.Read<int32_t>());
    ReadData(reader, DataForApply, m_cardType, CreateDataForApplyByType);
}

DESCRIBE(CmdApplyCardAnswerDesc, Base<CmdDesc>, CardID, PROPERTY(CardType), Error, BonusData, DataForApply)
void CmdApplyCardAnswerDesc::SetCardType(::CardType type) {
    BonusData = HasBonus(type) ? CreateBonusDataByType(type) : nullptr;
    DataForApply = HasChoice(type) ? CreateDataForApplyByType(type) : nullptr;
    m_cardType = type;
}
void CmdApplyCardAnswerDesc::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(CardID);
    writer.Write(static_cast<int32_t>(m_cardType));
    writer.Write(static_cast<int32_t>(Error));
    // The bonus comes before the choice, each with its own flag. ReadFrom has to keep this order.
    WriteData(writer, BonusData, m_cardType, HasBonus);
    WriteData(writer, DataForApply, m_cardType, HasChoice);
}
void CmdApplyCardAnswerDesc::ReadFrom(base::BinaryReader& reader) {
    reader.Read(CardID);
    m_cardType = static_cast<::CardType>(reader.Read<int32_t>());
    Error = static_cast<ApplyCardError>(reader.Read<int32_t>());
    ReadData(reader, BonusData, m_cardType, CreateBonusDataByType);
    ReadData(reader, DataForApply, m_cardType, CreateDataForApplyByType);
}

DESCRIBE_WIRE(CmdBuyCardDesc, Base<CmdDesc>, StoreCardID, CostMode)

DESCRIBE(CmdBuyCardAnswerDesc, Base<CmdDesc>, Answer, StoreCardID, CostMode, CardDesc)
void CmdBuyCardAnswerDesc::WriteTo(base::BinaryWriter& writer) const {
    base::wire::WriteFields(writer, this, Answer, StoreCardID, CostMode);
    // A refused purchase has no card, so nothing follows the three fields. The reader tests the
    // same Answer to know whether to go on.
    if (Answer == CardBoughtResultType::Allowed) writer.Write(CardDesc);
}
void CmdBuyCardAnswerDesc::ReadFrom(base::BinaryReader& reader) {
    base::wire::ReadFields(reader, this, Answer, StoreCardID, CostMode);
    // Clears the card of an earlier read, which a refused purchase would otherwise leave in place.
    CardDesc = {};
    if (Answer == CardBoughtResultType::Allowed) reader.Read(CardDesc);
}

DESCRIBE_WIRE(CmdAddCardToPlayerDesc, Base<CmdDesc>, Cards)

DESCRIBE_WIRE(CmdUpdateCardsStoreDesc, Base<CmdDesc>, StoreCards, NextUpdateCardsStoreTime, PaidRefreshCount)
DESCRIBE(CmdRefreshKnorrCardsAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, UsedResourceType, UsedResourceCount)
DESCRIBE(CmdRefreshKnorrCardsDesc, Base<CmdJsonRequestDesc<>>)

}
