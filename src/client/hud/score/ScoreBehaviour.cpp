#include "client/hud/score/ScoreBehaviour.h"

#include "app/texts/Numbers.h"
#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/battle/session/IBattleHostConnection.h"
#include "core/events/ViewSubscriptions.h"
#include "core/utils/Singleton.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "ui/devices/CursorController.h"

DESCRIBE(ScoreBehaviour::ThorHammer, Enabled, AllyDummy, EnemyDummy, AllyEffect, EnemyEffect)
DESCRIBE(ScoreBehaviour::CharacterCounter, Enabled, AllyCountLabel, EnemyCountLabel)
DESCRIBE(ScoreBehaviour, Base<UIBehaviourBase>, m_drakarScoreChangedSound, m_enemy_burned, m_friendly_burned,
         m_valorAllyTeam, m_valorEnemyTeam, m_burnedAllyTeam, m_burnedEmemyTeam, m_updateTimeOfCounter,
         m_allyTeamFireAlert, m_ememyTeamFireAlert, m_soundsAlert, m_transformAllyPoints, m_transformAllyDrakars,
         m_keyboardHelps, m_drakkarButtonHighlightEffect, _thorHammer, _characterCounter, _controlPoints,
         _hoverBehaviour)

void ScoreBehaviour::OnInit() {
    m_enemy_burned.TryInit();
    m_friendly_burned.TryInit();
    m_allyTeamFireAlert.Init();
    m_ememyTeamFireAlert.Init();
    if (_thorHammer.Enabled)
        for (GraphicEffect* effect : {&_thorHammer.AllyEffect, &_thorHammer.EnemyEffect}) effect->TryInit();
    ChooseSides();

    BattleController& battle = *GameProgram().BattleController();
    ViewSubscriptions::Add(m_subscriptions, GameProgram().Session()->SessionController->EventTeamWin,
                           [this](const base::Ptr<Team>&, BattleEndReason) { OnTeamWin(); });
    ViewSubscriptions::Add(m_subscriptions, battle.ScoreController->EventScoreChanged,
                           Method<&ScoreBehaviour::OnScoreChanged>(this));
    ViewSubscriptions::Add(m_subscriptions, Session().EventLocalSessionInfoChanged,
                           Method<&ScoreBehaviour::ChooseSides>(this));
    m_alertSubscriptions.Add(battle.FireAlertController->EventChangeFireAlert,
                             Method<&ScoreBehaviour::OnFireAlert>(this));
    m_alertSubscriptions.Add(battle.FireAlertController->EventChangeAlertZone,
                             Method<&ScoreBehaviour::OnAlertZone>(this));
    const auto host = BX::Core::SingletonManual<IBattleHostConnection>::Instance();
    if (host && GameProgram().CurrentGameState() == GameState::MPBattle)
        ViewSubscriptions::Add(m_subscriptions, host->EventDisconnected, Method<&ScoreBehaviour::OnDisconnected>(this));

    if (CursorController::Inited()) {
        const auto show = [this](CursorController::InputType type) {
            for (const auto& help : m_keyboardHelps)
                help->SetActive(type == CursorController::InputType::MouseKeyboard);
        };
        show(CursorController::Instance().LastInputType());
        m_subscriptions.Add(CursorController::Instance().EventLastInputChanged, show);
        ViewSubscriptions::Add(m_subscriptions, GameProgram().Session()->EventSessionStateChanged,
                               [this](BattleSessionState state) {
                                   if (IsAnyFinish(state)) // no key is needed: the statistics open by themselves
                                       for (const auto& help : m_keyboardHelps) help->SetActive(false);
                               });
    }
    m_drakkarButtonHighlightEffect.TryInit();
    if (_characterCounter.Enabled)
        ViewSubscriptions::Add(m_subscriptions, battle.CharacterManager->EventCharacterDead,
                               [this](Character&, const PunchInfo&) { UpdateCharacterCounter(); });
    if (_controlPoints.Enabled) _controlPoints.Init();
}

/// Called again when the viewer of a replay watches another player, who may be on the other team.
void ScoreBehaviour::ChooseSides() {
    m_friendlyTeam = LocalTeam();
    m_enemyTeam = Session().GetEnemyTeam().TeamUID;
    UpdateTexts();
    if (_thorHammer.Enabled) TrackThorHammer();
    if (_characterCounter.Enabled) UpdateCharacterCounter();
}

void ScoreBehaviour::OnDeInit() {
    m_drakkarButtonHighlightEffect.TryDeInit();
    m_alertSubscriptions.Clear();
    m_characters.Stop();
    OnDisconnected();
    if (_controlPoints.Enabled) _controlPoints.DeInit();
    for (GraphicEffect* effect :
         {&m_enemy_burned, &m_friendly_burned, &_thorHammer.AllyEffect, &_thorHammer.EnemyEffect})
        effect->TryDeInit();
}

