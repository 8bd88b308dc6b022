/*
 * Decides when a battle ends and who wins, and collects the players' votes to surrender. Init
 * picks a rule set, and from then on there are two triggers: Tick tests the end conditions
 * periodically, and some rule sets also react at once to events such as a lost ship or a death.
 * Both lead to SetTeamWin or SetDraw, which accept the first outcome and pass it to Finish.
 * Surrender has its own path: votes are stored per player, and Tick starts a waiting period that
 * TickSurrender ends. Init has to run before Tick or a vote can use the rules.
 */
#include "game/battle/session/SessionController.h"

#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"

namespace ZR_Core {

namespace {

// Seconds between two tests of the end conditions in Tick.
constexpr float CheckPeriod = 3;

/// True if the outcome has already been decided, or if the host decides it.
bool IsDecided(const BattleSessionBase& session) {
    // With remote battle logic this is true even while the battle is running, so Tick, the
    // surrender timer and the event handlers of the rule sets do nothing there. SetTeamWin and
    // SetDraw don't ask this function, so they still work on a client.
    return IsAnyFinish(session.SessionState()) || GameProgram().IsRemoteBattleLogic();
}

}

// ---- Conditions for the end of a battle

/// Rules that apply to all battles.
class SessionController::RuleSetBase {
public:
    explicit RuleSetBase(ZR_Core::SessionController& controller) : m_controller(controller) {}
    virtual ~RuleSetBase() = default;

    static std::unique_ptr<RuleSetBase> Create(ZR_Core::SessionController& controller, Rules rules);

    virtual void Init() {}
    virtual void DeInit() {}
    /// Returns true if no other conditions need to be checked.
    bool HandleEndConditions() {
        // Deaths come before the time limit: a team found dead at the first check after the time
        // is up loses, whatever the score.
        if (HandleBattleWithoutLobbyEndConditions() || HandleAllDeadEndingCondition()) return true;
        // A tutorial with players on both sides has no time limit. The draw for a battle with an
        // empty side is set in the first test above, which doesn't look at the mode.
        return IsTimeUp() && Session().BattleMode() != BattleMode::Tutorial && HandleTimeEndConditions();
    }

protected:
    BattleSessionBase& Session() const { return *m_controller.Session; }
    const ::BattleController& Battle() const { return *Session().BattleController; }
    bool HasWinCondition(WinCondition condition) const {
        return HasAnyFlag(Session().BattleSettings().WinCondition, condition);
    }
    bool IsTimeUp() const { return Battle().CurrBattleTime() >= m_controller.EndBattleTime; }

    virtual bool HandleTimeEndConditions() {
        // Returning false lets Tick go on to look for a surrender, and the time is tested again at
        // the next check.
        if (!HasWinCondition(WinCondition::ByScoreWhenTimeIsUp)) return false; // the battle continues
        const int32_t team1 = Battle().ScoreController->GetScoresByTeam(TeamType::Team1);
        const int32_t team2 = Battle().ScoreController->GetScoresByTeam(TeamType::Team2);
        if (team1 == team2)
            m_controller.SetDraw();
        else
            SetWinner(team1 > team2, BattleEndReason::TimeLeftScore);
        return true;
    }
    void SetWinner(bool isTeam1, BattleEndReason reason) {
        m_controller.SetTeamWin(isTeam1 ? *Session().Team1 : *Session().Team2, reason);
    }

