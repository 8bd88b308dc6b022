/*
 * Lists the members of the task settings and progress records for serialization, and creates the
 * right record for a TaskType. Both factories work in the same order: a switch handles the types
 * that need a particular record, then values without a name are rejected, and the remaining types
 * get the general record of their category. The two switches are independent, so a type can have
 * its own settings but general progress, or the reverse.
 */
#include "game/data/balance/TaskSettings.h"

#include "base/Describe.h"
#include "base/Errors.h"

namespace ZR_Core {

// Base adds the members of the parent record, and this chains: CompleteOthersTaskSettings also
// carries the times of TimeLimitedTaskSettings and the flags of GeneralTaskSettings.
// DailyTaskSettings names no base, so its description has none of those flags.
DESCRIBE(NotificationTaskSettings)
DESCRIBE(GeneralTaskSettings, IsImportant, Repeat, IsHidden)
DESCRIBE(UpgradeCharactersTaskSettings, Base<GeneralTaskSettings>, CharacterLevel)
DESCRIBE(UpgradeBuildingTaskSettings, Base<GeneralTaskSettings>, VillageBuildingType)
DESCRIBE(ChallengeSeasonTaskSettings, Base<GeneralTaskSettings>, PlaceStart, PlaceEnd)
DESCRIBE(HireCharacterTaskSettings, Base<GeneralTaskSettings>, CharacterType)
DESCRIBE(RepeatableTaskSettings, Base<GeneralTaskSettings>, Period, MaxCount)
DESCRIBE(AdvertisementTaskSettings, Base<RepeatableTaskSettings>, AdvertisementType)
DESCRIBE(TimeLimitedTaskSettings, Base<GeneralTaskSettings>, StartTime, FinishTime, RepeatDays)
DESCRIBE(TimeLimitedBattleTaskSettings, Base<TimeLimitedTaskSettings>, CharacterType)
DESCRIBE(CompleteOthersTaskSettings, Base<TimeLimitedTaskSettings>, TasksIDs)
DESCRIBE(DailyTaskSettings, Quality, AvailableAtLevel)
DESCRIBE(TakeResourcesTaskSettings, Base<DailyTaskSettings>, ResourceType)

DESCRIBE(DailyTaskProgress, LastStatisticScore)
DESCRIBE(MetascoreTaskProgress, Base<DailyTaskProgress>, SmithyLevel)
DESCRIBE(SpecificGlyphsTaskProgress, Base<DailyTaskProgress>, GlyphType)
DESCRIBE(ChallengeSeasonTaskProgress, SeasonType, Year)
DESCRIBE(PlayMoreBattlesTaskProgress, StartBattlePlayed)
DESCRIBE(WinMoreBattlesTaskProgress, StartBattleWins)
DESCRIBE(TimeLimitedTaskProgress, FinishTime)
DESCRIBE(YuleTaskProgress, Base<TimeLimitedTaskProgress>, CompletedChallenges)

namespace {
// Shared by both factories, so that they report an unknown value in the same way.
[[noreturn]] void ThrowUnknownType(TaskType type) {
    throw base::NotImplementedException("Unknown TaskType " + base::EnumText(type));
}
}

// The result is null for None, so callers have to allow for that.
base::Ref<TaskSettings> CreateTaskSettings(TaskType type) {
    using enum TaskType;
    switch (type) {
    case None: return nullptr;
    case GeneralTaskUpgradeCharaters: return base::Make<UpgradeCharactersTaskSettings>();
    case GeneralTaskUpgradeBuilding: return base::Make<UpgradeBuildingTaskSettings>();
    case GeneralTaskChallengeSeasonTopN: return base::Make<ChallengeSeasonTaskSettings>();
    case GeneralTaskHireCharacterType: return base::Make<HireCharacterTaskSettings>();
    case RepeatableTaskAdvertisementView: return base::Make<AdvertisementTaskSettings>();
    case TimeLimitedYule: return base::Make<TimeLimitedTaskSettings>();
    // These five share a record that adds CharacterType to the times. A new time-limited type
    // needs a case as well, because the fallbacks after the switch offer only daily and general
    // settings, which have no times.
    case TimeLimitedDestroyDrakkars:
    case TimeLimitedKillsCharactersWithTorch:
    case TimeLimitedKillsPlayers:
    case TimeLimitedWinWithOneCharacter:
    case TimeLimitedSuperWin: return base::Make<TimeLimitedBattleTaskSettings>();
    case TimeLimitedCompliteOther: return base::Make<CompleteOthersTaskSettings>();
    case DailyTaskTakeResources: return base::Make<TakeResourcesTaskSettings>();
    case NotificationTaskUpgradePlayer: return base::Make<NotificationTaskSettings>();
    default: break;
    }
    // An enumeration variable can hold a number that has no enumerator. The check has to precede
    // the fallbacks, or such a number would be given ordinary settings. A named type without a
    // case passes it and gets a fallback.
    if (base::EnumName(type).empty()) ThrowUnknownType(type);
    if (IsDailyTask(type)) return base::Make<DailyTaskSettings>();
    return base::Make<GeneralTaskSettings>();
}

// Unlike CreateTaskSettings, this has no null result for None, which gets no case of its own.
base::Ref<TaskProgressSettings> CreateTaskProgressSettings(TaskType type) {
    switch (type) {
    case TaskType::GeneralTaskWinMoreBattles: return base::Make<WinMoreBattlesTaskProgress>();
    case TaskType::GeneralTaskChallengeSeasonTopN: return base::Make<ChallengeSeasonTaskProgress>();
    case TaskType::GeneralTaskPlayMoreBattles: return base::Make<PlayMoreBattlesTaskProgress>();
    // Yule has its own progress record for CompletedChallenges, although its settings are the
    // plain time-limited ones.
    case TaskType::TimeLimitedYule: return base::Make<YuleTaskProgress>();
    case TaskType::DailyTaskUseSpecificGlyphs: return base::Make<SpecificGlyphsTaskProgress>();
    case TaskType::DailyTaskMetascore: return base::Make<MetascoreTaskProgress>();
    default: break;
    }
    if (base::EnumName(type).empty()) ThrowUnknownType(type);
    if (IsDailyTask(type)) return base::Make<DailyTaskProgress>();
    // This category is checked only for progress. The record stores a FinishTime, which the base
    // record returned below doesn't list.
    if (IsTimeLimitedGeneralTask(type)) return base::Make<TimeLimitedTaskProgress>();
    return base::Make<TaskProgressSettings>();
}

}
