/*
 * Defines the wire format of the messages that bring a joining player up to date with a battle.
 * DESCRIBE lists the members for logs and automatic resetting, while WIRE fixes what is sent and
 * in which order. Where a list holds objects of different classes, its type is written ahead of
 * the object, so that the reader can create the right class before reading the rest.
 */
#include "protocol/battle/JoiningCommands.h"

#include "base/DescribeWire.h"
#include "base/WireType.h"
#include "game/effects/CharacterEffectManager.h"
#include "protocol/battle/KeysAs.h"

namespace ZR_MultiplayerCore {

// The two lists are separate because only the wire form narrows the keys of Scores to one byte. An
// ActionType therefore has to fit into 0 to 255.
DESCRIBE(ScoreInfo, AccountID, CharacterDBID, BonusScore, Scores)
WIRE(ScoreInfo, AccountID, CharacterDBID, BonusScore, KeysAs<uint8_t>(Scores))

DESCRIBE_WIRE(StatisticsInfo, AccountID, CharacterDBID, TeamUID, Count<uint8_t>(Info), SpawnID, DeathID)

void InteractivObjectsInfo::WriteTo(base::BinaryWriter& writer) const {
    // The type goes first because the reader must know the class before it can read the object. It
    // takes one byte, so InteractiveType values have to stay below 256.
    writer.Write(Infos, [&writer](const auto& info) {
        writer.Write(static_cast<uint8_t>(info->Type));
        writer.Write(info);
    });
}
void InteractivObjectsInfo::ReadFrom(base::BinaryReader& reader) {
    reader.Read(Infos, [&reader] {
        const auto type = static_cast<InteractiveType>(reader.Read<uint8_t>());
        auto info = InteractiveFactory::CreateObjectInfo(type);
        info->ReadFrom(reader);
        // This has to follow ReadFrom, which may set Type from the data. It compares the type that
        // chose the class with the type the object has after reading.
        base::wire::RequireType(type, info->Type);
        return info;
    });
}

namespace {

/// Writes the type before each effect, because it determines the class.
struct CharacterEffectListFormat {
    using List = CmdStartGameDesc::CharacterEffectList;
    static void Write(base::BinaryWriter& writer, const List& effects) {
        writer.Write(effects, [&writer](const auto& effect) {
            // Two bytes here, unlike the one byte for interactive objects. Read must use the same
            // width, or everything after it in the message shifts.
            writer.Write(static_cast<uint16_t>(effect->EffectType));
            writer.Write(effect);
        });
    }
    static void Read(base::BinaryReader& reader, List& effects) {
        reader.Read(effects, [&reader] {
            const auto type = static_cast<CharacterEffectType>(reader.Read<uint16_t>());
            auto effect = CharacterEffectManager::CreateSyncData(type);
            // The type is set before reading, so the object has it even if ReadFrom doesn't touch
            // it. The check below then detects a ReadFrom that changed it to something else.
            effect->EffectType = type;
            effect->ReadFrom(reader);
            base::wire::RequireType(type, effect->EffectType);
            return effect;
        });
    }
};

// Stores the history as a dictionary: the team as a 32-bit integer, then the list of its gains,
// with the score before the time in each gain.
struct ScoreHistoryByTeamFormat {
    using History = ScoreController::TeamHistory;
    static void Write(base::BinaryWriter& writer, const History& history) {
        writer.Write(
            history, [&writer](TeamType team) { writer.Write(static_cast<int32_t>(team)); },
            [&writer](const auto& gains) {
                writer.Write(gains, [&writer](const ScoreController::TeamGain& gain) {
                    writer.Write(gain.Score);
                    writer.Write(gain.BattleTime);
                });
            });
    }
    static void Read(base::BinaryReader& reader, History& history) {
        reader.Read(
            history, [&reader] { return static_cast<TeamType>(reader.Read<int32_t>()); },
            [&reader] {
                BXList<ScoreController::TeamGain> gains;
                reader.Read(gains, [&reader] {
                    // The score is read into a local first, to follow the order in Write. Swapped,
                    // the bytes of an integer would be taken for a float and the reverse.
                    const auto score = reader.Read<int32_t>();
                    return ScoreController::TeamGain{score, reader.Read<float>()};
                });
                return gains;
            });
    }
};

}

// The orders of the two lists differ, and only that of WIRE affects the format, so sender and
// receiver must agree on it. The voice chat tokens are marked Secret in the description but sent
// as ordinary strings.
DESCRIBE(CmdStartGameDesc, Base<CmdDesc>, LastCharacterEffectUID, LastWeaponUID, LastTargetUID,
         RespawnControllerSyncData, CharactersSyncData, DrakkarCharacterStates, FatalityEnabled,
         FatalityActivationTimes, ThrowedWeaponsInfos, ThrowingInfos, ScoreInfo, Team1Score, Team2Score, AccountScores,
         Team1Won, Team2Won, BattleEndReason, StatisticsInfo, CharacterLogInfo, AccountLogInfo, BattleStatisticsInfo,
         BreakableInfos, Drakars, RobBuildingInfos, LootInfo, SimpleBreakableStates, SceneObjectStates,
         SyncVariablesData, StartBattleTime, CurrentBattleTime, SessionState, VivoxSessionId, Secret(VivoxLoginToken),
         Secret(VivoxJoinToken))
WIRE(CmdStartGameDesc, Base<CmdDesc>, LastCharacterEffectUID,
     WithFormat<CharacterEffectListFormat>(CharacterEffectsSyncData), RespawnControllerSyncData, CharactersSyncData,
     ScoreInfo, WithFormat<ScoreHistoryByTeamFormat>(ScoreHistoryByTeam), Team1Score, Team2Score, Team1Won, Team2Won,
     BattleEndReason, AccountScores, BreakableInfos, Drakars, RobBuildingInfos, StatisticsInfo, CharacterLogInfo,
     AccountLogInfo, LootInfo, InteractivObjectsInfo, LastWeaponUID, LastTargetUID, StartBattleTime, CurrentBattleTime,
     SessionState, DrakkarCharacterStates, SimpleBreakableStates, FatalityActivationTimes, SceneObjectStates,
     SessionInfoPlayers, ThrowedWeaponsInfos, ThrowingInfos, BattleStatisticsInfo, ControlPointSyncInfos,
     FatalityEnabled, SyncVariablesData, VivoxSessionId, VivoxLoginToken, VivoxJoinToken)
void CmdStartGameDesc::Clear() { // described members are reset automatically
    // These five members are in WIRE but not in DESCRIBE. Another member of that kind needs its
    // own line here, or a reused message would keep its old contents.
    SessionInfoPlayers.Clear();
    CharacterEffectsSyncData.Clear();
    ScoreHistoryByTeam.Clear();
    InteractivObjectsInfo.Infos.Clear();
    ControlPointSyncInfos.Clear();
}

// SessionInfoPlayer is sent first but left out of the description, so the automatic reset doesn't
// reach it, and Clear replaces it with a new object.
DESCRIBE(CmdPlayerAddedDesc, Base<CmdDesc>, PlayerCharacters, PlayerCharactersEquipmentItems, PlayerCharactersEquipment,
         PlayerCharactersDefaultEquipment, LocketDescs, GlyphsLevel, DrakarLevel, DrakkarHeadType, Avatar, AccountLevel,
         Smileys, PlayerTrophies, PlayerTotalBattles, PlayerVIPPoints, DeltaTrophiesDefeat, DeltaTrophiesWin)
WIRE(CmdPlayerAddedDesc, Base<CmdDesc>, SessionInfoPlayer, PlayerCharacters, PlayerCharactersEquipmentItems,
     PlayerCharactersEquipment, PlayerCharactersDefaultEquipment, LocketDescs, GlyphsLevel, DrakarLevel,
     DrakkarHeadType, Avatar, AccountLevel, Smileys, PlayerTrophies, PlayerTotalBattles, PlayerVIPPoints,
     DeltaTrophiesDefeat, DeltaTrophiesWin)

}
