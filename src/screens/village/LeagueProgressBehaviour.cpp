/*
 * Shows the player's trophies on a bar that spans the range of their league, with a mark for each
 * of the league's rewards. When the trophies change, UpdateLeague stores that range in m_range,
 * and the bars, the marks and the reward's picture then get their places from GetLeagueProgress,
 * which reads it. One reward is pictured: the first untaken one or, failing that, the next one to
 * reach. The profile keeps the value last shown in each of these two roles, so that a repeated
 * update doesn't replay the reward's animation.
 */
#include "screens/village/LeagueProgressBehaviour.h"

#include "app/assets/AssetPathProvider.h"
#include "app/profile/Profile.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "screens/shared/rewards/RewardLook.h"

using ZR_Client::Utils::StringUtils;
using ZR_Core::LeagueRewardCommandDesc;

DESCRIBE(LeagueProgressBehaviour, Base<UIBehaviourBase>, _playerTrophies, _playerLeagueNumber, _playerLeagueIcon,
         m_trophiesSign, m_battlesSign, _currentTrophiesProgressBar, _maxTrophiesProgressBar, _separators, _rewardRect,
         _rewardDummy, _rewardImage, _rewardAnimation, _defaultRewardAnimationName, _untakenRewardAnimationName,
         _untakenRewardIdleAnimationName)

static std::string Grouped(int32_t number) { return StringUtils::FormatNumberByDigitNumber3(number); }

void LeagueProgressBehaviour::OnInit() {
    m_subscriptions.Add(PlayerLeague().EventTrophiesChanged, Method<&LeagueProgressBehaviour::UpdateLeague>(this));
}

void LeagueProgressBehaviour::UpdateLeague() {
    // Settles the animation first, because ShowRewards leaves it alone when there is no reward to
    // show.
    ResetLeagueRewardAnimation();
    const auto league = PlayerLeague().League();
    const int32_t value = PlayerLeague().GetValue(*league);
    // Has to be set before the calls of GetLeagueProgress below, which measure against this field.
    m_range = league->Value;
    _playerTrophies->SetText(
        league->IsLegendary() ? Grouped(value) : base::Format("{0} / {1}", Grouped(value), Grouped(m_range.MaxCount)));
    m_trophiesSign->SetActive(!league->IsNovice());
    m_battlesSign->SetActive(league->IsNovice());
    _playerLeagueNumber->SetText(base::ToText(league->Number));
    // New players are in league 0. On the picture of a cup, the 0 would look like their number of trophies.
    _playerLeagueNumber->GetObject().Parent()->SetActive(!league->IsNovice());
    SetSprite(_playerLeagueIcon, AssetPathProvider::LeaderLeagueIcon(league->Number));
    _currentTrophiesProgressBar->Fill = GetLeagueProgress(value);
    _maxTrophiesProgressBar->Fill = GetLeagueProgress(PlayerLeague().GetMaxValue(*league));
    ShowRewards();
}

// In a league from 400 to 600, the value 450 gives 50 / 200 = 0.25. An empty range gives 1, a full
// bar, instead of a division by zero. Nothing is clamped here.
float LeagueProgressBehaviour::GetLeagueProgress(int32_t value) const {
    const float length = float(m_range.MaxCount) - float(m_range.MinCount);
    return length > 0 ? (float(value) - float(m_range.MinCount)) / length : 1;
}

// ---- Rewards

/// Moves the mark to this fraction of the bar's width. The mark must be anchored to the left end of the bar.
static void PlaceOnBar(engine::Rectangle& mark, float fraction) {
    // The width is read at the time of the call, so a later resize of the bar doesn't move the
    // mark. On a bar 300 wide, the fraction 0.25 puts the mark at x = 75.
    const float width = mark.GetObject().Parent()->Get<engine::Rectangle>()->Size().X;
    mark.SetAnchoredPosition({width * fraction, mark.AnchoredPosition().Y});
}

