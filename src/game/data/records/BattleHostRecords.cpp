/*
 * Defines how battle host records are described and sent. The wire order is separate from the
 * described order: ClientBattleInfo sends its optional Mods last with a presence flag, and
 * BreakableInfo sends the occupied points before the defender groups. Statistics are written by
 * hand because each list follows its type.
 */
#include "game/data/records/BattleHostRecords.h"

#include "base/DescribeWire.h"

namespace ZR_Core {

DESCRIBE(BattleModDesc, ModType, ModValue)

DESCRIBE(BattleModsArenaDesc, ArenaType, Mods)
WIRE_JSON(BattleModsArenaDesc)

DESCRIBE_WIRE(ZRBattleHostInfo, Base<BX::MasterServer::HostInfo>, Secret(SecretKey), Pid)

DESCRIBE(ClientBattleInfo, Base<ZRBattleHostInfo>, EndTime, ArenaType, BattleMode, Mods, BotsGenerationParams, BotsInfo)
WIRE(ClientBattleInfo, Base<ZRBattleHostInfo>, EndTime, ArenaType, BattleMode, BotsGenerationParams, BotsInfo,
     PresentFlag(Mods))

DESCRIBE_WIRE(BreakableTargetPointInfo, Position, CharacterUID)

DESCRIBE(BreakableInfo, UID, Durability, DefenseGroupId, DefendersGroupIds, BusyBreakableTargetPoints)
WIRE(BreakableInfo, UID, Durability, DefenseGroupId, BusyBreakableTargetPoints, DefendersGroupIds)

// In the binary form of the following records, all counts are single bytes.

DESCRIBE(BattleStatisticsInfo, AccountID, CharacterDBID, CharacterType, Info)
void BattleStatisticsInfo::WriteTo(base::BinaryWriter& writer) const {
    base::wire::WriteFields(writer, this, AccountID, CharacterDBID, CharacterType);
    // The enum has eight types, so one byte is enough for this count.
    writer.Write(static_cast<uint8_t>(Info.size()));
    for (const auto& [type, values] : Info) {
        writer.Write(static_cast<uint8_t>(type));
        base::wire::WriteFields(writer, this, base::wire::Count<uint8_t>(values));
    }
}
void BattleStatisticsInfo::ReadFrom(base::BinaryReader& reader) {
    base::wire::ReadFields(reader, this, AccountID, CharacterDBID, CharacterType);
    // Drops old entries, so that a reused record holds only what was read.
    Info.Clear();
    for (auto remaining = reader.Read<uint8_t>(); remaining > 0; --remaining) {
        const auto type = static_cast<BattleStatisticsType>(reader.Read<uint8_t>());
        // Reads straight into the list just added under its type, in the order used by WriteTo.
        base::wire::ReadFields(reader, this, base::wire::Count<uint8_t>(Info.Add(type, {})));
    }
}

DESCRIBE_WIRE(CharacterLogInfo, AccountID, CharacterDBID, Count<uint8_t>(HitTargetsUID))

}
