/*
 * Builds the row of levels, scrolls it and announces newly reached levels. LastSeenLevel, which is
 * kept in the profile, ties this together: it places the skip button, and as long as it differs
 * from the last available level, there is something to announce. ShowFinish and UpdateInfo can
 * both start UnlockLevelAsync, and one tracker keeps the announcements from overlapping. All
 * scrolling ends in the ScrollTo that takes a position, where a second tracker does the same for
 * movements. The animations are coroutines that end by an exception when their token is cancelled.
 */
#include "screens/tasks/BattlePassPanel.h"

#include "app/profile/Profile.h"
#include "app/singletons/EngineAsync.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "engine/template/Instantiate.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/measures/RectUtils.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/scrollviews/ScrollRectExtensions.h"

DESCRIBE(BattlePassPanel, Base<ZRPanel>, _battlePassRewardsBehaviourPrototype, _rewardsHolder, _rewardsScrollRect,
         _skipLevelBehaviour, _battlePassLevelUnlockedBehaviour, _scrollingOffset, _hardScrollingSpeed, _scrollingTime,
         _scrollingCurve, _leftScrollButtonDummy, _rightScrollButtonDummy, _leftNotifierDummy, _rightNotififerDummy,
         _leftNotifierText, _rightNotifierText, OPERATION(OnCloseButtonClick), OPERATION(OnScrollLeftButtonClick),
         OPERATION(OnScrollRightButtonClick))

static BattlePassControllerClient& Pass() { return BattlePassWidget::BattlePassController(); }
/// The last available level that the player has seen.
static int32_t& LastSeenLevel() { return Profile::Instance().MiscSettings.BattlePassLastViewedAvailableLevel; }

// The check after the wait matters: the panel may have been left during that frame. The exception
// also ends the coroutines that await this one, so none of them goes on to touch the widgets.
static Duskel::Async::Task<> NextFrame(base::CancellationToken token) {
    co_await EngineAsync::Update();
    token.ThrowIfCancellationRequested();
}

// ---- Life cycle

void BattlePassPanel::OnInit() {
    m_subscriptions.Add(Pass().EventOnRefresh, Method<&BattlePassPanel::UpdateInfo>(this));
    m_subscriptions.Add(Pass().EventOnSeasonRefresh, Method<&BattlePassPanel::OnSeasonRefresh>(this));
    m_rewards.Clear();
    // The order of m_rewards matches the level indexes, and UpdateSkipBehaviourPosition relies on
    // the count of these rows.
    for (int32_t i = 0; i < Pass().Levels.Count(); ++i) {
        auto& level = engine::Instantiate(*_battlePassRewardsBehaviourPrototype, {.Parent = _rewardsHolder});
        AddBehaviours(level.GetObject());
        level.SetIndex(i);
        m_rewards.Add(level);
    }
    _battlePassLevelUnlockedBehaviour->GetObject().SetActive(false);
    UpdateSkipBehaviourPosition();
}

/// Hides the village's header, because the battle pass has its own. Also resets the animation of a new level, which the
/// player may have interrupted by leaving.
void BattlePassPanel::Show() {
    ZRPanel::Show();
    _battlePassLevelUnlockedBehaviour->GetObject().SetActive(false);
    // Nobody waits for this animation; it only brings the button back if PlayRemoveAnimation had
    // already taken it away.
    Duskel::Async::Ignore(_skipLevelBehaviour->PlayAttachAnimation(Panel::Token()));
    if (auto* const header = HeaderPanel::Current()) header->HideElements();
}
void BattlePassPanel::Hide() {
    if (auto* const header = HeaderPanel::Current()) header->ShowElements();
    ZRPanel::Hide();
}

void BattlePassPanel::ShowFinish() {
    ZRPanel::ShowFinish();
    PanelExtentions::ProcessBackgroundTaskAsync(*this, [this](Token token) { return AnimateAsync(std::move(token)); });
}

void BattlePassPanel::UpdateInfo() {
    UpdateSkipBehaviourPosition();
    // While the panel is still opening, nothing starts here, because ShowFinish will announce the
    // level through AnimateAsync.
    if (State() == PanelState::Show && Pass().LastAvailableLevel() != LastSeenLevel())
        PanelExtentions::ProcessBackgroundTaskAsync(*this,
                                                    [this](Token token) { return UnlockLevelAsync(std::move(token)); });
}

