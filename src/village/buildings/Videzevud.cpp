/*
 * Keeps the row of chests, the points that unlock them and the end of premium time. Points and new
 * contents both end in UpdateChestsState, which turns locked chests into closed ones and tells
 * listeners. Tick drives the clock: it reports the end of premium time once and replaces the
 * chests when their time is over. After SubscribeOnEvents, changes of league and progress in the
 * tutorial go through Regenerate, which decides chest by chest what is kept.
 */
#include "village/buildings/Videzevud.h"

#include "game/balance/BalanceManager.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/VillageController.h"
#include "village/session/Amounts.h"
#include "village/session/Calendar.h"
#include "village/session/GameTime.h"
#include "village/session/SeasonControllers.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageSessionBase.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

using ZR_Core::Managers::BalanceManager;

void Videzevud::Init(const VillageBuildingDesc& desc, ::VillageController& controller) {
    VillageBuilding::Init(desc, controller);
    const auto& videzevud = static_cast<const VidezevudDesc&>(desc);
    m_allChests = videzevud.AllChests;
    m_countOpenPoints = videzevud.CountPoints;
    m_premiumAccountEndTime = videzevud.PremiumAccountEndTime;
    // Premium time that ran out before loading counts as already reported, so Tick doesn't
    // announce its end again.
    m_isPremiumExpirationEventInvoked = !IsPremiumAccount();
    // Saved points may already reach a threshold of the current balance, so chests can unlock
    // right here.
    UpdateChestsState();
    EventPremiumAccountStatusUpdated.SafeInvoke(IsPremiumAccount(), m_premiumAccountEndTime);
}

void Videzevud::DeInit() {
    // The handlers reach the session through VillageController(), so they are dropped before the
    // base class shuts down.
    UnsubscribeFromEvents();
    VillageBuilding::DeInit();
}

// The finish time of the offerings belongs to the village controller and isn't written here. The
// previous league isn't saved either.
void Videzevud::Pack(VillageBuildingDesc& desc) const {
    VillageBuilding::Pack(desc);
    auto& videzevud = static_cast<VidezevudDesc&>(desc);
    videzevud.AllChests = m_allChests;
    videzevud.CountPoints = m_countOpenPoints;
    videzevud.PremiumAccountEndTime = m_premiumAccountEndTime;
}

void Videzevud::Tick() {
    VillageBuilding::Tick();
    // The flag limits the event to one per premium period. Without it, each tick after the end
    // would raise it again.
    if (!m_isPremiumExpirationEventInvoked && !IsPremiumAccount()) {
        m_isPremiumExpirationEventInvoked = true;
        EventPremiumAccountStatusUpdated.SafeInvoke(false, m_premiumAccountEndTime);
    }
    // Generating new chests also moves the finish time, which keeps this from running again on the
    // next tick.
    if (VidezevudOfferingsFinishTime() < GameTime()) TimeForGenerateNewChests();
}

// ---- Chests

base::DateTime Videzevud::VidezevudOfferingsFinishTime() const {
    return VillageController().VidezevudOfferingsFinishTime;
}
void Videzevud::SetVidezevudOfferingsFinishTime(base::DateTime time) {
    VillageController().VidezevudOfferingsFinishTime = time;
}

bool Videzevud::HasLockedChests() const {
    // Compares points with the thresholds and ignores the chests' own states. With thresholds 2, 5
    // and 9, for example, 5 points give true because of the 9.
    return std::ranges::any_of(Rules().PointsForOpenChests,
                               [this](int32_t points) { return m_countOpenPoints < points; });
}

int32_t Videzevud::PointsUntilNextUnlocked() const {
    const auto* locked = m_allChests.Find(IsLocked);
    if (!locked) return 0;
    const auto index = locked - m_allChests.begin();
    // The balance may have fewer thresholds than there are saved chests, and then there is nothing
    // to count towards.
    if (index >= Rules().PointsForOpenChests.Count()) return 0;
    // With a threshold of 9 and 5 points, the result is 4. The lower bound covers a locked chest
    // whose threshold has been reached but which hasn't been updated yet.
    return std::max(Rules().PointsForOpenChests[index] - m_countOpenPoints, 0);
}

