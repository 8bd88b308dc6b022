#pragma once

#include "async/TaskTracker.h"
#include "engine/ui/ScrollView.h"
#include "screens/tasks/BattlePassRewards.h"
#include "screens/tasks/BattlePassWidgets.h"
#include "ui/screens/ZRPanel.h"

/// Shows a row with all levels of a season. The player claims the levels' rewards here.
class BattlePassPanel final : public ZRPanel {
public:
    void OnInit() override;
    void OnTick() override { UpdateScrollButtons(); }
    void Show() override;
    void ShowFinish() override;
    void Hide() override;

    const BXList<engine::Handle<BattlePassRewardsBehaviour>>& Rewards() const noexcept { return m_rewards; }
    const BX::Core::Asynchrony::TaskTracker& MovingTaskTracker() const noexcept { return m_movingTaskTracker; }

    // Called by the template's buttons.

    void OnCloseButtonClick();
    void OnScrollLeftButtonClick() { Scroll(1); }
    void OnScrollRightButtonClick() { Scroll(-1); }
    RECORD(BattlePassPanel)

private:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using Token = base::CancellationToken;
    using ScrollTarget = engine::Handle<engine::Rectangle>;

    void UpdateInfo();
    void OnSeasonRefresh();
    void UpdateSkipBehaviourPosition();
    void UpdateScrollButtons();

    // A `direction` of 1 means left, and -1 means right.

    void Scroll(int32_t direction);
    /// Returns the nearest level in this direction with a reward that the player can claim but doesn't see. Returns
    /// null if there is none.
    ScrollTarget FindUntakenReward(int32_t direction) const;
    bool HasHiddenReward(const BattlePassRewardsBehaviour& level) const;
    /// Returns how far the middle of the level is to the right of the middle of the view. Negative on the left.
    float OffsetFromMiddle(const BattlePassRewardsBehaviour& level) const;

    Task<> AnimateAsync(Token token);
    Task<> UnlockLevelAsync(Token token);
    Task<> ScrollTo(ScrollTarget target, Token token);
    Task<> ScrollTo(float position, Token token);

    // Set by designers.
    base::Ref<BattlePassRewardsBehaviour> _battlePassRewardsBehaviourPrototype;
    engine::Handle<engine::SceneObject> _rewardsHolder;
    engine::Handle<engine::ScrollView> _rewardsScrollRect;
    engine::Handle<BattlePassSkipLevelBehaviour> _skipLevelBehaviour;
    engine::Handle<BattlePassLevelUnlockedBehaviour> _battlePassLevelUnlockedBehaviour;
    // Scrolling is fast at first, and smooth for the last part of the way.
    float _hardScrollingSpeed = 1.2f; // of the fast part, in lengths of the whole row per second
    float _scrollingOffset = 0.1f;    // the length of the smooth part, as a fraction of the whole row
    float _scrollingTime = 0.4f;      // the duration of the smooth part, in seconds
    engine::Curve _scrollingCurve = engine::Curve::Linear(0, 0, 1, 1);
    engine::Handle<engine::SceneObject> _leftScrollButtonDummy, _rightScrollButtonDummy;
    engine::Handle<engine::SceneObject> _leftNotifierDummy, _rightNotififerDummy;
    engine::Handle<ZRText> _leftNotifierText, _rightNotifierText;

    BXList<engine::Handle<BattlePassRewardsBehaviour>> m_rewards; // by level
    BX::Core::Asynchrony::TaskTracker m_movingTaskTracker, m_unlockTracker;
};
