#pragma once

#include "game/battle/score/ScoreItem.h"

#include <array>

namespace ZR_Core::Controllers {

/// The score of a battle: of its characters, accounts and teams. If the battle runs on a host, the totals of accounts
/// and teams are the ones that it sends.
class ScoreController : public base::Object {
public:
    struct TeamGain {
        int32_t Score = 0;
        float BattleTime = 0;
    };
    using TeamScores = std::array<int32_t, 2>; // indexed by ToIndex
    using TeamHistory = BXDictionary<TeamType, BXList<TeamGain>>;

    ActionNative<TeamType> EventDominationTriggered; ///< the team has recently scored far more than the other
    /// The ID of an account, the points that it has gained, and the reason. Other combinations:
    /// - -1, points, reason: a team has gained points that belong to no account
    /// - ID, total, SyncAction: the host has sent a new total for the account
    /// - -1, -1, SyncAction: the host has sent new totals for the teams
    ActionNative<int32_t, int32_t, ActionType> EventScoreChanged;
    /// The totals of both teams, and those of the accounts.
    ActionNative<int32_t, int32_t, const BXDictionary<int32_t, int32_t>&> EventMpCurrentScoreChanged;
    /// An account, the points that it has gained, the attacker who earned them, the target, and the reason.
    ActionNative<int32_t, int32_t, Character&, base::Ptr<Character>, ActionType> EventScoringActionHappened;
    /// Proposes what EventScoringActionHappened reports. The bonus points come after the points.
    ActionNative<ScoreItem&, int32_t, int32_t, Character&, base::Ptr<Character>, ActionType>
        EventMpScoringActionHappened;
    ActionNative<TeamType> EventMpDominationHappened;

    bool IsSyncingScores = false; ///< set while joining, when scores aren't announced
    const BXList<base::Ref<ScoreItem>>& Scores() const { return m_scores; }
    const TeamHistory& ScoreHistoryByTeam() const { return m_historyByTeam; }

    void Init(BattleController& battleController);
    void DeInit();
    void Tick();

    /// Returns null and logs an assertion if the character never had an item.
    base::Ptr<ScoreItem> GetItem(const Character& character) const;
    base::Ptr<ScoreItem> GetAnyScoreItem(int32_t accountID) const;
    int32_t GetTotalScoreByAccount(int32_t accountID) const;
    int32_t GetScoresByTeam(TeamType team) const;
    /// The points that the team got for burning ships.
    int32_t GetBurnedDrakarsByTeam(TeamType team) const;
    int32_t GetTotalScoreByTeamAfterBattleTime(TeamType team, float battleTime) const;
    /// The bonus points from a character's effects. `isBaseModifier` selects the effects: those that raise the score
    /// itself, or those whose points are counted separately.
    static int32_t CalculateBonusScore(base::Ptr<const Character> character, int32_t score, bool isBaseModifier);
    /// Only the host awards these points, so clients don't show them until they arrive.
    static bool IsServerActionOnly(ActionType type) { return type == ActionType::DrakkarProtected; }

    /// Adds points that don't belong to an account.
    void AddTeamScore(int32_t score, TeamType team, ActionType type);
    void DominationTriggered(TeamType team) { EventDominationTriggered.SafeInvoke(team); }
    void ScoringActionHappened(ScoreItem& item, int32_t score, int32_t bonusScore, Character& owner,
                               base::Ptr<Character> target, ActionType type);

    // Restores the state of a battle that the player joins. Call these in this order.
    void SyncCreateItems(int32_t accountID, int32_t characterDBID);
    void SyncStartingScores(int32_t characterDBID, const BXDictionary<ActionType, int32_t>& scores, int32_t bonusScore);
    void SyncScoreHistoryByTeam(const TeamHistory& history) { m_historyByTeam = history; }
    /// Sets the totals that the host has sent. Also called later in the battle.
    void SyncCurrentScores(int32_t team1Score, int32_t team2Score, const BXDictionary<int32_t, int32_t>& accountScores);

private:
    base::Ptr<ScoreItem> FindItem(int32_t characterDBID) const;
    ScoreItem& CreateItem(int32_t accountID, int32_t characterDBID);
    void OnSessionStateChanged(BattleSessionState state);
    void OnDrakarBreak(Drakar& drakar, const PunchInfo& punch, bool invokedOnSync);
    void OnItemScoreChanged(ScoreItem& item, ActionType type, int32_t score);
    void OnScoreChanged(int32_t accountID, int32_t score, ActionType type);
    void CheckDomination();
    void ProposeCurrentScores(float deltaTime, bool force);

    BXList<base::Ref<ScoreItem>> m_scores; // in the order in which the characters joined
    TeamHistory m_historyByTeam;
    TeamScores m_hostTeamScores{};                      // last values sent or received
    BXDictionary<int32_t, int32_t> m_hostAccountScores; // last values sent or received
    TeamScores m_nonPlayerTeamScores{};
    float m_scoreUpdateCooldownTimeLeft = 0;
    bool m_teamDominationTriggered = false;
    base::Ptr<BattleController> m_battleController;
    RegistrySubscriber<CharacterHuman> m_characters;
    RegistrySubscriber<Drakar> m_drakars;
    Subscriptions m_subscriptions;
};

}