const VidezevudChest& Videzevud::GetFirstReadyForOpenElseLastChest() const {
    // The count serves as "none found", since valid levels are below it. The level found is then
    // used as an index, which relies on the chests lying in order of level from 0.
    int32_t first = m_allChests.Count();
    for (const VidezevudChest& chest : m_allChests)
        if (!IsOpened(chest)) first = std::min(first, chest.Level);
    return first < m_allChests.Count() ? m_allChests[first] : m_allChests.Last();
}

void Videzevud::UpdateChestsState() {
    const auto& points = Rules().PointsForOpenChests;
    for (int32_t i = 0; i < std::min(m_allChests.Count(), points.Count()); ++i) { // a newer balance may have fewer
        // Only locked chests change, so an opened one never goes back to closed. With thresholds
        // 2, 5 and 9 and 5 points, chests 0 and 1 unlock and chest 2 stays locked.
        if (m_countOpenPoints < points[i] || !IsLocked(m_allChests[i])) continue;
        m_allChests[i].State = ChestState::Closed;
        EventChestUnlocked.SafeInvoke(m_allChests[i]);
    }
    EventChestsStateUpdated.SafeInvoke();
}

void Videzevud::AddChestOpenPoints(int32_t value) {
    m_countOpenPoints = SaturatingAdd(m_countOpenPoints, value);
    UpdateChestsState();
}

// Only marks the chest. CollectChestContent pays it out and in turn leaves the state alone, so the
// two calls belong together.
void Videzevud::OpenChest(int32_t chestLevel) {
    const auto matches = [chestLevel](const VidezevudChest& chest) { return chest.Level == chestLevel; };
    // This check also guarantees that Find below returns a chest and not null.
    if (std::ranges::count_if(m_allChests, matches) != 1)
        throw base::InvalidOperationException("There isn't exactly one chest of the level " + base::ToText(chestLevel) +
                                              ".");
    m_allChests.Find(matches)->State = ChestState::Opened;
    EventChestsStateUpdated.SafeInvoke();
}

void Videzevud::CollectChestContent(const VidezevudChest& chest) {
    const auto give = [&](ResourceType currency, int32_t count) {
        // Levels count from 0 but the reported number counts from 1, so level 0 is reported as
        // "1".
        VillageController().ChangeResourceCount(currency, count, ResourceChangeReason::OpenChest, "Daily",
                                                base::ToText(chest.Level + 1));
    };
    give(ResourceType::Silver, chest.Silver);
    give(ResourceType::Premium, chest.Gold);
    // Sacks aren't opened here. They are added to those that Knorr already holds.
    Knorr& knorr = VillageController().Knorr();
    knorr.SetMaterialsSackCount(SaturatingAdd(knorr.MaterialsSackCount(), chest.MaterialsSackCount));
    knorr.SetRunesSackCount(SaturatingAdd(knorr.RunesSackCount(), chest.RunesSackCount));
    EventChestCollected.SafeInvoke(chest);
}

void Videzevud::SyncChestsState(const BXList<VidezevudChest>& chests, int32_t countPoints,
                                base::TimeSpan untilNextGenerationTime) {
    m_allChests = chests;
    m_countOpenPoints = countPoints;
    // The host sends the time left, not a date, so the end is computed from the local game time: 2
    // hours left at 10:00 gives 12:00.
    SetVidezevudOfferingsFinishTime(GameTime() + untilNextGenerationTime);
    UpdateChestsState();
}

// ---- New chests

static int32_t LeagueNumberOf(const VillageController& owner) {
    return owner.Session.LeagueController().LeagueNumber();
}

