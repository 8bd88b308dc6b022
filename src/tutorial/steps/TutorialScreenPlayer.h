#pragma once

#include "async/Task.h"
#include "engine/render/Camera.h"
#include "game/data/kinds/Arenas.h"
#include "tutorial/steps/TutorialAction.h"
#include "ui/panels/UIBehaviour.h"

/// Where a screen of the tutorial plays.
ENUM(TutorialSceneType, int32_t, None, Village, TutorialBattle, Benchmark)

/// At the root of a screen that leads the player: plays all steps below it, and tells the tutorial when the last one
/// has hidden itself.
class TutorialScreenPlayer : public engine::Component {
public:
    /// Begins the screen, or leaves it out when a step knows that the player needn't see it. Nothing while it plays.
    void Play();
    void Tick();
    void Stop();
    void Finish(bool force) { FinishAsync(force); }
    /// Ends all steps that have begun.
    void ForceFinish();
    /// What a step has changed for the rest of the screen.
    void PutBackAtEnd(std::function<void()> putBack) { m_changes.push_back(std::move(putBack)); }
    /// Ends the steps that follow a step, and those that follow them; none: from the first ones on.
    void OnForceScreenFinished(const engine::Handle<TutorialAction>& action);

    /// On which steps draw, over a battle as well.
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
    ::BattleMode _battleMode{}; // of the battle that it needs
    ::ArenaType m_arenaType = ::ArenaType::Trollheim;
    bool m_enablePlayerName = true;       // else a step has hidden it, and it comes back with the end
    bool m_neverLoadSceneDelayed = false; // nobody waits for the end of this screen
    bool m_tutorialSpawnModeEnabled = false;
    bool m_blockBuildingAccessBeforePlaying = false;

    BXList<engine::Handle<TutorialAction>> m_tutorialActions; // in the order of the template
    BXList<engine::Handle<UIBehaviour>> m_behaviours;
    std::vector<std::function<void()>> m_changes;
    bool m_isPlaying = false, m_hasFinished = false;
    bool m_wasCameraEnabled = true;
};
