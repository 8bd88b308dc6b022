/*
 * Follows a village session from loading to its end and checks what changes its state in between:
 * the player's own actions, actions decided elsewhere, and time. Sessions start from the stored
 * village of TestVillage, whose numbers the expected sums build on. The central check plays the
 * same random actions on a village and on a copy loaded from its save, and compares the two saves
 * as text. External changes go through ProcessAction, which wraps the filled data with the
 * village's own account ID.
 */
#include "core/utils/ITickable.h"
#include "village/TestVillage.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/VillageSessionModuleContainer.h"
#include "village/session/VillageStatisticsController.h"

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using ZR_Core::Managers::BalanceManager;

// These values are the ground for later sums, such as 5000 + 7 silver and a smithy that goes from
// level 1 to 2, so a change to the stored village shows up here first.
TEST(VillageSession, StartsWithTheDataOfTheHost) {
    const TestVillage village;
    EXPECT_EQ(village.PlayerName(), "Ragna");
    EXPECT_EQ(village.VillageController->Silver(), 5000);
    EXPECT_EQ(village.VillageController->Smithy().Level(), 1);
    EXPECT_EQ(village.VillageController->Arsenal().Characters().size(), 11);
}

/// Carries out some random actions of a player.
void PlayRandomly(TestVillage& village, uint32_t seed) {
    // The C++ standard fixes the sequence of std::mt19937, so the same seed repeats the same
    // numbers. The standard's distributions don't promise that across libraries; plain remainders
    // do.
    std::mt19937 random(seed);
    VillageController& owner = *village.VillageController;
    const auto& heroes = owner.Arsenal().Characters();
    for (int32_t step = 0; step < 30; ++step) {
        const uint32_t number = random();
        // One number picks building, hero and action together. With 11 heroes, 53 gives building
        // 53 % 10 = 3, hero 53 % 11 = 9 and action 53 / 16 % 8 = 3, battle points. There must be
        // at least 10 buildings, or std::next runs past the end.
        VillageBuilding& building =
            *std::next(owner.VillageBuildingsController->Buildings().begin(), number % 10)->Value;
        CharacterDesc& hero = *std::next(heroes.begin(), number % heroes.size())->Value;
        switch (number / 16 % 8) {
        case 0: building.IsUpgrading() ? building.CancelUpgrade(/*changeResources*/ true) : void(); break;
        case 1: building.IsUpgradeAvailable() ? building.StartUpgrade() : void(); break;
        case 2: owner.ChangeResourceCount(ResourceType::Silver, 500, ResourceChangeReason::Clan); break;
        case 3: owner.AddBattlePoints(30); break;
        case 4: owner.Arsenal().AddValor(hero.DBID, 20); break;
        case 5: owner.InventoryJunk->AddRunes(RuneType::Legendary, 2); break;
        case 6: owner.VillageStatisticsController->ThrowDice(4); break;
        default: {
            EquipmentItemDesc helmet;
            // The ID must be new for each helmet. Steps stay below 30, so the blocks of 1000 can't
            // overlap: seed 2, step 5 gives 3005.
            helmet.DBID = static_cast<int32_t>(1000 * (seed + 1) + step);
            helmet.BalanceID = 20;
            owner.InventoryEquip->AddUnequippedItemToInventory(helmet, /*usesReservedSlot*/ false);
            owner.InventoryEquip->EquipItem(hero, helmet, CharacterSlotType::Helmet, /*needSave*/ true);
        }
        }
        village.Tick();
    }
}

TEST(VillageSession, ContinuesFromItsSavedState) {
    TestVillage village;
    village.Environment->ChangeBalance(&BalanceManager::GeneralTaskDescs,
                                       [](auto& tasks) { tasks.Clear(); }); // only a host creates tasks
    for (uint32_t seed = 0; seed < 10; ++seed) {
        PlayRandomly(village, 2 * seed);
        // Moves the clock without ticking the village, so work that falls due in these 7 minutes
        // is left for both villages to catch up on alike.
        village.Environment->Clock.Advance(7min);
        TestVillage another(village.Save());
        // Even seeds prepare a state and odd seeds compare: round 3 plays seed 6 on one village,
        // then seed 7 on both.
        for (TestVillage* each : {&village, &another}) PlayRandomly(*each, 2 * seed + 1);
        ASSERT_EQ(base::RecordText(village.Save()), base::RecordText(another.Save())) << seed;
    }
    // Equal saves would prove little if nothing had happened, so at least one smithy upgrade must
    // have finished.
    EXPECT_GT(village.VillageController->Smithy().Level(), 1);
}