void BattlePassPanel::OnSeasonRefresh() {
    // The chest is from the previous season. The player already has its contents.
    UIMessageBoard::Instance().HidePanel(UIMessageBoardType::ChestReward);
    UpdateSkipBehaviourPosition();
    LastSeenLevel() = Pass().LastAvailableLevel(); // so that UpdateInfo, which follows, announces no new level
}

/// Puts the skip button after the levels that the player has seen. If the previous season had more levels,
/// LastSeenLevel may be too high.
void BattlePassPanel::UpdateSkipBehaviourPosition() {
    _skipLevelBehaviour->GetObject().SetActive(true);
    // With 3 levels seen, the button gets index 3, behind the levels with indexes 0 to 2. With 30
    // rows and a leftover value of 35, it gets index 30, the end of the row.
    _skipLevelBehaviour->GetObject().SetSiblingIndex(std::clamp(LastSeenLevel(), 0, m_rewards.Count()));
}

void BattlePassPanel::OnCloseButtonClick() { VillageOverlayUpperContainer::Close(); }

// ---- Manual scrolling

bool BattlePassPanel::HasHiddenReward(const BattlePassRewardsBehaviour& level) const {
    return level.HasUntakenRewards() && !RectUtils::Contains(_rewardsScrollRect->View(), level.RectTransform());
}

// The level's middle is first converted to the view's coordinates, since positions in two
// different rectangles can't be subtracted from each other.
float BattlePassPanel::OffsetFromMiddle(const BattlePassRewardsBehaviour& level) const {
    const engine::Rectangle &view = _rewardsScrollRect->View(), &rectangle = level.RectTransform();
    const Vector2f middle = RectUtils::ToLocalSpaceFromOther(view, rectangle, rectangle.Area().PointAt(0.5f, 0.5f));
    return middle.X - view.Area().PointAt(0.5f, 0.5f).X;
}

// Runs on each tick, so the arrows and counters follow scrolling and claimed rewards without any
// events.
void BattlePassPanel::UpdateScrollButtons() {
    const float position = _rewardsScrollRect->HorizontalPosition();
    // The small margins hide an arrow at its end of the row even if the position isn't exactly 0
    // or 1.
    _leftScrollButtonDummy->SetActive(position > 0.001f);
    _rightScrollButtonDummy->SetActive(position < 0.999f);
    int32_t left = 0, right = 0;
    for (const auto& level : m_rewards)
        if (HasHiddenReward(*level)) ++(OffsetFromMiddle(*level) < 0 ? left : right);
    _leftNotifierDummy->SetActive(left > 0);
    _leftNotifierText->SetText(base::ToText(left));
    _rightNotififerDummy->SetActive(right > 0);
    _rightNotifierText->SetText(base::ToText(right));
}

// For example, with hidden rewards at offsets -300, -120 and 200, direction 1 gives the distances
// 300, 120 and -200. The last is skipped as being on the other side, and the level at -120 wins.
BattlePassPanel::ScrollTarget BattlePassPanel::FindUntakenReward(int32_t direction) const {
    ScrollTarget nearest;
    float nearestDistance = std::numeric_limits<float>::max();
    for (const auto& level : m_rewards) {
        // `direction` is 1 for left, where offsets are negative. So the distance is negative on the other side.
        const float distance = OffsetFromMiddle(*level) * float(-direction);
        if (!HasHiddenReward(*level) || distance < 0 || distance >= nearestDistance) continue;
        nearestDistance = distance;
        nearest = level->GetObject().Get<engine::Rectangle>();
    }
    return nearest;
}

void BattlePassPanel::Scroll(int32_t direction) {
    // A press during a movement is dropped and not queued.
    if (m_movingTaskTracker.IsTracking()) return;
    const ScrollTarget target = FindUntakenReward(direction);
    // Without a hidden reward on that side, the button scrolls to the end of the row instead.
    PanelExtentions::ProcessTaskAsyc(
        *this, target ? ScrollTo(target, Panel::Token())
                      : ScrollTo(direction > 0 ? /*left end*/ 0.f : /*right end*/ 1.f, Panel::Token()));
}

// ---- Changes

