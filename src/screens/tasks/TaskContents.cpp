/*
 * Provides what a task's row shows and does: its text, its progress, its rewards and the claim.
 * The rewards shown and the rewards claimed pass through the same filter, GetApplicableRewards, so
 * the row and the later boards agree. TakeReward sends the request at once, or first shows a board
 * for a reward that has its own and waits for its button.
 */
#include "screens/tasks/TaskContents.h"

#include "app/texts/TextProvider.h"
#include "app/utils/Assert.h"
#include "async/TaskFunctions.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/BattlePassControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/TaskActions.h"
#include "game/data/kinds/RewardTypes.h"
#include "screens/shared/rewards/EarnedRewards.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "village/rewards/RewardFacade.h"
#include "village/tasks/ComeIntoGameTask.h"
#include "village/tasks/TaskController.h"

using ZR_Core::RewardDesc;

// ---- Text

std::string TaskContents::GetText(const Tasks::Task& task) {
    TextProvider::TaskState state{.GoalScore = task.GoalScore(),
                                  .CurrentScore = task.CurrentScore(),
                                  .IsCompleted = task.IsCompleted(),
                                  .IsRewardTaken = task.IsRewardTaken(),
                                  .IsTutorial = task.IsTutorial()};
    // For these tasks the day stands in for the score. It must be set before the cap below, which
    // then applies to it too.
    if (const auto* const day = dynamic_cast<const Tasks::ComeIntoGameTask*>(&task))
        state.CurrentScore = day->CurrentDay();
    if (state.IsCompleted) state.CurrentScore = std::min<int64_t>(state.CurrentScore, state.GoalScore); // not "9 of 3"
    // Only this type is read as having glyph settings, whose glyph is named in the text.
    if (task.TaskType() == ZR_Core::TaskType::DailyTaskUseSpecificGlyphs)
        state.Args = {TextProvider::Get(ProductType::Glyph,
                                        task.ProgressSettings<ZR_Core::SpecificGlyphsTaskProgress>().GlyphType)};
    return TextProvider::GetTask(*task.Desc, state);
}

void TaskContents::Write(ZRText& label, const Tasks::Task& task, ZR_Client::UI::Common::TaskColoredType color) {
    label.SetText(GetText(task));
    label.SetStyleColor(UIManager::Instance().ColorSettings().GetTaskColor(color));
}

void TaskContents::Show(UIProgressBarBehaviour& progress, const Tasks::Task& task) {
    progress.GetObject().SetActive(!task.IsCompleted());
    // The lower bound of 1 avoids a division by zero. A score of 2 with a goal of 8 gives 0.25.
    progress.SetValue(float(task.CurrentScore()) / float(std::max(task.GoalScore(), 1)));
}

// ---- Rewards

static BXList<RewardDesc> GetApplicableRewards(const Tasks::Task& task) {
    // Rewards that can't be applied to this player are left out, so the result may be empty.
    BXList<RewardDesc> possible;
    for (const RewardDesc& reward : task.Rewards())
        if (RewardFacade::IsCanApply(PlayerSession(), reward)) possible.Add(reward);
    return possible;
}

void TaskContents::ShowRewards(const Tasks::Task& task, const BXList<engine::Handle<engine::SceneObject>>& slots,
                               const BXList<RewardItemDesc>& items) {
    const BXList<RewardDesc> rewards = GetApplicableRewards(task);
    // Goes over the slots, not the rewards: with 3 slots and 2 rewards the third slot is just
    // emptied, and rewards beyond the last slot aren't shown.
    for (int32_t i = 0; i < slots.Count(); ++i) {
        // Clears the previous contents. The children must be destroyed at once, because the loop
        // runs until the count reaches 0.
        engine::SceneObject& slot = *slots[i];
        while (slot.ChildCount() > 0) engine::DestroyNow(slot.Child(0));
        if (i >= rewards.Count()) continue;
        try {
            RewardItemDesc::Create(items, rewards[i].Type(), slot).SetInfo(rewards[i]);
        } catch (const base::Exception& error) {
            BX::Core::Engine::Assert::Throw(error.what()); // only logs, so that the other rewards are still shown
        }
    }
}

bool TaskContents::IsOpen(const Tasks::Task& task) { return !task.Progress.Premium || PlayerBattlePass().IsPremium(); }
// A completed premium task has no reward to take until the player owns the battle pass.
bool TaskContents::HasReward(const Tasks::Task& task) {
    return task.IsCompleted() && !task.IsRewardTaken() && IsOpen(task);
}

/// False for a story episode if the player already has all of them.
static bool IsWorthShowing(const RewardDesc& reward) {
    // This check must come first, since the cast below is to a reference and would throw for
    // another kind of reward.
    if (reward.Type() != RewardType::ComicsEpisode) return true;
    const auto applied = RewardFacade::CreateApplyDesc(PlayerSession(), *reward.BalanceDesc, reward.Type(), {});
    // An ID of -1 means that no episode is left to give.
    return dynamic_cast<const ZR_Core::ComicsEpisodeRewardApplyDesc&>(*applied).EpisodeID != -1;
}

static bool HasOwnBoard(const RewardDesc& reward) {
    return reward.Type() == RewardType::ComicsEpisode || reward.Type() == RewardType::ThrowDicesAttempt;
}

/// The task's row has already shown the rewards. Message boards show more about a story episode or dice before the
/// player gets them, and the contents of chests and random cards afterwards.
void TaskContents::TakeReward(const Tasks::Task& task) {
    // Determined before the request, as taking the rewards can change which of them apply.
    const BXList<RewardDesc> rewards = GetApplicableRewards(task);
    // Holds the ID and a copy of the rewards instead of the task, because it may run long after
    // this function has returned.
    const auto take = [id = task.ID(), rewards] {
        if (!HasVillage()) return; // the village may have closed while the board was open
        PlayerActions::TakeTaskReward(id);
        EarnedRewards::ShowChests(rewards);
        Duskel::Async::Ignore(EarnedRewards::ShowRandomCards(rewards));
    };
    // Finds the first such reward only. The pointer leads into the local list, so the board below
    // is given the reward itself.
    const RewardDesc* const unique = rewards.Find(HasOwnBoard);
    // With nothing to show beforehand, the reward is taken straight away.
    if (!unique || !IsWorthShowing(*unique)) return take();
    const auto hideAndTake = [take] {
        UIMessageBoard::Instance().HidePanel();
        take();
    };
    // Nothing is requested until the player presses the first button, which closes this board
    // before the chests and cards are shown.
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::UniqueRewardReceived,
                                           {.FirstButtonCallback = hideAndTake, .Args = {*unique}});
}
