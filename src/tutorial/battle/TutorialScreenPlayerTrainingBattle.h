#pragma once

#include "game/data/records/Tutorial.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/TutorialScreenPlayer.h"

/// Waits until the battle is decided or the player has no heroes left.
class WaitFinishBattleTutorialAction final : public WaitUntilStep {
    bool IsDone() override;
    RECORD(WaitFinishBattleTutorialAction)
};

/// A screen with a training battle. It runs without a battle host, so the client calculates the result, and sends it to
/// the village host when the screen ends.
class TutorialScreenPlayerTrainingBattle final : public TutorialScreenPlayer {
    RECORD(TutorialScreenPlayerTrainingBattle)

protected:
    void OnFinishedTutorialAction(TutorialAction& action) override;
    Duskel::Async::FireAndForget FinishAsync(bool force) override;

private:
    void SetResult();
    /// Sends the result to the host's log.
    void SendEvent() const;

    std::optional<ZR_Core::TutorialBattleData> _tutorialBattleData; // nullopt until the battle has ended
};
