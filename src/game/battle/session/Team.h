#pragma once

#include "core/collections/BXDictionary.h"
#include "game/battle/session/SessionInfo.h"

namespace ZR_Core {

/// One side of a battle, and the results of each of its players.
class Team : public base::Object {
public:
    using Type = TeamType;

    struct TeamPlayerInfo : base::Object {
        TeamPlayerInfo(::SessionInfoPlayer& sessionInfo, ::AccountGameplayInfo& gameplayInfo)
            : SessionInfo(&sessionInfo), AccountGameplayInfo(&gameplayInfo) {}
        void Init();
        void DeInit();
        bool IsValidForSurrender() const;

        const base::Ptr<SessionInfoPlayer> SessionInfo;
        const base::Ptr<::AccountGameplayInfo> AccountGameplayInfo;
        int32_t GoldProfit = 0;
        int32_t SilverProfit = 0;
        int32_t ReceivedTrophies = 0;
        bool IsSurrendered = false;
        base::Ptr<Drakar> m_playerDrakar;

    private:
        void OnDrakarRegistered(Drakar& drakar);
        void OnDrakarDeregistered(Drakar& drakar);
    };

    Team(Type teamUID, int32_t maxTeamCount) : MaxTeamCount(maxTeamCount), TeamUID(teamUID) {}

    // Raised after a player has joined or left the team.
    ActionNative<::SessionInfo&> EventCharacterAdded;
    ActionNative<::SessionInfo&> EventCharacterRemoved;

    bool IsTeamWin = false;     ///< true for both teams after a draw
    const int32_t MaxTeamCount; ///< of players
    const Type TeamUID;
    BXDictionary<int32_t, base::Ref<TeamPlayerInfo>> Players; ///< by account, in joining order
    int32_t CurrentTeamCount() const { return Players.Count(); }

    void AddPlayer(SessionInfoPlayer& player, AccountGameplayInfo& gameplayInfo);
    /// Throws KeyNotFoundException if the player isn't in the team.
    void RemovePlayer(SessionInfoPlayer& player);
    /// The position of the character's player in Players. Logs an error and returns -1 if they aren't in the team.
    int32_t GetTeamCharacterIndex(const Character& character) const;
    /// True if at least one player has surrendered and so has everyone else who could still fight. In online battles,
    /// the result is only correct on the host: clients don't always know who could still fight.
    bool IsTeamSurrendered(bool ignoresBots = false) const;
    bool IsAllTeamDrakarsBurned(const BattleController& battle) const;
    bool IsAllTeamDrakarsAlive(const BattleController& battle) const;
    bool IsAllTeamPlayersDead(const BattleController& battle) const;
    /// The number of enemy ships that the team has burned.
    int64_t GetBurnedDrakarsCount(const BattleController& battle) const;

    void CalcProfit(const BattleController& battle, const Team& anotherTeam);
    void CalcTrophies(bool isDraw);
    int32_t CalcWinLoot(const BattleController& battle, int32_t accountID, int32_t anotherTeamLooted) const;
    int32_t CalcLooseLoot(int32_t looted) const { return looted - GetLooseSilverPenalty(looted); }
    int32_t GetWinSilverBonus(const BattleController& battle, int32_t accountID, int32_t anotherTeamLooted) const;
    int32_t GetLooseSilverPenalty(int32_t lootedSilverCount) const;
};

}
