#include "client/village/deeds/SeasonDeeds.h"

#include "client/village/BattlePassControllerClient.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SmileyControllerClient.h"
#include "game/data/kinds/RewardTypes.h"

// The season's controllers send the requests to the host themselves, and apply its answers.
namespace Deeds {

// ---- Rewards

/// True if there is a choice exactly for rewards that need one: the reward may have been replaced by another in the
/// meantime.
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

/// Claims one reward after another, because a new season may start in the meantime.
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
