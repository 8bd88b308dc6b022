#pragma once

#include "async/Task.h"
#include "engine/ui/Image.h"
#include "game/data/metagame/BattleResults.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/texts/ZRText.h"

/// A replay from one player's point of view: the result of the battle and a button to watch it.
class ReplayBehaviour final : public UIBehaviourBase {
public:
    using BattleResult = ZR::MetagameService::BattleResult;
    INNER_ENUM(Outcome, int32_t, Win, Loss, Draw)

    void OnInit() override;
    void SetDesc(int32_t playerId, const BattleResult& battle);
    /// Shows how often the replay has been watched.
    void UpdateViews(int32_t count);
    void Watch();
    const BattleResult& Desc() const noexcept { return m_battle; }
    /// True if the replay has the current game and balance versions, and the same AccountExtra as the player (whether
    /// finishing moves are enabled).
    bool CanBeWatched() const;

    /// Updates the view counts of all replays under `root` every few seconds until the token is cancelled.
    static Duskel::Async::Task<> PollViewCounts(engine::Handle<engine::SceneObject> root,
                                                base::CancellationToken token);
    RECORD(ReplayBehaviour)

private:
    bool IsInSecondTeam() const { return m_battle.Team2Accounts.Contains(m_playerId); }
    Outcome GetOutcome() const;
    std::string Score() const;
    Duskel::Async::Task<> WatchAsync(base::CancellationToken token);

    engine::Handle<ZRText> _resultText, _timeText, _infoText, _viewsText, _unavailableText;
    BXList<engine::Handle<engine::Image>> _resultIcons;
    engine::Color _victoryColor, _defeatColor, _drawColor, _highlightColor;
    engine::Handle<BX::Core::Engine::UILegacy::Control> _watchButtonRoot;
    engine::Handle<engine::SceneObject> _shareButtonRoot; // optional

    int32_t m_playerId = 0;
    BattleResult m_battle;
};

/// A button that shares the replay.
class ShareableReplayBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void ShowShareContextMenu();
    RECORD(ShareableReplayBehaviour)

private:
    engine::Handle<ReplayBehaviour> _replayBehaviour;
    engine::Handle<ContextMenuOpener> _shareContextMenuOpener;
};
