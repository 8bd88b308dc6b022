#pragma once

#include "base/Json.h"
#include "base/Record.h"
#include "core/collections/BXList.h"
#include "core/serialization/IBinaryData.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/States.h"

#include <memory>

// Emotes and short commands that players send each other in a battle.

namespace ZR_Core {

/// The recipients of a message.
ENUM(MessageRecipientType, int32_t, All, Team, Player)
/// The players who should follow a command. With Self, the sender announces their own plan.
ENUM(MessageIntentKind, int32_t, Self, OtherPlayer, EntireTeam)

struct BattleMessageDesc : base::IRecord, BX::Core::IBinaryData {
    MessageRecipientType RecipientType = MessageRecipientType::All;
    int32_t SenderAccountID = -1;
    int32_t ReceiverAccountID = -1;
    WIRE_RECORD(BattleMessageDesc)

    /// A copy of the same class.
    virtual std::unique_ptr<BattleMessageDesc> Clone() const { return std::make_unique<BattleMessageDesc>(*this); }
};

struct BattleCommandDesc : BattleMessageDesc {
    CommandType Type{};
    MessageIntentKind IntentKind = MessageIntentKind::Self;
    WIRE_RECORD(BattleCommandDesc)

    std::unique_ptr<BattleMessageDesc> Clone() const override { return std::make_unique<BattleCommandDesc>(*this); }
};

struct BattleSmileyDesc : BattleMessageDesc {
    SmileyType Type{};
    WIRE_RECORD(BattleSmileyDesc)

    std::unique_ptr<BattleMessageDesc> Clone() const override { return std::make_unique<BattleSmileyDesc>(*this); }
};

/// Not a message to players, but an entry for the servers' log.
struct LogEventData {
    std::string EventName;
    BXList<base::Json> EventData;
    RECORD(LogEventData)
};

}