    ZR_Core::SessionController& m_controller;

private:
    /// If one side has no players, returns true. The battle then only ends when the other side surrenders or dies, or
    /// with a draw when the time is up.
    bool HandleBattleWithoutLobbyEndConditions() {
        const Team& team1 = *Session().Team1;
        if (team1.CurrentTeamCount() > 0 && Session().Team2->CurrentTeamCount() > 0) return false;
        // The win goes to the side without players. With 3 players in team 1 and none in team 2, a
        // surrender calls SetWinner(false), so team 2 wins. This happens without the waiting
        // period, because Tick stops as soon as HandleEndConditions returns true.
        const bool hasTeam1Players = team1.CurrentTeamCount() > 0;
        const Team& remainingTeam = hasTeam1Players ? team1 : *Session().Team2;
        if (remainingTeam.IsTeamSurrendered())
            SetWinner(!hasTeam1Players, BattleEndReason::TeamSurrendered);
        else if (remainingTeam.IsAllTeamPlayersDead(Battle()))
            SetWinner(!hasTeam1Players, BattleEndReason::AllPlayersDead);
        else if (IsTimeUp())
            m_controller.SetDraw();
        return true;
    }

    bool HandleAllDeadEndingCondition() {
        // Team 1 is tested first, so if both teams are dead at the same check, team 2 wins.
        for (const bool isTeam1 : {true, false}) {
            const Team& team = isTeam1 ? *Session().Team1 : *Session().Team2;
            if (!team.IsAllTeamPlayersDead(Battle())) continue;
            SetWinner(!isTeam1, BattleEndReason::AllPlayersDead);
            return true;
        }
        return false;
    }
};

namespace {

/// A team loses when all its ships have been lost.
class RuleSetNormal : public SessionController::RuleSetBase {
public:
    using RuleSetBase::RuleSetBase;

    void Init() override {
        // The registry subscriber also covers ships that are registered later, and drops a ship's
        // subscription when the ship is removed.
        m_drakars.Start(*Battle().DrakarManager, [this](Drakar& drakar, Subscriptions& subscriptions) {
            subscriptions.Add(drakar.EventBreakLate, [this] { OnDrakarBreakLate(); });
        });
    }
    void DeInit() override { m_drakars.Stop(); }

private:
    void OnDrakarBreakLate() {
        // Ships can still break after the battle has been decided, and on clients too.
        if (IsDecided(Session())) return;
        if (Session().Team1->IsAllTeamDrakarsBurned(Battle()))
            SetWinner(/*isTeam1*/ false, BattleEndReason::AllDrakarsDead);
        else if (Session().Team2->IsAllTeamDrakarsBurned(Battle()))
            SetWinner(/*isTeam1*/ true, BattleEndReason::AllDrakarsDead);
    }

    bool HandleTimeEndConditions() override {
        // GetBurnedDrakarsCount returns how many enemy ships a team has burned.
        const int64_t burnedByTeam1 = Session().Team1->GetBurnedDrakarsCount(Battle());
        const int64_t burnedByTeam2 = Session().Team2->GetBurnedDrakarsCount(Battle());
        // Burned ships outrank the score. With 2 against 1, team 1 wins by ships; with 2 against
        // 2, or without this win condition, the score rules of the base class decide.
        if (!HasWinCondition(WinCondition::ByDrakkarsWhenTimeIsUp) || burnedByTeam1 == burnedByTeam2)
            return RuleSetBase::HandleTimeEndConditions();
        SetWinner(burnedByTeam1 > burnedByTeam2, BattleEndReason::TimeLeftDrakars);
        return true;
    }

    RegistrySubscriber<Drakar> m_drakars;
};

/// A team loses when a character that one of its players controls dies.
class RuleSetDeathmatch : public SessionController::RuleSetBase {
public:
    using RuleSetBase::RuleSetBase;

    void Init() override {
        m_subscriptions = std::make_unique<Subscriptions>();
        m_subscriptions->Add(Battle().CharacterManager->EventCharacterDead,
                             [this](Character& character, const PunchInfo&) { OnCharacterDead(character); });
    }
    void DeInit() override { m_subscriptions.reset(); }

private:
    void OnCharacterDead(const Character& character) {
        if (IsDecided(Session()) || !character.IsPlayer() || IsNeutral(character.TeamUID())) return;
        // The winner is the other side: if the dead character was in team 2, the argument is true
        // and team 1 wins.
        SetWinner(IsTeam2(character.TeamUID()), BattleEndReason::DeathmatchTargetKilled);
    }

