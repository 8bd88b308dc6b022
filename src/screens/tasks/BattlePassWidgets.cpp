/*
 * Fills the battle pass screen and the buttons that open it, with the player's one controller as
 * the shared source. Widgets derived from BattlePassWidget redraw themselves in UpdateInfo on each
 * refresh, while countdowns get their own text functions in OnInit, since time passes without a
 * refresh. Clicks lead to PlayerActions, some of them after a message board. The widgets don't
 * change the battle pass data themselves, but show what the controller holds at the next refresh.
 */
#include "screens/tasks/BattlePassWidgets.h"

#include "app/singletons/EngineAsync.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/SeasonActions.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/shared/prices/Purchase.h"
#include "screens/shared/rewards/EarnedRewards.h"
#include "screens/tasks/BattlePassBoards.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/screens/PanelType.h"

using ZR_Client::Utils::StringUtils;

DESCRIBE(BattlePassProgressBehaviour, Base<BattlePassWidget>, _nextLevelDummy, _stashDummy, _progressDummy,
         _completedDummy, _nextLevelUnlockDummy, _nextLevel, _progressText, _nextLevelUnlockTime, _progressSlider,
         OPERATION(OnButtonClick))
DESCRIBE(BattlePassButtonBehaviour, Base<BattlePassWidget>, _battlePassDummy, _collectRewardDummy, _pathCompletedDummy,
         _uncollectedRewardsNotification, _uncollectedRewardsCount, OPERATION(OnButtonClick))
DESCRIBE(BattlePassButtonHolder, Base<BattlePassWidget>, _freeButton, _premiumButton)
DESCRIBE(BattlePassPanelHeader, Base<BattlePassWidget>, _seasonLabel, _seasonEndTime, _seasonEndText,
         _pathCompletedDummy, _freeDummy, _premiumDummy)
DESCRIBE(BattlePassClaimAllBehaviour, Base<BattlePassWidget>)
DESCRIBE(BattlePassStashBehaviour, Base<BattlePassWidget>, _resourcesInStashCount, _stashDesc, _maxStashResourcesCount)
DESCRIBE(BattlePassLevelUnlockedBehaviour, Base<UIBehaviourBase>, _text)
DESCRIBE(BattlePassSkipLevelBehaviour, Base<BattlePassWidget>, _removeAnimationName, _attachAnimationName, _animation,
         _skipButtonDummy, _levelOpenTimeDummy, _levelOpenTimeText, OPERATION(OnSkipButtonClick))

template <class... A> static std::string Translated(const char* key, const A&... arguments) {
    // The key is translated before the arguments are inserted, so each language can place them
    // where its sentence needs them.
    return StringExt::SetMessageArgs(StringExt::Translate(key), arguments...);
}

// ---- Progress: levels are unlocked over time, and then opened with medals or a payment

void BattlePassProgressBehaviour::OnInit() {
    // The base class subscribes to refreshes and fills the widget; without this call only the
    // countdown below would be set up.
    BattlePassWidget::OnInit();
    PanelExtentions::BeginUpdateText(*Panel(), *_nextLevelUnlockTime, [] {
        return StringUtils::Duration(BattlePassController().TimeToUnlockNextLevel());
    });
}

void BattlePassProgressBehaviour::UpdateInfo() {
    const auto& pass = BattlePassController();
    // Done takes precedence over locked, so exactly one of the three progress states is shown,
    // even if the controller reports both.
    const bool areAllLevelsOpen = pass.IsAllLevelsOpened(), isDone = pass.IsAllRewardsAvailable();
    const bool isLocked = !isDone && pass.IsProgressLocked(), isInProgress = !isDone && !isLocked;
    // Once all levels are open, medals count towards the stash. This is decided separately from
    // the state of the progress below.
    _nextLevelDummy->SetActive(!areAllLevelsOpen);
    _stashDummy->SetActive(areAllLevelsOpen);
    // With level 7 open, the label names level 8. It is skipped when all levels are open, as there
    // is no next one.
    if (!areAllLevelsOpen) _nextLevel->SetText(Translated("lbl_to_level", pass.LastOpenLevel + 1));
    _progressDummy->SetActive(isInProgress);
    _nextLevelUnlockDummy->SetActive(isLocked);
    _completedDummy->SetActive(isDone);
    const int32_t cost = pass.OpenLevelMedalCost();
    if (isInProgress)
        _progressText->SetText(
            base::Format("{0} / {1}", Numbers::FormatGrouped(pass.Medals), Numbers::FormatGrouped(cost)));
    // The lower bound of 1 avoids a division by zero. With 30 medals and a cost of 120 the bar is
    // at 0.25, and 150 medals are capped at 1. When everything is done, the bar is full whatever
    // the medals.
    _progressSlider->SetValue(isDone ? 1 : std::clamp(float(pass.Medals) / float(std::max(cost, 1)), 0.f, 1.f));
}

