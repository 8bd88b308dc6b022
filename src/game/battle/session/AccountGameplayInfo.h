#pragma once

#include "game/battle/Forward.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/States.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/CardRecords.h"
#include "game/data/records/CharacterRecords.h"
#include "game/data/records/EquipmentRecords.h"
#include "game/data/records/PlayerRecords.h"
#include "game/data/records/Stacks.h"

namespace ZR_Core {

/// The account data in the analytics of a battle.
struct AnalyticsAccountInfo {
    int32_t SessionNumber = INT32_MIN;
    base::DateTime PremiumAccountEndTime;
    std::string AppVersion;
    std::string Platform;
    int32_t DeviceID = 0; // neither sent nor copied
    BXList<CardDesc> Cards;
    BXList<RuneDesc> Runes;
    BXList<GlyphDesc> Glyphs;
    BXList<MaterialDesc> Materials;
    BXList<EquipmentItemDesc> Equipment;
    int32_t MaterialSacks = INT32_MIN;
    int32_t RuneSacks = INT32_MIN;
    WIRE_RECORD(AnalyticsAccountInfo)
};

/// The state of a glyph in a player's locket, as sent to players who join the battle.
struct GlyphSyncData {
    float LastActivateTime = 0;
    WIRE_RECORD(GlyphSyncData)
};

/// The data that an account brings into a battle: characters, equipment, locket and ship. The private part is only sent
/// to the battle's host and to the player who owns the account.
class AccountGameplayInfo : public base::Object {
public:
    BXList<CharacterDesc> Characters;
    // The keys are the DBIDs of the characters; in the inner dictionaries, those of the items.
    BXDictionary<int32_t, CharacterEquipmentDesc> CharactersEquipment;
    BXDictionary<int32_t, CharacterDefaultEquipmentDesc> CharactersDefaultEquipment;
    BXDictionary<int32_t, BXDictionary<int32_t, EquipmentItemDesc>> CharactersEquippedItems;

    int32_t GlyphsLevel = INT32_MIN;
    BXList<base::Ref<Glyph>> Locket; // null for an empty slot; created locally
    BXList<GlyphSyncData> LocketSyncData;
    BXList<GlyphDesc> LocketDescs;
    ::DrakkarHeadType DrakkarHeadType{};
    int32_t DrakarLevel = INT32_MIN;
    ::VIPRingType VIPRingType{};
    PlayerAvatarDesc Avatar;
    int32_t AccountLevel = INT32_MIN;
    int32_t DeltaTrophiesWin = INT32_MIN;
    int32_t DeltaTrophiesDefeat = INT32_MIN;
    int32_t BattleGroupID = INT32_MIN;
    BXList<base::Ref<EffectBalanceDesc>> CharacterEffectByCards;
    BXDictionary<int32_t, int32_t> Challenges; // not used at the moment
    AnalyticsAccountInfo AnalyticsInfo;

    // Private.
    BXDictionary<ResourceType, int32_t> CurrentResources;
    BXDictionary<int32_t, RateAccountType> RateAllPlayers; // by account
    bool IsPremiumAccount = false;
    std::string PlayerName;
    int32_t PlayerTrophies = INT32_MIN;
    int64_t PlayerTotalBattles = INT64_MIN;
    int32_t PlayerVIPPoints = INT32_MIN;
    ::InputType InputType = ::InputType::Third;
    ::CameraInputType CameraInputType = ::CameraInputType::First;
    std::optional<std::string> SecretKey; // required to join the battle
    int32_t Metascore = INT32_MIN;
    bool IsDeveloper = false;
    BXDictionary<int32_t, bool> BuildingAvailability; // by VillageBuildingType; the tutorial opens them one by one
    BXList<SmileyType> Smileys;

    /// True while the player is still learning the game.
    bool IsBeginner() const noexcept { return PlayerTotalBattles < 10; }

    void WriteTo(base::BinaryWriter& writer, bool withPrivateData) const;
    void ReadFrom(base::BinaryReader& reader, bool withPrivateData);
    base::Ref<AccountGameplayInfo> Clone() const;
    void CopyFrom(const AccountGameplayInfo& other);
    /// Call this once, on the copy that takes part in a battle.
    void InitLocketFromLocketDescs();
    /// Sets LocketSyncData from the locket of `other`.
    AccountGameplayInfo& PopulateSyncData(const AccountGameplayInfo& other);
};

}
