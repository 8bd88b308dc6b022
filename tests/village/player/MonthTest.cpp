/*
 * Plays simulated villages day by day and checks that nothing gets lost, that there is something
 * left to buy, that each action happens sooner or later, and that a saved village goes on exactly
 * as the original. ErrorLog and ItemTracker listen to events while the days pass; the functions
 * for purchases and prices look at the village afterwards. Random numbers are seeded before a
 * village is made, so a run can be repeated with the same SEED. The last test fills a village and
 * measures the memory and time that a frame takes.
 */
#include "Clocks.h"
#include "EnvironmentNumber.h"
#include "core/utils/RandomUtils.h"
#include "logging/Logger.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/VillageMetascore.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/player/SameVillage.h"
#include "village/player/SimulatedVillage.h"
#include "village/session/SeasonControllers.h"
#include "village/tasks/TaskController.h"

#include <sanitizer/allocator_interface.h>

// Complete days of a village: ten battles each, and random actions in between. SEED in the environment changes them.

namespace {

using namespace std::chrono_literals;
using BX::Core::LogType;
using BX::Core::RandomUtils;
using testing::Each;
using testing::Ge;
using testing::IsEmpty;
using ZR_Core::Managers::BalanceManager;

/// Collects the errors that the game logs.
class ErrorLog {
public:
    // The handler holds a pointer to this object, so a log must stay where it was created.
    ErrorLog() {
        m_subscriptions.Add(BX::Core::Logger::EventLog, [this](LogType type, const std::string&, const auto& message) {
            // The message becomes text at once, and warnings and plain messages are skipped.
            if (type == LogType::Error || type == LogType::Assert) Lines.Add(message.ToString());
        });
    }
    BXList<std::string> Lines;

private:
    // Declared after Lines and therefore destroyed before it, so the handler doesn't outlive the
    // list that it fills.
    Subscriptions m_subscriptions;
};

// ---- No losses

/// Returns the values that must never be negative.
BXList<int32_t> GetCounts(const SimulatedVillage& simulation) {
    const VillageController& owner = simulation.Owner;
    // A failed check reports only the position of the value, so the order helps to find it: 0 is
    // silver, 5 the daily task changes, 7 the trophies. Materials start at 8.
    BXList<int32_t> counts{owner.Silver(),
                           owner.Gold(),
                           owner.VIPPoints(),
                           owner.Knorr().MaterialsSackCount(),
                           owner.Knorr().RunesSackCount(),
                           owner.CountChangeDailyTask,
                           owner.InventoryEquip->ReservedSlots(),
                           simulation.Village.LeagueController().Trophies()};
    for (const auto& material : owner.InventoryJunk->Materials()) counts.Add(material->Count());
    for (const auto& rune : owner.InventoryJunk->Runes()) counts.Add(rune->Count());
    for (const auto& [type, glyph] : owner.InventoryJunk->Glyphs()) counts.Add(glyph->Count());
    for (const auto& [id, hero] : owner.Arsenal().Characters()) {
        counts.Add(hero->CanIncreaseParamsCount);
        counts.Add(hero->CurThrowDicesAttemptsCount);
    }
    return counts;
}

/// Tracks each item from its creation to its end.
class ItemTracker {
public:
    explicit ItemTracker(VillageController& owner) : m_items(*owner.InventoryEquip), m_knownItems(GetItemIds()) {
        // Events update the known IDs one by one, independently of the collections in the game.
        // Check() then compares both accounts.
        m_subscriptions.Add(m_items.EventItemAdded,
                            [this](const EquipmentItemDesc& item) { m_knownItems.insert(item.DBID); });
        m_subscriptions.Add(m_items.EventItemDestroyed,
                            [this](const EquipmentItemDesc& item) { m_knownItems.erase(item.DBID); });
        // Heroes come and go with their equipment.
        m_subscriptions.Add(owner.Arsenal().EventCharacterAdded,
                            [this](const auto&...) { m_knownItems = GetItemIds(); });
        m_subscriptions.Add(owner.Arsenal().EventCharacterRemoved,
                            [this](const auto&...) { m_knownItems = GetItemIds(); });
    }
    /// Checks that each item is in exactly one place, and that heroes only wear their own items.
    void Check() const {
        // An item that is in the inventory and also worn counts twice: {7, 7} differs from the
        // known {7}. A plain set would hide this.
        EXPECT_EQ(GetItemIds(), m_knownItems);
        // Shared by all heroes in the loop, so the insertion fails for the second hero who wears
        // the same item.
        std::set<int32_t> wornItems;
        for (const auto& [hero, equipment] : m_items.Equipment()) {
            const auto ids = equipment.GetEquipmentItemsIDs();
            for (const int32_t id : std::set(ids.begin(), ids.end())) { // a single weapon is in the slots of both hands
                EXPECT_TRUE(m_items.HasEquippedItem(id)) << id;
                EXPECT_TRUE(wornItems.insert(id).second) << id;
            }
        }
    }

private:
    // Merges the items in the inventory with the worn ones and keeps duplicates.
    std::multiset<int32_t> GetItemIds() const {
        std::multiset<int32_t> ids;
        for (const auto* items : {&m_items.Inventory(), &m_items.EquipmentItems()})
            for (const auto& [id, item] : *items) ids.insert(id);
        return ids;
    }

