#include "screens/shared/rewards/EarnedRewards.h"

#include "ui/boards/UIMessageBoard.h"

using namespace ZR_Core;

static void HideBoard() { UIMessageBoard::Instance().HidePanel(); }

void EarnedRewards::Offer(const RewardDesc& reward, std::function<void(std::optional<int32_t>)> take) {
    if (reward.Type() == RewardType::Chest) return take({});
    auto& boards = UIMessageBoard::Instance();
    const auto answer = [take](std::optional<int32_t> choice) {
        return [=] {
            HideBoard();
            take(choice);
        };
    };
    if (reward.Type() == RewardType::Choice)
        boards.ShowMessage(UIMessageBoardType::BattlePassChoiceReward,
                           {.FirstButtonCallback = answer(0),
                            .SecondButtonCallback = answer(1),
                            .Args = {dynamic_cast<const ChoiceRewardDesc&>(*reward.BalanceDesc)}});
    else
        boards.ShowMessage(UIMessageBoardType::BattlePassReward, {.FirstButtonCallback = answer({}), .Args = {reward}});
}

// ---- Chests

static RewardDesc Money(ResourceType type, int32_t count) {
    const auto money = base::Make<ChangeResourceCountRewardDesc>();
    money->ResourceType = type;
    money->ResourceCount = count;
    return {RewardType::ChangeResourceCount, money};
}

void EarnedRewards::Show(const RewardApplyDesc& given) {
    const auto* const chest = dynamic_cast<const ChestRewardApplyDesc*>(given.ApplyDesc.Get());
    if (!chest) return;
    BXList<RewardDesc> content;
    if (chest->Silver > 0) content.Add(Money(ResourceType::Silver, chest->Silver));
    if (chest->Gold > 0) content.Add(Money(ResourceType::Premium, chest->Gold));
    if (chest->MaterialsSackCount > 0) {
        const auto sacks = base::Make<MaterialsSacksRewardDesc>();
        sacks->MaterialsSackCount = chest->MaterialsSackCount;
        content.Add({RewardType::MaterialsSacks, sacks});
    }
    if (chest->RunesSackCount > 0) {
        const auto sacks = base::Make<RunesSacksRewardDesc>();
        sacks->RunesSackCount = chest->RunesSackCount;
        content.Add({RewardType::RunesSacks, sacks});
    }
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ResourcesReceived,
                                           {.FirstButtonCallback = [] { HideBoard(); }, .Args = {content}});
}