void ScoreBehaviour::OnDisconnected() {
    StopSoundAlert();
    if (_controlPoints.Enabled) _controlPoints.CancelDominationAlert();
    UpdateTexts();
}

void ScoreBehaviour::OnTeamWin() {
    UpdateTexts();
    m_alertSubscriptions.Clear();
    // Torches no longer matter.
    for (const TeamType team : {m_friendlyTeam, m_enemyTeam}) OnFireAlert(team, /*zone*/ 0, /*characters*/ 0);
    StopSoundAlert();
    if (_controlPoints.Enabled) _controlPoints.CancelDominationAlert();
}

void ScoreBehaviour::DisableTweeners() {
    if (_hoverBehaviour) _hoverBehaviour->SetOn(false);
}

// ---- Valor

int32_t ScoreBehaviour::AllyValor() const {
    return GameProgram().BattleController()->ScoreController->GetScoresByTeam(m_friendlyTeam);
}
int32_t ScoreBehaviour::EnemyValor() const {
    return GameProgram().BattleController()->ScoreController->GetScoresByTeam(m_enemyTeam);
}

void ScoreBehaviour::Tick() {
    TickCounter(m_allyTeamCounter, AllyValor(), *m_valorAllyTeam);
    TickCounter(m_enemyTeamCounter, EnemyValor(), *m_valorEnemyTeam);
    if (_controlPoints.Enabled) _controlPoints.Tick();
}

void ScoreBehaviour::StartCounter(Counter& counter, int32_t score) const {
    if (counter.ShownScore == score) return;
    counter.IsRunning = true;
    counter.UntilNextStep = 0;
}

void ScoreBehaviour::TickCounter(Counter& counter, int32_t score, ZRText& text) const {
    if (!counter.IsRunning || (counter.UntilNextStep -= engine::Time::FrameTime()) > 0) return;
    const int32_t steps = 1 + int32_t(-counter.UntilNextStep / m_updateTimeOfCounter); // several in a slow frame
    counter.UntilNextStep += float(steps) * m_updateTimeOfCounter;
    counter.IsRunning = counter.ShownScore < score;
    if (!counter.IsRunning) return;
    counter.ShownScore = std::min(counter.ShownScore + steps, score);
    text.SetText(Numbers::FormatGrouped(counter.ShownScore));
}

/// Shows the current values immediately, without counting up.
void ScoreBehaviour::UpdateTexts() {
    m_allyTeamCounter = {AllyValor()};
    m_enemyTeamCounter = {EnemyValor()};
    m_valorAllyTeam->SetText(Numbers::FormatGrouped(m_allyTeamCounter.ShownScore));
    m_valorEnemyTeam->SetText(Numbers::FormatGrouped(m_enemyTeamCounter.ShownScore));
    UpdateBurned(m_burnedAllyTeam, m_enemyTeam);
    UpdateBurned(m_burnedEmemyTeam, m_friendlyTeam);
}

// ---- Ships

/// Shows how many ships the `owners` have lost.
void ScoreBehaviour::UpdateBurned(const engine::Handle<ZRText>& text, TeamType owners) {
    if (!text || owners == TeamType::Neutral) return;
    const auto isBurned = [](const auto& player) {
        return GameProgram().BattleController()->IsPlayerDrakkarBurned(player.Key);
    };
    const auto& players = GameProgram().Session()->GetTeam(owners).Players;
    text->SetText(base::ToText(int32_t(std::ranges::count_if(players, isBurned))));
}

void ScoreBehaviour::OnScoreChanged(int32_t accountId, int32_t, ActionType type) {
    if (type == ActionType::DrakkarDestroyed) OnDrakkarDestroyed(accountId);
    StartCounter(m_allyTeamCounter, AllyValor());
    StartCounter(m_enemyTeamCounter, EnemyValor());
}

void ScoreBehaviour::OnDrakkarDestroyed(int32_t accountId) {
    const auto scorer = GameProgram().Session()->GetSessionInfoPlayerByAccount(accountId);
    const bool isFriend = scorer && scorer->TeamUID == m_friendlyTeam;
    const bool isPlayer = accountId == GameProgram().Session()->AccountID();
    if (!isPlayer) // when the player burns a ship, an effect flies here instead
        (isFriend ? m_friendly_burned : m_enemy_burned).TryPlayEffectInPos();
    UpdateBurned(isFriend ? m_burnedAllyTeam : m_burnedEmemyTeam, isFriend ? m_enemyTeam : m_friendlyTeam);
    m_drakarScoreChangedSound.TryPlay(this);
}

/// Called when the effect for a ship that the player has burned reaches the score. Usually changes nothing, because
/// OnDrakkarDestroyed has already updated the number.
void ScoreBehaviour::AddDelayMyBurn() {
    if (IsBattle(GameProgram().CurrentGameState()) && GameProgram().Session()->IsGameBegin &&
        m_allyTeamCounter.ShownScore != AllyValor())
        UpdateBurned(m_burnedAllyTeam, m_enemyTeam);
}
