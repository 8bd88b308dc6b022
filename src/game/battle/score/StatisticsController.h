#pragma once

#include "core/collections/BXDictionary.h"
#include "game/battle/session/ObjectManager.h"
#include "game/data/records/Statistics.h"

namespace ZR_Core::Controllers {

/// The counters of one character. They are kept when it dies, and continue to grow after it respawns.
class StatisticsItem : public base::Object {
public:
    using Counters = PlayerStatisticDesc::Counters;

    StatisticsItem(int32_t accountID, int32_t characterDBID, TeamType teamUID, int32_t spawnID);

    ActionNative<StatisticsItem&> EventStatisticsChanged;
    ActionNative<StatisticsItem&, Character&> EventCharacterPunch; ///< passes the target of the hit

    const int32_t AccountID;
    const int32_t CharacterDBID;
    const TeamType TeamUID;
    int32_t SpawnID;     ///< the character's position in the account's spawn order, from 1
    int32_t DeathID = 0; ///< the position of its last death among the account's deaths; 0 if it never died
    const Counters& Statistics() const { return m_counters; }
    int64_t operator[](StatisticsActionType type) const { return m_counters[type]; }

    void HandleCharacterRegister(CharacterHuman& character);
    void HandleCharacterDeregister();

    /// Throws ArgumentException for a negative amount and OverflowException if the sum gets too large. Does nothing
    /// once the battle has been decided.
    void IncreaseStatisticValue(StatisticsActionType type, int64_t value);
    /// Doesn't check the amount: the counter can become negative.
    void DecreaseStatisticValueUnsafe(StatisticsActionType type, int64_t value);
    /// Counts even after the battle has been decided, and doesn't raise an event.
    void Count(StatisticsActionType type) { m_counters[type]++; }
    void SyncStatistics(const Counters& statistics, int32_t spawnID, int32_t deathID);

private:
    void OnCharacterKill(Character& attacker, Character& target, const PunchInfo& punch);
    void OnCharacterPunch(Character& attacker, Character& target, PunchInfo& punch);
    void OnStepProcessed();
    void OnAbilityActivated(Ability& ability);

    Counters m_counters;
    base::Ptr<CharacterHuman> m_character; // while the character takes part
    std::unique_ptr<Subscriptions> m_subscriptions;
    float m_currentMovementDistance = 0; // metres that haven't been counted yet
};

/// A character of an account, with its position in the order of spawns or deaths.
struct StatisticsCharacter {
    ::CharacterType CharacterType{};
    int32_t Level = 0;
    int32_t Value = 0;
};

/// Counts the actions of characters and accounts in a battle, for player statistics.
class StatisticsController : public base::Object {
public:
    using Counters = StatisticsItem::Counters;

    ActionNative<StatisticsItem&> EventStatisticsChanged;
    int32_t ThorHammerTeamOwnership = 0; ///< how often Thor's hammer has changed teams

    void Init(BattleController& battleController);
    void DeInit();

    const BXList<base::Ref<StatisticsItem>>& Items() const { return m_items; }
    /// Throws ArgumentException for a character that never spawned.
    StatisticsItem& GetItemByCharacterDBID(int32_t characterDBID) const;
    int64_t GetTotalStatisticsForAllAccountCharacters(int32_t accountID, StatisticsActionType type) const;
    PlayerStatisticDesc GetTotalStatisticsForAccount(int32_t accountID) const;
    int32_t GetKillsCountByTeam(TeamType team) const { return GetTeamTotal(team, StatisticsActionType::TotalKills); }
    int32_t GetDrakkarBurnedCountByTeam(TeamType team) const {
        return GetTeamTotal(team, StatisticsActionType::TotalDrakarsBurns);
    }
    BXList<StatisticsCharacter> GetSpawnedCharacters(int32_t accountID) const; ///< in the order of their spawns
    BXList<StatisticsCharacter> GetDeadCharacters(int32_t accountID) const;    ///< in the order of their last deaths

    // Restores the state of a battle that the player joins: first the items, before the characters exist, then the
    // counters.
    void SyncCreateItems(int32_t accountID, int32_t characterDBID, TeamType teamUID, int32_t spawnID, int32_t deathID);
    void SyncStatistics(int32_t characterDBID, const Counters& statistics, int32_t spawnID, int32_t deathID);

private:
    struct AccountStatistics {
        int32_t DeathCounter = 0;
        int32_t SpawnCounter = 0;
    };

    base::Ptr<StatisticsItem> FindItem(int32_t characterDBID) const;
    /// The item of the account's first character. It also counts what is only counted per account, such as loot. Throws
    /// ArgumentException if the account has no character.
    StatisticsItem& GetFirstItem(int32_t accountID) const;
    int32_t GetTeamTotal(TeamType team, StatisticsActionType type) const;
    BXList<StatisticsCharacter> GetCharactersOrderedBy(int32_t accountID, int32_t StatisticsItem::*order,
                                                       int64_t minDeaths) const;

    void SubscribeToCharacter(CharacterHuman& character, Subscriptions& subscriptions);
    void SubscribeToInteractive(InteractiveObject& object, Subscriptions& subscriptions);
    void OnCharacterLeft(CharacterHuman& character);
    void OnCharacterDead(Character& character, const PunchInfo& punch);
    void OnChangeSoul(Character& character, bool fromAliveCharacter);
    void OnDrakarBreak(Drakar& drakar, const PunchInfo& punch, bool invokedOnSync);
    void OnGateBreak(BreakableBase& gate, const PunchInfo& punch);
    void OnRobbingHouseEnter(RobBuilding& building);

    BXList<base::Ref<StatisticsItem>> m_items; // in the order in which the characters joined
    BXDictionary<int32_t, AccountStatistics> m_accountStatistics;
    TeamType m_thorHammerLastOwnerTeam = TeamType::Neutral;
    base::Ptr<BattleController> m_battleController;
    RegistrySubscriber<CharacterHuman> m_characters;
    RegistrySubscriber<Drakar> m_drakars;
    RegistrySubscriber<InteractiveObject> m_interactives;
    RegistrySubscriber<BreakableBase> m_breakables;
    std::unique_ptr<Subscriptions> m_subscriptions;
};

}

using ZR_Core::Controllers::StatisticsCharacter;
using ZR_Core::Controllers::StatisticsItem;
