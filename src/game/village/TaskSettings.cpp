/*
 * Describes the fields of the task settings and tells TaskSettingsFactory which struct belongs to
 * which TaskType. The registration runs in the initializer of a static variable, so no function
 * has to be called for it. It first goes through the whole enum with the two basic structs, then
 * names the types that need other ones.
 */
#include "game/village/TaskSettings.h"

#include "base/Describe.h"

namespace ZR_Core {

// Base<...> refers to the parent's description, so a line names just the fields that its own
// struct adds.
DESCRIBE(NotificationTaskSettings)
DESCRIBE(GeneralTaskSettings, IsImportant, Repeat, IsHidden)
DESCRIBE(UpgradeCharactersTaskSettings, Base<GeneralTaskSettings>, CharacterLevel)
DESCRIBE(UpgradeBuildingTaskSettings, Base<GeneralTaskSettings>, VillageBuildingType)
DESCRIBE(ChallengeSeasonTaskSettings, Base<GeneralTaskSettings>, PlaceStart, PlaceEnd)
DESCRIBE(HireCharacterTaskSettings, Base<GeneralTaskSettings>, CharacterType)
DESCRIBE(RepeatableTaskSettings, Base<GeneralTaskSettings>, Period, MaxCount)
DESCRIBE(AdvertisementTaskSettings, Base<RepeatableTaskSettings>, AdvertisementType)
DESCRIBE(TimeLimitedTaskSettings, Base<GeneralTaskSettings>, StartTime, FinishTime)
DESCRIBE(TimeLimitedBattleTaskSettings, Base<TimeLimitedTaskSettings>, CharacterType)
DESCRIBE(CompleteOthersTaskSettings, Base<TimeLimitedTaskSettings>, TasksIDs)
DESCRIBE(DailyTaskSettings, Quality, AvailableAtLevel)
DESCRIBE(TakeResourcesTaskSettings, Base<DailyTaskSettings>, ResourceType)

namespace {
// T has to be the struct meant for these types; the compiler can't check that match.
template <class T> void Register(std::initializer_list<TaskType> types) {
    for (const TaskType type : types) TaskSettingsFactory::Register<T>(type);
}

[[maybe_unused]] const bool isRegistered = [] {
    // A type that is matched here and also named below is registered twice, with the specific
    // struct second. Types that are neither daily nor general get nothing from the loop and depend
    // on the list.
    for (const TaskType type : base::EnumValues<TaskType>()) // all types that are not below
        if (IsDailyTask(type))
            TaskSettingsFactory::Register<DailyTaskSettings>(type);
        else if (IsGeneralTask(type))
            TaskSettingsFactory::Register<GeneralTaskSettings>(type);

    using enum TaskType;
    Register<UpgradeCharactersTaskSettings>({GeneralTaskUpgradeCharaters});
    Register<UpgradeBuildingTaskSettings>({GeneralTaskUpgradeBuilding});
    Register<ChallengeSeasonTaskSettings>({GeneralTaskChallengeSeasonTopN});
    Register<HireCharacterTaskSettings>({GeneralTaskHireCharacterType});
    Register<AdvertisementTaskSettings>({RepeatableTaskAdvertisementView});
    Register<TimeLimitedTaskSettings>({TimeLimitedYule});
    Register<TimeLimitedBattleTaskSettings>({TimeLimitedDestroyDrakkars, TimeLimitedKillsCharactersWithTorch,
                                             TimeLimitedKillsPlayers, TimeLimitedWinWithOneCharacter,
                                             TimeLimitedSuperWin});
    Register<CompleteOthersTaskSettings>({TimeLimitedCompliteOther});
    Register<TakeResourcesTaskSettings>({DailyTaskTakeResources});
    Register<NotificationTaskSettings>({NotificationTaskUpgradePlayer});
    return true;
}();
}

}
