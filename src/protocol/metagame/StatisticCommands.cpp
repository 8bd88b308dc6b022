/*
 * Describes the statistics messages, some for the wire and some as JSON, and writes and reads
 * VillageStatisticsInfo by hand. Its WriteTo and ReadFrom have to keep the same order and widths:
 * the account, a count of one byte, then a type byte and a value for each entry.
 */
#include "protocol/metagame/StatisticCommands.h"

#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdGetPlayerInfoDesc, Base<CmdDesc>, AccountID)
DESCRIBE_WIRE(CmdGetPlayerInfoAnswerDesc, Base<CmdDesc>, Info)

DESCRIBE_WIRE(CmdGetPlayerStatisticInfoAnswerDesc, Base<CmdResponseDesc>, StatisticInfo, StatisticDesc,
              VillageStatisticDesc, Characters, PlayerEquipmentItems, PlayerCharactersEquipment,
              PlayerCharactersDefaultEquipment, PlayerCharactersEquipmentItems, LikesCount, CharacterLevelUps)
DESCRIBE(CmdGetPlayerStatisticInfoDesc, Base<CmdJsonRequestDesc<>>, JsonObject, AccountID)

DESCRIBE(CmdUpdatePlayerStatisticAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, GlobalPlayerLeaderboardPosition)
DESCRIBE(CmdUpdatePlayerStatisticDesc, Base<CmdJsonRequestDesc<>>, JsonObject, PlayerID)

DESCRIBE_WIRE(CmdVillageStatisticChangedDesc, Base<CmdDesc>, Type, Value)

DESCRIBE(VillageStatisticsInfo, AccountID, Info)
// One byte is enough for a type, because all values of VillageStatisticsActionType are below 256.
void VillageStatisticsInfo::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(AccountID);
    writer.Write(static_cast<uint8_t>(Info.size()));
    for (const auto& [type, value] : Info) {
        writer.Write(static_cast<uint8_t>(type));
        writer.Write(value);
    }
}
void VillageStatisticsInfo::ReadFrom(base::BinaryReader& reader) {
    reader.Read(AccountID);
    // Without this, an object that is read into twice would keep entries from the first time.
    Info.Clear();
    // The count comes first because nothing marks the end of the entries. A count of 2 reads two
    // pairs, and 0 leaves Info empty.
    for (auto left = reader.Read<uint8_t>(); left > 0; --left) {
        const auto type = static_cast<ZR_Core::VillageStatisticsActionType>(reader.Read<uint8_t>());
        Info.Add(type, reader.Read<int32_t>());
    }
}

}