    std::unique_ptr<Subscriptions> m_subscriptions;
};

}

std::unique_ptr<SessionController::RuleSetBase>
SessionController::RuleSetBase::Create(ZR_Core::SessionController& controller, Rules rules) {
    // Deathmatch takes precedence over the win conditions in the battle settings, which choose
    // between the other two rule sets.
    if (rules == Rules::Deathmatch) return std::make_unique<RuleSetDeathmatch>(controller);
    const WinCondition conditions = controller.Session->BattleSettings().WinCondition;
    if (HasAnyFlag(conditions, WinCondition::AllDrakkarsDead)) return std::make_unique<RuleSetNormal>(controller);
    return std::make_unique<RuleSetBase>(controller);
}

SessionController::SessionController(BattleSessionBase& session) : Session(&session) {}
// Defined here because destroying m_ruleSet needs the complete RuleSetBase, which is defined in
// this file.
SessionController::~SessionController() = default;

void SessionController::Init(Rules rules) {
    const BattleSettingsDesc& settings = Session->BattleSettings();
    // The start delay is in milliseconds: a BattleTime of 600 and a delay of 5500 give 605.5. The
    // cast keeps the half second that an integer division would drop.
    EndBattleTime = settings.BattleTime + static_cast<float>(settings.TimeToStartBattle) / 1000;
    m_ruleSet = RuleSetBase::Create(*this, rules);
    m_ruleSet->Init();
}

void SessionController::DeInit() {
    if (m_ruleSet) m_ruleSet->DeInit(); // a battle can fail before its rules exist
    m_ruleSet.reset();
}

// The subscriptions keep a pointer to the listener, so RemoveListener has to be called before the
// listener is destroyed.
void SessionController::SetListener(ISessionControllerListener& listener) {
    m_listener = &listener;
    m_listenerSubscriptions.Add(EventTeamWin, Method<&ISessionControllerListener::OnTeamWin>(&listener));
    m_listenerSubscriptions.Add(EventChangeWaitSurrender,
                                Method<&ISessionControllerListener::OnChangeWaitSurrender>(&listener));
}

void SessionController::RemoveListener() {
    m_listenerSubscriptions.Clear();
    m_listener = nullptr;
}

void SessionController::Tick() {
    // The surrender timer runs on every tick, not just at the periodic checks, so that it ends on
    // time.
    if (IsDecided(*Session) || TickSurrender()) return;
    m_timerToUpdate += TimeManager::DeltaTime;
    if (m_timerToUpdate <= CheckPeriod) return;
    // Keeps the remainder, so that the checks don't drift: at 3.1 s, 0.1 s counts towards the next
    // one.
    m_timerToUpdate -= CheckPeriod;
    for (Team* team : {Session->Team1.Get(), Session->Team2.Get()}) LetBotsVote(*team); // a player may have left
    // While one team is waiting, no waiting period starts for the other.
    if (m_ruleSet->HandleEndConditions() || TeamToSurrender) return;
    for (Team* team : {Session->Team1.Get(), Session->Team2.Get()})
        if (team->IsTeamSurrendered()) return SetWaitSurrender(*team, /*wait*/ true);
}

/// A team that surrenders has a few seconds to reconsider. Returns true when it has lost.
bool SessionController::TickSurrender() {
    if (!TeamToSurrender) return false;
    m_timerToFinishBattle += TimeManager::DeltaTime;
    // The limit is tested before the votes, so a vote withdrawn in the tick that reaches it comes
    // too late.
    if (m_timerToFinishBattle >= Managers::BalanceManager::WaitTeamSurrenderTime) {
        const bool isTeam1 = TeamToSurrender.Get() == Session->Team1.Get();
        SetTeamWin(isTeam1 ? *Session->Team2 : *Session->Team1, BattleEndReason::TeamSurrendered);
        return true;
    }
    if (!TeamToSurrender->IsTeamSurrendered()) SetWaitSurrender(*TeamToSurrender, /*wait*/ false);
    return false;
}

// ---- Outcomes

bool SessionController::HasOutcome() const { return Session->Team1->IsTeamWin || Session->Team2->IsTeamWin; }

void SessionController::SetTeamWin(Team& team, BattleEndReason reason) {
    // The first outcome stands. Several conditions can be met in quick succession, and a second
    // call would announce the end again.
    if (HasOutcome()) return;
    team.IsTeamWin = true;
    Finish(&team, reason);
}

void SessionController::SetTeamWin(TeamType teamType, BattleEndReason reason) {
    // Any type other than team 1's selects team 2, so pass one of the two teams.
    SetTeamWin(teamType == Session->Team1->TeamUID ? *Session->Team1 : *Session->Team2, reason);
}

void SessionController::SetDraw() {
    if (HasOutcome()) return;
    // A draw marks both teams as winners, which HasOutcome also recognises.
    Session->Team1->IsTeamWin = Session->Team2->IsTeamWin = true;
    Finish(nullptr, BattleEndReason::Parity);
}

// The winner is null for a draw, and handlers of EventTeamWin have to expect that. The reason and
// the IsTeamWin flags are set before the event, so handlers can read them.
void SessionController::Finish(base::Ptr<Team> winner, BattleEndReason reason) {
    EndReason = reason;
    EventTeamWin.SafeInvoke(winner, reason);
    Session->BattleFinishing();
}

// ---- Players' decisions

void SessionController::SetWaitSurrender(Team& team, bool wait) {
    TeamToSurrender = wait ? &team : nullptr;
    // Reset in both cases, so a team that reconsiders and surrenders again later gets the full
    // time.
    m_timerToFinishBattle = 0;
    EventChangeWaitSurrender.SafeInvoke(team.TeamUID, wait);
}

void SessionController::SetCharacterSurrender(int32_t accountId, bool isSurrendered) {
    Team& team = Session->GetTeamByAccount(accountId);
    SetVote(team, accountId, isSurrendered);
    if (GameProgram().IsLocalBattleLogic()) LetBotsVote(team); // otherwise the host reports their votes
    // Against an empty side, a surrender ends the battle here. Otherwise the next check in Tick
    // starts the waiting period.
    if (!IsDecided(*Session)) m_ruleSet->HandleEndConditions();
}

void SessionController::SetVote(Team& team, int32_t accountId, bool isSurrendered) {
    // The account has to belong to this team.
    team.Players[accountId]->IsSurrendered = isSurrendered;
    EventCharacterSurrenderChange.SafeInvoke(team, accountId, isSurrendered);
}

void SessionController::LetBotsVote(Team& team) {
    // Bots follow the humans in both directions, so they also withdraw their votes. Votes that
    // already match are skipped, as SetVote would raise its event at every check.
    const bool humansVote = team.IsTeamSurrendered(/*ignoresBots*/ true);
    for (const auto& [account, player] : team.Players)
        if (player->SessionInfo->IsBot() && player->IsSurrendered != humansVote) SetVote(team, account, humansVote);
}

void SessionController::SetAccountRateType(int32_t playerId, int32_t ratedPlayerId, RateAccountType rateType) {
    // The rating is stored with the player who gives it, under the ID of the player who is rated.
    GameProgram().Session()->PlayersGameplayInfo[playerId]->RateAllPlayers.Set(ratedPlayerId, rateType);
}

void SessionController::SetLeaveBattle(SessionInfoPlayer& player) {
    // The state changes before the event, so handlers already see the player as gone. The end
    // conditions aren't tested here; that is left to the next check in Tick.
    player.SetCurrentState(SessionInfoPlayer::State::Left);
    EventLeaveBattle.SafeInvoke(player.AccountID);
}

}
