#pragma once

#include "game/data/balance/Challenges.h"
#include "game/data/balance/VillageBalance.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/records/Tasks.h"

// Settings that are specific to certain task types.

namespace ZR_Core {

// Settings from the balance.

struct NotificationTaskSettings : TaskSettings {
    RECORD(NotificationTaskSettings)
};

struct GeneralTaskSettings : TaskSettings {
    bool IsImportant = false; // listed above others, with a text of its own
    bool Repeat = false;
    bool IsHidden = false;
    RECORD(GeneralTaskSettings)
};
struct UpgradeCharactersTaskSettings : GeneralTaskSettings {
    int32_t CharacterLevel = 0;
    RECORD(UpgradeCharactersTaskSettings)
};
struct UpgradeBuildingTaskSettings : GeneralTaskSettings {
    ::VillageBuildingType VillageBuildingType{};
    RECORD(UpgradeBuildingTaskSettings)
};
struct ChallengeSeasonTaskSettings : GeneralTaskSettings {
    int32_t PlaceStart = 0;
    int32_t PlaceEnd = 0;
    RECORD(ChallengeSeasonTaskSettings)
};
struct HireCharacterTaskSettings : GeneralTaskSettings {
    CharacterViewType CharacterType{};
    RECORD(HireCharacterTaskSettings)
};

struct RepeatableTaskSettings : GeneralTaskSettings {
    ChallengePeriodType Period{};
    int32_t MaxCount = 0; // per period
    RECORD(RepeatableTaskSettings)
};
struct AdvertisementTaskSettings : RepeatableTaskSettings {
    int32_t AdvertisementType = 0; // the values have no names yet
    RECORD(AdvertisementTaskSettings)
};

struct TimeLimitedTaskSettings : GeneralTaskSettings {
    base::DateTime StartTime;
    base::DateTime FinishTime;
    int32_t RepeatDays = 0; // days from one start to the next; 0 for the same days each year
    RECORD(TimeLimitedTaskSettings)
};
struct TimeLimitedBattleTaskSettings : TimeLimitedTaskSettings {
    CharacterViewType CharacterType{};
    RECORD(TimeLimitedBattleTaskSettings)
};
struct CompleteOthersTaskSettings : TimeLimitedTaskSettings {
    BXList<int32_t> TasksIDs;
    RECORD(CompleteOthersTaskSettings)
};

struct DailyTaskSettings : TaskSettings {
    DailyTaskQualityType Quality{};
    int32_t AvailableAtLevel = 0; // village level
    RECORD(DailyTaskSettings)
};
struct TakeResourcesTaskSettings : DailyTaskSettings {
    ::ResourceType ResourceType{};
    RECORD(TakeResourcesTaskSettings)
};

// Progress of the player.

struct DailyTaskProgress : TaskProgressSettings {
    int64_t LastStatisticScore = 0; // the value from which the task starts counting
    RECORD(DailyTaskProgress)
};
struct MetascoreTaskProgress : DailyTaskProgress {
    int32_t SmithyLevel = 0; // when the player got the task; the goal is multiplied by it
    RECORD(MetascoreTaskProgress)
};
struct SpecificGlyphsTaskProgress : DailyTaskProgress {
    CharacterEffectType GlyphType{};
    RECORD(SpecificGlyphsTaskProgress)
};
struct ChallengeSeasonTaskProgress : TaskProgressSettings {
    ChallengeSeasonType SeasonType{};
    int32_t Year = 0;
    RECORD(ChallengeSeasonTaskProgress)
};
struct PlayMoreBattlesTaskProgress : TaskProgressSettings {
    int64_t StartBattlePlayed = -1; // battles played when the player got the task; -1 if not set yet
    RECORD(PlayMoreBattlesTaskProgress)
};
struct WinMoreBattlesTaskProgress : TaskProgressSettings {
    int64_t StartBattleWins = -1;
    RECORD(WinMoreBattlesTaskProgress)
};
struct TimeLimitedTaskProgress : TaskProgressSettings {
    base::DateTime FinishTime; // the task repeats; this is the end of the period that the progress belongs to
    RECORD(TimeLimitedTaskProgress)
};
struct YuleTaskProgress : TimeLimitedTaskProgress {
    BXList<SpecificChallengeType> CompletedChallenges;
    RECORD(YuleTaskProgress)
};

}
