/*
 * Plays robberies in a simulated battle and checks their order of events, their loot, the guards,
 * cancellation and what a joining player sees. AddHouse registers a house and logs its events, Rob
 * sends the hero to the door, and RunUntil advances the battle and the houses together until a
 * condition holds. The tests then compare the log and the states of the hero and the house. The
 * last test has no hero at the door: it only checks how contents are spread over the houses.
 */
#include "game/battle/Fight.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/robbing/BuildingContents.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/characters/TargetTerrain.h"
#include "game/data/kinds/Arenas.h"

#include <gmock/gmock.h>

namespace ZR_Core::Rob {
namespace {

using testing::ElementsAre;

/// A hero in front of a house. Records the events of the house.
struct RobberyTest : testing::Test {
    RobberyTest() {
        Houses.Init(Field.Battle());
        Field.Battle().LootController->Init(Field.Battle());
        // Answers the request to finish at once. Nothing else in the fixture calls
        // OnStartFinishingRobbingBuilding.
        Houses.EventMPStartFinishingRobbingBuilding +=
            [](RobBuilding& house) { house.OnStartFinishingRobbingBuilding(*house.Character); };
    }
    ~RobberyTest() override {
        // Shuts down in the reverse order of the constructor.
        Field.Battle().LootController->DeInit();
        Houses.DeInit();
    }
    RobBuilding& AddHouse(base::Ref<RobbingEvent> event) {
        // The number of existing points becomes the ID, so the houses count up from 0, and start
        // from 0 again after HousePoints has been cleared.
        Houses.RegisterRobBuilding(HousePoints.emplace_back(static_cast<int32_t>(HousePoints.size())));
        RobBuilding& house = *Houses.RobBuildings().Last();
        house.RobbingEvent = std::move(event);
        // Makes a handler that ignores its arguments, so that one helper fits events with
        // different signatures.
        const auto note = [this](const char* what) { return [this, what](auto&&...) { EventLog.emplace_back(what); }; };
        house.EventStartRobbingBuilding += note("begins");
        house.EventDoorBreak += note("breaks the door");
        house.EventRobbingHouseEnter += note("is inside");
        house.EventStartFinishingRobbingBuilding += note("comes out");
        house.EventHouseLeave += note("leaves");
        house.EventRequestSpawnGuardian += [this](RobBuilding&, CharacterViewType guard) {
            // The time is relative to LeaveTime, which a test must set itself, and is rounded to a
            // tenth of a second to hide the length of a step.
            EventLog.push_back(base::EnumText(guard) + " after " + base::ToText(Field.Now - LeaveTime, "F1"));
        };
        return house;
    }
    void Rob(RobBuilding& house) {
        Hero.Locomotion().ModeNormal->InteractWithTarget(Hero, *base::Make<RobDoorTarget>(house));
    }
    // Returns false if the time runs out first. The condition is checked before each step and once
    // more at the end, so it should have no side effects, and success on the very last step still
    // counts.
    template <class Until> bool RunUntil(float seconds, Until condition) {
        for (const float end = Field.Now + seconds; Field.Now < end && !condition();) {
            Field.Run(Fight::Step);
            Houses.Tick();
        }
        return condition();
    }
    // Being inside a house changes each of these, so the robbery has ended properly only if all of
    // them are back to normal.
    bool IsHeroOutside() const {
        return Hero.Active() && !Hero.GodMode() && !Hero.StateIsRobbing() && Hero.NavMeshAgent->Enabled();
    }

