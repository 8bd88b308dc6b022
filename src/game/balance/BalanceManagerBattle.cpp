#include "base/Clock.h"
#include "game/balance/BalanceManager.h"
#include "game/data/metagame/BattleResults.h"
#include "game/data/util/ITimeController.h"

// Battles; tasks, rewards and buildings in the village.

namespace ZR_Core::Managers {

namespace {
constexpr int32_t DaysPerWeek = 7;

float Coefficient(const BXDictionary<int32_t, float>& byBotsCount, std::string_view what, int32_t botsCount) {
    const float* coefficient = byBotsCount.Find(botsCount);
    if (!coefficient)
        throw base::KeyNotFoundException(
            base::Format("Can't find {0} coefficient for bots count {1}", what, botsCount));
    return *coefficient;
}
}

// ---- Battles

BalanceList<BattleSettingsDesc> BalanceManager::GetBattleSettingsDescs(const BXList<ArenaType>& arenaTypes) const {
    BalanceList<BattleSettingsDesc> settings;
    for (const ArenaType arena : ZR::MetagameService::ArenaTypesEnabled())
        if (arenaTypes.Contains(arena)) settings.Add(BattleSettings[arena]);
    return settings;
}

base::Ref<const BattleSessionSettings>
BalanceManager::GetBattleSettingsModded(ArenaType arenaType, BattleMode battleMode,
                                        std::optional<BattleModsArenaDesc> mods) const {
    if (battleMode == BattleMode::Tutorial && !mods)
        mods = {arenaType,
                {{BattleModType::TimeToStartBattle, "0"},
                 {BattleModType::RespawnTime, "0"},
                 {BattleModType::RespawnTimeWithoutDrakkar, "0"}}};
    return base::Make<const BattleSessionSettings>(BattleSettings[arenaType], battleMode, std::move(mods));
}

BalanceRecord<BotGenerationDifficultyDesc::GenerationSettings>
BalanceManager::GetBotGenerationSettings(int32_t battleLevel, ArenaType arenaType) const {
    const BotDifficultyType difficulty = GetBattleLevel(battleLevel)->DifficultyType;
    const auto settings = FindRecord(BotGenerationDifficultySettings, [=](const BotGenerationDifficultyDesc& desc) {
        return desc.DifficultyType == difficulty;
    });
    return settings ? PartOf(settings, &settings->FindGenerationSettings(arenaType)) : nullptr;
}

float BalanceManager::GetSilverLootCoefficient(int32_t botsCount) const {
    return Coefficient(GeneralSettings->BattleLootCoefficientsByBotsCount.Silver, "silver", botsCount);
}
float BalanceManager::GetGoldLootCoefficient(int32_t botsCount) const {
    return Coefficient(GeneralSettings->BattleLootCoefficientsByBotsCount.Gold, "gold", botsCount);
}
float BalanceManager::GetMaterialsLootCoefficient(int32_t botsCount) const {
    return Coefficient(GeneralSettings->BattleLootCoefficientsByBotsCount.Materials, "materials", botsCount);
}
float BalanceManager::GetRunesLootCoefficient(int32_t botsCount) const {
    return Coefficient(GeneralSettings->BattleLootCoefficientsByBotsCount.Runes, "runes", botsCount);
}

base::Ref<const BattleSessionSettings>
BalanceManager::GetCurrentWeeklyModdedSettings(const ZR_Core::GeneralSettings& settings) const {
    const auto mods = CurrentWeeklyModSettings(settings);
    return GetBattleSettingsModded(mods->ArenaType, BattleMode::WeeklyMod, *mods);
}

BalanceRecord<BattleModsArenaDesc>
BalanceManager::CurrentWeeklyModSettings(const ZR_Core::GeneralSettings& settings) const {
    return PartOf(WeeklyBattleModsSettings, &WeeklyBattleModsSettings->WeeklyMaps[CurrentWeeklyModIndex(settings)]);
}

BalanceRecord<BattleSettingsDesc>
BalanceManager::CurrentWeeklyBattleSettings(const ZR_Core::GeneralSettings& settings) const {
    return BattleSettings[CurrentWeeklyModSettings(settings)->ArenaType];
}

int32_t BalanceManager::CurrentWeeklyModIndex(const ZR_Core::GeneralSettings& settings) const {
    const int32_t count = WeeklyBattleModsSettings->WeeklyMaps.Count();
    return count == 0 ? 0 : CurrentWeeklyModRotationsTotal(settings) % count;
}

int32_t BalanceManager::CurrentWeeklyModRotationsTotal(const ZR_Core::GeneralSettings& settings) {
    const auto gameTime = BX::Core::SingletonManual<ITimeController>::Instance(); // null before connecting
    const base::DateTime now = gameTime ? gameTime->UtcNow() : base::Clock::Device().UtcNow();
    return (now - settings.WeeklyModRotationStart()).Days() / DaysPerWeek;
}

base::DateTime BalanceManager::CurrentWeeklyRotationStartTime(const ZR_Core::GeneralSettings& settings) {
    return settings.WeeklyModRotationStart().AddDays(DaysPerWeek * CurrentWeeklyModRotationsTotal(settings));
}

base::DateTime BalanceManager::CurrentWeeklyRotationEndTime(const ZR_Core::GeneralSettings& settings) {
    return CurrentWeeklyRotationStartTime(settings).AddDays(DaysPerWeek);
}

// ---- The village

BalanceRecord<TaskDesc> BalanceManager::GetTaskDescByID(int32_t id) const {
    for (const auto& [quality, tasks] : DailyTaskDescs)
        if (const auto* task = tasks.Find(id)) return *task;
    for (const auto* tasks : {&GeneralTaskDescs, &NotificationTaskDescs})
        if (const auto* task = tasks->Find(id)) return *task;
    throw base::Exception("Can't find desc with id = " + std::to_string(id));
}

BalanceList<RewardDesc> BalanceManager::GetRewardDescs(const BXList<int32_t>& rewardIDs) const {
    return rewardIDs.ConvertAll([this](int32_t id) { return Rewards[id]; });
}

BalanceRecord<DailyRewardBalanceDesc> BalanceManager::GetDailyRewardDesc(int32_t day) const {
    return PartOf(DailyRewards, &DailyRewards->Rewards[day - 1]);
}

BalanceRecord<ChallengeBalanceDesc> BalanceManager::GetChallengeBalanceDesc(int32_t balanceID) const {
    const auto* challenge = Challenges.Find(balanceID);
    if (!challenge)
        throw base::KeyNotFoundException("Can't find challenge balance desc with ID = " + std::to_string(balanceID));
    return *challenge;
}

int32_t BalanceManager::GetTutorialPackageIdForOpen(VillageBuildingType buildingType) const {
    const auto* access = VillageBuildingAccess.Find(buildingType);
    return access ? (*access)->TutorialPackageID : -1;
}

BalanceRecord<TutorialPackageDesc> BalanceManager::GetTutorialPackageForOpen(VillageBuildingType buildingType) const {
    const auto* const package = TutorialPackageDescs.Find(GetTutorialPackageIdForOpen(buildingType));
    return package ? *package : nullptr;
}

int32_t BalanceManager::GetTutorialScreenIdForOpen(VillageBuildingType buildingType) const {
    const auto* access = VillageBuildingAccess.Find(buildingType);
    return access ? (*access)->TutorialScreenID : -1;
}

BalanceRecord<BuildingUpgradeDesc> BalanceManager::GetBuildingUpgradeDesc(VillageBuildingType buildingType,
                                                                          int32_t level) const {
    const auto* upgrades = VillageBuildingUpgrades.Find(buildingType);
    if (!upgrades) return nullptr;
    return FindRecord(*upgrades, [level](const BuildingUpgradeDesc& upgrade) { return upgrade.Level == level; });
}

bool BalanceManager::IsVillageBuildingUpgradable(VillageBuildingType buildingType) const {
    return VillageBuildingUpgrades.ContainsKey(buildingType);
}

}
