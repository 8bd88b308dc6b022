/*
 * Shows how a battle changed the player's league progress, with league numbers and icons, a label
 * for the change and stacked bars. SetInfo has to run first, because it picks the league, creates
 * the chain in `_data` and puts texts and bars in their starting state. PlayAnimationProgressAsync
 * hands this chain to SliderProgressUtils, which moves it and reports league changes to
 * OnLeagueChanged. For novices the chain counts battles instead of trophies, so ProgressChange
 * first converts the result into the chain's unit.
 */
#include "screens/results/TrophiesProgressAnimationController.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/Numbers.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "screens/results/LevelLook.h"

DESCRIBE(TrophiesProgressAnimationController, Base<UIBehaviourBase>, _currentLeagueText, _nextLeagueText,
         _progressLabelText, _progressText, _currentLevelImage, _nextLevelImage, _currentTrophiesSlider,
         _trophiesIncreaseSlider, _trophiesDecreaseSlider, _leagueUp, _animationDuration)

void TrophiesProgressAnimationController::SetInfo(int32_t beforeBattle, int32_t received, int64_t totalBattles) {
    _beforeBattleTrophies = beforeBattle;
    _receivedTrophies = received;
    _countOfBattleBefore = totalBattles - 1;
    // A league change leaves this effect active and the league text in the level-up color, so both
    // are reset for a new result.
    _leagueUp->SetActive(false);
    _currentLeagueText->SetStyleColor(LevelLook::White);

    // If the received trophies change the league, the bar starts in the new one. It only moves to another league
    // when the player leaves the novice league.
    const auto league = Balance().GetLeagueSettings(_countOfBattleBefore, std::max(0, beforeBattle + received));
    const bool isNovice = league->IsNovice();
    // ShowBattle reads `_receivedTrophies`, which has to be stored by now.
    isNovice ? ShowBattle() : ShowCount(received);

    // The league is the one after the battle, but the chain starts at the count before it, so that
    // the animation can add the change.
    _data = base::Make<PlayerTrophiesProgress>(league, isNovice ? int32_t(_countOfBattleBefore) : beforeBattle,
                                               !isNovice && received < 0);
    SliderProgressUtils::UpdateProgressView(*_progressText, _data->CurrentValue(), _data->MaxValue());
    UpdateDataInfo(*league, _data->Next().Get());
    SetAllSlider(_data->GetLevelProgress(_data->CurrentValue()));
}

static std::string FormatSigned(int32_t count) {
    const auto& colors = UIManager::Instance().ColorSettings();
    // Formatted without its sign, which is added below by hand. A count of 0 gets no sign.
    const std::string number = Numbers::FormatGrouped(std::abs(count));
    if (count == 0) return LevelLook::AddColorTag(colors.InactiveRewardColor(), number);
    return count > 0 ? LevelLook::AddColorTag(colors.ProgressTrophiesColor(), "+" + number)
                     : LevelLook::AddColorTag(colors.GetNoEnoughMoney(), "-" + number);
}
void TrophiesProgressAnimationController::ShowCount(int32_t count) {
    _progressLabelText->SetText(StringExt::Translate("lbl_league_progress") + " " + FormatSigned(count));
}

/// New players see that this battle counts for their first league. Their trophies are a separate number.
void TrophiesProgressAnimationController::ShowBattle() {
    const char* const text = _receivedTrophies == 0 ? "lbl_novice_progress" : "lbl_novice_progress_and_trophies";
    _progressLabelText->SetText(
        StringExt::SetMessageArgs(StringExt::Translate(text), FormatSigned(1), FormatSigned(_receivedTrophies)));
}

// Overwrites the label that SetInfo writes, so it has to be called after SetInfo.
void TrophiesProgressAnimationController::ShowReason(const char* textID) {
    _progressLabelText->SetText(StringExt::Translate(textID));
}