Duskel::Async::Task<> BattlePassPanel::AnimateAsync(Token token) {
    // If there are new levels, the row first goes to the skip button, where the announcement takes
    // place. Otherwise it goes straight to the first level with a reward to claim, or to the skip
    // button if there is none. The gamepad selection comes last, after all movement.
    const bool hasSeenAll = Pass().LastAvailableLevel() == LastSeenLevel();
    const auto hasReward = [](const auto& level) { return level->HasUntakenRewards(); };
    const auto first = std::ranges::find_if(m_rewards, hasReward);
    const engine::SceneObject& skipButton = _skipLevelBehaviour->GetObject();
    const engine::SceneObject& selected = first != m_rewards.end() ? (*first)->GetObject() : skipButton;
    co_await ScrollTo((hasSeenAll ? selected : skipButton).Get<engine::Rectangle>(), token);
    if (!hasSeenAll) co_await UnlockLevelAsync(token);
    GetObject().Get<GamepadPanelBehaviour>()->SelectIn(selected);
}

/// During the animations, the player can leave, claim rewards and reach more levels.
Duskel::Async::Task<> BattlePassPanel::UnlockLevelAsync(Token token) {
    // If an announcement is already running, this one does nothing. The running one checks the
    // level again after each round, so a level reached meanwhile isn't lost.
    const auto unlocking = m_unlockTracker.TryTrackSingly();
    while (unlocking && Pass().LastAvailableLevel() != LastSeenLevel()) {
        co_await _skipLevelBehaviour->PlayRemoveAnimation(token);
        // Has to come before UpdateSkipBehaviourPosition, which reads it, and after the remove
        // animation, so that the button changes its place while it is gone. Several levels reached
        // together are announced once: from 3 to 5, only 5 is shown. From here on the level counts
        // as seen, even if the player leaves during the rest.
        LastSeenLevel() = Pass().LastAvailableLevel();
        UpdateSkipBehaviourPosition();
        // The button has just moved within the row, so a frame passes before ScrollTo asks for its
        // position.
        co_await NextFrame(token);
        _battlePassLevelUnlockedBehaviour->GetObject().SetActive(true);
        _battlePassLevelUnlockedBehaviour->SetInfo(LastSeenLevel());
        co_await ScrollTo(_skipLevelBehaviour->GetObject().Get<engine::Rectangle>(), token);
        co_await _skipLevelBehaviour->PlayAttachAnimation(token);
        _battlePassLevelUnlockedBehaviour->GetObject().SetActive(false);
    }
}

Duskel::Async::Task<> BattlePassPanel::ScrollTo(ScrollTarget target, Token token) {
    const float position =
        co_await ScrollRectExtensions::GetPositionOf(_rewardsScrollRect, target, /*isHorizontal*/ true);
    // GetPositionOf isn't given the token, so a cancellation during that wait is noticed only
    // here.
    token.ThrowIfCancellationRequested();
    co_await ScrollTo(position, token);
}

/// The first loop counts the distance down instead of reading the position again. If the whole row fits into the view,
/// the position stays 0, and a loop that reads it would never end.
Duskel::Async::Task<> BattlePassPanel::ScrollTo(float target, Token token) {
    // Held until the coroutine ends. If another movement is running, this returns at once without
    // scrolling, and the caller simply continues.
    const auto moving = m_movingTaskTracker.TryTrackSingly();
    if (!moving) co_return;
    const auto view = _rewardsScrollRect;
    target = Mathf::Clamp01(target);
    // The distance is signed, positive when the row must move towards 0. From 0.8 to 0.2 with the
    // default settings it starts at 0.6, and a frame of 1/60 second takes off 0.02, so the fast
    // part lasts about 25 frames, until 0.1 is left.
    for (float distance = view->HorizontalPosition() - target; std::abs(distance) > _scrollingOffset;) {
        co_await NextFrame(token);
        const float step = _hardScrollingSpeed * engine::Time::RealFrameTime();
        // Moves towards zero from either side and never past it: with a step of 0.02, -0.05
        // becomes -0.03, and 0.01 becomes 0 even after a long frame.
        distance -= std::clamp(distance, -step, step);
        view->SetHorizontalPosition(target + distance);
    }
    // Read from the view again, so the smooth part begins where the row really is.
    const float start = view->HorizontalPosition();
    for (float time = 0; time < _scrollingTime;) {
        co_await NextFrame(token);
        // The cap makes the last frame evaluate the curve at exactly 1: with a duration of 0.4,
        // 0.39 plus 0.02 gives 0.4. A duration of 0 skips the loop, so the division below never
        // gets a zero.
        time = std::min(time + engine::Time::RealFrameTime(), _scrollingTime);
        view->SetHorizontalPosition(
            std::lerp(start, target, std::clamp(_scrollingCurve.At(time / _scrollingTime), 0.f, 1.f)));
    }
}
