/*
 * Ties preferences and notices to storage keys and default values, and fills the group from
 * storage or from those defaults. The table covers the plain fields, while the advice flags form a
 * dictionary with one key per arena, so Load, Save and Reset treat them separately. Load and Reset
 * both end in OnValuesReplaced, which fills in a missing creation date and announces the three
 * private switches to their listeners. ResetAccountData only touches rows that define a value for
 * it, and raises no events.
 */
#include "app/profile/MiscSettings.h"

#include "app/profile/SettingsTable.h"
#include "base/Clock.h"

// Nested in the class so that the rows can point to its private fields, and defined here so that
// the header doesn't need SettingsTable.h.
struct MiscSettings::Table {
    static const SettingsTable<MiscSettings>& Get();
};

// Built at the first call and then shared. A value that a row leaves out follows SettingValues:
// {.Absent = -1, .ResetAccountData = -1} gives -1 in all three cases, while "FirstRun" with
// {.Reset = true} is true after a reset but false if a loaded profile lacks the key. The strings
// are the stored names, so changing one abandons the values that players have already saved.
const SettingsTable<MiscSettings>& MiscSettings::Table::Get() {
    using M = MiscSettings;
    using Date = base::DateTime;
    // For dates that belong to the account: after a change of account they return to the earliest
    // date, so that nothing seen with the previous account counts as recent.
    const SettingValues<Date> never{.ResetAccountData = Date::MinValue};
    // {{}} is an empty list. With {}, the setting would keep its value.
    static const SettingsTable<M> table{
        {"VillageTitleDisplayEnabled", &M::m_villageTitleDisplayEnabled, {.Absent = true}},
        {"VillageSnowEffectsEnabled", &M::m_villageSnowEffectsEnabled, {.Absent = true}},
        {"GeneralTaskAttentionEnabled", &M::GeneralTaskAttentionEnabled},
        {"DailyTaskAttentionEnabled", &M::DailyTaskAttentionEnabled},
        {"CurrentLoadingVillageAdviceNumber", &M::CurrentLoadingVillageAdviceNumber},
        {"CurrentLoadingBattleGenericAdviceNumber", &M::CurrentLoadingBattleGenericAdviceNumber},
        {"ComicsLoadedEpisodes", &M::ComicsLoadedEpisodes},
        {"LastSmithTime", &M::LastSmithTime, {.Absent = Date::MaxValue, .ResetAccountData = Date::MaxValue}},
        {"DidPlayerAlreadyRateUs", &M::DidPlayerAlreadyRateUs},
        {"DidPlayerChooseNoThanks", &M::DidPlayerChooseNoThanks},
        {"WinsInRowCount", &M::WinsInRowCount, {.ResetAccountData = 0}},
        {"CurrentLeagueUntakenRewardValueNotified",
         &M::CurrentLeagueUntakenRewardValueNotified,
         {.ResetAccountData = 0}},
        {"NextLeagueUntakenRewardValueNotified", &M::NextLeagueUntakenRewardValueNotified, {.ResetAccountData = 0}},
        {"LeagueChangeNotified", &M::LeagueChangeNotified, {.Absent = -1, .ResetAccountData = -1}},
        {"LeagueLastWitnessed", &M::LeagueLastWitnessed, {.Absent = -1, .ResetAccountData = -1}},
        {"LastRateUsMessageShowTime", &M::LastRateUsMessageShowTime, never},
        {"LastMaintenancePopupTime", &M::LastMaintenancePopupTime},
        {"CreateDate", &M::CreateDate},
        {"LastBattleTimesUtcString", &M::LastUtcBattleTimes},
        {"CurrentCameraType", &M::CurrentCameraType, {.Absent = CameraInputType::First}},
        {"CurrentControlType", &M::CurrentControlType, {.Absent = InputType::Third}},
        {"AndroidLocalNotifications", &M::LocalNotificationIdentifiers},
        {"ViewedNews", &M::ViewedNews},
        {"ViewedNewsNotifications", &M::ViewedNewsNotifications},
        {"PendingAccountRates", &M::PendingAccountRates, {.ResetAccountData = {{}}}},
        {"NewCardsViewedDay", &M::NewCardsViewedDay, never},
        {"CurrentGroupChannelId", &M::CurrentGroupChannelId, {.Reset = -1, .ResetAccountData = -1}},
        {"LastGroupChannelMessageId", &M::LastGroupChannelMessageId, {.Reset = -1, .ResetAccountData = -1}},
        {"ObsceneCensorEnabled", &M::m_obsceneCensorEnabled, {.Absent = true}},
        {"BloodEnabled", &M::BloodEnabled, {.Absent = true}},
        {"LastViewedApplicationVersion", &M::LastViewedApplicationVersion, {.ResetAccountData = ""}},
        {"ClosedChallenges", &M::ClosedChallenges, {.ResetAccountData = {{}}}},
        {"FirstRun", &M::IsNeedSendDeviceInfo, {.Reset = true}},
        {"ViewedActiveChallenges", &M::ViewedActiveChallenges, {.ResetAccountData = {{}}}},
        {"IsAcceptPrivacyPolicySent", &M::IsAcceptPrivacyPolicySent},
        {"IsKnorrMaterialsOpened", &M::IsKnorrMaterialsOpened, {.ResetAccountData = false}},
        {"IsKnorrRunesOpened", &M::IsKnorrRunesOpened, {.ResetAccountData = false}},
        {"IsKnorrCardsOpened", &M::IsKnorrCardsOpened, {.ResetAccountData = false}},
        {"KnorrEquipmentAssortmentLastRefresh", &M::KnorrEquipmentAssortmentLastRefresh, never},
        {"KnorrGlyphsAssortmentLastRefresh", &M::KnorrGlyphsAssortmentLastRefresh, never},
        {"IsGoldSpent", &M::IsGoldSpent},
        {"JoystickPanelVariant", &M::JoystickPanelVariant},
        {"SelectedBattleHosts", &M::SelectedBattleHosts},
        {"UseBestAvailableCluster", &M::UseBestAvailableCluster, {.Absent = true}},
        {"BattlePassLastViewedAvailableLevel", &M::BattlePassLastViewedAvailableLevel, {.ResetAccountData = 0}},
        {"BattlePassLastViewedSeason", &M::BattlePassLastViewedSeason, {.ResetAccountData = 0}},
        {"AccountExtra", &M::AccountExtra, {.ResetAccountData = ZR_Core::AccountExtra()}},
    };
    return table;
}