void LeagueProgressBehaviour::ShowRewards() {
    const auto* found = PlayerLeague().LeagueRewards.Find(PlayerLeague().LeagueNumber());
    const BXList<LeagueRewardCommandDesc> rewards = found ? *found : BXList<LeagueRewardCommandDesc>();
    // Runs over the separators and not the rewards, to hide the surplus ones: with 5 separators
    // and 3 rewards, the last 2 are hidden. Without an entry for the league, the list is empty and
    // all are hidden.
    for (int32_t i = 0; i < _separators.Count(); ++i) {
        _separators[i]->GetObject().SetActive(i < rewards.Count());
        if (i < rewards.Count()) PlaceOnBar(*_separators[i], GetLeagueProgress(rewards[i].Value));
    }

    _rewardDummy->SetActive(false);
    if (const auto* untaken = PlayerLeague().GetFirstUntakenReward()) {
        // Compares addresses, so it needs the list behind `found`, not the local `rewards`. A
        // reward of another league has a value from another range, so it goes to the start of the
        // bar.
        const bool isOfThisLeague = found && untaken >= found->begin() && untaken < found->end();
        ShowLeagueReward(isOfThisLeague ? GetLeagueProgress(untaken->Value) : 0, *untaken->Reward);
        return PlayUntakenRewardAnimation(untaken->Value);
    }
    const auto league = PlayerLeague().League();
    const auto* next = PlayerLeague().GetNextReward(*league, PlayerLeague().GetValue(*league));
    if (!next) return;
    ShowLeagueReward(GetLeagueProgress(next->Value), *next->Reward);
    PlayNextRewardAnimation(next->Value);
}

void LeagueProgressBehaviour::ShowLeagueReward(float fraction, const ZR_Core::RewardDesc& reward) {
    constexpr float MinFraction = 0.09f; // so that the reward doesn't cover the league's number, left of the bar
    _rewardDummy->SetActive(true);
    // A fraction of 0 becomes 0.09, which is x = 27 on a bar 300 wide.
    PlaceOnBar(*_rewardRect, std::max(fraction, MinFraction));
    SetSprite(_rewardImage, "gui/" + RewardLook::Of(reward).Picture);
}

// ---- Animations. The profile stores the last rewards that the player has seen.

void LeagueProgressBehaviour::PlayUntakenRewardAnimation(int32_t value) {
    int32_t& notified = Profile::Instance().MiscSettings.CurrentLeagueUntakenRewardValueNotified;
    // Stores the new value and compares the old one in a single step. If 300 was stored and 500
    // comes, the full animation plays; if 500 comes again, just the idle one does.
    if (std::exchange(notified, value) == value) {
        _rewardAnimation->Play(_untakenRewardIdleAnimationName);
        return;
    }
    _rewardAnimation->Play(_untakenRewardAnimationName);
    _rewardAnimation->PlayQueued(_untakenRewardIdleAnimationName);
}

void LeagueProgressBehaviour::PlayNextRewardAnimation(int32_t value) {
    int32_t& notified = Profile::Instance().MiscSettings.NextLeagueUntakenRewardValueNotified;
    if (std::exchange(notified, value) == value) return ResetLeagueRewardAnimation();
    // UpdateLeague has just put this clip at its end, so it must go back to the start before it
    // plays.
    _rewardAnimation->Rewind(_defaultRewardAnimationName);
    _rewardAnimation->Play(_defaultRewardAnimationName);
}

/// Shows the last frame of the animation.
void LeagueProgressBehaviour::ResetLeagueRewardAnimation() {
    _rewardAnimation->Play(_defaultRewardAnimationName);
    if (const auto state = _rewardAnimation->State(_defaultRewardAnimationName)) state->Time = state->Length();
    // Applies the final pose at once, without waiting for the animation's own update.
    _rewardAnimation->Sample();
}
