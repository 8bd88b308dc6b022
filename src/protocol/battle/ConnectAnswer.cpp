/*
 * Turns a battle host's answer to a connecting player into bytes and back. WriteTo and ReadFrom go
 * through the same sequence: a group of plain fields, the participants, the receiver's own
 * gameplay data, the data of all players by account, and a closing group. FIRST_FIELDS and
 * LAST_FIELDS serve both directions, so only the collections between them have to be kept in step
 * by hand.
 */
#include "protocol/battle/ConnectAnswer.h"

#include "base/Describe.h"
#include "base/Wire.h"

namespace ZR_MultiplayerCore {

using base::wire::ReadFields;
using base::wire::WriteFields;

// Players and their gameplay data aren't described, so that logs never contain them.
DESCRIBE(CmdConnectAnswerDesc, Base<CmdDesc>, ClientId, CanConnect, ArenaType, BattleLevel, IsDeveloperMode, BattleID,
         NeedLoggingHealthCallstacks, NeedValidateHealthEquality, PlayerBattleInfoSendInterval, CharactersRespawnData,
         PlayersSurrenderState, SceneVersion)

#define FIRST_FIELDS                                                                                                   \
    ClientId, base::wire::As<uint8_t>(CanConnect), ArenaType, BattleLevel, IsDeveloperMode, BattleID,                  \
        NeedLoggingHealthCallstacks, NeedValidateHealthEquality, PlayerBattleInfoSendInterval
#define LAST_FIELDS CharactersRespawnData, PlayersSurrenderState, SceneVersion

void CmdConnectAnswerDesc::WriteTo(base::BinaryWriter& writer) const {
    WriteFields(writer, this, FIRST_FIELDS);
    writer.Write(SessionInfoPlayers.Count());
    for (const auto& player : SessionInfoPlayers) player->WriteTo(writer);
    // The flag has to be the same here and in ReadFrom, or the two would disagree about what the
    // stream contains. Only the receiver's own record goes out with private data; the records by
    // account below go without it.
    LocalAccountGameplayInfo.WriteTo(writer, /*withPrivateData*/ true);
    writer.Write(AccountGameplayInfos.Count());
    for (const auto& [account, info] : AccountGameplayInfos) {
        writer.Write(account);
        info->WriteTo(writer, /*withPrivateData*/ false);
    }
    WriteFields(writer, this, LAST_FIELDS);
}

void CmdConnectAnswerDesc::ReadFrom(base::BinaryReader& reader) {
    ReadFields(reader, this, FIRST_FIELDS);
    // If the object already holds participants, they would otherwise stay in front of the new
    // ones.
    SessionInfoPlayers.Clear();
    for (size_t left = reader.ReadCount(); left > 0; left--) {
        SessionInfoPlayers.Add(base::Make<SessionInfoPlayer>());
        SessionInfoPlayers[SessionInfoPlayers.Count() - 1]->ReadFrom(reader);
    }
    LocalAccountGameplayInfo.ReadFrom(reader, /*withPrivateData*/ true);
    AccountGameplayInfos.Clear();
    for (size_t left = reader.ReadCount(); left > 0; left--) {
        const auto account = reader.Read<int32_t>();
        AccountGameplayInfos.Add(account, base::Make<ZR_Core::AccountGameplayInfo>())
            ->ReadFrom(reader, /*withPrivateData*/ false);
    }
    ReadFields(reader, this, LAST_FIELDS);
}

/// The members in DESCRIBE are already reset.
void CmdConnectAnswerDesc::Clear() {
    // Whatever DESCRIBE leaves out has to be reset here.
    SessionInfoPlayers.Clear();
    LocalAccountGameplayInfo = {};
    AccountGameplayInfos.Clear();
}

}
