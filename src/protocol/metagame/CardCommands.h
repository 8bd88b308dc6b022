#pragma once

#include "game/data/balance/CardBalance.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// Cards of the player, and those that the trader has for him.

namespace ZR_MultiplayerCore {

// ---- Applied

class CmdApplyCardDesc : public CmdDesc {
public:
    int32_t CardID = 0;
    base::Ref<ZR_Core::CardDataForApply> DataForApply; ///< what the player has chosen

    ::CardType CardType() const { return m_cardType; }
    /// Makes new data, for a card that needs some.
    void SetCardType(::CardType type);
    WIRE_RECORD(CmdApplyCardDesc)

private:
    ::CardType m_cardType = ::CardType::None;
};

class CmdApplyCardAnswerDesc : public CmdDesc {
public:
    int32_t CardID = 0;
    ApplyCardError Error{};
    base::Ref<ZR_Core::CardBonusData> BonusData; ///< what it gave
    base::Ref<ZR_Core::CardDataForApply> DataForApply;

    ::CardType CardType() const { return m_cardType; }
    /// Makes new data of both kinds, as far as the card has them.
    void SetCardType(::CardType type);
    WIRE_RECORD(CmdApplyCardAnswerDesc)

private:
    ::CardType m_cardType = ::CardType::None;
};
struct CmdApplyCardAnswer : CmdEventHandler<CmdApplyCardAnswerDesc> {};

// ---- Bought and given

struct CmdBuyCardDesc : CmdDesc {
    int32_t StoreCardID = 0;
    ZR_Core::CardCostType CostMode = ZR_Core::CardCostType::Premium;
    WIRE_RECORD(CmdBuyCardDesc)
};
struct CmdBuyCardAnswerDesc : CmdDesc {
    CardBoughtResultType Answer = CardBoughtResultType::Allowed;
    int32_t StoreCardID = 0;
    ZR_Core::CardCostType CostMode = ZR_Core::CardCostType::Premium;
    ZR_Core::CardDesc CardDesc; ///< only travels when it is Allowed
    WIRE_RECORD(CmdBuyCardAnswerDesc)
};
/// Raised for cards that were really bought: the client's handler books the purchase, and then calls this one.
struct CmdBuyCardAnswer : CmdEventHandler<CmdBuyCardAnswerDesc> {};

struct CmdAddCardToPlayerDesc : CmdDesc {
    BXList<ZR_Core::CardDesc> Cards;
    WIRE_RECORD(CmdAddCardToPlayerDesc)
};
struct CmdAddCardToPlayer : CmdEventHandler<CmdAddCardToPlayerDesc> {};

// ---- The trader's cards

/// Sent by the host whenever they change.
struct CmdUpdateCardsStoreDesc : CmdDesc {
    BXList<ZR_Core::StoreCard> StoreCards;
    base::DateTime NextUpdateCardsStoreTime;
    int32_t PaidRefreshCount = 0;
    WIRE_RECORD(CmdUpdateCardsStoreDesc)
};

/// New ones at once, for what the answer says. They come in a CmdUpdateCardsStoreDesc.
struct CmdRefreshKnorrCardsAnswerDesc : CmdJsonRequestDesc<> {
    ResourceType UsedResourceType{};
    int32_t UsedResourceCount = 0;
    RECORD(CmdRefreshKnorrCardsAnswerDesc)
};
struct CmdRefreshKnorrCardsDesc : CmdJsonRequestDesc<CmdRefreshKnorrCardsAnswerDesc> {
    RECORD(CmdRefreshKnorrCardsDesc)
};

}
