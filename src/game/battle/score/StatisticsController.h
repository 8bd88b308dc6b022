#pragma once

#include "core/collections/BXDictionary.h"
#include "game/battle/session/ObjectManager.h"
#include "game/data/records/Statistics.h"

namespace ZR_Core::Controllers {

/// The counters of one hero. They stay when he dies, and grow on when he comes back.
class StatisticsItem : public base::Object {
public:
    using Counters = PlayerStatisticDesc::Counters;

    StatisticsItem(int32_t accountID, int32_t characterDBID, TeamType teamUID, int32_t spawnID);

    ActionNative<StatisticsItem&> EventStatisticsChanged;
    ActionNative<StatisticsItem&, Character&> EventCharacterPunch; ///< whom he has hit

    const int32_t AccountID;
    const int32_t CharacterDBID;
    const TeamType TeamUID;
    int32_t SpawnID;     ///< which of the account's heroes he was, from 1
    int32_t DeathID = 0; ///< which of the account's deaths was his last one; 0 for none
    const Counters& Statistics() const { return m_counters; }
    int64_t operator[](StatisticsActionType type) const { return m_counters[type]; }

    void HandleCharacterRegister(CharacterHuman& character);
    void HandleCharacterDeregister();

    /// Throws ArgumentException for a negative amount, OverflowException when it would be too large. Does nothing once
    /// the battle has been decided.
    void IncreaseStatisticValue(StatisticsActionType type, int64_t value);
    void DecreaseStatisticValueUnsafe(StatisticsActionType type, int64_t value);
    /// Also once the battle has been decided; nobody hears of it.
    void Count(StatisticsActionType type) { m_counters[type]++; }
    void SyncStatistics(const Counters& statistics, int32_t spawnID, int32_t deathID);

private:
    void OnCharacterKill(Character& attacker, Character& target, const PunchInfo& punch);
    void OnCharacterPunch(Character& attacker, Character& target, PunchInfo& punch);
    void OnStepProcessed();
    void OnAbilityActivated(Ability& ability);

    Counters m_counters;
    base::Ptr<CharacterHuman> m_character; // while he takes part
    std::unique_ptr<Subscriptions> m_subscriptions;
    float m_currentMovementDistance = 0; // metres that aren't counted yet
};

/// A hero of an account, with the order in which he came or died.
struct StatisticsCharacter {
    ::CharacterType CharacterType{};
    int32_t Level = 0;
    int32_t Value = 0;
};

/// Counts what heroes and accounts do in a battle, for the statistics of players.
class StatisticsController : public base::Object {
public:
    using Counters = StatisticsItem::Counters;

    ActionNative<StatisticsItem&> EventStatisticsChanged;
    int32_t ThorHammerTeamOwnership = 0; ///< how often Thor's hammer has gone to another team

    void Init(BattleController& battleController);
    void DeInit();

    const BXList<base::Ref<StatisticsItem>>& Items() const { return m_items; }
    /// Throws ArgumentException for a hero who never came.
    StatisticsItem& GetItemByCharacterDBID(int32_t characterDBID) const;
    int64_t GetTotalStatisticsForAllAccountCharacters(int32_t accountID, StatisticsActionType type) const;
    PlayerStatisticDesc GetTotalStatisticsForAccount(int32_t accountID) const;
    int32_t GetKillsCountByTeam(TeamType team) const { return SumOfTeam(team, StatisticsActionType::TotalKills); }
    int32_t GetDrakkarBurnedCountByTeam(TeamType team) const {
        return SumOfTeam(team, StatisticsActionType::TotalDrakarsBurns);
    }
    // By when they came, and by when they died last.
    BXList<StatisticsCharacter> GetSpawnedCharacters(int32_t accountID) const;
    BXList<StatisticsCharacter> GetDeadCharacters(int32_t accountID) const;

    // The state of a battle that we join: the items before its characters are there, then their counters.
    void SyncCreateItems(int32_t accountID, int32_t characterDBID, TeamType teamUID, int32_t spawnID, int32_t deathID);
    void SyncStatistics(int32_t characterDBID, const Counters& statistics, int32_t spawnID, int32_t deathID);

private:
    struct AccountStatistics {
        int32_t DeathCounter = 0;
        int32_t SpawnCounter = 0;
    };

    base::Ptr<StatisticsItem> FindItem(int32_t characterDBID) const;
    /// What belongs to an account and to no hero is counted there. Throws ArgumentException when there is none.
    StatisticsItem& FirstItemOf(int32_t accountID) const;
    int32_t SumOfTeam(TeamType team, StatisticsActionType type) const;
    BXList<StatisticsCharacter> CharactersBy(int32_t accountID, int32_t StatisticsItem::*order,
                                             int64_t minDeaths) const;

    void FollowCharacter(CharacterHuman& character, Subscriptions& subscriptions);
    void FollowInteractive(InteractiveObject& object, Subscriptions& subscriptions);
    void OnLeft(CharacterHuman& character);
    void OnCharacterDead(Character& character, const PunchInfo& punch);
    void OnChangeSoul(Character& character, bool fromAliveCharacter);
    void OnDrakarBreak(Drakar& drakar, const PunchInfo& punch, bool invokedOnSync);
    void OnGateBreak(BreakableBase& gate, const PunchInfo& punch);
    void OnRobbingHouseEnter(RobBuilding& building);

    BXList<base::Ref<StatisticsItem>> m_items; // as the heroes came
    BXDictionary<int32_t, AccountStatistics> m_accountStatistics;
    TeamType m_thorHammerLastOwnerTeam = TeamType::Neutral;
    base::Ptr<BattleController> m_battleController;
    Followed<CharacterHuman> m_characters;
    Followed<Drakar> m_drakars;
    Followed<InteractiveObject> m_interactives;
    Followed<BreakableBase> m_breakables;
    std::unique_ptr<Subscriptions> m_subscriptions;
};

}

using ZR_Core::Controllers::StatisticsCharacter;
using ZR_Core::Controllers::StatisticsItem;
