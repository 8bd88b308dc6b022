#pragma once

#include "async/TaskTracker.h"
#include "engine/ui/ScrollView.h"
#include "screens/tasks/BattlePassRewards.h"
#include "screens/tasks/BattlePassWidgets.h"
#include "ui/screens/ZRPanel.h"

/// The levels of a season in a row, with their rewards, which the player claims here.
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
    using Place = engine::Handle<engine::Rectangle>;

    void UpdateInfo();
    void OnSeasonRefresh();
    void UpdateSkipBehaviourPosition();
    void UpdateScrollButtons();

    void Scroll(int32_t direction);
    /// Searches beyond one edge of the visible part: 1 is the left. Null if there is nothing to claim.
    Place FindUntakenReward(int32_t direction) const;
    bool HasHiddenReward(const BattlePassRewardsBehaviour& row) const;

    Task<> AnimateAsync(Token token);
    Task<> UnlockLevelAsync(Token token);
    Task<> ScrollTo(Place target, Token token);
    Task<> ScrollTo(float position, Token token);

    // Set by designers.
    base::Ref<BattlePassRewardsBehaviour> _battlePassRewardsBehaviourPrototype;
    engine::Handle<engine::SceneObject> _rewardsHolder;
    engine::Handle<engine::ScrollView> _rewardsScrollRect;
    engine::Handle<BattlePassSkipLevelBehaviour> _skipLevelBehaviour;
    engine::Handle<BattlePassLevelUnlockedBehaviour> _battlePassLevelUnlockedBehaviour;
    float _scrollingOffset = 0.1f;    // as a fraction of the whole distance: where smooth scrolling starts
    float _hardScrollingSpeed = 1.2f; // per second, before that
    float _scrollingTime = 0.4f;      // in seconds
    engine::Curve _scrollingCurve = engine::Curve::Linear(0, 0, 1, 1);
    engine::Handle<engine::SceneObject> _leftScrollButtonDummy, _rightScrollButtonDummy;
    engine::Handle<engine::SceneObject> _leftNotifierDummy, _rightNotififerDummy;
    engine::Handle<ZRText> _leftNotifierText, _rightNotifierText;

    BXList<engine::Handle<BattlePassRewardsBehaviour>> m_rewards; // by level
    BX::Core::Asynchrony::TaskTracker m_movingTaskTracker, m_unlockTracker;
};