    // Must be declared first, because the members below take references from it.
    Fight Field;
    RobBuildingController& Houses = *Field.Battle().RobBuildingController;
    CharacterHuman& Hero = Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    // A deque keeps its elements in place when more are added at the end. In a vector, the
    // references to earlier points would become invalid.
    std::deque<TestHouse> HousePoints;
    std::vector<std::string> EventLog;
    float LeaveTime = 0;
};

TEST_F(RobberyTest, GivesTheRobberTheContentsOfTheHouse) {
    const auto loot = base::Make<LootRobbingEvent>();
    loot->GoldCount = 3;
    loot->SilverCount = 50;
    loot->Materials.Add({MaterialType::Wood, MaterialQuality::Ordinary, 4});
    RobBuilding& house = AddHouse(loot);
    Rob(house);
    ASSERT_TRUE(RunUntil(10, [&] { return house.CurrentState == RobbingState::Robbing; }));
    EXPECT_TRUE(!Hero.Active() && Hero.GodMode() && !Hero.IsValid()) << "the hero is invisible and invulnerable inside";
    // The house is already being robbed, so it can't be robbed again.
    EXPECT_FALSE(Houses.IsCanRobBuilding(Hero, house));

    // Waits for the second half of the robbery. The log below also contains the events of the
    // first half, because it hasn't been cleared.
    ASSERT_TRUE(RunUntil(60, [&] { return house.IsRobbed(); }));
    EXPECT_THAT(EventLog, ElementsAre("begins", "breaks the door", "is inside", "comes out", "leaves"));
    EXPECT_TRUE(IsHeroOutside());
    const LootController& lootController = *Field.Battle().LootController;
    EXPECT_EQ(lootController.GetCountRobbedGold(Hero.AccountID()), 3);
    EXPECT_EQ(lootController.GetCountRobbedSilver(Hero.AccountID()), 50);
    EXPECT_EQ(lootController.GetTotalCollectedMaterialsCount(Hero.AccountID(), MaterialType::Wood), 4);
    EXPECT_EQ(lootController.GetCountLootedBuildings(Hero.AccountID()), 1);
}

/// An input lasts for one tick, and an ability may use it up.
TEST_F(RobberyTest, StartsAndEndsEvenIfAnAbilityUsesUpTheInput) {
    RobBuilding& house = AddHouse(base::Make<EmptyRobbingEvent>());
    // Uses up the input at the moment when the hero should come out, in addition to the fixture's
    // own handler.
    Houses.EventMPStartFinishingRobbingBuilding += [this](RobBuilding&) { Hero.StateController().ResetStates(); };
    Rob(house);
    // Does the same at the start, before the first tick after the order to rob.
    Hero.StateController().ResetStates();
    EXPECT_TRUE(RunUntil(60, [&] { return house.IsRobbed(); })) << testing::PrintToString(EventLog);
    EXPECT_TRUE(IsHeroOutside());
}

TEST_F(RobberyTest, SpawnsItsGuardsOneByOne) {
    const auto guards = base::Make<GuardsRobbingEvent>();
    guards->Guards = {CharacterViewType::Peasant, CharacterViewType::Guardian};
    RobBuilding& house = AddHouse(guards);
    Rob(house);
    ASSERT_TRUE(RunUntil(60, [&] { return house.IsRobbed(); }));
    // Drops the events of the robbery itself, so that just the requests for guards remain.
    EventLog.clear();
    LeaveTime = Field.Now;
    // The condition never holds, so this runs for the full 10 seconds and would also catch a
    // surplus guard.
    RunUntil(10, [] { return false; });
    EXPECT_THAT(EventLog, ElementsAre("Peasant after 1.0", "Guardian after 2.0"));
}

/// Whichever phase the robbery has reached, the hero must stand in front of the door afterwards, and be vulnerable.
TEST_F(RobberyTest, EndsWhenTheScenarioResetsTheHouses) {
    int robberyCount = 0;
    Hero.EventRobbedBuilding += [&](auto&&...) { robberyCount++; };
    // Each round takes a new house to one phase and cancels the robbery there.
    for (const auto state :
         {RobbingState::RobbingBeforeActivePhase, RobbingState::Robbing, RobbingState::RobbingActivePhaseFinished}) {
        RobBuilding& house = AddHouse(base::Make<EmptyRobbingEvent>());
        Rob(house);
        ASSERT_TRUE(RunUntil(60, [&] { return house.CurrentState == state; })) << base::EnumText(state);
        Houses.DeregisterAllBuildings(/*cancelRobbing*/ true);
        EXPECT_TRUE(IsHeroOutside()) << base::EnumText(state);
        EXPECT_TRUE(Houses.RobBuildings().empty() && Houses.RobbedBuildings().empty());
        EXPECT_FALSE(RobDoorTarget(house).IsValid()) << "the house can't be robbed any more";
        // Reads the count and sets it back to 0 for the next round. The expected value is 0 before
        // the active phase and 1 in the two later phases.
        EXPECT_EQ(std::exchange(robberyCount, 0), state != RobbingState::RobbingBeforeActivePhase)
            << "a robbery counts as soon as the hero is inside the house";
        RunUntil(5, [] { return false; });
    }
}

TEST_F(RobberyTest, IsVisibleToPlayersWhoJoinTheBattle) {
    RobBuilding& house = AddHouse(base::Make<EmptyRobbingEvent>());
    AddHouse(base::Make<LancelotRobbingEvent>());
    Rob(house);
    ASSERT_TRUE(RunUntil(10, [&] { return house.CurrentState == RobbingState::Robbing; }));
    // Taken while the first house is being robbed and the second is still untouched.
    const auto infos = Houses.ToSyncInfos();
    EXPECT_TRUE(infos[0].RobbingEvent && !infos[1].RobbingEvent) << "the content of the other house must stay hidden";

    Houses.DeregisterAllBuildings(/*cancelRobbing*/ false);
    // Lets the new houses get the IDs 0 and 1 again, like those in the infos. The old houses have
    // to be deregistered before their points go.
    HousePoints.clear();
    Field.IsRemote = true; // from here on, this is the joining player's game
    // A joining player doesn't know the contents, which is why both houses start without an event.
    RobBuilding& copy = AddHouse(nullptr);
    AddHouse(nullptr);
    EventLog.clear();
    // Repeats the events that the robbery has already passed through, so that the joining player's
    // game reaches the same phase.
    Houses.ApplySyncInfos(infos);
    EXPECT_THAT(EventLog, ElementsAre("begins", "breaks the door", "is inside"));
    EXPECT_TRUE(copy.Character == &Hero && copy.StartRobbingTime == infos[0].StartRobbingTime);
    // Restored before the destructor shuts the controllers down.
    Field.IsRemote = false;
}

/// Fills the houses with random contents 50 times, according to the game's own balance.
TEST_F(RobberyTest, HousesHaveTheContentsThatTheBalanceSets) {
    const auto& goods = *Managers::BalanceManager::Instance().LevelGoods[ArenaType::Breendalen][1];
    for (int32_t battle = 0; battle < 50; battle++) {
        HousePoints.clear();
        for (int32_t i = 0; i < 16; i++) AddHouse(nullptr);
        BuildingContents(Houses.RobBuildings()).VerifyLevelGoods(ArenaType::Breendalen);
        // The houses were added without contents. This call has to give each of them an event,
        // because the loop below dereferences it.
        Houses.RandomizeLootAndGameEvents(goods, 1, 1, 1, 1); // without multiplying the loot
        // Declared inside the loop, so that the counts apply to a single battle.
        std::map<RobbingEventType, int32_t> count;
        int32_t keys = 0, silver = 0;
        for (const auto& house : Houses.RobBuildings()) {
            const RobbingEvent& event = *house->RobbingEvent;
            count[event.Type]++;
            if (event.IsKeyPresented) keys++;
            // Only some kinds of events hold silver or guards, so the casts pick out the ones that
            // do.
            if (const auto* loot = dynamic_cast<const LootRobbingEvent*>(&event)) silver += loot->SilverCount;
            if (const auto* guards = dynamic_cast<const GuardsRobbingEvent*>(&event))
                EXPECT_FALSE(guards->Guards.empty());
        }
        // Exact numbers, unlike the ranges below: each battle has one Lancelot and one key,
        // wherever chance puts them.
        EXPECT_EQ(count[RobbingEventType::Lancelot], 1);
        EXPECT_EQ(keys, 1);
        EXPECT_GT(count[RobbingEventType::Loot], 0);
        EXPECT_GE(count[RobbingEventType::Empty], goods.EmptyBuildingsCount.MinCount);
        EXPECT_LE(count[RobbingEventType::Empty], goods.EmptyBuildingsCount.MaxCount);
        // Silver is rounded to a multiple of 5.
        EXPECT_GE(silver + 2, goods.LootInBuildingsCount.Silver.MinCount);
        // Rounding moves the total by at most 2: 52 becomes 50, and 53 becomes 55.
        EXPECT_LE(silver - 2, goods.LootInBuildingsCount.Silver.MaxCount);
        // Must happen before the next round clears HousePoints.
        Houses.DeregisterAllBuildings(/*cancelRobbing*/ false);
    }
}

}
}
