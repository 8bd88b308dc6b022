/*
 * Defines how the master server's messages are described as text and laid out on the wire, and
 * registers each message under a number of its own. The WIRE lists are a contract with the other
 * side: changing the order, the type or the set of fields on one side only makes the messages
 * unreadable to the other. The order may differ from DESCRIBE, as in CmdFindGameDesc, where
 * GameType precedes MpuToken on the wire.
 */
#include "net/masterserver/MasterServerCommands.h"

#include "base/Describe.h"
#include "base/Wire.h"

namespace BX::MasterServer {

DESCRIBE(HostInfo, Id, PlayersCount, PlayersLimit, IpAddres, DomainName, Port)
WIRE(HostInfo, Id, PlayersCount, PlayersLimit, PresentFlag(IpAddres), PresentFlag(DomainName), Port)

std::string HostInfo::HostName() const {
    // For a type name ending in ".HostInfo", the namespace and "Info" are cut off, which leaves
    // "Host"; an Id beginning with "3f2a9c" then gives "Host_3f2a9c".
    std::string_view name = AsRecord().Type.Name();
    name = name.substr(name.rfind('.') + 1);
    if (name.ends_with("Info")) name.remove_suffix(4);
    return std::string(name) + "_" + Id.ToString().substr(0, 6);
}

// Result is an int32_t in memory but a single byte on the wire, so its values must stay between 0
// and 255.
DESCRIBE(CmdConnectedToMasterServerDesc, Base<CmdMasterServerDesc>, ServerProtocolVersion, Result)
WIRE(CmdConnectedToMasterServerDesc, ServerProtocolVersion, As<uint8_t>(Result))
MESSAGE(CmdConnectedToMasterServerDesc, 50000, .LogDetailed = true)

DESCRIBE(CmdConnectToMasterServerDesc, Base<CmdMasterServerDesc>, ClientProtocolVersion, ClientBundleVersion)
WIRE(CmdConnectToMasterServerDesc, ClientProtocolVersion, ClientBundleVersion)
MESSAGE(CmdConnectToMasterServerDesc, 50001, .LogDetailed = true)

DESCRIBE(CmdFindGameDesc, Base<CmdMasterServerDesc>, MpuID, Secret(MpuToken), GameType)
WIRE(CmdFindGameDesc, MpuID, GameType, MpuToken)
MESSAGE(CmdFindGameDesc, 50002, .LogDetailed = true)

using GameInfo = CmdGameListDesc::GameInfo;
// Secret marks fields in DESCRIBE only; WIRE lists them like the others. A new field with
// credentials needs the mark too.
DESCRIBE(GameInfo, HostId, HostInfo, Players)
WIRE(GameInfo, HostId, HostInfo, Players)

DESCRIBE(CmdGameListDesc, Base<CmdMasterServerDesc>, GameInfos, Secret(DBHost), Secret(DBPort), Secret(DBName),
         Secret(DBUser), Secret(DBPass), Secret(Query), Secret(QueryIDParam))
WIRE(CmdGameListDesc, GameInfos, DBHost, DBPort, DBName, DBUser, DBPass, Query, QueryIDParam)
MESSAGE(CmdGameListDesc, 50003)

DESCRIBE(CmdHostsFoundDesc, Base<CmdMasterServerDesc>, FindResult)
WIRE(CmdHostsFoundDesc, As<uint8_t>(FindResult))
MESSAGE(CmdHostsFoundDesc, 50004, .LogDetailed = true)

DESCRIBE(CmdRegisterHostAnswerDesc, Base<CmdMasterServerDesc>, RegisterHostAnswer)
WIRE(CmdRegisterHostAnswerDesc, As<uint8_t>(RegisterHostAnswer))
MESSAGE(CmdRegisterHostAnswerDesc, 50005)

DESCRIBE(CmdRegisterHostDesc, Base<CmdMasterServerDesc>, HostInfo)
WIRE(CmdRegisterHostDesc, HostInfo)
MESSAGE(CmdRegisterHostDesc, 50006)

DESCRIBE(CmdUnregisterHostDesc, Base<CmdMasterServerDesc>)
WIRE(CmdUnregisterHostDesc)
MESSAGE(CmdUnregisterHostDesc, 50007)

DESCRIBE(CmdUpdateHostDesc, Base<CmdMasterServerDesc>, PlayersCount, PlayersLimit)
WIRE(CmdUpdateHostDesc, PlayersCount, PlayersLimit)
MESSAGE(CmdUpdateHostDesc, 50008, .EventLevel = Debug)

}