// The text of the enumeration value is part of the stored key, so renaming an arena loses its
// stored flag.
static std::string AdviceKey(ArenaType arena) { return "LoadingBattleAdviceWasGeneric" + base::EnumText(arena); }

void MiscSettings::Load(const BX::Core::IStorage& storage) {
    Table::Get().Load(*this, storage);
    // Goes through all arenas instead of the stored keys, so that the dictionary has an entry for
    // each one afterwards. Save relies on this, as it only writes the entries that exist.
    for (const ArenaType arena : base::EnumValues<ArenaType>())
        LastLoadingBattleAdviceWasGeneric.Set(arena, storage.GetBool(AdviceKey(arena)));
    // Must come last: the events run foreign handlers, which may read other settings of this group
    // and should find them loaded.
    OnValuesReplaced();
}

void MiscSettings::Save(BX::Core::IStorage& storage) const {
    Table::Get().Save(*this, storage);
    for (const auto& [arena, wasGeneric] : LastLoadingBattleAdviceWasGeneric)
        storage.SetBool(AdviceKey(arena), wasGeneric);
}

void MiscSettings::Reset() {
    Table::Get().Reset(*this);
    for (const ArenaType arena : base::EnumValues<ArenaType>()) LastLoadingBattleAdviceWasGeneric.Set(arena, false);
    OnValuesReplaced();
}

// Doesn't need OnValuesReplaced, because neither CreateDate nor the three switches have an account
// value in the table. The advice flags are kept as well.
void MiscSettings::ResetAccountData() { Table::Get().ResetAccountData(*this); }

void MiscSettings::OnValuesReplaced() {
    // The date set here is only in memory until the group is saved.
    if (CreateDate == base::DateTime::MinValue) CreateDate = base::Clock::Device().UtcNow();
    // Passing each field to its own setter changes nothing in the field; it is done for the event,
    // so that listeners learn the value that Load or Reset has written directly.
    SetVillageTitleDisplayEnabled(m_villageTitleDisplayEnabled);
    SetVillageSnowEffectsEnabled(m_villageSnowEffectsEnabled);
    SetObsceneCensorEnabled(m_obsceneCensorEnabled);
}

// The field is set before the event, so that a handler that calls the getter sees the new value.
// The other two setters keep the same order. None of them saves the profile.
void MiscSettings::SetVillageTitleDisplayEnabled(bool isEnabled) {
    m_villageTitleDisplayEnabled = isEnabled;
    EventVillageTitleDisplayChanged.SafeInvoke(isEnabled);
}
void MiscSettings::SetVillageSnowEffectsEnabled(bool isEnabled) {
    m_villageSnowEffectsEnabled = isEnabled;
    EventVillageSnowEffectsChanged.SafeInvoke(isEnabled);
}
void MiscSettings::SetObsceneCensorEnabled(bool isEnabled) {
    m_obsceneCensorEnabled = isEnabled;
    EventObsceneCensorEnabledChanged.SafeInvoke(isEnabled);
}
