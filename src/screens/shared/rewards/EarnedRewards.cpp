#include "screens/shared/rewards/EarnedRewards.h"

#include "async/TaskCompletionSource.h"
#include "async/TaskFunctions.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "game/data/records/RewardContents.h"
#include "protocol/metagame/CardCommands.h"
#include "screens/shared/items/CardItem.h"
#include "screens/shared/items/CardPanelState.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/PanelExtentions.h"
#include "village/rewards/RewardFacade.h"
#include "village/tasks/Task.h"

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

void EarnedRewards::Show(const RewardDesc& reward, const RewardApplyDesc& applied) {
    const auto* const chestReward = dynamic_cast<const ChestRewardDesc*>(reward.BalanceDesc.Get());
    const auto* const content = dynamic_cast<const ChestRewardApplyDesc*>(applied.ApplyDesc.Get());
    if (!chestReward || !content) return;
    const VidezevudChest chest{.MaterialsSackCount = content->MaterialsSackCount,
                               .RunesSackCount = content->RunesSackCount,
                               .Silver = content->Silver,
                               .Gold = content->Gold,
                               .Level = chestReward->ChestLevel - 1, // counted from 0
                               .State = ChestState::Closed};
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ChestReward,
                                           {.FirstButtonCallback = [] { HideBoard(); }, .Args = {chest}});
}

/// The contents aren't random, so they can be determined again.
void EarnedRewards::ShowChests(const BXList<RewardDesc>& rewards) {
    for (const RewardDesc& reward : rewards)
        if (reward.Type() == RewardType::Chest)
            Show(reward, {reward.Type(), RewardFacade::CreateApplyDesc(PlayerSession(), *reward.BalanceDesc,
                                                                       reward.Type(), ChestRewardActivateDesc())});
}

// ---- Random cards

/// Waits for at most ten seconds, and not after the end of the session.
Duskel::Async::Task<> EarnedRewards::ShowRandomCards(BXList<RewardDesc> rewards) {
    constexpr base::TimeSpan CardTimeout = std::chrono::seconds(10);
    if (!rewards.Exists([](const RewardDesc& reward) { return reward.Type() == RewardType::RandomCards; })) co_return;
    int32_t count = 0;
    for (const RewardDesc& reward : rewards)
        if (Tasks::Task::IsCardReward(reward.Type())) count += reward.RewardCount();
    const auto cards = std::make_shared<BXList<CardDesc>>();
    const Duskel::Async::TaskCompletionSource<> arrival;
    Subscriptions messages;
    messages.Add(ZR_MultiplayerCore::CmdAddCardToPlayer::EventExecute, [=](const auto& message) {
        for (const CardDesc& card : message->Cards) cards->Add(card);
        if (cards->Count() >= count) arrival.TrySetResult();
    });
    const auto end = PlayerSession().CancellationTokenSource.Token();
    co_await Duskel::Async::WhenAny({arrival.Task(), Duskel::Async::Delay(CardTimeout, end)});
    if (cards->empty() || !HasVillage()) co_return;
    UIMessageBoard::Instance().ShowMessage(
        UIMessageBoardType::ShowCards,
        {.Args = {CardAction([](int32_t) { HideBoard(); }), CardPanelState::CardsUnpack, *cards}});
}

// ---- Collecting everything

void EarnedRewards::ClaimAll(::Panel& screen, const BXList<RewardDesc>& rewards, ClaimFunction take) {
    Duskel::Async::Ignore(ShowRandomCards(rewards));
    PanelExtentions::DoOnceAsync<BXList<RewardDesc>>(screen, take, [](const BXList<RewardDesc>& claimed) {
        if (claimed.empty()) return;
        UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ResourcesReceived,
                                               {.FirstButtonCallback = [] { HideBoard(); }, .Args = {claimed}});
    });
}
