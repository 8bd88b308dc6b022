#include "game/data/records/RewardContents.h"
#include "servers/village/HostVillage.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

// Players keep what they have earned. Rewards that weren't claimed in time become bonuses. The client gets these with
// the next message about chests, which the server sends immediately or when the player arrives. If a claim was already
// on its way, it still counts, and RemoveBonuses takes the bonuses back.

namespace GameServers {

using base::Make;

std::string HostVillage::NameOf(const VidezevudChest& chest) { return base::Format("Chest {0}", chest.Level + 1); }
std::string HostVillage::NameOf(const Tasks::Task& task) { return base::Format("Task {0}", task.ID()); }

/// Returns the content at the time when the chest was earned: in another league, chests contain something else.
static BXList<RewardDesc> ContentOf(const VidezevudChest& chest) {
    const auto materials = Make<MaterialsSacksRewardDesc>();
    materials->MaterialsSackCount = chest.MaterialsSackCount;
    const auto runes = Make<RunesSacksRewardDesc>();
    runes->RunesSackCount = chest.RunesSackCount;
    BXList<RewardDesc> content{MoneyReward(ResourceType::Silver, chest.Silver),
                               MoneyReward(ResourceType::Premium, chest.Gold),
                               {RewardType::MaterialsSacks, materials},
                               {RewardType::RunesSacks, runes}};
    content.RemoveAll([](const RewardDesc& reward) { return reward.RewardCount() == 0; });
    return content;
}

void HostVillage::SubscribeToUnclaimedRewards() {
    m_subscriptions.Add(VillageController->Videzevud().EventUnopenedChestExpired,
                        [this](const VidezevudChest& chest) { ConvertToBonuses(NameOf(chest), ContentOf(chest)); });
    m_subscriptions.Add(TaskController->EventUnclaimedTaskExpired, [this](const Tasks::Task& task) {
        const bool isAvailable = !task.Progress.Premium || BattlePassController().IsPremium() ||
                                 ServerData.DoneOnJarlsWay.Contains(task.ID());
        if (isAvailable) ConvertToBonuses(NameOf(task), task.Rewards());
    });
}

void HostVillage::KeepSeasonRewards() {
    for (const auto& [name, reward] : Season->ClaimAllRewards())
        ConvertToBonuses(name, {reward}, ReasonType::LeaderboardReset);
    ServerData.DoneOnJarlsWay.Clear();
    if (!BattlePassController().IsPremium()) return;
    // Jarl's way, the premium pass, may end before the day of these tasks does.
    for (const auto& [id, task] : TaskController->DailyTasks())
        if (task->IsCompleted()) ServerData.DoneOnJarlsWay.Add(id);
}

void HostVillage::ConvertToBonuses(const std::string& name, const BXList<RewardDesc>& rewards, ReasonType reason) {
    for (const RewardDesc& reward : rewards) {
        const int32_t bonus = Grant(reward, reason, name);
        Unclaimed[name].Add(bonus);
        ServerData.NewBonuses.Add(bonus);
    }
}

int32_t HostVillage::Grant(const RewardDesc& reward, ReasonType reason, const std::string& name) {
    if (const auto* const choice = dynamic_cast<const ChoiceRewardDesc*>(reward.BalanceDesc.Get()))
        return Grant(choice->ChoiceRewards[0], reason, name);
    const auto* const hero = dynamic_cast<const CharacterRewardDesc*>(reward.BalanceDesc.Get());
    if (hero && hero->UseResourceEquivalent && VillageController->Arsenal().IsReplacedByMoney(hero->CharacterType))
        return Grant(MoneyReward(hero->ResourceEquivalent.Type, hero->ResourceEquivalent.Count), reason, name);
    const int32_t bonus = NewId();
    AddBonus(bonus, reward, reason, name);
    return bonus;
}

void HostVillage::RemoveBonuses(const std::string& name) {
    const auto unclaimed = Unclaimed.find(name);
    if (unclaimed == Unclaimed.end()) return;
    for (const int32_t bonus : unclaimed->second) {
        if (!ReceivedBonuses.Remove(bonus))
            throw base::InvalidOperationException("The player has already accepted the bonus " + name);
        ServerData.GoneBonuses.Add(bonus);
    }
}

BXList<BonusTransmitterDesc> HostVillage::PopNewBonuses() {
    BXList<BonusTransmitterDesc> bonuses;
    for (const int32_t id : std::exchange(ServerData.NewBonuses, {}))
        if (const auto* const bonus = ReceivedBonuses.Find(id)) bonuses.Add(*bonus);
    return bonuses;
}

}
