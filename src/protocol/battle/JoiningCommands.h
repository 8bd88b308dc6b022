#pragma once

#include "game/battle/combat/ThrowingManager.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/robbing/RobBuilding.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/SessionInfo.h"
#include "game/battle/session/SyncVariablesData.h"
#include "game/battle/world/ControlPoints.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Keys.h"
#include "game/characters/respawn/RespawnController.h"
#include "game/data/records/BattleHostRecords.h"
#include "game/data/records/PlayerRecords.h"
#include "game/data/records/Statistics.h"
#include "game/effects/CharacterEffect.h"
#include "protocol/login/Handshakes.h"

// The complete state of a battle, for players who join it.

namespace ZR_MultiplayerCore {

/// The scores of a hero.
struct ScoreInfo {
    int32_t AccountID = 0;
    int32_t CharacterDBID = 0;
    int32_t BonusScore = 0;
    BXDictionary<ActionType, int32_t> Scores;
    WIRE_RECORD(ScoreInfo)
};

/// The statistics of a hero.
struct StatisticsInfo {
    int32_t AccountID = 0;
    int32_t CharacterDBID = 0;
    TeamType TeamUID{};
    ZR_Core::PlayerStatisticDesc::Counters Info;
    int32_t SpawnID = 0; ///< see StatisticsItem
    int32_t DeathID = 0;
    WIRE_RECORD(StatisticsInfo)
};

struct InteractivObjectsInfo {
    InteractivObjectManagerExtensions::Infos Infos;
    void WriteTo(base::BinaryWriter& writer) const;
    void ReadFrom(base::BinaryReader& reader);
};

/// Everything except the players' accounts, which the client already has from the CmdConnectAnswerDesc. Some lists
/// are sent, but not described, so that logs never contain them; Clear empties these.
struct CmdStartGameDesc : CmdDesc {
    using CharacterEffectList = BXList<base::Ref<ZR_Core::EffectSyncData>>;

    // The battle host's ID counters. Clients continue counting from them.
    uint32_t LastCharacterEffectUID = 0;
    uint32_t LastWeaponUID = UINT32_MAX;
    uint32_t LastTargetUID = UINT32_MAX;

    // Players and their characters.
    BXList<base::Ref<ZR_Core::SessionInfoPlayer>> SessionInfoPlayers;
    RespawnControllerBase::SyncData RespawnControllerSyncData; ///< the receiver's slots
    BXList<ZR_Core::CharacterRespawnData> CharactersSyncData;
    CharacterEffectList CharacterEffectsSyncData;
    BXDictionary<int32_t, DrakarCharacterState> DrakkarCharacterStates; ///< by DBID
    bool FatalityEnabled = false;
    BXDictionary<int32_t, float> FatalityActivationTimes; ///< by account
    BXList<ZR_Core::SyncData::ThrowedWeaponInfo> ThrowedWeaponsInfos;
    ThrowingManager::Snapshot ThrowingInfos;

    // Scores and the end of the battle.
    BXList<ZR_MultiplayerCore::ScoreInfo> ScoreInfo;
    ScoreController::TeamHistory ScoreHistoryByTeam;
    int32_t Team1Score = 0;
    int32_t Team2Score = 0;
    BXDictionary<int32_t, int32_t> AccountScores;
    bool Team1Won = false;
    bool Team2Won = false;
    ::BattleEndReason BattleEndReason{};
    BXList<ZR_MultiplayerCore::StatisticsInfo> StatisticsInfo;
    BXList<ZR_Core::CharacterLogInfo> CharacterLogInfo;
    BXList<ZR_MultiplayerCore::AccountLogInfo> AccountLogInfo;
    BXList<ZR_Core::BattleStatisticsInfo> BattleStatisticsInfo;

    // The arena.
    BXList<ZR_Core::BreakableInfo> BreakableInfos;
    BXList<DrakarRespawnData> Drakars;
    BXList<RobBuildingInfo> RobBuildingInfos;
    ZR_Core::Loot::LootInfo LootInfo;
    ZR_MultiplayerCore::InteractivObjectsInfo InteractivObjectsInfo;
    BXDictionary<int32_t, bool> SimpleBreakableStates;
    BXList<bool> SceneObjectStates;
    BXList<ZR_Core::ControlPointSyncData> ControlPointSyncInfos;
    ZR_Core::SyncVariablesData SyncVariablesData;

    // The clock, in seconds.
    float StartBattleTime = std::numeric_limits<float>::max(); ///< on the battle host's clock
    float CurrentBattleTime = std::numeric_limits<float>::max();
    BattleSessionState SessionState{};

    // The voice chat of the receiver's team.
    std::string VivoxSessionId;
    std::string VivoxLoginToken;
    std::string VivoxJoinToken;

    WIRE_RECORD(CmdStartGameDesc)

    /// Called on the battle host: captures the current battle for this account. The caller adds the voice chat.
    void Populate(int32_t receiverAccountID);
    /// Called on a client whose battle contains only its players so far. `startBattleTime` is on this device's clock.
    /// Afterwards, the caller connects the voice chat, shows the battle, and finally sets SessionState.
    void ApplyToBattle(float startBattleTime);

protected:
    void Clear() override;
};

/// A player joins the battle with the data of their account. Nothing sends this at the moment: a CmdConnectAnswerDesc
/// contains all players.
struct CmdPlayerAddedDesc : CmdDesc {
    /// Not described, so that logs never contain it.
    base::Ref<ZR_Core::SessionInfoPlayer> SessionInfoPlayer = base::Make<ZR_Core::SessionInfoPlayer>();
    BXList<ZR_Core::CharacterDesc> PlayerCharacters;
    // By character.
    BXDictionary<int32_t, BXList<ZR_Core::EquipmentItemDesc>> PlayerCharactersEquipmentItems;
    BXDictionary<int32_t, ZR_Core::CharacterEquipmentDesc> PlayerCharactersEquipment;
    BXDictionary<int32_t, ZR_Core::CharacterDefaultEquipmentDesc> PlayerCharactersDefaultEquipment;
    BXList<ZR_Core::GlyphDesc> LocketDescs;
    int32_t GlyphsLevel = 0;
    int32_t DrakarLevel = 0;
    ::DrakkarHeadType DrakkarHeadType{};
    ZR_Core::PlayerAvatarDesc Avatar;
    int32_t AccountLevel = 0;
    BXList<SmileyType> Smileys;
    int32_t PlayerTrophies = 0;
    int64_t PlayerTotalBattles = 0;
    int32_t PlayerVIPPoints = 0;
    int32_t DeltaTrophiesDefeat = 0;
    int32_t DeltaTrophiesWin = 0;
    WIRE_RECORD(CmdPlayerAddedDesc)

    void Populate(const ZR_Core::SessionInfoPlayer& player, const ZR_Core::AccountGameplayInfo& account);
    base::Ref<ZR_Core::AccountGameplayInfo> ToGameplayInfo() const;

protected:
    void Clear() override { SessionInfoPlayer = base::Make<ZR_Core::SessionInfoPlayer>(); }
};

}
