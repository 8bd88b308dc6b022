#pragma once

#include "game/data/kinds/Items.h"
#include "ui/boards/MessageBoardRequest.h"

/// A current price.
struct Cost {
    ResourceType Type{};
    int32_t Count = 0;
};

/// Something that the player pays for. The offer or the player's money may be gone by the time they confirm, so the
/// price is checked again after each answer. If the player doesn't have enough silver, they can exchange gold.
///
///     Purchase{.Board = UIMessageBoardType::BuyCharacterSlot,
///              .Args = {cost.Type, cost.Count},
///              .Cost = [] { return CostOfNextSlot(); },
///              .SourceID = "RaidSlot",
///              .Buy = [] { PlayerActions::BuyCharacterSlot(/*isDrakkarSlot*/ false); }}
///         .Confirm();
struct Purchase {
    // Asks the player to confirm. The first button must be "yes".
    UIMessageBoardType Board{};
    MessageBoardArgs Args;

    std::function<std::optional<::Cost>()> Cost; ///< returns nullopt if it can't be bought any more
    std::string SourceID;                        ///< logged as the reason for an exchange
    std::function<void()> Buy;                   ///< called when the player has enough money
    bool ResumesAfterExchange = true;            ///< if false, the player has to start again

    /// Returns the arguments of the ConfirmBuy board: "Axe: do you want to buy it? Gold: 20".
    static MessageBoardArgs MakeArgs(const TaggedText& goods, const ::Cost& cost);

    void Confirm() const;
    /// Buys it without asking the player to confirm.
    void Pay() const;
};
