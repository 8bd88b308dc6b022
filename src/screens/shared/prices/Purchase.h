#pragma once

#include "game/data/kinds/Items.h"
#include "ui/boards/MessageBoardRequest.h"

/// What something costs now.
struct Cost {
    ResourceType Type{};
    int32_t Count = 0;
};

/// Something that the player pays for. While he thinks, the goods or his money may go: so the cost is read again after
/// each answer. Where silver is missing, he is offered to exchange gold.
///
///     Purchase{.Board = UIMessageBoardType::BuyCharacterSlot,
///              .Args = {cost.Type, cost.Count},
///              .Cost = [] { return CostOfNextSlot(); },
///              .SourceID = "RaidSlot",
///              .Buy = [] { Deeds::BuyCharacterSlot(false); }}
///         .Ask();
struct Purchase {
    // The question. Its first button is "yes".
    UIMessageBoardType Board{};
    MessageBoardArgs Args;

    std::function<std::optional<::Cost>()> Cost; ///< none: it can't be bought any more
    std::string SourceID;                        ///< what the exchange was for
    std::function<void()> Buy;                   ///< the player has enough
    bool GoesOnAfterExchange = true;             ///< false: he has to begin anew

    /// What ConfirmBuy says: "Axe: do you want to buy it? Gold: 20".
    static MessageBoardArgs ArgsFor(const TaggedText& goods, const ::Cost& cost);

    void Ask() const;
    /// Buys it: the player has said yes already.
    void Pay() const;
};
