#pragma once

#include "game/battle/session/Team.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/AccountRecords.h"

#include <memory>

namespace ZR_Core {

struct ISessionControllerListener {
    virtual ~ISessionControllerListener() = default;
    /// `team` is null for a draw.
    virtual void OnTeamWin(base::Ptr<Team> team, BattleEndReason reason) = 0;
    virtual void OnChangeWaitSurrender(TeamType team, bool isWait) = 0;
};

/// Decides when a battle ends and who wins.
class SessionController : public base::Object {
public:
    class RuleSetBase;
    enum class Rules { FromSettings, Deathmatch };

    explicit SessionController(BattleSessionBase& session);
    ~SessionController() override;

    ActionNative<Team&, int32_t, bool> EventCharacterSurrenderChange;
    ActionNative<int32_t> EventLeaveBattle;
    ActionNative<base::Ptr<Team>, BattleEndReason> EventTeamWin;
    ActionNative<TeamType, bool> EventChangeWaitSurrender;

    BattleEndReason EndReason = BattleEndReason::AllDrakarsDead;
    float EndBattleTime = 0;
    const base::Ptr<BattleSessionBase> Session;
    base::Ptr<Team> TeamToSurrender;

    /// No battle setting selects a deathmatch; it has to be requested here.
    void Init(Rules rules = Rules::FromSettings);
    void DeInit();
    void Tick();
    void SetListener(ISessionControllerListener& listener);
    void RemoveListener();
    /// Only the first outcome counts.
    void SetTeamWin(Team& team, BattleEndReason reason);
    void SetTeamWin(TeamType teamType, BattleEndReason reason);
    void SetDraw();
    /// Starts or ends the time in which a team that surrenders can still reconsider.
    void SetWaitSurrender(Team& team, bool wait);
    void SetCharacterSurrender(int32_t accountId, bool isSurrendered);
    void SetAccountRateType(int32_t playerId, int32_t ratedPlayerId, RateAccountType rateType);
    void SetLeaveBattle(SessionInfoPlayer& player);

private:
    bool TickSurrender();
    void SetVote(Team& team, int32_t accountId, bool isSurrendered);
    /// Bots surrender when all humans of their team have.
    void LetBotsVote(Team& team);
    bool HasOutcome() const;
    void Finish(base::Ptr<Team> winner, BattleEndReason reason);

    float m_timerToUpdate = 0;
    float m_timerToFinishBattle = 0;
    base::Ptr<ISessionControllerListener> m_listener;
    Subscriptions m_listenerSubscriptions;
    std::unique_ptr<RuleSetBase> m_ruleSet;
};

}

using ZR_Core::ISessionControllerListener;
