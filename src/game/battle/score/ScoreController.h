#pragma once

#include "game/battle/score/ScoreItem.h"

#include <array>

namespace ZR_Core::Controllers {

/// The score of a battle: of its heroes, accounts and teams. Where the battle runs elsewhere, the totals of accounts
/// and teams are those that its host sends.
class ScoreController : public base::Object {
public:
    struct TeamGain {
        int32_t Score = 0;
        float BattleTime = 0;
    };
    using TeamScores = std::array<int32_t, 2>; // by ToIndex
    using TeamHistory = BXDictionary<TeamType, BXList<TeamGain>>;

    ActionNative<TeamType> EventDominationTriggered;
    /// The points that an item has got, or that a team has got without an account (-1). With SyncAction: the new total
    /// of an account, or -1 and -1 when those of the teams have changed.
    ActionNative<int32_t, int32_t, ActionType> EventScoreChanged;
    ActionNative<int32_t, int32_t, const BXDictionary<int32_t, int32_t>&> EventMpCurrentScoreChanged;
    ActionNative<int32_t, int32_t, Character&, base::Ptr<Character>, ActionType> EventScoringActionHappened;
    ActionNative<ScoreItem&, int32_t, int32_t, Character&, base::Ptr<Character>, ActionType>
        EventMpScoringActionHappened;
    ActionNative<TeamType> EventMpDominationHappened;

    bool IsSyncingScores = false; ///< we are joining: nobody announces these scores
    const BXList<base::Ref<ScoreItem>>& Scores() const { return m_scores; }
    const TeamHistory& ScoreHistoryByTeam() const { return m_historyByTeam; }

    void Init(BattleController& battleController);
    void DeInit();
    void Tick();

    /// None and an assertion for a character who never had one.
    base::Ptr<ScoreItem> GetItem(const Character& character) const;
    base::Ptr<ScoreItem> GetAnyScoreItem(int32_t accountID) const;
    int32_t GetTotalScoreByAccount(int32_t accountID) const;
    int32_t GetScoresByTeam(TeamType team) const;
    /// Points, not ships.
    int32_t GetBurnedDrakarsByTeam(TeamType team) const;
    int32_t GetTotalScoreByTeamAfterBattleTime(TeamType team, float battleTime) const;
    /// What somebody's effects add. `isBaseModifier` tells which effects: those that raise the score itself, or those
    /// whose points are kept beside it.
    static int32_t CalculateBonusScore(base::Ptr<const Character> character, int32_t score, bool isBaseModifier);
    /// Only the host gives such points, so a client doesn't show them before they come.
    static bool IsServerActionOnly(ActionType type) { return type == ActionType::DrakkarProtected; }

    /// Points for something that belongs to no account.
    void AddTeamScore(int32_t score, TeamType team, ActionType type);
    void DominationTriggered(TeamType team) { EventDominationTriggered.SafeInvoke(team); }
    void ScoringActionHappened(ScoreItem& item, int32_t score, int32_t bonusScore, Character& owner,
                               base::Ptr<Character> target, ActionType type);

    // The state of a battle that we join, in this order.
    void SyncCreateItems(int32_t accountID, int32_t characterDBID);
    void SyncStartingScores(int32_t characterDBID, const BXDictionary<ActionType, int32_t>& scores, int32_t bonusScore);
    void SyncScoreHistoryByTeam(const TeamHistory& history) { m_historyByTeam = history; }
    /// The totals that the host sends.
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

    BXList<base::Ref<ScoreItem>> m_scores; // as the heroes came
    TeamHistory m_historyByTeam;
    TeamScores m_hostTeamScores{};                      // sent or received last
    BXDictionary<int32_t, int32_t> m_hostAccountScores; // the same
    TeamScores m_nonPlayerTeamScores{};
    float m_scoreUpdateCooldownTimeLeft = 0;
    bool m_teamDominationTriggered = false;
    base::Ptr<BattleController> m_battleController;
    Followed<CharacterHuman> m_characters;
    Followed<Drakar> m_drakars;
    Subscriptions m_subscriptions;
};

}
