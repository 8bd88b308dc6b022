/*
 * Defines plain data structs that form a tree below TaskSettings, with separate branches for
 * notification, general and daily tasks. Repeatable and time-limited settings extend the general
 * ones. TaskSettings.cpp describes the fields and assigns the structs to task types, so a new
 * field or struct needs a change there too.
 */
#pragma once

#include "game/data/balance/Challenges.h"
#include "game/data/balance/Village.h"
#include "game/data/records/Tasks.h"

// What the balance decides for the different types of tasks.

namespace ZR_Core {

// Has no fields, but gives notification tasks a type that can be registered like the others.
struct NotificationTaskSettings : TaskSettings {
    RECORD(NotificationTaskSettings)
};

struct GeneralTaskSettings : TaskSettings {
    bool IsImportant = false;
    bool Repeat = false;
    bool IsHidden = false;
    RECORD(GeneralTaskSettings)
};
struct UpgradeCharactersTaskSettings : GeneralTaskSettings {
    int32_t CharacterLevel = 0;
    RECORD(UpgradeCharactersTaskSettings)
};
// The member has the same name as its type, so the leading :: is needed to name the type.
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
    int32_t MaxCount = 0; // in a period
    RECORD(RepeatableTaskSettings)
};
struct AdvertisementTaskSettings : RepeatableTaskSettings {
    int32_t AdvertisementType = 0; // kinds have no names yet
    RECORD(AdvertisementTaskSettings)
};

struct TimeLimitedTaskSettings : GeneralTaskSettings {
    base::DateTime StartTime;
    base::DateTime FinishTime;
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

// Not derived from GeneralTaskSettings, so daily tasks have no IsImportant, Repeat or IsHidden.
struct DailyTaskSettings : TaskSettings {
    DailyTaskQualityType Quality{};
    int32_t AvailableAtLevel = 0; // of the village
    RECORD(DailyTaskSettings)
};
struct TakeResourcesTaskSettings : DailyTaskSettings {
    ::ResourceType ResourceType{};
    RECORD(TakeResourcesTaskSettings)
};

}
