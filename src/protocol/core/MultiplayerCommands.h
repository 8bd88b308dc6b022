#pragma once

#include "net/core/NetMessageTypeInfo.h"
#include "protocol/core/NetworkNodeType.h"

#include <span>

// The command set of the game: one table says of every message what both ends must know of it. A class with a name from
// the table has its number and its settings from there, and needs no MESSAGE.

namespace ZR_MultiplayerCore {

/// Servers of this kind take a command only after that other one, if there is one, on the same connection. The village
/// host takes nothing else; other servers take at any time what has no order.
struct CmdSequence {
    NetworkNodeType Server{};
    const char* PrevCmd = nullptr;
};

struct CommandInfo {
    int32_t TypeId;
    const char* Name; ///< of the class
    NetworkNodeType AllowedSources;
    CmdSequence Sequence;
    BX::Network::NetMessageSettings Settings;
};

/// Channels of the battle host's streams, whose messages are sequenced each for itself.
ENUM(BattleSequenceChannel, int32_t, GlobalCharacterState = 6, GlobalTeamScore, CharacterEffectRotation,
     CharacterMovementChange)

struct MultiplayerCommands {
    static constexpr int32_t Version = 760;
    /// By their numbers, also those whose classes don't exist yet.
    static std::span<const CommandInfo> All();
    /// Null for a message that isn't of this set.
    static const CommandInfo* Find(int32_t typeId);
};

}
