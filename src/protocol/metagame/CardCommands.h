#pragma once

#include "game/data/balance/CardBalance.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// The player's cards and the trader's cards.

namespace ZR_MultiplayerCore {

// ---- Using cards

class CmdApplyCardDesc : public CmdDesc {
public:
    int32_t CardID = 0;
    base::Ref<ZR_Core::CardDataForApply> DataForApply; ///< the player's choice

    ::CardType CardType() const { return m_cardType; }
    /// Creates new data if the card needs it.
    void SetCardType(::CardType type);
    WIRE_RECORD(CmdApplyCardDesc)

private:
    ::CardType m_cardType = ::CardType::None;
};

class CmdApplyCardAnswerDesc : public CmdDesc {
public:
    int32_t CardID = 0;
    ApplyCardError Error{};
    base::Ref<ZR_Core::CardBonusData> BonusData; ///< the reward
    base::Ref<ZR_Core::CardDataForApply> DataForApply;

    ::CardType CardType() const { return m_cardType; }
    /// Creates a new BonusData and a new DataForApply, if cards of this type have them.
    void SetCardType(::CardType type);
    WIRE_RECORD(CmdApplyCardAnswerDesc)

private:
    ::CardType m_cardType = ::CardType::None;
};
struct CmdApplyCardAnswer : CmdEventHandler<CmdApplyCardAnswerDesc> {};

// ---- Buying and receiving cards

struct CmdBuyCardDesc : CmdDesc {
    int32_t StoreCardID = 0;
    ZR_Core::CardCostType CostMode = ZR_Core::CardCostType::Premium;
    WIRE_RECORD(CmdBuyCardDesc)
};
struct CmdBuyCardAnswerDesc : CmdDesc {
    CardBoughtResultType Answer = CardBoughtResultType::Allowed;
    int32_t StoreCardID = 0;
    ZR_Core::CardCostType CostMode = ZR_Core::CardCostType::Premium;
    ZR_Core::CardDesc CardDesc; ///< only sent with Allowed
    WIRE_RECORD(CmdBuyCardAnswerDesc)
};
/// Raised only for completed purchases: CmdBuyCardAnswerClient (client/village/actions/CardActions.cpp) applies the
/// purchase and then calls this handler.
struct CmdBuyCardAnswer : CmdEventHandler<CmdBuyCardAnswerDesc> {};

struct CmdAddCardToPlayerDesc : CmdDesc {
    BXList<ZR_Core::CardDesc> Cards;
    WIRE_RECORD(CmdAddCardToPlayerDesc)
};
struct CmdAddCardToPlayer : CmdEventHandler<CmdAddCardToPlayerDesc> {};

// ---- The trader's cards

/// Sent by the host after each change.
struct CmdUpdateCardsStoreDesc : CmdDesc {
    BXList<ZR_Core::StoreCard> StoreCards;
    base::DateTime NextUpdateCardsStoreTime;
    int32_t PaidRefreshCount = 0;
    WIRE_RECORD(CmdUpdateCardsStoreDesc)
};

struct CmdRefreshKnorrCardsAnswerDesc : CmdJsonRequestDesc<> {
    ResourceType UsedResourceType{};
    int32_t UsedResourceCount = 0;
    RECORD(CmdRefreshKnorrCardsAnswerDesc)
};
/// Replaces the cards immediately, for the price in the answer. The new ones are sent in a CmdUpdateCardsStoreDesc.
struct CmdRefreshKnorrCardsDesc : CmdJsonRequestDesc<CmdRefreshKnorrCardsAnswerDesc> {
    RECORD(CmdRefreshKnorrCardsDesc)
};

}
