#pragma once

#include "game/battle/queue/ConnectionStatistics.h"
#include "net/core/BuiltInMessages.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"
#include "protocol/core/DisconnectMessage.h"

// The first messages on connections to the village host, the lobby and a battle host, and the last one that a server
// sends.

namespace ZR_MultiplayerCore {

ENUM(CanConnectResult, uint8_t, Allow,
     AlredyExists, // the account is connected already
     NoFreePlaces,
     OldVersion, // of the protocol or the client
     InvalidToken,
     SavingProgress) // the account is being saved; try again soon

// ---- Village host

/// The first message of the connection.
struct CmdCanConnectHostDesc : CmdDesc {
    int32_t UpdateVersion = -1;  ///< of the balance
    int32_t ProtocolVersion = 0; ///< CmdDesc::Version
    std::string BundleVersion;   ///< of the client
    int32_t AccountID = -1;
    std::string Token;
    int32_t ReplayVersion = -1; ///< of the replays that this client can play
    WIRE_RECORD(CmdCanConnectHostDesc)
};

struct CmdConnectHostAnswerDesc : CmdDesc {
    CanConnectResult CanConnect = CanConnectResult::OldVersion;
    bool LobbyServerAvailable = false;
    bool CommunicationServerAvailable = false;
    uint32_t BattlePlayersCount = 0;
    WIRE_RECORD(CmdConnectHostAnswerDesc)
};

/// Answers the client's CmdSyncGameTimeDesc.
struct CmdSyncGameTimeHostDesc : BX::Network::CmdSyncGameTimeDesc {
    WIRE_RECORD(CmdSyncGameTimeHostDesc)
};

/// Sent as soon as the clocks are synchronised. The host accepts commands for the village only after this message.
struct CmdGetVillageDesc : CmdDesc {
    std::string Language;
    std::string DevicePlatform;
    base::TimeSpan TimeZoneOffset;
    WIRE_RECORD(CmdGetVillageDesc)
};

/// Nothing sends this at the moment.
struct CmdCommunicationServerAvailableDesc : CmdDesc {
    bool CommunicationServerAvailable = false;
    WIRE_RECORD(CmdCommunicationServerAvailableDesc)
};

// ---- Lobby

/// The first message of the connection.
struct CmdCanConnectLobbyServerDesc : CmdDesc {
    int32_t PlayerId = -1;
    std::string Token;
    std::string BattleExitToken; ///< from the last battle that the player left or finished
    int32_t ProtocolVersion = 0;
    std::string BundleVersion;
    WIRE_RECORD(CmdCanConnectLobbyServerDesc)
};

struct CmdConnectLobbyServerAnswerDesc : CmdDesc {
    CanConnectResult CanConnect = CanConnectResult::OldVersion;
    WIRE_RECORD(CmdConnectLobbyServerAnswerDesc)
};

// ---- Battle host

/// Sent as soon as the clocks are synchronised.
struct CmdCanConnectDesc : CmdDesc {
    /// The platform of a client without a player: a bot plays instead.
    static constexpr const char* Unattended = "Unattended";

    int32_t AccountID = 0;
    std::string SecretKey; ///< of the battle
    int32_t DeviceID = 0;
    std::string DevicePlatform;
    ZR_Core::NetworkReachability NetworkReachability{};
    int32_t ProtocolVersion = 0;
    std::string BundleVersion;
    WIRE_RECORD(CmdCanConnectDesc)
};

/// The streaks of an account, for players who join a battle that has started.
struct AccountLogInfo {
    int32_t AccountID = 0;
    int32_t KillsWithoutDeath = 0;
    int32_t DeathsWithoutKill = 0;
    int32_t LastKillerAccountID = 0;
    WIRE_RECORD(AccountLogInfo)
};

// ---- All servers

/// The last message before a server kicks a client.
struct CmdDisconnectDesc : CmdDesc {
    DisconnectMessage Error{};
    std::string DeveloperInfo;
    WIRE_RECORD(CmdDisconnectDesc)
};

struct CmdDisconnect : CmdEventHandler<CmdDisconnectDesc> {
    void Execute() override;
};

}
