/*
 * Turns balance and league settings into concrete rewards by drawing the open values: material
 * types, and for battles also the counts. The ConvertTo functions build single stacks, the
 * ConverTo ones wrap these as rewards, and the Generate functions combine them into bonuses and
 * adverts. Each call draws again, so a result has to be kept if the player should get what was
 * shown.
 */
#include "game/data/util/ZRRandomUtils.h"

#include "game/data/balance/Leagues.h"
#include "game/data/records/BattleRecords.h"
#include "game/data/records/RewardContents.h"

namespace ZR_Core::Utils {

using BX::Core::RandomUtils;

MaterialType ZRRandomUtils::GetRandomMaterialType() {
    return RandomUtils::GetRandomElement(base::EnumValues<MaterialType>());
}

MaterialQuality ZRRandomUtils::GetRandomMaterialQuality() {
    using enum MaterialQuality;
    // The candidates are listed by hand, so a quality added to the enum isn't drawn until it is
    // added here.
    return RandomUtils::GetRandomElement(std::array{Trash, Ordinary, Brilliant});
}

CharacterType ZRRandomUtils::GetRandomCharacterType(const std::function<bool(CharacterType)>& isCharacterDisabled) {
    std::vector<CharacterType> types = base::EnumValues<CharacterType>();
    // Filtering before the draw gives the remaining types equal chances and needs no repeated
    // draws. The check for an empty list must come first, as there would be nothing to pick from.
    std::erase_if(types, isCharacterDisabled);
    if (types.empty()) throw base::ArgumentOutOfRangeException("Every character is disabled.");
    return RandomUtils::GetRandomElement(types);
}

// Draws each amount independently, with both ends included. A material's quality is fixed by the
// balance, while its type is drawn for each entry, so two entries can give the same type.
BattleRewardDesc ZRRandomUtils::RandomizeBattleReward(const BattleRewardBalanceDesc& balance) {
    BattleRewardDesc reward;
    reward.Silver = DrawBetween(balance.MinSilver, balance.MaxSilver);
    reward.Gold = DrawBetween(balance.MinGold, balance.MaxGold);
    reward.Trophies = DrawBetween(balance.MinTrophies, balance.MaxTrophies);
    reward.Valor = DrawBetween(balance.MinValor, balance.MaxValor);
    for (const MaterialBalanceDesc& material : balance.Materials)
        reward.Materials.Add(
            {GetRandomMaterialType(), material.Quality, DrawBetween(material.MinCount, material.MaxCount)});
    for (const RuneBalanceDesc& rune : balance.Runes)
        reward.Runes.Add({rune.Type, DrawBetween(rune.MinCount, rune.MaxCount)});
    return reward;
}

MaterialDesc ZRRandomUtils::ConvertToMaterialDesc(const LeagueMaterialReward& reward) {
    // The last value is the extra count, which this kind of reward doesn't have.
    return {GetRandomMaterialType(), reward.Quality, reward.Count, 0};
}

MaterialDesc ZRRandomUtils::ConvertToMaterialDesc(const LeagueMaterialRewardExtra& reward) {
    return {GetRandomMaterialType(), reward.Quality, reward.Count, reward.ExtraCount};
}

RuneDesc ZRRandomUtils::ConvertToRuneDesc(const LeagueRuneReward& reward) { return {reward.Type, reward.Count, 0}; }

RuneDesc ZRRandomUtils::ConvertToRuneDesc(const LeagueRuneRewardExtra& reward) {
    return {reward.Type, reward.Count, reward.ExtraCount};
}

RewardDesc ZRRandomUtils::ConverToRewardDesc(const LeagueMaterialReward& reward) {
    // The RewardType and the class of the content must match, here and in the overload for runes.
    return {RewardType::Materials, base::Make<MaterialsRewardDesc>(ConvertToMaterialDesc(reward))};
}

RewardDesc ZRRandomUtils::ConverToRewardDesc(const LeagueRuneReward& reward) {
    return {RewardType::Runes, base::Make<RunesRewardDesc>(ConvertToRuneDesc(reward))};
}

LeagueRewardDesc ZRRandomUtils::GenerateLeagueBonuses(const ILeagueSettings& league, ArenaType arenaType) {
    LeagueRewardDesc bonus{.LeagueNumber = league.Number};
    const LeagueReward* reward = league.GetRewardsPerVictory(arenaType);
    // Without a reward for this arena type, the bonus contains just the league number.
    if (!reward) return bonus;
    bonus.Silver = reward->Silver;
    bonus.ExtraSilver = reward->ExtraSilver;
    for (const LeagueMaterialRewardExtra& material : reward->MaterialRewards)
        if (material.Count != 0) bonus.Materials.Add(ConvertToMaterialDesc(material));
    for (const LeagueRuneRewardExtra& rune : reward->RunesRewards)
        if (rune.Count != 0) bonus.Runes.Add(ConvertToRuneDesc(rune));
    return bonus;
}

AdDesc ZRRandomUtils::GenerateStreakAd(const LeagueAdRewardBalanceDesc& balance) {
    AdDesc ad;
    // The fixed rewards come first, followed by the materials and then the runes.
    ad.Rewards = balance.Rewards;
    for (const LeagueMaterialReward& material : balance.MaterialRewards) ad.Rewards.Add(ConverToRewardDesc(material));
    for (const LeagueRuneReward& rune : balance.RunesRewards) ad.Rewards.Add(ConverToRewardDesc(rune));
    return ad;
}

BXList<base::Ref<AdDesc>> ZRRandomUtils::GenerateStreakAds(const ILeagueSettings& league) {
    BXList<base::Ref<AdDesc>> ads;
    for (const LeagueAdRewardBalanceDesc& balance : league.StreakAdRewards) {
        const auto& ad = ads.Add(base::Make<AdDesc>(GenerateStreakAd(balance)));
        // The advert is already in the list here, so the size is 1 for the first one and larger
        // for those after it.
        ad->Available = ads.size() == 1;
    }
    return ads;
}

AdDesc ZRRandomUtils::GenerateOfferAd(const ILeagueSettings& league) {
    AdDesc ad = GenerateStreakAd(league.OfferAdReward);
    ad.Available = true;
    return ad;
}

}
