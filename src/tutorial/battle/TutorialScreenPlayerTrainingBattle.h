#pragma once

#include "game/data/records/Tutorial.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/TutorialScreenPlayer.h"

/// Until the battle is decided, or the player has no hero left.
class WaitFinishBattleTutorialAction final : public UntilStep {
    bool IsDone() override;
    RECORD(WaitFinishBattleTutorialAction)
};

/// A screen with a training battle. No host has seen that, so the player's own game works out the result, and sends it
/// with the end of the screen.
class TutorialScreenPlayerTrainingBattle final : public TutorialScreenPlayer {
    RECORD(TutorialScreenPlayerTrainingBattle)

protected:
    void OnFinishedTutorialAction(TutorialAction& action) override;
    Duskel::Async::FireAndForget FinishAsync(bool force) override;

private:
    void SetResult();
    void SendEvent() const;

    std::optional<ZR_Core::TutorialBattleData> _tutorialBattleData; // none until the battle has ended
};
