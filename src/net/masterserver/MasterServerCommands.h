#pragma once

#include "core/collections/BXList.h"
#include "net/core/CmdDesc.h"
#include "net/masterserver/HostInfo.h"

// Messages between the master server and clients or game hosts.

namespace BX::MasterServer {

/// The log layers of the master server.
struct MasterServerCommands {
    static constexpr std::string_view LogLayer = "MS";
    static constexpr std::string_view LogLayerConnection = "MS.Connection";
};

/// The base of all these messages, including those that the game adds.
class CmdMasterServerDesc : public Network::CmdDesc {};

/// The first message of a client or host.
struct CmdConnectToMasterServerDesc : CmdMasterServerDesc {
    int32_t ClientProtocolVersion = 0; ///< CmdDesc::Version
    std::string ClientBundleVersion;
    WIRE_RECORD(CmdConnectToMasterServerDesc)
};

struct CmdConnectedToMasterServerDesc : CmdMasterServerDesc {
    INNER_ENUM(ResultType, int32_t, Success,
               NeedUpdate, // the client has to be updated
               WaitForServerUpdate)
    int32_t ServerProtocolVersion = 0;
    ResultType Result{};
    WIRE_RECORD(CmdConnectedToMasterServerDesc)
};

struct CmdFindGameDesc : CmdMasterServerDesc {
    int32_t MpuID = -1; ///< the player's account
    std::string MpuToken;
    int32_t GameType = -1; ///< clients always send 0
    WIRE_RECORD(CmdFindGameDesc)
};

ENUM(FindHostsResult, uint8_t, HostsBusy = 1, HostsNotFound, Success)

/// Answers CmdFindGameDesc. The host itself is sent in messages of the game.
struct CmdHostsFoundDesc : CmdMasterServerDesc {
    FindHostsResult FindResult{};
    WIRE_RECORD(CmdHostsFoundDesc)
};

// ---- Between game hosts and the master server

struct CmdRegisterHostDesc : CmdMasterServerDesc {
    base::Ref<MasterServer::HostInfo> HostInfo = MasterServer::HostInfo::GetHostInfo<MasterServer::HostInfo>();
    WIRE_RECORD(CmdRegisterHostDesc)
};

struct CmdRegisterHostAnswerDesc : CmdMasterServerDesc {
    INNER_ENUM(RegisterHostResult, uint8_t, Success, AlredyHost, AlredyPlayer)
    RegisterHostResult RegisterHostAnswer{};
    WIRE_RECORD(CmdRegisterHostAnswerDesc)
};

struct CmdUnregisterHostDesc : CmdMasterServerDesc {
    WIRE_RECORD(CmdUnregisterHostDesc)
};

struct CmdUpdateHostDesc : CmdMasterServerDesc {
    int32_t PlayersCount = 0;
    int32_t PlayersLimit = 0;
    WIRE_RECORD(CmdUpdateHostDesc)
};

/// Only exchanged between servers; the local servers don't use it. Contains the credentials of a database and a query:
/// this program must never store, show or run them.
struct CmdGameListDesc : CmdMasterServerDesc {
    struct GameInfo {
        int32_t HostId = 0;
        MasterServer::HostInfo HostInfo;
        BXList<int32_t> Players;
        WIRE_RECORD(GameInfo)
    };
    BXList<GameInfo> GameInfos;
    std::string DBHost, DBPort, DBName, DBUser, DBPass;
    std::string Query, QueryIDParam;
    WIRE_RECORD(CmdGameListDesc)
};

}
