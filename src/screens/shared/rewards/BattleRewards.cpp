#include "screens/shared/rewards/BattleRewards.h"

#include "app/texts/StringUtils.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "ui/manager/UIManager.h"
#include "village/session/TutorialController.h"

using ZR_Client::Utils::StringUtils;

// Materials and runes are hidden until the tutorial introduces them.
static bool AreMaterialsUnlocked() { return PlayerTutorial().IsBuildingAvailable(VillageBuildingType::Smithy); }
static bool AreRunesUnlocked() { return PlayerTutorial().IsBuildingAvailable(VillageBuildingType::Shrine); }

static UIRewardItem& AddTo(const BattleRewardsUtls::RewardRow& row) {
    UIRewardItem& item = engine::Instantiate(row.Template, {.Parent = row.Holder});
    item.GetObject().SetActive(true);
    return item;
}

static std::string SilverText(const ZR_Core::BattleRewardDesc& reward, bool hasPossibleBonus) {
    const std::string silver = StringUtils::FormatNumberByDigitNumber3(reward.Silver);
    const auto appendBonus = [&](engine::Color color, int32_t bonus) {
        return silver + " " +
               StringUtils::GetRichTextColored("(+" + StringUtils::FormatNumberByDigitNumber3(bonus) + ")", color);
    };
    const auto& colors = UIManager::Instance().ColorSettings();
    if (reward.PremiumBonusSilver > 0) return appendBonus(colors.ActiveRewardColor(), reward.PremiumBonusSilver);
    if (!hasPossibleBonus) return silver;
    return appendBonus(colors.InactiveRewardColor(),
                       ZR_Core::Managers::BalanceManager::Instance().GetPremiumBonusForSilverValue(
                           reward.Silver, Village().VIPPoints()));
}

void BattleRewardsUtls::Clear(engine::SceneObject& holder) {
    while (holder.ChildCount() > 0) {
        engine::SceneObject& item = holder.Child(0);
        item.SetParent(nullptr);
        engine::Destroy(item);
    }
}

void BattleRewardsUtls::UpdateBattleReward(const ZR_Core::BattleRewardDesc& reward, const RewardRow& row,
                                           Options options) {
    Clear(row.Holder);
    if (reward.Gold > 0) AddTo(row).SetInfo(ResourceType::Premium, reward.Gold);
    if (reward.Silver > 0) AddTo(row).SetInfo(ResourceType::Silver, SilverText(reward, options.PossibleBonus));
    if (options.Trophies && reward.Trophies > 0) AddTo(row).SetTropheisInfo(reward.Trophies);
    if (options.Valor && reward.BattlePoints > 0) // fame, which is shown as valor here
        AddTo(row).SetValorInfo(StringUtils::FormatNumberByDigitNumber3(reward.BattlePoints));
    if (AreMaterialsUnlocked())
        for (const auto& material : reward.Materials) AddTo(row).SetInfo(material);
    if (AreRunesUnlocked())
        for (const auto& rune : reward.Runes)
            if (rune.Count != 0) AddTo(row).SetInfo(rune); // houses can contain empty stacks
}

void BattleRewardsUtls::UpdateBattleReward(const BXList<ZR_Core::LeagueMaterialRewardExtra>& materials,
                                           const BXList<ZR_Core::LeagueRuneRewardExtra>& runes, int32_t silver,
                                           const RewardRow& row) {
    Clear(row.Holder);
    if (silver > 0) AddTo(row).SetInfo(ResourceType::Silver, silver);
    if (AreMaterialsUnlocked())
        for (const auto& material : materials)
            if (material.Count != 0) AddTo(row).SetInfo(material.Quality, material.Count);
    if (AreRunesUnlocked())
        for (const auto& rune : runes)
            if (rune.Count != 0) AddTo(row).SetInfo(rune.Type, rune.Count);
}

void BattleRewardsUtls::UpdateChestsReward(const ZR_Core::VidezevudChestRandomDesc& chests, const RewardRow& row) {
    Clear(row.Holder);
    if (chests.Gold != 0) AddTo(row).SetInfo(ResourceType::Premium, chests.Gold);
    if (chests.Silver != 0) AddTo(row).SetInfo(ResourceType::Silver, chests.Silver);
    if (const int32_t sacks = chests.MaterialSacks + chests.RuneSacks; sacks != 0) AddTo(row).SetSacksInfo(sacks);
}
