#include "game/balance/BalanceManager.h"
#include "game/data/balance/EffectDescs.h"
#include "game/data/util/ZRRandomUtils.h"
#include "protocol/battle/BattleLoadout.h"
#include "servers/village/HostVillage.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/session/DeepCopy.h"
#include "village/session/RaidController.h"

// While a player is in a battle, the heroes who stay ashore raid a village.

namespace GameServers {

using ZR_Core::Managers::BalanceManager;
using ZR_Core::Utils::ZRRandomUtils;

/// Clients use the four skills only to show how lucky the defenders were with their dice.
static RaidCharacterDesc NewDefender(int32_t strongestHero) {
    const auto drawSkill = [] { return ZRRandomUtils::DrawBetween(5, 17); }; // 1 would be no luck, 21 the maximum
    return {.Level = 2,
            .HealthIncrement = drawSkill(),
            .DamageIncrement = drawSkill(),
            .Ability1Level = drawSkill(),
            .Ability2Level = drawSkill(),
            .Metascore = ZRRandomUtils::DrawBetween(strongestHero / 2, strongestHero)};
}

/// The defenders of a raid are at least half as strong as the player's best hero.
static RaidProgressDesc NewRaid(const HostVillage& village, const RaidBalanceDesc& rules) {
    int32_t strongestHero = 0;
    for (const auto& [id, hero] : village.VillageController->Arsenal().Characters())
        strongestHero = std::max(strongestHero, hero->Metascore);
    RaidProgressDesc raid{.DescID = rules.ID};
    for (int32_t i = 0; i < rules.MaxCharacterCount; ++i) raid.RaidCharacters.Add(NewDefender(strongestHero));
    const int32_t league = village.LeagueController().LeagueNumber();
    const auto* reward = rules.RewardsWeight.Find([=](const auto& row) { return row.LeagueNumber == league; });
    if (reward) raid.Reward = ZRRandomUtils::RandomizeBattleReward(reward->Reward);
    return raid;
}

RaidProgressListDesc NewRaids(const HostVillage& village) {
    RaidProgressListDesc raids;
    raids.CurrentRaidProgressDescID = village.RaidController->ProgressDesc.CurrentRaidProgressDescID;
    for (const auto& [id, raid] : BalanceManager::Instance().RaidDescs)
        raids.RaidProgressDescs.Add(NewRaid(village, *raid));
    return raids;
}

void BeginRaid(HostVillage& village) {
    const auto& [raids, chosen] = village.RaidController->ProgressDesc;
    const RaidProgressDesc* const raid = raids.Find([&](const auto& candidate) { return candidate.DescID == chosen; });
    village.ServerData.Raid = raid ? DeepCopy(*raid) : RaidProgressDesc();
    village.ServerData.RaidGifts.Clear();
    const auto loadout = MakeBattleLoadout(village);
    for (const auto& effect : loadout->CharacterEffectByCards)
        if (const auto* const gift = dynamic_cast<const FastExperienceEffectDesc*>(effect.Get()))
            village.ServerData.RaidGifts.GetOrAdd(gift->CharacterDBID) += gift->ExperiencePercentage;
}

/// Each raider gains the same valor, and more with a card, as far as the ship's level allows. The rest is lost, and
/// shown to the player.
static void AddValor(RaidRewardDesc& result, const ::VillageController& village,
                     const BXDictionary<int32_t, float>& gifts) {
    const int32_t maximum = BalanceManager::Instance().GetCharacterMaxValorByDrakar(village.Drakkar().Level());
    for (const auto& [id, hero] : village.Arsenal().RaidCharacters()) {
        const float* const gift = gifts.Find(id);
        const int32_t base = result.BattleReward.Valor, valor = base + int32_t(gift ? *gift / 100 * float(base) : 0);
        const int32_t added = std::clamp(maximum - hero->Valor, 0, valor);
        if (added > 0) result.CharactersValor.Add(id, {added});
        if (added < valor) result.BurntValor.Add(id, {valor - added});
    }
}

RaidRewardDesc FightRaid(HostVillage& village) {
    auto& [raids, chosen] = village.RaidController->ProgressDesc;
    RaidProgressDesc* const raid = raids.Find([&](const auto& candidate) { return candidate.DescID == chosen; });
    const int32_t raiders = village.VillageController->Arsenal().RaidCharactersCount();
    const BalanceManager& balance = BalanceManager::Instance();
    if (!raid || !village.VillageController->IsRaidAvalible() ||
        raiders < balance.GeneralSettings->MinCharactersCountForRaid)
        return {};
    const RaidProgressDesc today = *raid, startedRaid = std::exchange(village.ServerData.Raid, {});
    if (startedRaid.DescID == chosen) *raid = startedRaid; // the village as it was when the heroes set out
    RaidRewardDesc result;
    result.Played = true;
    result.IsWon = ZRRandomUtils::CheckSuccess(village.RaidController->GetPlayerChanceToWin(chosen));
    result.PlayerCharacterCount = raiders;
    result.EnemyCharactersCount = raid->RaidCharacters.Count();
    result.CharactersLeft = ZRRandomUtils::DrawBetween(1, result.IsWon ? raiders : result.EnemyCharactersCount);
    if (result.IsWon) {
        result.BattleReward = raid->Reward;
        AddValor(result, *village.VillageController, village.ServerData.RaidGifts);
    }
    // A robbed village is replaced by another one, unless a new day has already done that.
    const bool isRobbed = result.IsWon && base::AreEqual(*raid, today);
    *raid = isRobbed ? NewRaid(village, *balance.RaidDescs[chosen]) : today;
    if (isRobbed) village.SendRaids();
    return result;
}
}
