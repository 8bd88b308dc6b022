#pragma once

#include "core/collections/BXList.h"
#include "net/core/CmdDesc.h"
#include "net/masterserver/HostInfo.h"

// What the master server says to clients and game hosts, and they to it.

namespace BX::MasterServer {

/// The layers of the log that belong to the master server.
struct MasterServerCommands {
    static constexpr std::string_view LogLayer = "MS";
    static constexpr std::string_view LogLayerConnection = "MS.Connection";
};

/// The base of all of them, also of those that the game adds.
class CmdMasterServerDesc : public Network::CmdDesc {};

/// The first message of a client or host.
struct CmdConnectToMasterServerDesc : CmdMasterServerDesc {
    int32_t ClientProtocolVersion = 0; ///< CmdDesc::Version
    std::string ClientBundleVersion;
    WIRE_RECORD(CmdConnectToMasterServerDesc)
};

struct CmdConnectedToMasterServerDesc : CmdMasterServerDesc {
    INNER_ENUM(ResultType, int32_t, Success,
               NeedUpdate, // of the client
               WaitForServerUpdate)
    int32_t ServerProtocolVersion = 0;
    ResultType Result{};
    WIRE_RECORD(CmdConnectedToMasterServerDesc)
};

struct CmdFindGameDesc : CmdMasterServerDesc {
    int32_t MpuID = -1; ///< the account of the player
    std::string MpuToken;
    int32_t GameType = -1;
    WIRE_RECORD(CmdFindGameDesc)
};

ENUM(FindHostsResult, uint8_t, HostsBusy = 1, HostsNotFound, Success)

/// Answers CmdFindGameDesc. The host itself is told by messages of the game.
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

/// Only servers exchange it. It names a database with its password and a query: nothing here may keep, show or run
/// them.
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