TEST(VillageSession, DoesNothingAfterItsEnd) {
    TestVillage village;
    // This upgrade would finish within the hour, as CountActions shows, so it is still pending
    // when the session ends. Calling DeInit() a second time must do no harm either.
    village.VillageController->Smithy().StartUpgrade();
    village.DeInit();
    village.AdvanceTime(1h);
    village.DeInit();
    EXPECT_FALSE(village.IsControllersInited());
}

TEST(VillageSession, NewNamesArePaidForAndChecked) {
    TestVillage village;
    village.VillageController->SetFreeRenameCount(1);
    // A change by card takes neither the free change nor gold, although a price is passed.
    // Afterwards the free change goes first and 50 gold follow: 200 - 50 = 150.
    village.ChangeName("Rune", ResourceType::Premium, 50, /*fromCard*/ true);
    EXPECT_EQ(village.VillageController->FreeRenameCount(), 1);
    village.ChangeName("Rune", ResourceType::Premium, 0, /*fromCard*/ false);  // uses up the free change
    village.ChangeName("Rune", ResourceType::Premium, 50, /*fromCard*/ false); // costs gold
    EXPECT_EQ(village.VillageController->FreeRenameCount(), 0);
    EXPECT_EQ(village.VillageController->Gold(), 150);
    // The comparison with the default name respects case, so "player" is accepted below.
    EXPECT_EQ(village.ValidateChangeName("Player"), TextMessage::CannotSetDefaultName);
    EXPECT_EQ(village.ValidateChangeName("player"), TextMessage::None);
    EXPECT_EQ(village.ValidateChangeName("<b>"), TextMessage::WrongPlayerName);
}

/// A server program can add modules to all of its sessions.
TEST(VillageSession, HasTheModulesOfItsServer) {
    static BXList<std::string> s_calls;
    struct Module : base::Object, BX::Core::IGameSessionModule, BX::Core::ITickable {
        void Init(BX::Core::IGameSession&) override { s_calls.Add("init"); }
        void Tick() override { s_calls.Add("tick"); }
        void DeInit() override { s_calls.Add("end"); }
    };
    // The registration is shared by the sessions of the whole program, so the test has to remove
    // it again, or sessions of later tests would run the module too.
    VillageSessionModuleContainer::AddModule<Module>([] { return base::Make<Module>(); });
    EXPECT_THROW(VillageSessionModuleContainer::AddModule<Module>(nullptr), base::ArgumentException);
    {
        // The block ends the session before the log is read; otherwise "end" would be missing.
        TestVillage village;
        village.Tick();
        EXPECT_TRUE(village.ModuleContainer->FindModule<Module>());
    }
    EXPECT_THAT(s_calls, ElementsAre("init", "tick", "end"));
    EXPECT_TRUE(VillageSessionModuleContainer::RemoveModule<Module>());
    EXPECT_FALSE(VillageSessionModuleContainer::RemoveModule<Module>());
}

// ---- Changes that are decided outside of the village

template <class Data, class Fill> void ProcessAction(TestVillage& village, Fill fill) {
    const auto data = base::Make<Data>();
    fill(*data);
    village.ProcessAction({village.AccountID, data});
}

