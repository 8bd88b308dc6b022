#pragma once

#include "async/Task.h"
#include "engine/render/Camera.h"
#include "game/data/kinds/Arenas.h"
#include "tutorial/steps/TutorialAction.h"
#include "ui/panels/UIBehaviour.h"

/// Where a tutorial screen is played.
ENUM(TutorialSceneType, int32_t, None, Village, TutorialBattle, Benchmark)

/// The root of a tutorial screen: plays all steps below it, and notifies the tutorial when all of them are hidden.
class TutorialScreenPlayer : public engine::Component {
public:
    /// Starts the screen, or skips it if a step reports that the player doesn't need it. Does nothing if it is already
    /// playing.
    void Play();
    void Tick();
    void Stop();
    /// Notifies the tutorial that the screen has ended or, with `force`, is skipped.
    void Finish(bool force) { FinishAsync(force); }
    /// Ends the screen now, by hiding all its steps.
    void ForceFinish();
    /// Registers a function that restores something at the end of the screen.
    void RestoreAtEnd(std::function<void()> restore) { m_restoreActions.push_back(std::move(restore)); }
    /// Notifies all steps that follow `action`, directly or indirectly, that the screen is skipped. Null: all steps.
    void OnForceScreenFinished(const engine::Handle<TutorialAction>& action);

    /// The camera for drawing tutorial objects, even on top of a battle.
    static engine::Camera& ComicsCamera();

    bool IsPlaying() const noexcept { return m_isPlaying; }
    TutorialSceneType SceneType() const noexcept { return m_sceneType; }
    ::BattleMode BattleMode() const noexcept { return _battleMode; }
    ::ArenaType ArenaType() const noexcept { return m_arenaType; }
    bool NeverLoadSceneDelayed() const noexcept { return m_neverLoadSceneDelayed; }
    bool TutorialSpawnModeEnabled() const noexcept { return m_tutorialSpawnModeEnabled; }
    bool BlockingBuildingAccess() const noexcept { return !m_isPlaying && m_blockBuildingAccessBeforePlaying; }
    RECORD(TutorialScreenPlayer)

protected:
    virtual void OnFinishedTutorialAction(TutorialAction& action);
    virtual Duskel::Async::FireAndForget FinishAsync(bool force);

private:
    bool HasEnded() const;

    TutorialSceneType m_sceneType = TutorialSceneType::Village;
    ::BattleMode _battleMode{}; // the mode of the required battle
    ::ArenaType m_arenaType = ::ArenaType::Trollheim;
    bool m_enablePlayerName = true;          // false: a step hides the player's name until the end of the screen
    bool m_neverLoadSceneDelayed = false;    // scene changes don't wait for the end of this screen
    bool m_tutorialSpawnModeEnabled = false; // nobody fights until a step allows it
    bool m_blockBuildingAccessBeforePlaying = false;

    BXList<engine::Handle<TutorialAction>> m_tutorialActions; // in template order
    BXList<engine::Handle<UIBehaviour>> m_behaviours;
    std::vector<std::function<void()>> m_restoreActions;
    bool m_isPlaying = false, m_hasFinished = false;
    bool m_wasCameraEnabled = true;
};
