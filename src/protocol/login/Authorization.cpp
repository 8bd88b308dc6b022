/*
 * Defines the binary format of the login messages. The answer is handwritten because Result is
 * sent only without an error, while Conf always follows, so a refused client still learns which
 * balance it needs.
 */
#include "protocol/login/Authorization.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdAuthorizeDesc, Base<CmdMasterServerDesc>, UpdateVersion, AuthorizeType, Mail, ID, Secret(Password),
              Secret(Token), FacebookData, VKData, GameCenterData, AppleCredentialsData, Secret(BattleExitToken),
              MissingFlag(ZelmoraAuthorizationData))

DESCRIBE_WIRE(AuthorizeResult, AccountInfo, AccountExtra, PlayerInfo, PresentFlag(BattleHostInfo),
              IsInLobbyDisconnectQueue, DebugLogInterval, DebugLogTime)

DESCRIBE_WIRE(ClientRemoteConfiguration, BalancePublicKey, UpdateVersion, IsDownloadUpdateCompressed)

DESCRIBE(CmdAuthorizeAnswerDesc, Base<CmdMasterServerDesc>, Error, Result, Conf)
void CmdAuthorizeAnswerDesc::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(static_cast<int32_t>(Error));
    // Gives Error, Result, Conf on success, but just Error, Conf on failure.
    if (Error == TextMessage::None) writer.Write(Result);
    writer.Write(Conf);
}
void CmdAuthorizeAnswerDesc::ReadFrom(base::BinaryReader& reader) {
    Error = static_cast<TextMessage>(reader.Read<int32_t>());
    // Must match the condition in WriteTo, or Conf would be read from the wrong position.
    if (Error == TextMessage::None) reader.Read(Result);
    reader.Read(Conf);
}

DESCRIBE_WIRE(CmdAddToLobbyDisconnectQueueDesc, Base<CmdMasterServerDesc>, AccountID, IsAdded)

}
