/*
 * Runs the playback controls: shows the kills and deaths of the watched account and lets the user
 * change the speed, pause, leave or open the menu. OnInit fills the panel and subscribes, so that
 * the counts follow both a change of the local session info and new statistics. Speed and pause
 * are held by the battle, not here: a click writes the new value there, and the view is then
 * refreshed from it. Clicks on the score and the minimap go to the replay's frontend.
 */
#include "screens/replays/ReplayMainPanel.h"

#include "app/sound/SoundManager.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/workflow/ClientWorkflow.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/template/Instantiate.h"
#include "screens/replays/UIReplayFrontend.h"
#include "ui/touch/Control.h"

using ZR_Core::StatisticsActionType;

DESCRIBE(ReplayMainPanel, Base<ZRPanel>, _speedText, _deathCountText, _killsCountText, _minimapControl, _paused,
         _resumed, _battleSmileyBoard, _scoreBehavioursPresets, OPERATION(ToggleReplaySpeedClick),
         OPERATION(TogglePauseReplayClick), OPERATION(CloseReplayClick), OPERATION(ShowStatisticsClick))

void ReplayMainPanel::OnInit() {
    // The cast to a reference throws std::bad_cast for any other kind of session, so this panel
    // works only in a replay.
    _session = &dynamic_cast<ReplayBattleSession&>(Session());
    UpdateStatistics();
    // Has to run before the subscription to the score's click below, because _scoreBehaviour is
    // null until then.
    CreateScore();
    ViewSubscriptions::Add(m_subscriptions, _session->EventLocalSessionInfoChanged,
                           Method<&ReplayMainPanel::UpdateStatistics>(this));
    ViewSubscriptions::Add(m_subscriptions, Battle().StatisticsController->EventStatisticsChanged,
                           [this](StatisticsItem& item) {
                               // The account is read at each event, so the filter follows a switch
                               // to another player.
                               if (item.AccountID == _session->AccountID()) UpdateStatistics();
                           });
    m_subscriptions.Add(_scoreBehaviour->Control()->EventClick, Method<&ReplayMainPanel::ShowStatisticsClick>(this));
    m_subscriptions.Add(_minimapControl->EventClick, Method<&ReplayMainPanel::ShowMinimapClick>(this));
    UpdateSpeedView();
    UpdatePauseView();
}

void ReplayMainPanel::CreateScore() {
    engine::SceneObject& score =
        engine::Instantiate(*BattleHeaderPanel::GetScoreBehavior(_scoreBehavioursPresets), {.Parent = GetObject()});
    _scoreBehaviour = score.Get<ScoreBehaviour>();
    _scoreBehaviour->DisableTweeners();
    AddBehaviours(score);
}

void ReplayMainPanel::UpdateStatistics() {
    const auto total = [this](StatisticsActionType type) {
        return base::ToText(
            Battle().StatisticsController->GetTotalStatisticsForAllAccountCharacters(_session->AccountID(), type));
    };
    _killsCountText->SetText(total(StatisticsActionType::TotalKills));
    _deathCountText->SetText(total(StatisticsActionType::TotalDeaths));
}

// Both pass false for `force`: while the menu is opening or closing, a click does nothing.
void ReplayMainPanel::ShowStatisticsClick() {
    if (ReplayFrontend()) ReplayFrontend()->ShowStatistics(/*force*/ false);
}
void ReplayMainPanel::ShowMinimapClick() {
    if (ReplayFrontend()) ReplayFrontend()->ShowMinimap(/*force*/ false);
}

// ---- Playback speed

static ReplaySpeed NextSpeed(ReplaySpeed speed) {
    // Three clicks lead from X1 through X2 and X4 back to X1. A speed without a case here makes
    // the click throw before the battle's speed is changed.
    switch (speed) {
    case ReplaySpeed::X1: return ReplaySpeed::X2;
    case ReplaySpeed::X2: return ReplaySpeed::X4;
    case ReplaySpeed::X4: return ReplaySpeed::X1;
    default: throw base::Exception("Invalid replay speed " + base::EnumText(speed));
    }
}

void ReplayMainPanel::ToggleReplaySpeedClick() {
    Battle().SetSpeed(NextSpeed(Battle().Speed()));
    UpdateSpeedView();
}
void ReplayMainPanel::UpdateSpeedView() { _speedText->SetText(base::EnumText(Battle().Speed())); }

void ReplayMainPanel::TogglePauseReplayClick() {
    Battle().SetPaused(!Battle().Paused());
    UpdatePauseView();
}
void ReplayMainPanel::UpdatePauseView() {
    _paused->GetObject().SetActive(Battle().Paused());
    _resumed->GetObject().SetActive(!Battle().Paused());
}

void ReplayMainPanel::CloseReplayClick() {
    SoundManager::Instance().StopActiveNarration();
    // Pause and speed belong to the battle, so they are reset before the village starts to load.
    // Otherwise a replay closed while paused at X4 would be left in that state.
    Battle().SetPaused(false);
    Battle().SetSpeed(ReplaySpeed::X1);
    MainManager::Instance()->Workflow().LoadVillageAfterSinglePlayerBattle();
}