int32_t TrophiesProgressAnimationController::ProgressChange() const {
    // The novice state before and after the battle decides the unit: trophies if the player had
    // already left the novice league, one battle if they are still in it.
    if (!Balance().IsPlayerNovice(_countOfBattleBefore)) return _receivedTrophies;
    if (Balance().IsPlayerNovice(_countOfBattleBefore + 1)) return 1;
    // If the novice bar ends at 5, a player with 4 battles, 0 trophies and 30 received gets 31: 1
    // completes the bar, and 30 are left for the next league.
    return _beforeBattleTrophies + _receivedTrophies + 1; // the battle itself, plus all trophies of the player
}

SliderProgressUtils::Task<>
TrophiesProgressAnimationController::PlayAnimationProgressAsync(base::CancellationToken token) {
    token.ThrowIfCancellationRequested();
    const int32_t change = ProgressChange();
    // A gain grows the bar behind the current one, so the new part sticks out. Otherwise the front
    // bar itself shrinks and uncovers the decrease bar, which keeps the old value.
    const bool isGain = change > 0;
    (isGain ? _trophiesDecreaseSlider : _trophiesIncreaseSlider)->SetValue(0);
    // The callback captures `this`, so a running animation has to be cancelled before this object
    // goes away.
    return SliderProgressUtils::ProcessProgressAnimation(
        isGain ? _trophiesIncreaseSlider : _currentTrophiesSlider, _data, _progressText, change,
        _receivedTrophies < 1 ? 0 : _animationDuration, // only new trophies are animated
        [this](IProgressDataBase&, bool isUp) {
            OnLeagueChanged(isUp);
            return SliderProgressUtils::Task<>();
        },
        std::move(token));
}

void TrophiesProgressAnimationController::OnLeagueChanged(bool isUp) {
    if (!isUp) { // not used: after a loss, the bar already starts in the new league
        SliderProgressUtils::UpdateProgressView(*_progressText, _data->LevelRange(), _data->LevelRange());
        _trophiesDecreaseSlider->SetValue(1);
        _currentTrophiesSlider->SetValue(_data->GetLevelProgress(_data->CurrentValue()));
        return;
    }
    // At the end of the chain no new league is announced, and the bars keep what the animation
    // showed last.
    if (!_data->CanUpgrade()) return;
    // The chain has already moved by now, so this is the end of the new league.
    SliderProgressUtils::UpdateProgressView(*_progressText, 0, _data->MaxValue());
    _currentLeagueText->SetStyleColor(UIManager::Instance().ColorSettings().LevelUpColor());
    LevelLook::Replay(*_leagueUp);
    ShowCount(_receivedTrophies); // until now, the bar of a new player has counted battles
    // The front bar has to be reset, too, or it would cover the one that grows through the new
    // league.
    SetAllSlider(0);
    UpdateDataInfo(*_data->Current(), _data->Next().Get());
}

void TrophiesProgressAnimationController::SetAllSlider(float value) {
    for (const auto& bar : {_currentTrophiesSlider, _trophiesIncreaseSlider, _trophiesDecreaseSlider})
        bar->SetValue(value);
}

void TrophiesProgressAnimationController::UpdateDataInfo(const ZR_Core::ILeagueSettings& current,
                                                         const ZR_Core::ILeagueSettings* next) {
    _currentLeagueText->SetText(base::ToText(current.Number));
    // A 0 would look like the number of trophies.
    _currentLeagueText->GetObject().SetActive(!current.IsNovice());
    SetSprite(_currentLevelImage, AssetPathProvider::LeaderLeagueIcon(current.Number));
    // Set in both directions, so that the text and the image return after a call without a next
    // league.
    _nextLeagueText->GetObject().SetActive(next);
    _nextLevelImage->GetObject().SetActive(next);
    if (!next) return;
    _nextLeagueText->SetText(base::ToText(next->Number));
    SetSprite(_nextLevelImage, AssetPathProvider::LeaderLeagueIcon(next->Number));
}
