#include "client/village/deeds/SeasonDeeds.h"

#include "client/village/BattlePassControllerClient.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SmileyControllerClient.h"
#include "game/data/kinds/RewardTypes.h"

// The controllers of the season ask the host themselves, and book what he answers.
namespace Deeds {

// ---- Rewards

/// Whether the player has chosen where the reward leaves him a choice: another reward may lie there by now.
static bool FitsTo(const RewardDesc& reward, std::optional<int32_t> choice) {
    return choice.has_value() == (reward.Type() == RewardType::Choice);
}

Task<RewardApplyDesc> TakeLevelReward(int32_t level, bool isPremium, std::optional<int32_t> choice) {
    auto& pass = PlayersBattlePass();
    if (pass.CanTakeReward(level, isPremium) != BattlePassError::NoError) return RewardApplyDesc();
    const auto& rewards = pass.Levels[level - 1];
    if (!FitsTo(isPremium ? *rewards.PremiumReward : *rewards.FreeReward, choice)) return RewardApplyDesc();
    if (choice) return pass.TakeRewardWithChoice(level, isPremium, true, *choice, {});
    return isPremium ? pass.TakePremiumReward(level, true, {}) : pass.TakeFreeReward(level, true, {});
}

Task<RewardApplyDesc> TakeTrophyReward(int32_t league, int32_t place, std::optional<int32_t> choice) {
    auto& leagues = PlayersLeague();
    const auto* const rewards = leagues.LeagueRewards.Find(league);
    if (!rewards || place >= rewards->Count() || leagues.CanTakeReward(league, place) != LeagueError::NoError ||
        !FitsTo(*(*rewards)[place].Reward, choice))
        return RewardApplyDesc();
    return choice ? leagues.TakeRewardWithChoice(league, place, *choice, {}) : leagues.TakeReward(league, place, {});
}

bool IsPlainReward(const RewardDesc& reward) {
    constexpr RewardType Others[] = {RewardType::Choice, RewardType::Character, RewardType::Chest};
    return !std::ranges::count(Others, reward.Type());
}

/// One after the other. A new season may begin meanwhile.
template <class Way, class Take> static Task<BXList<RewardDesc>> TakeAll(Way& way, Take take) {
    BXList<RewardDesc> taken;
    for (;;) {
        const auto waiting = way.WaitingRewards();
        const auto* const next = waiting.Find([](const auto& one) { return IsPlainReward(one.Reward); });
        if (!next) co_return taken;
        co_await take(*next);
        taken.Add(next->Reward);
    }
}
Task<BXList<RewardDesc>> TakeTrophyRewards() {
    return TakeAll(PlayersLeague(), [](const auto& one) { return TakeTrophyReward(one.League, one.Place, {}); });
}
Task<BXList<RewardDesc>> TakeLevelRewards() {
    return TakeAll(PlayersBattlePass(), [](const auto& one) { return TakeLevelReward(one.Level, one.IsPremium, {}); });
}

// ---- The battle pass

Task<> OpenNextLevel() {
    auto& pass = PlayersBattlePass();
    if (pass.CanOpenNextLevelByResources() != BattlePassError::NoError) return {};
    return pass.OpenNextLevelByResources({});
}

Task<> TakeLastSeasonsCache() {
    auto& pass = PlayersBattlePass();
    return pass.HasResourcesInStashFromPreviousSeason() ? pass.TakePrevSeasonCaches({}) : Task<>();
}

// ---- Challenges

Task<ChallengeJoiningResult> JoinChallenge(int32_t challengeID) {
    return PlayersChallenges().JoinChallengeAsync(challengeID);
}
void TakeChallengeReward(int32_t challengeID) {
    if (PlayersChallenges().CanTakeReward(challengeID)) PlayersChallenges().TakeChallengeReward(challengeID);
}

// ---- Emotes

Task<> BuyEmote(SmileyType emote) {
    auto& emotes = PlayersEmotes();
    return emotes.CanBuy(emote) == SmileyPurchaseError::NoError ? emotes.BuyAsync(emote, {}) : Task<>();
}

Task<> TakeEmoteIntoBattles(SmileyType emote, SmileyType inPlaceOf) {
    auto& emotes = PlayersEmotes();
    if (emotes.CanAddWithReplacementToSmileysUsedInBattle(emote, inPlaceOf) != SmileyReplacementError::NoError)
        return {};
    return emotes.AddWithReplacementToSmileysUsedInBattleAsync(emote, inPlaceOf, {});
}

}
