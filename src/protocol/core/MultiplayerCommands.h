#pragma once

#include "net/core/NetMessageTypeInfo.h"
#include "protocol/core/NetworkNodeType.h"

#include <span>

// The game's commands. One table contains everything that both ends must know about each message. A class whose name is
// in the table gets its number and settings from there, and needs no MESSAGE macro.

namespace ZR_MultiplayerCore {

/// When a server of this type accepts a command: after PrevCmd on the same connection or, if PrevCmd is null, at any
/// time. Servers of other types accept the command at any time, except for the village host, which refuses it.
struct CmdSequence {
    NetworkNodeType Server{};
    const char* PrevCmd = nullptr;
};

struct CommandInfo {
    int32_t TypeId;
    const char* Name; ///< of the class
    /// Clients accept commands with None from every server. Servers don't accept them.
    NetworkNodeType AllowedSources;
    CmdSequence Sequence;
    BX::Network::NetMessageSettings Settings;
};

/// Channels of the battle host's streams. Messages in one channel don't wait for lost ones in another.
ENUM(BattleSequenceChannel, int32_t, GlobalCharacterState = 6, GlobalTeamScore, CharacterEffectRotation,
     CharacterMovementChange)

struct MultiplayerCommands {
    static constexpr int32_t Version = 761; ///< see "Changes" in docs/servers.md
    /// Sorted by number.
    static std::span<const CommandInfo> All();
    /// Null if the message isn't in the table.
    static const CommandInfo* Find(int32_t typeId);
};

}
