#pragma once

#include "engine/ui/Image.h"
#include "screens/results/ProgressChains.h"
#include "screens/results/SliderProgressUtils.h"

/// Animates the player's league progress from the value before the battle to the current one.
class TrophiesProgressAnimationController final : public UIBehaviourBase {
public:
    /// `beforeBattle` and `received` count trophies. `totalBattles` includes the battle that has just ended.
    void SetInfo(int32_t beforeBattle, int32_t received, int64_t totalBattles);
    /// Explains why the player gets no trophies.
    void ShowReason(const char* textID);
    SliderProgressUtils::Task<> PlayAnimationProgressAsync(base::CancellationToken token);

    void SetAllSlider(float value);
    void UpdateDataInfo(const ZR_Core::ILeagueSettings& current, const ZR_Core::ILeagueSettings* next);
    RECORD(TrophiesProgressAnimationController)

private:
    /// New players get closer to their first league with each battle, regardless of the result.
    int32_t ProgressChange() const;
    void ShowCount(int32_t count);
    void ShowBattle();
    void OnLeagueChanged(bool isUp);

    engine::Handle<ZRText> _currentLeagueText, _nextLeagueText, _progressLabelText, _progressText;
    engine::Handle<engine::Image> _currentLevelImage, _nextLevelImage;
    // On top of each other, the first one in front.
    SliderProgressUtils::Bar _currentTrophiesSlider, _trophiesIncreaseSlider, _trophiesDecreaseSlider;
    engine::Handle<engine::SceneObject> _leagueUp;
    float _animationDuration = 2; // seconds

    int32_t _receivedTrophies = 0, _beforeBattleTrophies = 0;
    int64_t _countOfBattleBefore = 0;
    base::Ref<PlayerTrophiesProgress> _data;
};
