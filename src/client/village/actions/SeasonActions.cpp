/*
 * Turns the player's season requests into calls on the battle pass, league, challenge and emote
 * controllers. Apart from joining a challenge, a request is first tested against the controller's
 * current state, and one that fails ends here with an empty record or an empty task. The bulk
 * claims are built on the single ones: a shared coroutine picks a claimable reward, waits for its
 * claim and then looks again, so the host gets one claim at a time.
 */
#include "client/village/actions/SeasonActions.h"

#include "client/village/BattlePassControllerClient.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SmileyControllerClient.h"
#include "game/data/kinds/RewardTypes.h"

// The season's controllers send the requests to the host themselves, and apply its answers.
namespace PlayerActions {

// ---- Rewards

/// False if the reward needs a choice and there is none, or the other way round: the reward may have been replaced by
/// another in the meantime.
static bool IsChoiceValid(const RewardDesc& reward, std::optional<int32_t> choice) {
    // Tests whether a choice is present, not its value, so index 0 counts as a choice. A Choice
    // reward with index 0 gives true == true and passes; any other type with index 0 gives true ==
    // false and fails.
    return choice.has_value() == (reward.Type() == RewardType::Choice);
}

Task<RewardApplyDesc> ClaimLevelReward(int32_t level, bool isPremium, std::optional<int32_t> choice) {
    auto& pass = PlayerBattlePass();
    if (pass.CanTakeReward(level, isPremium) != BattlePassError::NoError) return RewardApplyDesc();
    // Levels count from 1 but the list from 0, so level 1 is at index 0. The lookup has to stay
    // behind CanTakeReward, because the range of `level` isn't checked here.
    const auto& rewards = pass.Levels[level - 1];
    if (!IsChoiceValid(isPremium ? *rewards.PremiumReward : *rewards.FreeReward, choice)) return RewardApplyDesc();
    if (choice) return pass.TakeRewardWithChoice(level, isPremium, /*applyInstantly*/ true, *choice, {});
    return isPremium ? pass.TakePremiumReward(level, /*applyInstantly*/ true, {})
                     : pass.TakeFreeReward(level, /*applyInstantly*/ true, {});
}

Task<RewardApplyDesc> ClaimTrophyReward(int32_t league, int32_t rewardIndex, std::optional<int32_t> choice) {
    auto& leagues = PlayerLeague();
    const auto* const rewards = leagues.LeagueRewards.Find(league);
    // The order matters: `rewards` is null for a league that has none, and the index must be below
    // the count before the last condition reads the entry.
    if (!rewards || rewardIndex >= rewards->Count() ||
        leagues.CanTakeReward(league, rewardIndex) != LeagueError::NoError ||
        !IsChoiceValid(*(*rewards)[rewardIndex].Reward, choice))
        return RewardApplyDesc();
    return choice ? leagues.TakeRewardWithChoice(league, rewardIndex, *choice, {})
                  : leagues.TakeReward(league, rewardIndex, {});
}

bool IsPlainReward(const RewardDesc& reward) {
    constexpr RewardType Others[] = {RewardType::Choice, RewardType::Character, RewardType::Chest};
    // Lists the exceptions, so a new reward type counts as plain, and is claimed in bulk, until it
    // is added to Others.
    return !std::ranges::count(Others, reward.Type());
}

/// Claims one reward after another. Each time, it asks again which are left: a new season may have started.
template <class Controller, class F> static Task<BXList<RewardDesc>> ClaimAll(Controller& controller, F claim) {
    BXList<RewardDesc> claimed;
    for (;;) {
        // `next` points into this list, so the list has to stay alive across the co_await below.
        // Entries that aren't plain are skipped: with a chest and one plain reward left, the plain
        // one is claimed, and the next round finds nothing and ends.
        const auto claimable = controller.ClaimableRewards();
        const auto* const next = claimable.Find([](const auto& entry) { return IsPlainReward(entry.Reward); });
        if (!next) co_return claimed;
        co_await claim(*next);
        claimed.Add(next->Reward);
    }
}
Task<BXList<RewardDesc>> ClaimTrophyRewards() {
    // Passing no choice fits here, because ClaimAll leaves out rewards of type Choice, and
    // IsChoiceValid accepts the others without one.
    return ClaimAll(PlayerLeague(), [](const auto& entry) { return ClaimTrophyReward(entry.League, entry.Index, {}); });
}
Task<BXList<RewardDesc>> ClaimLevelRewards() {
    return ClaimAll(PlayerBattlePass(),
                    [](const auto& entry) { return ClaimLevelReward(entry.Level, entry.IsPremium, {}); });
}

// ---- The battle pass

Task<> OpenNextLevel() {
    auto& pass = PlayerBattlePass();
    if (pass.CanOpenNextLevelByResources() != BattlePassError::NoError) return {};
    return pass.OpenNextLevelByResources({});
}

Task<> ClaimLastSeasonCache() {
    auto& pass = PlayerBattlePass();
    return pass.HasResourcesInStashFromPreviousSeason() ? pass.TakePrevSeasonCaches({}) : Task<>();
}

// ---- Challenges

Task<ChallengeJoiningResult> JoinChallenge(int32_t challengeID) {
    return PlayerChallenges().JoinChallengeAsync(challengeID);
}
void TakeChallengeReward(int32_t challengeID) {
    if (PlayerChallenges().CanTakeReward(challengeID)) PlayerChallenges().TakeChallengeReward(challengeID);
}

// ---- Emotes

Task<> BuyEmote(SmileyType emote) {
    auto& emotes = PlayerEmotes();
    return emotes.CanBuy(emote) == SmileyPurchaseError::NoError ? emotes.BuyAsync(emote, {}) : Task<>();
}

Task<> EquipEmote(SmileyType emote, SmileyType replacedEmote) {
    auto& emotes = PlayerEmotes();
    if (emotes.CanAddWithReplacementToSmileysUsedInBattle(emote, replacedEmote) != SmileyReplacementError::NoError)
        return {};
    return emotes.AddWithReplacementToSmileysUsedInBattleAsync(emote, replacedEmote, {});
}

}