    // Must stay above m_knownItems: members are initialized in the order of declaration, and
    // GetItemIds() already reads this one.
    InventoryEquip& m_items;
    std::multiset<int32_t> m_knownItems;
    Subscriptions m_subscriptions;
};

// ---- New things to buy

/// All other buildings have levels, too, but no screen offers their upgrades.
bool HasUpgradeScreen(VillageBuildingType type) {
    using enum VillageBuildingType;
    return type == GreatHall || type == Smithy || type == Shrine || type == Drakkar;
}

/// Returns the next things that the player could buy for silver, with their prices.
BXDictionary<std::string, int32_t> FindNextPurchases(const VillageController& owner) {
    const auto& balance = BalanceManager::Instance();
    BXDictionary<std::string, int32_t> purchases;
    for (const auto& [type, building] : owner.VillageBuildingsController->Buildings()) {
        // The record for a level describes the step to the next one: a building at level 3 uses
        // record 3 and is listed as "4". At the highest level there is none.
        const auto upgrade = balance.GetBuildingUpgradeDesc(type, building->Level());
        if (upgrade && HasUpgradeScreen(type))
            purchases.Add(base::Format("{0} {1}", type, building->Level() + 1), upgrade->Cost);
    }
    // The test remembers purchases by these names, so each must be unique and stay the same from
    // day to day; type, ID and rank see to that.
    for (const auto& recipe : owner.Smithy().Recipes())
        purchases.Add(base::Format("{0} {1} of rank {2}", recipe->ItemType, recipe->ID, recipe->Rank),
                      balance.GetCraftingCost(*recipe, /*reforging*/ false));
    for (const auto& head : balance.DrakkarHeads)
        if (head->CostResourceType == ResourceType::Silver && !owner.Knorr().IsHeadOwned(*head))
            purchases.Add(base::Format("Head {0}", head->Type), head->Cost);
    return purchases;
}

// Compares by recipe, so any item made from it counts, whichever copy the hero wears.
bool IsWearing(const VillageController& owner, int32_t hero, int32_t recipe) {
    return std::ranges::any_of(owner.InventoryEquip->GetCharacterEquipment(hero).GetEquipmentItemsIDs(),
                               [&](int32_t item) { return owner.InventoryEquip->GetItem(item)->BalanceID == recipe; });
}

/// Returns the price of everything that the player doesn't have yet: the remaining building levels, figureheads, and
/// the best equipment for each hero.
int64_t GetRemainingPrice(const VillageController& owner) {
    const auto& balance = BalanceManager::Instance();
    // 64 bits, as the price of everything for all heroes together may exceed the range of a single
    // price.
    int64_t sum = 0;
    // The current level's record is still unpaid, hence >=. With records 1 to 5 and a building at
    // level 3, the records 3, 4 and 5 are added.
    for (const auto& [type, upgrades] : balance.VillageBuildingUpgrades)
        for (const auto& upgrade : upgrades)
            if (HasUpgradeScreen(type) && upgrade->Level >= owner.VillageBuildingsController->GetBuilding(type).Level())
                sum += upgrade->Cost;
    for (const auto& head : balance.DrakkarHeads)
        if (head->CostResourceType == ResourceType::Silver && !owner.Knorr().IsHeadOwned(*head)) sum += head->Cost;
    // Counted per hero: two heroes who can use the same recipe need an item each. Ranks start at
    // 1, so the best one equals their number. Items that merely lie in the inventory don't lower
    // the price.
    for (const auto& [hero, desc] : owner.Arsenal().Characters())
        for (const auto& [id, recipe] : balance.CraftingRecipes)
            if (recipe->Rank == balance.Ranks.Count() && !IsWearing(owner, hero, id) &&
                HasAnyFlag(recipe->CharacterViewTypes, ToCharacterViewTypeFlag(desc->Type)))
                sum += balance.GetCraftingCost(*recipe, /*reforging*/ false);
    return sum;
}

/// Prints what the player owns after some days, how much silver they have earned a day since the last line, and which
/// new things they could buy from these earnings.
void PrintLine(int32_t day, const SimulatedVillage& simulation, int32_t earned,
               const BXList<std::string>& newPurchases) {
    const VillageController& owner = simulation.Owner;
    std::string levels;
    for (const auto& [type, building] : owner.VillageBuildingsController->Buildings())
        levels += " " + base::ToText(building->Level());
    // Both stay 0 if there are no heroes or nobody wears anything. The rank covers worn items
    // only.
    int32_t bestLevel = 0, rank = 0;
    for (const auto& [id, desc] : owner.Arsenal().Characters()) bestLevel = std::max(bestLevel, desc->Level());
    for (const auto& [id, item] : owner.InventoryEquip->EquipmentItems())
        rank = std::max(rank, BalanceManager::Instance().AllRecipes[item->BalanceID]->Rank);
    // The columns must match the heading that the test prints before its first day.
    std::cout << day << " | " << owner.Level() << " | " << simulation.Village.LeagueController().Trophies() << " | "
              << earned << " | " << owner.Silver() << " | " << owner.Gold() << " |" << levels << " | "
              << owner.Arsenal().TotalCharactersCount() << " (" << bestLevel << ") | " << rank << " | "
              << MetascoreOf(owner, owner.Arsenal().DrakkarCharacters().Values()) << " | " << GetRemainingPrice(owner)
              << " | " << newPurchases.size() << ", such as " << (newPurchases.empty() ? "" : newPurchases[0]) << "\n";
}

/// DAYS=360 plays a year, and WINS=20 plays as a player who wins one battle in five.
TEST(Month, AlwaysHasSomethingNew) {
    // CPU time of this thread, so waiting for a busy machine doesn't count towards the limit at
    // the end.
    const double begin = ThreadCpuSeconds();
    RandomUtils::Seed(uint32_t(EnvironmentNumber("SEED", 1)));
    const TestVillage idleVillage; // installs the test's clock before MakeNewPlayer reads the date
    // Created before the village, so that errors from its setup are caught, too.
    const ErrorLog errors;
    SimulatedVillage simulation(SimulatedVillage::MakeNewPlayer());
    const ItemTracker items(simulation.Owner);
    std::set<std::string> knownPurchases;
    int32_t earned = 0, lastDay = 0, today = 0, lastPurchase = 0;
    // Adds up income and ignores spending: +300 and then -200 leaves 300 earned. Any spending also
    // marks today as the day of the last purchase.
    simulation.Owner.EventSilverChanged += [&](int32_t, int32_t change, const auto&) {
        earned += std::max(change, 0);
        if (change < 0) lastPurchase = today;
    };
    std::cout << "day | level | trophies | silver a day | silver | gold | buildings | heroes (best) | items | might | "
                 "price of the rest | new in reach\n";
    for (int32_t day = 1; day <= EnvironmentNumber("DAYS", 30); ++day) {
        SCOPED_TRACE(day);
        // The handler above reads this during PlayDay, so it has to be set first.
        today = day;
        simulation.PlayDay();
        // With the last purchase on day 7, day 10 still passes and day 11 fails. As the count
        // starts at 0, the first purchase is due by day 3.
        EXPECT_LE(day - lastPurchase, 3) << "there is nothing to buy"; // the player spends money every third day
        EXPECT_THAT(GetCounts(simulation), Each(Ge(0)));
        items.Check();
        // Between these days, earnings keep adding up for the next line.
        if (!std::set{1, 3, 7, 14}.contains(day) && day % 30 != 0) continue;
        BXList<std::string> newPurchases;
        // Compares prices with the earnings since the last line, not with the silver in hand. A
        // purchase is remembered only once it is affordable, so a dear one can still be new later.
        for (const auto& [purchase, price] : FindNextPurchases(simulation.Owner))
            if (price <= earned && knownPurchases.insert(purchase).second) newPurchases.Add(purchase);
        if (day <= 30) EXPECT_THAT(newPurchases, Not(IsEmpty())); // later, the player saves for known ones
        EXPECT_GT(GetRemainingPrice(simulation.Owner), simulation.Owner.Silver()) << "the player could buy everything";
        // Each exchange returns the old value and stores the new one. With 2000 earned between
        // days 3 and 7, this prints 2000 / (7 - 3) = 500 and starts again from 0 and day 7.
        PrintLine(day, simulation, std::exchange(earned, 0) / (day - std::exchange(lastDay, day)), newPurchases);
    }
    EXPECT_THAT(errors.Lines, IsEmpty());
    EXPECT_LT(ThreadCpuSeconds() - begin, 10);
}

/// By chance, an action may be impossible for 100 days, but hardly ever in three villages.
TEST(Month, RichPlayersCanDoEverything) {
    const auto wasNeverDone = [](const auto& action) {
        const auto& [name, count] = action;
        return count == 0;
    };
    std::map<std::string, int32_t> actionCounts;
    // The first village needs its own condition, because any_of is false for the still empty map.
    // Another one follows only if some action is missing, up to three in total.
    for (int32_t village = 0; village == 0 || (village < 3 && std::ranges::any_of(actionCounts, wasNeverDone));
         ++village) {
        // Another seed for each village; with the same one, they would repeat the same choices.
        RandomUtils::Seed(uint32_t(EnvironmentNumber("SEED", 1) + village));
        SimulatedVillage simulation(SimulatedVillage::MakeNewPlayer());
        // Ends as soon as each action has been done once, or after 100 days.
        for (int32_t day = 0;
             day == 0 || (day < 100 && std::ranges::any_of(simulation.Player.GetActionCounts(), wasNeverDone)); ++day) {
            // Fresh money every day, so that a lack of it isn't the reason why an action is left
            // out.
            simulation.Owner.ChangeResourceCount(ResourceType::Silver, 100'000, {});
            simulation.Owner.ChangeResourceCount(ResourceType::Premium, 10'000, {});
            simulation.PlayDay();
        }
        // Zeros are added as well, which creates an entry for an action that wasn't done.
        // Otherwise the final check would not see it.
        for (const auto& [action, count] : simulation.Player.GetActionCounts()) actionCounts[action] += count;
    }
    for (const auto& [action, count] : actionCounts) EXPECT_GT(count, 0) << action;
}

/// Plays each day twice from the same state: first without a new login, then after one.
TEST(Month, CanContinueFromAnyMoment) {
    const TestVillage idleVillage; // installs the test's clock before MakeNewPlayer reads the date
    RandomUtils::Seed(uint32_t(EnvironmentNumber("SEED", 1)));
    auto simulation = std::make_unique<SimulatedVillage>(SimulatedVillage::MakeNewPlayer());
    for (int32_t login = 0; login < 5; ++login) {
        simulation->PlayDay();
        // Moves the save away from the end of a day: 40 actions, 7 minutes apart, take 4 hours and
        // 40 minutes.
        for (int32_t i = RandomUtils::GetRandomNumber(0, 40); i > 0; --i) {
            simulation->Player.DoRandomAction();
            simulation->AdvanceTime(7min);
        }
        const VillageSessionDesc stored = simulation->Village.Save();
        // Handed to the new village's host, so that it goes on numbering from the same point.
        // Otherwise the IDs in the two records would differ.
        const int32_t lastID = simulation->Host.LastID();
        const auto playAndRecordDay = [&] {
            std::vector<std::string> steps;
            simulation->OnAction = [&] { steps.push_back(base::RecordText(simulation->Village.Save())); };
            // Both runs of a day get the same seed and so make the same random choices; any
            // difference then comes from the login.
            RandomUtils::Seed(login);
            simulation->PlayDay();
            // The callback refers to the local list, which is gone after the return, so it must
            // not stay installed.
            simulation->OnAction = [] {};
            return steps;
        };
        const auto expected = playAndRecordDay();
        // Undoes the day that the first run has just played; the second has to start at the moment
        // of the save.
        idleVillage.Environment->Clock.Advance(-24h);
        simulation = std::make_unique<SimulatedVillage>(stored, lastID);
        const auto steps = playAndRecordDay();
        // The number of steps before the first difference: 2 if the third one differs. It equals
        // the number of steps if none does.
        const size_t firstDifference = std::ranges::mismatch(steps, expected).in1 - steps.begin();
        if (firstDifference == steps.size()) continue;
        const auto [foundText, wantedText] = FindFirstDifference(steps[firstDifference], expected[firstDifference]);
        // Ends the test here, since later days would build on a village that has already gone
        // astray.
        FAIL() << "login " << login << ", step " << firstDifference << "\n"
               << foundText << "\ninstead of\n"
               << wantedText;
    }
}

// Works on its own copy, so the recipe in the balance keeps its material. The recipe needs at
// least one material.
RecipeDesc WithTrashMaterial(RecipeDesc recipe) {
    recipe.Materials[0].Quality = MaterialQuality::Trash; // normally chosen by the player
    return recipe;
}

// One counter per thread: allocations by other threads don't disturb the measurement.
thread_local int32_t AllocationCount = 0;

/// Every possible upgrade is running, all smiths are working, and there are 40 tasks and 100 items.
TEST(FullVillage, NeedsNoAllocationsAndHardlyAnyTime) {
    SimulatedVillage simulation(SimulatedVillage::MakeNewPlayer());
    VillageController& owner = simulation.Owner;
    simulation.Host.Tick();
    // Pays for all the forging and upgrades below.
    owner.ChangeResourceCount(ResourceType::Silver, 10'000'000, {});
    Smithy& smithy = owner.Smithy();
    // Raises the limit to one process for each smith in the balance, and the loop then uses all of
    // them.
    smithy.MaxProcessesCount = BalanceManager::Instance().SmithCosts.Count();
    for (int32_t i = 0; i < smithy.MaxProcessesCount; ++i)
        smithy.StartProductionProcess(WithTrashMaterial(*smithy.Recipes()[0]), simulation.Village.Environment->UtcNow(),
                                      /*discount*/ 0);
    // Buildings at their highest level have no record and are left out.
    for (const auto& [type, building] : owner.VillageBuildingsController->Buildings())
        if (BalanceManager::Instance().GetBuildingUpgradeDesc(type, building->Level())) building->StartUpgrade();
    for (int32_t id = 1; id <= 100; ++id) {
        EquipmentItemDesc item;
        item.DBID = id;
        item.BalanceID = 20;
        owner.InventoryEquip->AddUnequippedItemToInventory(item, /*usesReservedSlot*/ false);
    }
    TaskController& tasks = *simulation.Village.TaskController;
    simulation.Village.Tick();
    // Adds tasks that aren't there yet until there are 40 general ones; the size is checked again
    // before each.
    for (const auto& [id, desc] : BalanceManager::Instance().GeneralTaskDescs)
        if (tasks.GeneralTasks().size() < 40 && !tasks.GeneralTasks().ContainsKey(id))
            tasks.CreateTask(tasks.CreateProgress(*desc, /*premium*/ false));
    // Lets the village take in the new tasks now, so that this work doesn't fall into the measured
    // frames.
    simulation.Village.Tick();
    EXPECT_GE(tasks.GeneralTasks().size() + tasks.DailyTasks().size(), 40);

    // Static, because installed hooks can't be removed: if the test is repeated in the same
    // process, a second pair would count each allocation twice.
    static const int installed = __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, size_t) { ++AllocationCount; }, [](const volatile void*) {});
    // Without a working hook, the counter would stay at 0 and the check for allocations would pass
    // without having measured anything.
    ASSERT_GT(installed, 0);
    // Forgets the allocations of the setup; from here on, only the frames count.
    AllocationCount = 0;
    auto shortest = std::chrono::steady_clock::duration::max();
    for (int32_t frame = 0; frame < 100; ++frame) {
        const auto begin = std::chrono::steady_clock::now();
        simulation.Village.AdvanceTime(16ms);
        // Takes the fastest of 100 frames, since interruptions by other programs can only make a
        // frame longer. A slow first frame doesn't matter, either.
        shortest = std::min(shortest, std::chrono::steady_clock::now() - begin);
    }
    EXPECT_EQ(AllocationCount, 0);
    EXPECT_LE(shortest, 50us);
}

}