void BattlePassProgressBehaviour::Open(::Panel& from) {
    // A cache left from the previous season takes the place of the battle pass screen: this click
    // shows only the board for claiming it.
    if (BattlePassController().PrevSeasonCache == 0)
        return VillageOverlayUpperContainer::Open(PanelType::BattlePassPanel);
    // The panel may be gone by the time the player answers. The board is closed in either case,
    // but the claim needs the panel.
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::BattlePassStash, [panel = engine::Handle(from)] {
        UIMessageBoard::Instance().HidePanel();
        if (panel) PanelExtentions::DoOnceAsync(*panel, &PlayerActions::ClaimLastSeasonCache);
    });
}

// ---- Buttons

void BattlePassButtonBehaviour::UpdateInfo() {
    const auto& pass = BattlePassController();
    const int32_t count = pass.UncollectedRewardsCount();
    // Something to collect comes before a completed path, and that before the default look, so
    // exactly one of the three parts is active. Leftovers from the previous season count even if
    // the number of rewards is 0.
    const bool canCollect = count >= 1 || pass.HasResourcesInStashFromPreviousSeason();
    _collectRewardDummy->SetActive(canCollect);
    _pathCompletedDummy->SetActive(!canCollect && pass.IsCompleted());
    _battlePassDummy->SetActive(!canCollect && !pass.IsCompleted());
    // The number appears from 2 upwards; for a single reward the collect state is enough.
    _uncollectedRewardsNotification->SetActive(count > 1);
    if (count > 1) _uncollectedRewardsCount->SetText(base::ToText(count));
}

void BattlePassButtonHolder::UpdateInfo() {
    _premiumButton->GetObject().SetActive(BattlePassController().IsPremium());
    _freeButton->GetObject().SetActive(!BattlePassController().IsPremium());
}

// ---- Battle pass screen

void BattlePassPanelHeader::OnInit() {
    BattlePassWidget::OnInit();
    // Asked for through a function, as the time left changes between refreshes.
    PanelExtentions::BeginUpdateText(*Panel(), *_seasonEndTime,
                                     [] { return StringUtils::Duration(BattlePassController().TimeToSeasonEnd()); });
}

void BattlePassPanelHeader::UpdateInfo() {
    const auto& pass = BattlePassController();
    _seasonLabel->SetText(Translated("lbl_battlepass_season", pass.SeasonNumber(),
                                     std::string(TextProvider::GetSeasonName(pass.SeasonID))));
    // While the season is ending, the time left is the time until the next one starts.
    _seasonEndText->SetText(StringExt::Translate(pass.IsSafeEndSeasonTime() ? "lbl_season_start" : "lbl_season_end"));
    _pathCompletedDummy->SetActive(pass.IsCompleted());
    _freeDummy->SetActive(!pass.IsPremium());
    _premiumDummy->SetActive(pass.IsPremium());
}

void BattlePassClaimAllBehaviour::OnInit() {
    BattlePassWidget::OnInit();
    // The callback uses this widget directly, so the subscription must not outlive it; it is kept
    // with those of the base class.
    m_subscriptions.Add(Control()->EventClick, [this] {
        EarnedRewards::ClaimAll(*Panel(), PlayerBattlePass(), PlayerActions::ClaimLevelRewards);
    });
}
void BattlePassClaimAllBehaviour::UpdateInfo() {
    // The widget hides its own object and relies on the refresh subscriptions from OnInit to show
    // it again.
    GetObject().SetActive(EarnedRewards::HasSeveralRewards(BattlePassController()));
}

