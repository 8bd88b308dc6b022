/*
 * Keeps the score of a battle: a ScoreItem per character, team points that belong to no player,
 * and a history of gains per team. Totals are summed from these where the battle logic is local,
 * and read from the host's last published values where it is remote. On a host or in a replay,
 * ProposeCurrentScores publishes the totals at intervals and once more as the battle finishes;
 * SyncCurrentScores takes such totals in. Changes from either side reach listeners through
 * OnScoreChanged.
 */
#include "game/battle/score/ScoreController.h"

#include "core/diagnostics/Assert.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/CharacterEffect.h"
#include "logging/Logger.h"

namespace ZR_Core::Controllers {

namespace {

// The pause in seconds between two unforced updates of the published scores.
constexpr float TeamScoreUpdateCooldownTime = 1;

// Any type other than the UID of Team1 gives Team2, so the argument isn't validated here.
Team& TeamOf(TeamType type) {
    const BattleSessionBase& session = *GameProgram().Session();
    return type == session.Team1->TeamUID ? *session.Team1 : *session.Team2;
}

}

void ScoreController::Init(BattleController& battleController) {
    // Both teams get an empty history at once, so lookups by team find a list before the first
    // gain.
    m_historyByTeam = {{TeamType::Team1, {}}, {TeamType::Team2, {}}};
    m_hostTeamScores = m_nonPlayerTeamScores = {};
    m_battleController = &battleController;
    m_characters.Start(
        *battleController.CharacterManager,
        [this](CharacterHuman& character, Subscriptions& subscriptions) {
            if (character.IsNPC()) return;
            // The item may already exist, from synchronisation or an earlier registration under
            // the same DBID. It is reused so that its points aren't lost or split.
            const auto existing = FindItem(character.DBID);
            ScoreItem& item = existing ? *existing : CreateItem(character.AccountID(), character.DBID);
            item.HandleCharacterRegister(character);
            subscriptions.Add(item.EventScoreChanged, Method<&ScoreController::OnItemScoreChanged>(this));
        },
        [this](CharacterHuman& character) {
            // The item itself stays in m_scores, so the points of a character that has left still
            // count in the totals.
            if (const auto item = FindItem(character.DBID); item && !character.IsNPC())
                item->HandleCharacterDeregister();
        });
    m_drakars.Start(*battleController.DrakarManager, [this](Drakar& drakar, Subscriptions& subscriptions) {
        subscriptions.Add(drakar.EventBreak, Method<&ScoreController::OnDrakarBreak>(this));
    });
    m_subscriptions.Add(GameProgram().Session()->EventSessionStateChanged,
                        Method<&ScoreController::OnSessionStateChanged>(this));
}

void ScoreController::DeInit() {
    // The event sources are disconnected before the scores are cleared, so that no handler looks
    // for an item or a history that is gone.
    m_subscriptions.Clear();
    m_drakars.Stop();
    m_characters.Stop();
    m_scores.Clear();
    m_hostAccountScores.Clear();
    m_historyByTeam.Clear();
}

void ScoreController::Tick() {
    if ((GameProgram().IsHost() || GameProgram().IsReplay()) &&
        GameProgram().Session()->SessionState() == BattleSessionState::Battle)
        ProposeCurrentScores(TimeManager::DeltaTime, /*force*/ false);
}

void ScoreController::OnSessionStateChanged(BattleSessionState state) {
    // Forced, because points scored since the last regular update would otherwise remain
    // unpublished: Tick stops proposing once the state is no longer Battle.
    if (state == BattleSessionState::BattleFinishing && (GameProgram().IsHost() || GameProgram().IsReplay()))
        ProposeCurrentScores(/*deltaTime*/ 0, /*force*/ true);
}

// ---- Items

base::Ptr<ScoreItem> ScoreController::FindItem(int32_t characterDBID) const {
    // The list holds pointers, so the result of the search is a pointer to one of them, or null if
    // no item matches.
    const auto* found = m_scores.Find([&](const auto& item) { return item->CharacterDBID == characterDBID; });
    return found ? found->Get() : nullptr;
}

ScoreItem& ScoreController::CreateItem(int32_t accountID, int32_t characterDBID) {
    m_scores.Add(base::Make<ScoreItem>(accountID, characterDBID, *this));
    // The reference is to the item, not to its slot in the list, so it stays valid when the list
    // grows.
    return *m_scores[m_scores.Count() - 1];
}

// For callers that expect the item to exist: a missing one is reported as an assertion, whereas
// FindItem just returns null.
base::Ptr<ScoreItem> ScoreController::GetItem(const Character& character) const {
    const auto item = FindItem(character.DBID);
    if (!item)
        BX::Core::Assert::Throw(
            base::Format("Score for character CharacterDBID = {0} has not been found", character.DBID));
    return item;
}

// Picks one of the account's characters at random, or returns null if it has none.
base::Ptr<ScoreItem> ScoreController::GetAnyScoreItem(int32_t accountID) const {
    BXList<base::Ptr<ScoreItem>> items;
    for (const auto& item : m_scores)
        if (item->AccountID == accountID) items.Add(item.Get());
    return items.empty() ? nullptr : BX::Core::RandomUtils::GetRandomElement(items);
}

void ScoreController::OnDrakarBreak(Drakar&, const PunchInfo& punch, bool invokedOnSync) {
    if (invokedOnSync) return;
    // Returns here on success, so the error below is logged only if the killer has no item.
    if (const auto item = FindItem(punch.m_enemyDBID)) return item->AddDrakarKillScore();
    BX::Core::Logger::LogError(base::Format("Drakkar has been killed, but score item for killer character has not been "
                                            "found, CharacterDBID = {0}",
                                            punch.m_enemyDBID));
}

// Adds up the experience effects whose ModifyBaseScore matches isBaseModifier. Each one works on
// the original score, so they don't compound, and each share is cut to a whole number by itself:
// two effects of 0.1 on a score of 15 give 1 + 1 = 2, not 3. Without a character the bonus is 0.
int32_t ScoreController::CalculateBonusScore(base::Ptr<const Character> character, int32_t score, bool isBaseModifier) {
    int32_t bonus = 0;
    if (!character) return bonus;
    for (const auto& effect : character->CharacterEffects)
        if (const auto* experience = effect->As<ICharacterEffectExperience>();
            experience && experience->ModifyBaseScore() == isBaseModifier)
            bonus += static_cast<int32_t>(experience->ExperienceFraction() * static_cast<float>(score));
    return bonus;
}

void ScoreController::ScoringActionHappened(ScoreItem& item, int32_t score, int32_t bonusScore, Character& owner,
                                            base::Ptr<Character> target, ActionType type) {
    // The item receives the bonus separately, while the event below reports only the score without
    // it.
    item.SyncScoringAction(type, owner, score, bonusScore);
    EventScoringActionHappened.SafeInvoke(item.AccountID, score, owner, target, type);
}

// ---- Totals

int32_t ScoreController::GetTotalScoreByAccount(int32_t accountID) const {
    // An account that the host hasn't reported yet has a total of 0.
    if (GameProgram().IsRemoteBattleLogic()) {
        const int32_t* total = m_hostAccountScores.Find(accountID);
        return total ? *total : 0;
    }
    int32_t total = 0;
    for (const auto& item : m_scores)
        if (item->AccountID == accountID) total += item->TotalScore;
    return total;
}

int32_t ScoreController::GetScoresByTeam(TeamType team) const {
    if (GameProgram().IsRemoteBattleLogic()) return m_hostTeamScores.at(ToIndex(team));
    // Starts from the points that no player earned, so a team's total can differ from the sum of
    // its accounts.
    int32_t total = m_nonPlayerTeamScores.at(ToIndex(team));
    for (const auto& item : m_scores)
        if (TeamOf(team).Players.ContainsKey(item->AccountID)) total += item->TotalScore;
    return total;
}

// Reads the items directly, even with remote battle logic, because the host's totals aren't split
// by action.
int32_t ScoreController::GetBurnedDrakarsByTeam(TeamType team) const {
    int32_t total = 0;
    for (const auto& item : m_scores)
        if (TeamOf(team).Players.ContainsKey(item->AccountID)) total += (*item)[ActionType::DrakkarDestroyed];
    return total;
}

int32_t ScoreController::GetTotalScoreByTeamAfterBattleTime(TeamType team, float battleTime) const {
    const BXList<TeamGain>& history = m_historyByTeam[team];
    int32_t total = 0; // the most recent points are at the end
    // Walks back from the newest gain and stops at the first one that is too old, which relies on
    // gains being appended in order of time. With gains of 5 at 10, 3 at 40 and 2 at 50, a
    // battleTime of 40 gives 2 + 3 = 5; the limit itself is included.
    for (int32_t i = history.Count() - 1; i >= 0 && history[i].BattleTime >= battleTime; i--) total += history[i].Score;
    return total;
}

void ScoreController::OnItemScoreChanged(ScoreItem& item, ActionType type, int32_t score) {
    const TeamType team = GameProgram().Session()->GetTeamByAccount(item.AccountID).TeamUID;
    // Recorded before OnScoreChanged, so that the domination check already sees this gain.
    m_historyByTeam[team].Add({score, m_battleController->CurrBattleTime()});
    OnScoreChanged(item.AccountID, score, type);
}

void ScoreController::AddTeamScore(int32_t score, TeamType team, ActionType type) {
    // Team points no longer count once the battle is finishing.
    if (IsAnyFinish(GameProgram().Session()->SessionState())) return;
    m_historyByTeam[team].Add({score, TimeManager::BattleHostTime()}); // the same clock as CurrBattleTime
    m_nonPlayerTeamScores.at(ToIndex(team)) += score;
    OnScoreChanged(/*accountID*/ -1, score, type);
}

void ScoreController::OnScoreChanged(int32_t accountID, int32_t score, ActionType type) {
    EventScoreChanged.SafeInvoke(accountID, score, type);
    // The domination check depends on the history of gains, so it runs only where the battle logic
    // is local.
    if (GameProgram().IsLocalBattleLogic()) CheckDomination();
}

/// Checks whether one team has recently scored far more than the other.
void ScoreController::CheckDomination() {
    const auto& settings = Rules();
    const float startTime = m_battleController->CurrBattleTime() - settings.TeamDominationTimeRange;
    const int32_t team1 = GetTotalScoreByTeamAfterBattleTime(TeamType::Team1, startTime);
    const int32_t team2 = GetTotalScoreByTeamAfterBattleTime(TeamType::Team2, startTime);
    // minmax returns references to team1 and team2, which is fine while both are named variables;
    // passing the calls directly would leave the references dangling.
    const auto [low, high] = std::minmax(team1, team2);
    // Too few points on the weaker side prove nothing, and 0 would mean a division by zero below.
    // The triggered flag keeps its value in this case.
    if (low == 0 || low < settings.MinScoreToCheckForTeamDomination) return;
    const float ratio = static_cast<float>(high) / static_cast<float>(low);
    // Two thresholds keep the event from repeating while the ratio hovers around one value. If
    // they were 3 and 2, scores of 30 to 10 would raise it, 25 to 10 would change nothing, and 20
    // to 10 would reset the flag so that it can be raised again.
    if (!m_teamDominationTriggered && ratio >= settings.TeamDominationScoreDifferenceFactor) {
        m_teamDominationTriggered = true;
        EventMpDominationHappened.SafeInvoke(team1 > team2 ? TeamType::Team1 : TeamType::Team2);
    } else if (m_teamDominationTriggered && ratio <= settings.TeamDominationResetScoreDifferenceFactor) {
        m_teamDominationTriggered = false;
    }
}

// ---- Synchronisation with the host

void ScoreController::ProposeCurrentScores(float deltaTime, bool force) {
    if (m_scoreUpdateCooldownTimeLeft > 0) m_scoreUpdateCooldownTimeLeft -= deltaTime;
    if (m_scoreUpdateCooldownTimeLeft > 0 && !force) return;
    // Restarts even if nothing turns out to have changed, so the totals are summed at most once
    // per cooldown unless forced.
    m_scoreUpdateCooldownTimeLeft = TeamScoreUpdateCooldownTime;
    const TeamScores scores{GetScoresByTeam(TeamType::Team1), GetScoresByTeam(TeamType::Team2)};
    // Only the team scores decide whether to publish; the account totals are refreshed along with
    // them.
    if (!force && scores == m_hostTeamScores) return;
    m_hostTeamScores = scores;
    for (const auto& player : GameProgram().Session()->SessionInfoPlayers)
        m_hostAccountScores.Set(player->AccountID, GetTotalScoreByAccount(player->AccountID));
    EventMpCurrentScoreChanged.SafeInvoke(scores[0], scores[1], m_hostAccountScores);
}

void ScoreController::SyncCurrentScores(int32_t team1Score, int32_t team2Score,
                                        const BXDictionary<int32_t, int32_t>& accountScores) {
    const TeamScores scores{team1Score, team2Score};
    // Stores the new team scores before any event goes out, so listeners that ask for them with
    // remote battle logic get the new values.
    const bool areTeamsChanged = scores != std::exchange(m_hostTeamScores, scores);
    // Copied, because a local battle passes m_hostAccountScores itself.
    for (const auto& [account, total] : BXDictionary(accountScores)) {
        const int32_t* previousTotal = m_hostAccountScores.Find(account);
        // An unknown account counts as 0, so a first total of 0 raises no event.
        const bool isChanged = total != (previousTotal ? *previousTotal : 0);
        m_hostAccountScores.Set(account, total);
        // Passes the new total, not the gain: going from 10 to 15 reports 15. SyncAction lets
        // listeners tell the two apart.
        if (isChanged) OnScoreChanged(account, total, ActionType::SyncAction);
    }
    // Here -1 stands for both the account and the score, so listeners must fetch the team scores
    // themselves.
    if (areTeamsChanged) OnScoreChanged(/*accountID*/ -1, /*score*/ -1, ActionType::SyncAction);
}

void ScoreController::SyncCreateItems(int32_t accountID, int32_t characterDBID) {
    if (!FindItem(characterDBID)) CreateItem(accountID, characterDBID);
}

void ScoreController::SyncStartingScores(int32_t characterDBID, const BXDictionary<ActionType, int32_t>& scores,
                                         int32_t bonusScore) {
    // Does nothing if the character has no item, so SyncCreateItems has to come first.
    if (const auto item = FindItem(characterDBID)) item->SyncScores(scores, bonusScore);
}

}