VidezevudChest Videzevud::GenerateNextChest(int32_t chestLevel, int32_t leagueNumber, bool canGenerateMaterials,
                                            bool canGenerateRunes) {
    // Both numbers are used directly as indexes, so the league and the level must exist in the
    // balance.
    const VidezevudChestRandomDesc& content = Rules().ChestsDesc[leagueNumber][chestLevel];
    // The flags affect only the sacks; silver and gold are given regardless. State isn't set, so
    // it takes its default.
    return {.MaterialsSackCount = canGenerateMaterials ? content.MaterialSacks : 0,
            .RunesSackCount = canGenerateRunes ? content.RuneSacks : 0,
            .Silver = content.Silver,
            .Gold = content.Gold,
            .Level = chestLevel,
            .League = leagueNumber};
}

void Videzevud::TimeForGenerateNewChests() {
    // Listeners must hear of expired chests before the new ones overwrite them. Locked, opened and
    // inactive chests aren't reported.
    for (const VidezevudChest& chest : m_allChests)
        if (CanOpen(chest)) EventUnopenedChestExpired.SafeInvoke(chest);
    SetVidezevudOfferingsFinishTime(NextTimeOfDay(GameTime(), Rules().ChestsUpdateTime));
    // Must come before the regeneration, which ends in UpdateChestsState. The old points would
    // otherwise unlock the new chests at once.
    m_countOpenPoints = 0;
    RegenerateChests(0, /*needSaveChestState*/ false);
}

void Videzevud::RegenerateChests(int32_t firstChestIndex, bool needSaveChestState) {
    Regenerate(firstChestIndex, needSaveChestState, /*needSaveOpenedChests*/ false);
}

// Overwrites chests from the given index up to the balance's maximum and adds those that don't
// exist yet. The index must not exceed the current count, or an added chest would lie at an index
// different from its level.
void Videzevud::Regenerate(int32_t firstChestIndex, bool needSaveChestState, bool needSaveOpenedChests) {
    const TutorialController& tutorial = *VillageController().Session.TutorialController;
    const bool canGenerateMaterials = tutorial.IsBuildingEarned(VillageBuildingType::Smithy);
    const bool canGenerateRunes = tutorial.IsBuildingEarned(VillageBuildingType::Shrine);
    for (int32_t level = firstChestIndex; level < Rules().MaxChestsCount; ++level) {
        VidezevudChest chest =
            GenerateNextChest(level, LeagueNumberOf(VillageController()), canGenerateMaterials, canGenerateRunes);
        if (level >= m_allChests.Count()) {
            m_allChests.Add(chest);
            continue;
        }
        VidezevudChest& old = m_allChests[level];
        // An opened chest is skipped entirely, so it keeps its contents as well as its state.
        if (needSaveOpenedChests && IsOpened(old)) continue;
        // Carries the old state over to the new contents, so a closed chest stays closed and isn't
        // announced as unlocked again.
        if (needSaveChestState) chest.State = old.State;
        old = chest;
    }
    UpdateChestsState();
}

bool Videzevud::NeedRegenerate(int32_t& chestIndex) const {
    const auto* closed = m_allChests.Find(IsClosed);
    chestIndex = closed ? static_cast<int32_t>(closed - m_allChests.begin()) : 0;
    return closed != nullptr;
}

void Videzevud::SubscribeOnEvents() {
    const VillageSessionBase& session = VillageController().Session;
    // The subscriptions last until UnsubscribeFromEvents, which DeInit calls.
    m_subscriptions.Add(VillageController().EventBattlePointsChanged, Method<&Videzevud::OnBattlePointsChanged>(this));
    m_subscriptions.Add(session.TutorialController->EventPackageFinished,
                        Method<&Videzevud::OnTutorialPackageFinished>(this));
    m_subscriptions.Add(session.TaskController->EventTaskCompleted,
                        [this](const Tasks::Task& task) { OnTaskCompleted(task.ID()); });
    m_subscriptions.Add(session.LeagueController().EventTrophiesChanged, Method<&Videzevud::OnTrophiesChanged>(this));
}

// Needed after loading too, because the previous league starts at 0 and isn't saved. In league 3,
// the first check would otherwise take 0 to 3 for a change.
void Videzevud::SyncLeagueNumber() { m_prevLeagueNumber = LeagueNumberOf(VillageController()); }