TEST(VillageActions, ABattleUpdatesTheVillage) {
    TestVillage village;
    village.Environment->ChangeBalance(&BalanceManager::Replays, [](auto& replays) { replays.MaxReplays = 2; });
    // Five battles, but three different replays: the repeated 3 is stored once and -1 not at all.
    // The limit of 2 then drops battle 1, and the newest comes first. Kills, valor and raids still
    // count for all five.
    for (const int32_t battle : {1, 2, 3, 3, -1}) // -1: there is no replay
        ProcessAction<VillageActionBattleEndData>(village, [&](auto& data) {
            data.ReplayInfoDesc.BattleId = battle;
            data.DeltaStatistics = {{StatisticsActionType::TotalKills, 2}};
            data.BattleRewardDesc.When = village.Environment->UtcNow();
            data.BattleRewardDesc.CharactersValor = {{20101, {10, 5}}, {7, {10, 5}}};
            data.BattleRewardDesc.RaidReward = {.Played = true, .CharactersValor = {{20101, {1, 0}}}};
        });
    // Each battle brings 10 + 5 valor, and its raid 1.
    EXPECT_EQ(village.VillageController->Arsenal().Characters()[20101]->Valor, 150 + 5 * 16);
    ASSERT_EQ(village.ReplayDescs.size(), 2);
    EXPECT_EQ(village.ReplayDescs[0].BattleId, 3);
    EXPECT_EQ(village.ReplayDescs[1].BattleId, 2);
    const PlayerStatisticDesc& statistic = village.VillageController->PlayerStatisticDesc;
    EXPECT_EQ(statistic.GetStatisticValue(StatisticsActionType::TotalKills), 10);
    EXPECT_EQ(statistic.GetStatisticValue(StatisticsActionType::TotalRaids), 5);
    EXPECT_GT(village.VillageController->LeaderboardsInactiveTime, village.Environment->UtcNow());
}

TEST(VillageActions, ApplyTheirChanges) {
    TestVillage village;
    int32_t nameChanges = 0;
    village.EventNameChanged += [&] { nameChanges++; };
    // Name and avatar are handled apart: the blank name is dropped, but the avatar from the same
    // action is kept.
    ProcessAction<VillageActionSetNameData>(village, [](auto& data) { data.Name = " ", data.AvatarUrl = "http://a"; });
    ProcessAction<VillageActionSetModeratorData>(village, [](auto& data) { data.IsModerator = true; });
    ProcessAction<VillageActionConfirmEmailData>(village, [](auto&) {});
    // No resource type is given, and the default ends up as silver: 5000 + 7.
    ProcessAction<VillageActionSendResourceData>(village, [](auto& data) { data.Amount = 7; });
    ProcessAction<VillageActionRenameCharacterData>(village, [](auto& data) { data.Id = 20101, data.Name = "Orri"; });
    ProcessAction<VillageActionRenameCharacterData>(village, [](auto& data) { data.Id = 3; });
    ProcessAction<VillageActionKickData>(village, [](auto&) {}); // only the host handles this
    EXPECT_EQ(nameChanges, 0) << "a blank name is ignored";
    EXPECT_EQ(village.PlayerDesc.AvatarUrl, "http://a");
    EXPECT_TRUE(village.PlayerDesc.IsModerator);
    EXPECT_TRUE(village.VillageController->IsEmailConfirmed());
    EXPECT_EQ(village.VillageController->Silver(), 5007);
    EXPECT_EQ(village.VillageController->Arsenal().Characters()[20101]->Name, "Orri");
    // An action without data is an error, unlike data that only the host handles, which passes
    // silently.
    EXPECT_THROW(village.ProcessAction({}), base::InvalidOperationException);
}

TEST(VillageStatistics, CountActions) {
    TestVillage village;
    BXDictionary<VillageStatisticsActionType, int64_t> counts;
    village.VillageController->VillageStatisticsController->EventStatisticsChanged +=
        [&](VillageStatisticsActionType type, int64_t value) { counts.Set(type, value); };
    village.VillageController->VillageStatisticsController->ThrowDice(4);
    // Raises the smithy's event by hand, so the count is tested without making an item.
    village.VillageController->Smithy().EventItemCreated.SafeInvoke({});
    village.VillageController->Smithy().StartUpgrade();
    village.AdvanceTime(1h);
    EXPECT_EQ(counts[VillageStatisticsActionType::TotalThrowDice], 4);
    EXPECT_EQ(counts[VillageStatisticsActionType::TotalCreateItems], 1);
    // The statistic follows the level reached, 2, not the number of upgrades, which is 1.
    EXPECT_EQ(counts[VillageStatisticsActionType::TotalLevelSmithy], 2);
    EXPECT_EQ(village.Save().VillageStatistic.TotalLevelSmithy, 2);
}

}
