#pragma once

#include "client/battle/session/ReplayBattleSession.h"
#include "client/hud/emotes/BattleSmileyBoard.h"
#include "client/hud/header/BattleHeaderPanel.h"

/// Over a recorded battle: its score, how fast it plays, the player who is watched with his kills and deaths, and the
/// way out.
class ReplayMainPanel final : public ZRPanel {
public:
    void OnInit() override;

    void ToggleReplaySpeedClick();
    void TogglePauseReplayClick();
    void CloseReplayClick();
    void ShowStatisticsClick();
    void ShowMinimapClick();

    /// None: nobody in a recorded battle hears of emotes.
    const engine::Handle<::BattleSmileyBoard>& BattleSmileyBoard() const noexcept { return _battleSmileyBoard; }
    RECORD(ReplayMainPanel)

private:
    void CreateScore();
    void UpdateStatistics();
    void UpdateSpeedView();
    void UpdatePauseView();

    engine::Handle<ZRText> _speedText;
    engine::Handle<ZRText> _deathCountText, _killsCountText;
    engine::Handle<BX::Core::Engine::UILegacy::Control> _minimapControl;
    engine::Handle<engine::Image> _paused, _resumed; // one of them is seen
    engine::Handle<::BattleSmileyBoard> _battleSmileyBoard;
    BXList<BattleHeaderPanel::ScoreBehaviourPreset> _scoreBehavioursPresets;

    base::Ptr<ReplayBattleSession> _session;
    engine::Handle<ScoreBehaviour> _scoreBehaviour;
};