void BattlePassStashBehaviour::UpdateInfo() {
    const auto& pass = BattlePassController();
    const auto& season = pass.SeasonBalanceDesc();
    _resourcesInStashCount->SetText(StringUtils::FormatNumberByDigitNumber3(pass.Cache));
    // The medal cost is the same value that the progress bar uses for a level. What it brings, and
    // the maximum below, come from the season's balance, whereas the amount saved so far is the
    // player's.
    _stashDesc->SetText(Translated("lbl_stash_desc", pass.OpenLevelMedalCost(), season.CacheFromMedalCount));
    _maxStashResourcesCount->SetText(
        Translated("lbl_max_silver", StringUtils::FormatNumberByDigitNumber3(season.MaxResourcesInCache.Count)));
}

// This widget doesn't follow the controller: the text stays as it is until the caller gives
// another level.
void BattlePassLevelUnlockedBehaviour::SetInfo(int32_t level) {
    _text->SetText(Translated("lbl_stage_unlocked", level));
}

// ---- Next level

void BattlePassSkipLevelBehaviour::OnInit() {
    BattlePassWidget::OnInit();
    PanelExtentions::BeginUpdateText(*Panel(), *_levelOpenTimeText, [this] { return UpdateNextLevelOpenTime(); });
    // The offer to skip a level makes no sense without this panel, so it closes along with it. The
    // cast leaves any other message board open.
    m_subscriptions.Add(Panel()->EventHideStart, [] {
        if (dynamic_cast<BattlePassSkipMessageBoard*>(UIMessageBoard::Instance().CurrentMessage().Get()))
            UIMessageBoard::Instance().HidePanel();
    });
}

void BattlePassSkipLevelBehaviour::UpdateInfo() {
    const auto& pass = BattlePassController();
    // Once all levels are available, neither part is shown. Until then it is exactly one: the time
    // while progress is locked, otherwise the button.
    const bool isDone = pass.IsAllLevelsAvailable(), isLocked = pass.IsProgressLocked();
    _skipButtonDummy->SetActive(!isDone && !isLocked);
    _levelOpenTimeDummy->SetActive(!isDone && isLocked);
}

// Counts from the last unlocked level, not the last open one, because this is the level that waits
// for time: with 4 unlocked, the text names level 5.
std::string BattlePassSkipLevelBehaviour::UpdateNextLevelOpenTime() const {
    const auto& pass = BattlePassController();
    return Translated("lbl_level_open_time", pass.LastUnlockedLevel + 1,
                      StringUtils::Duration(pass.TimeToUnlockNextLevel()));
}

void BattlePassSkipLevelBehaviour::OnSkipButtonClick() {
    // Gives the price at the moment it is asked, or nothing if the widget is gone or no unlocked
    // level is left to open. With level 5 open and 6 unlocked there is a price; with 6 and 6 there
    // is none.
    const auto getCost = [self = engine::Handle(*this)]() -> std::optional<Cost> {
        const auto& pass = BattlePassController();
        if (!self || !self->Panel() || pass.LastOpenLevel >= pass.LastUnlockedLevel) return {};
        return Cost{pass.OpenLevelResourceType(), pass.OpenLevelCost()};
    };
    // The board's text uses the cost at the time of the click, while getCost above reads it
    // afresh.
    const Cost currentCost{BattlePassController().OpenLevelResourceType(), BattlePassController().OpenLevelCost()};
    Purchase{.Board = UIMessageBoardType::BattlePassSkipLevel,
             .Args = {currentCost.Count, currentCost.Type},
             .Cost = getCost,
             .Buy = [this] { Skip(); }}
        .Confirm();
}

void BattlePassSkipLevelBehaviour::Skip() { PanelExtentions::DoOnceAsync(*Panel(), &PlayerActions::OpenNextLevel); }

// The clip name is taken by value, since the coroutine goes on after its caller's string may have
// gone.
Duskel::Async::Task<> BattlePassSkipLevelBehaviour::PlayAnimation(std::string clip, base::CancellationToken token) {
    // A local handle, so that the loop doesn't touch the widget after a suspension. If the
    // animation is destroyed meanwhile, the handle becomes empty and the loop ends.
    const auto animation = _animation;
    animation->Play(clip);
    while (animation && animation->IsMoving() && animation->IsPlaying(clip)) {
        co_await EngineAsync::Update();
        // Checked after every frame, so cancelling leaves the coroutine by an exception instead of
        // waiting for the clip to end.
        token.ThrowIfCancellationRequested();
    }
}
