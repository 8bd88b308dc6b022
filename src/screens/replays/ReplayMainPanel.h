#pragma once

#include "client/battle/session/ReplayBattleSession.h"
#include "client/hud/emotes/BattleSmileyBoard.h"
#include "client/hud/header/BattleHeaderPanel.h"

/// The controls shown during a replay: score, playback speed, the watched player with their kills and deaths, and the
/// exit.
class ReplayMainPanel final : public ZRPanel {
public:
    void OnInit() override;

    void ToggleReplaySpeedClick();
    void TogglePauseReplayClick();
    void CloseReplayClick();
    void ShowStatisticsClick();
    void ShowMinimapClick();

    /// Always null, because emotes aren't shown during a replay.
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
    engine::Handle<engine::Image> _paused, _resumed; // one of them is visible
    engine::Handle<::BattleSmileyBoard> _battleSmileyBoard;
    BXList<BattleHeaderPanel::ScoreBehaviourPreset> _scoreBehavioursPresets;

    base::Ptr<ReplayBattleSession> _session;
    engine::Handle<ScoreBehaviour> _scoreBehaviour;
};
