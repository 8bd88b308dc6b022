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

void EarnedRewards::Show(const RewardApplyDesc& given) {
    const auto* const content = dynamic_cast<const ChestRewardApplyDesc*>(given.ApplyDesc.Get());
    if (!content) return;
    VidezevudChest chest{.MaterialsSackCount = content->MaterialsSackCount,
                         .RunesSackCount = content->RunesSackCount,
                         .Silver = content->Silver,
                         .Gold = content->Gold,
                         .State = ChestState::Closed};
    chest.Level =
        (content->MaterialsSackCount + content->RunesSackCount > 0) + (content->Gold > 0); // as those of a day
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ChestReward,
                                           {.FirstButtonCallback = [] { HideBoard(); }, .Args = {chest}});
}
