/*
 * Defines how the challenge commands are described and written to the binary protocol. For most
 * records the field list is enough, and DESCRIBE_WIRE takes care of both directions. Two records
 * have a part that is only sometimes present, so they use plain DESCRIBE and define WriteTo and
 * ReadFrom by hand. In both, the status or result goes first, because the reader needs it to
 * decide whether more data follows.
 */
#include "protocol/metagame/ChallengeCommands.h"

#include "base/DescribeWire.h"

namespace BX::Challenges::Core {

using ZR_Core::ChallengeStatus, ZR_Core::ChallengeJoiningResult;

// Enums wrapped in As<uint8_t> travel as one byte, here and in the records below, so their values
// have to stay within 0 to 255.
DESCRIBE_WIRE(CmdAddChallengeDesc, Base<CmdDesc>, ChallengeDesc)

DESCRIBE(CmdChangeChallengeStatusDesc, Base<CmdDesc>, ChallengeID, ChallengeStatus, AdditionalData)
void CmdChangeChallengeStatusDesc::WriteTo(base::BinaryWriter& writer) const {
    base::wire::WriteFields(writer, this, ChallengeID, base::wire::As<uint8_t>(ChallengeStatus));
    // Before "::" the compiler looks only for types and namespaces, so the right side means the
    // enum from the using declaration above, while the left side is the member of the same name.
    if (ChallengeStatus == ChallengeStatus::Closed) writer.Write(AdditionalData);
}
// Must mirror WriteTo exactly: an extra or missing read would shift everything that follows in the
// stream.
void CmdChangeChallengeStatusDesc::ReadFrom(base::BinaryReader& reader) {
    base::wire::ReadFields(reader, this, ChallengeID, base::wire::As<uint8_t>(ChallengeStatus));
    // Clears what a reused object still holds from an earlier message. After a Closed message, one
    // with another status would otherwise keep the old data.
    AdditionalData = {};
    if (ChallengeStatus == ChallengeStatus::Closed) reader.Read(AdditionalData);
}

DESCRIBE_WIRE(CmdChallengeSeasonFinishedDesc, Base<CmdDesc>, Year, As<uint8_t>(SeasonType))
DESCRIBE_WIRE(CmdChallengeSeasonFinishedClientDesc, Base<CmdChallengeSeasonFinishedDesc>, Place)
DESCRIBE_WIRE(CmdUpdateChallengesResultsDesc, Base<CmdDesc>, ChallengesResultsDescs)

DESCRIBE_WIRE(CmdJoinChallengeDesc, Base<CmdDesc>, ChallengeID)
DESCRIBE(CmdJoinChallengeAnswerDesc, Base<CmdDesc>, ChallengeID, JoiningResult, ChallengeResultDesc)
void CmdJoinChallengeAnswerDesc::WriteTo(base::BinaryWriter& writer) const {
    base::wire::WriteFields(writer, this, ChallengeID, base::wire::As<uint8_t>(JoiningResult));
    // For any other result nothing follows the result byte, even if the sender filled in
    // ChallengeResultDesc.
    if (JoiningResult == ChallengeJoiningResult::Success) writer.Write(ChallengeResultDesc);
}
void CmdJoinChallengeAnswerDesc::ReadFrom(base::BinaryReader& reader) {
    base::wire::ReadFields(reader, this, ChallengeID, base::wire::As<uint8_t>(JoiningResult));
    // Without this reset, a failed join read into a used object would still show the result of an
    // earlier success.
    ChallengeResultDesc = {};
    if (JoiningResult == ChallengeJoiningResult::Success) reader.Read(ChallengeResultDesc);
}
DESCRIBE_WIRE(CmdTakeChallengeRewardDesc, Base<CmdDesc>, ChallengeID)

DESCRIBE_WIRE(CmdGetChallengeLeaderboardDesc, Base<CmdDesc>, ChallengeID)
DESCRIBE_WIRE(CmdGetChallengeLeaderboardAnswerDesc, Base<CmdDesc>, ChallengeID, ChallengeResults)
DESCRIBE_WIRE(CmdGetLastChampionsLeaderboardDesc, Base<CmdDesc>)
DESCRIBE_WIRE(CmdGetLastChampionsLeaderboardAnswerDesc, Base<CmdDesc>, LastChampionsDescs)
DESCRIBE_WIRE(CmdGetSeasonLeaderboardDesc, Base<CmdDesc>, As<uint8_t>(Season), Year)
DESCRIBE_WIRE(CmdGetSeasonLeaderboardAnswerDesc, Base<CmdDesc>, As<uint8_t>(Season), Year, SeasonLeaderboardDescs)
DESCRIBE_WIRE(CmdGetPlaceInSeasonLeaderboardDesc, Base<CmdDesc>, Year, As<uint8_t>(SeasonType))
DESCRIBE_WIRE(CmdGetPlaceInSeasonLeaderboardAnswerDesc, Base<CmdGetPlaceInSeasonLeaderboardDesc>, Place)

}