/// Opened chests have been paid out, so they stay as they are.
void Videzevud::CheckLeagueChange() {
    const int32_t league = LeagueNumberOf(VillageController());
    // Stores the new league and compares the old one in a single step. The change therefore counts
    // as handled even if no chest is closed and nothing is regenerated.
    if (std::exchange(m_prevLeagueNumber, league) == league) return;
    if (int32_t first = 0; NeedRegenerate(first))
        Regenerate(first, /*needSaveChestState*/ false, /*needSaveOpenedChests*/ true);
}

void Videzevud::OnTutorialPackageFinished(int32_t packageID) {
    const auto opens = [packageID](VillageBuildingType building) {
        return BalanceManager::Instance().GetTutorialPackageIdForOpen(building) == packageID;
    };
    // Regenerate asks the tutorial again which buildings are earned, so chests that aren't opened
    // can gain sacks while keeping their state.
    if (opens(VillageBuildingType::Shrine) || opens(VillageBuildingType::Smithy))
        Regenerate(0, /*needSaveChestState*/ true, /*needSaveOpenedChests*/ true);
}

/// Puts sacks into the chests as soon as the player has completed the task for the smithy or the shrine. The lesson
/// that opens the building would be too late, since players may have opened a chest by then.
void Videzevud::OnTaskCompleted(int32_t taskID) {
    const auto isRequiredFor = [taskID](VillageBuildingType building) {
        const auto package = BalanceManager::Instance().GetTutorialPackageForOpen(building);
        // A building may have no tutorial package, and then no task counts as required for it.
        return package && package->RequiredTask == taskID;
    };
    if (!isRequiredFor(VillageBuildingType::Shrine) && !isRequiredFor(VillageBuildingType::Smithy)) return;
    Regenerate(0, /*needSaveChestState*/ true, /*needSaveOpenedChests*/ true);
    // Raised last, so that listeners already find the new contents in the chests.
    EventSacksAdded.SafeInvoke();
}

// ---- Premium time

bool Videzevud::IsPremiumAccount() const { return GameTime() <= m_premiumAccountEndTime; }

bool Videzevud::CanBuyPremiumTime(const PremiumAccountPurchaseDesc& offer) const {
    return VillageController().HasResourceCount(ResourceType::Premium, offer.Cost);
}
void Videzevud::PurchasePremiumAccountTime(int32_t hoursCount) {
    // Hours are added to the current end while premium time is running: 24 hours bought with 10
    // left give 34. After it has ended, they count from now.
    const base::DateTime start = IsPremiumAccount() ? m_premiumAccountEndTime : GameTime();
    PurchasePremiumAccountTime(start.AddHours(hoursCount));
}

// The other overloads end here. The given time replaces the old end, even if it is earlier.
void Videzevud::PurchasePremiumAccountTime(base::DateTime premiumAccountEndTime) {
    m_premiumAccountEndTime = premiumAccountEndTime;
    UpdateChestsState();
    // Rearms the check in Tick, so that the end of the new period is reported too.
    m_isPremiumExpirationEventInvoked = false;
    EventPremiumAccountStatusUpdated.SafeInvoke(IsPremiumAccount(), m_premiumAccountEndTime);
}

void Videzevud::PurchasePremiumAccountTime(const PremiumAccountPurchaseDesc& desc, bool changeMoney) {
    // Without `changeMoney`, the hours are granted and the purchase is announced, but nothing is
    // charged. Asking CanBuyPremiumTime first is left to the caller.
    if (changeMoney)
        VillageController().ChangeResourceCount(ResourceType::Premium, -desc.Cost, ResourceChangeReason::BuyPremium,
                                                base::ToText(desc.ID), base::ToText(desc.HoursCount));
    PurchasePremiumAccountTime(desc.HoursCount);
    EventPremiumAccountTimeBought.SafeInvoke(desc);
}

// Grants hours without a payment and raises its own event, so listeners can tell a gift from a
// purchase.
void Videzevud::ReceivePremiumAccountTime(int32_t hours) {
    PurchasePremiumAccountTime(hours);
    EventPremiumAccountTimeReceived.SafeInvoke();
}
