#include "village/tasks/Task.h"

#include "game/balance/BalanceManager.h"
#include "game/data/kinds/RewardTypes.h"
#include "game/data/util/ZRRandomUtils.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageController.h"
#include "village/session/Calendar.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageSessionBase.h"
#include "village/tasks/TaskController.h"

using BX::Core::RandomUtils;
using ZR_Core::Managers::BalanceManager;
using ZR_Core::Utils::ZRRandomUtils;

namespace Tasks {

Task::Task(TaskProgressDesc progress, BalanceRecord<TaskDesc> desc)
    : Desc(std::move(desc)), Progress(std::move(progress)) {}

base::Ref<Task> Task::CreateTask(const TaskProgressDesc& progress) {
    return CreateTask(progress, BalanceManager::Instance().GetTaskDescByID(progress.DescID));
}

base::Ref<TaskProgressSettings> Task::GenerateProgressDesc(ZR_Core::TaskType type, const VillageSessionBase& session) {
    const auto settings = CreateTaskProgressSettings(type);
    // The client gets this from the host, because it may not know yet that an upgrade has ended.
    if (auto* const metascore = dynamic_cast<MetascoreTaskProgress*>(settings.Get()))
        metascore->SmithyLevel = session.VillageController->Smithy().Level();
    if (type != ZR_Core::TaskType::DailyTaskUseSpecificGlyphs) return settings;
    const int32_t shrineLevel = session.VillageController->Shrine().Level();
    const auto& glyphs = BalanceManager::Instance().Glyphs->GlyphsActivityBalanceDesc[GlyphActivity::Active].Glyphs;
    const auto available =
        glyphs.FindAll([=](const GlyphTypeDesc& glyph) { return glyph.ShrineLevelNeeded <= shrineLevel; });
    static_cast<SpecificGlyphsTaskProgress&>(*settings).GlyphType = RandomUtils::GetRandomElement(available).ID();
    return settings;
}

VillageController& Task::VillageController() const { return *Session().VillageController; }

bool Task::IsTutorial() const { return IsGeneralTask(TaskType()) && Settings<GeneralTaskSettings>().IsImportant; }

void Task::Init(VillageSessionBase& session, ::TaskController& taskController) {
    m_session = &session;
    m_taskController = &taskController;
    m_subscriptions.emplace();
    const TutorialController& tutorial = *session.TutorialController;
    const bool hasSmithy = tutorial.IsBuildingAvailable(VillageBuildingType::Smithy);
    const bool hasShrine = tutorial.IsBuildingAvailable(VillageBuildingType::Shrine);
    UpdateReward([=](const RewardDesc& reward) {
        const RewardType type = reward.Type();
        return (hasSmithy || !IsMaterialReward(type)) && (hasShrine || !(IsRuneReward(type) || IsCardReward(type)));
    });
    if (taskController.HasEveryComicEpisode()) SetRewardWithoutComics();
}

void Task::DeInit() {
    m_subscriptions.reset();
    m_taskController = nullptr;
    m_session = nullptr;
}

BX::Core::DateTimePeriod Task::GetActivePeriod(const TaskDesc& desc, base::DateTime now) {
    if (!IsTimeLimitedGeneralTask(desc.TaskType())) return {base::DateTime::MinValue, base::DateTime::MaxValue};
    const auto& time = static_cast<const TimeLimitedTaskSettings&>(*desc.AdditionalSettings);
    const BX::Core::DateTimePeriod first{time.StartTime, time.FinishTime};
    if (time.RepeatDays > 0) return GetRepeatedPeriod(first, time.RepeatDays, now);
    return now < first.Start ? first : GetYearlyPeriod(first, now);
}

/// GetActivePeriod never returns a period that is over.
bool Task::IsActive(const TaskDesc& desc, base::DateTime now) { return GetActivePeriod(desc, now).Start < now; }

void Task::JoinTimedEvent(TaskProgressDesc& progress, const TaskDesc& desc, base::DateTime now) {
    auto* const timed = dynamic_cast<TimeLimitedTaskProgress*>(progress.AdditionalSettings.Get());
    if (timed && timed->FinishTime == base::DateTime()) timed->FinishTime = GetActivePeriod(desc, now).Finish;
}

bool Task::IsOfCurrentEvent(const TaskProgressDesc& progress, const TaskDesc& desc, base::DateTime now) {
    const auto* const timed = dynamic_cast<const TimeLimitedTaskProgress*>(progress.AdditionalSettings.Get());
    if (!timed) return true;
    // A later event was stored while the clock was ahead. The next one may have begun on the host, whose clock differs.
    return now < timed->FinishTime && timed->FinishTime <= GetActivePeriod(desc, now.AddMinutes(1)).Finish;
}

void Task::SetCurrentScore(int64_t score) {
    const bool wasCompleted = IsCompleted();
    Progress.CurrentScore = score;
    EventCurentScoreChanged.SafeInvoke(*this);
    if (IsCompleted() && !wasCompleted) EventTaskCompleted.SafeInvoke(*this);
}

// ---- Rewards

bool Task::IsMaterialReward(RewardType type) {
    return type == RewardType::MaterialsSacks || type == RewardType::Materials;
}
bool Task::IsRuneReward(RewardType type) { return type == RewardType::RunesSacks || type == RewardType::Runes; }
bool Task::IsCardReward(RewardType type) { return type == RewardType::Cards || type == RewardType::RandomCards; }

const BXList<RewardDesc>* Task::ChosenRewards() const {
    const auto index = static_cast<uint32_t>(Progress.WeightRewardIndex);
    return index < Desc->RewardsWeight.size() ? &Desc->RewardsWeight[index].Rewards : nullptr;
}

/// If `canAdd` accepts none of the rewards, the player gets all of them anyway, and can use them later.
template <class CanAdd> void Task::UpdateReward(CanAdd canAdd) {
    m_rewards.Clear();
    const auto* chosen = ChosenRewards();
    if (!chosen) return;
    m_rewards = chosen->FindAll(canAdd);
    if (m_rewards.empty()) m_rewards = *chosen;
}

bool Task::IsComicsEpisodeInRewards(const BXList<RewardDesc>& rewards) {
    return rewards.Exists([](const RewardDesc& reward) { return reward.Type() == RewardType::ComicsEpisode; });
}

void Task::SetRewardWithoutComics() {
    const auto* chosen = ChosenRewards();
    if (!chosen || !IsComicsEpisodeInRewards(*chosen)) return;
    Progress.WeightRewardIndex = DrawDeterministicReward(*Desc, /*withoutComics*/ true, VillageController().AccountID);
    UpdateReward([](const RewardDesc&) { return true; });
}

/// Returns a filter for the possible rewards. If all of them have comics, the player gets one of them anyway.
static auto MakeRewardFilter(const TaskDesc& desc, bool withoutComics) {
    const auto hasNoComics = [](const WeightRewardDesc& option) {
        return !Task::IsComicsEpisodeInRewards(option.Rewards);
    };
    const bool skipsComics = withoutComics && desc.RewardsWeight.Exists(hasNoComics);
    return [=](const WeightRewardDesc& option) { return !skipsComics || hasNoComics(option); };
}

int32_t Task::DrawReward(const TaskDesc& desc, bool withoutComics) {
    return ZRRandomUtils::GetRandomWeightIndex(desc.RewardsWeight, MakeRewardFilter(desc, withoutComics));
}

int32_t Task::DrawDeterministicReward(const TaskDesc& desc, bool withoutComics, int32_t accountID) {
    const auto isAllowed = MakeRewardFilter(desc, withoutComics);
    int64_t sum = 0;
    for (const WeightRewardDesc& option : desc.RewardsWeight)
        if (isAllowed(option)) sum += option.Weight;
    const uint32_t number =
        static_cast<uint32_t>(accountID) * 0x9E3779B1u ^ static_cast<uint32_t>(desc.ID) * 0x85EBCA77u;
    int64_t remaining = sum > 0 ? number % sum : -1; // the first one if all weights are 0
    for (int32_t i = 0; i < desc.RewardsWeight.Count(); ++i)
        if (isAllowed(desc.RewardsWeight[i]) && (remaining -= desc.RewardsWeight[i].Weight) < 0) return i;
    return 0;
}

}
