/*
 * Runs scenarios written as JSON inside a real battle. MakeObject and MakeStep nest the text of
 * objects and steps, and StartScenario turns it into a behaviour tree in the scene. A TreeRunner
 * updates that tree in each frame, while Run and RunUntil move the battle on. The tests then
 * compare the tree's status and variables with the state of the battle.
 */
#include "arena/BotsBattle.h"
#include "arena/bridge/SceneController.h"
#include "arena/scenario/BehaviourController.h"
#include "arena/scenario/Triggers.h"
#include "base/Describe.h"
#include "engine/resources/Resources.h"
#include "engine/template/DesignFile.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/world/Breakables.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"
#include "game/data/kinds/Arenas.h"

namespace Vevozu::Engine {
namespace {

using engine::SharedFloat;

// Expects the tree on its own object. Without this component, a tree made by StartScenario would
// stand still.
struct TreeRunner final : engine::Component {
    void OnFrame() override { GetObject().Get<engine::BehaviourTree>()->Update(); }
    RECORD(TreeRunner)
};
DESCRIBE(TreeRunner, Base<engine::Component>)

using JsonDesigns = std::initializer_list<std::string>;
// The component is a quoted type, optionally followed by its fields, just as for a step.
// MakeObject("Begin", "\"SharedFloat\"") gives an object named Begin with one component of type
// SharedFloat and no children.
std::string MakeObject(const std::string& name, const std::string& component, JsonDesigns childDesigns = {}) {
    std::string children;
    for (const std::string& child : childDesigns) children += (children.empty() ? "" : ", ") + child;
    return R"({ "name": ")" + name + R"(", "components": [ { "type": )" + component + R"( } ], "children": [ )" +
           children + " ] }";
}
// Steps can share one name because nothing refers to them. Objects that are the target of an "@"
// reference need MakeObject and a name of their own.
std::string MakeStep(const std::string& component, JsonDesigns childDesigns = {}) {
    return MakeObject("step", component, childDesigns);
}

/// A battle of the game that runs a scenario of the test in addition to the arena's own.
struct ScenarioTest : testing::Test, BotsBattle {
    // Waits just for the battle to start. Heroes may appear later, so tests that need them run for
    // 6 seconds first.
    ScenarioTest() {
        BotsBattle::Begin(ArenaType::Breendalen);
        EXPECT_TRUE(RunUntil(10, [&] { return BotSession->SessionState() == BattleSessionState::Battle; }));
    }
    ~ScenarioTest() override { EXPECT_THAT(Errors, testing::IsEmpty()); }

    /// In the objects, "$Name" refers to a variable.
    engine::BehaviourTree& StartScenario(JsonDesigns objects) {
        std::string design = MakeObject("scenario", R"("BehaviourTree", "Repeats": false)", objects);
        // Turns "$Begin" into { "Variable": "@Begin" }. The closing brace is inserted first,
        // behind the position `at`, which therefore stays valid for the replacement. The new text
        // has no "$ at its start, so each pass leaves one reference fewer and the loop ends.
        for (size_t at; (at = design.find("\"$")) != design.npos;) {
            design.insert(design.find('"', at + 1) + 1, " }");
            design.replace(at, 2, R"({ "Variable": "@)");
        }
        engine::DesignFile file{.Path = "scenario"};
        // Resolves paths in the design, such as the template of the control point, through the
        // game's resources.
        file.FindAsset = [](std::string_view path, const std::type_info&) -> base::Ref<engine::Object> {
            return engine::Resources::Load<engine::SceneObject>(std::string(path));
        };
        const auto source = engine::ReadTemplate(design, file);
        EXPECT_THAT(file.Errors, testing::IsEmpty());
        engine::SceneObject& scenario = engine::Instantiate(*source);
        engine::BehaviourTree& tree = *scenario.Get<engine::BehaviourTree>();
        tree.Enable();
        // These steps get the battle's controller before the first update, because they may need
        // it as soon as they run.
        for (auto* step : tree.FindTasks<Scenario::IScenarioBehaviour>())
            step->ScenarioStarted(*Manager().BehaviourController);
        // Added last, so that the tree isn't updated before its steps are set up. The first update
        // comes with the next frame, which leaves a test time to register its objects with the
        // arena's settings.
        scenario.Add<TreeRunner>();
        return tree;
    }
    void Run(double seconds) {
        // The condition is never true, so this runs for the full time unless there is an error,
        // which the destructor reports.
        RunUntil(seconds, [] { return false; });
    }
    static ScenarioManager& Manager() {
        // Without the word class, the name would mean the method of BotsBattle.
        return static_cast<class SceneController&>(*GameProgram().SceneController()).Scenario();
    }
};

TEST_F(ScenarioTest, AnAssaultHasItsOwnRulesAndIsWonByTheFasterTeam) {
    // Ends in the middle of the JSON: each use appends the value of "_roundDuration", 60 for the
    // first round and 1 for the second.
    const std::string score = R"("SetAssaultTimeScore", "_attackingTeam": "$Attackers", "_roundStartTime": "$Begin",
                                 "_team1Score": "$Needed 1", "_team2Score": "$Needed 2", "_roundDuration": )";
    // The sequence plays two rounds. In the first, Team1 attacks until IsItTime succeeds after 2
    // seconds; the inverter turns this into a failure, which ends the repeater and with it the
    // rules of the assault. The time needed, about 2, is stored for Team1. Then the teams swap,
    // and Team2 gets its time from the same start, but limited to 1. ConcludeAssault compares the
    // two.
    const engine::BehaviourTree& tree = StartScenario({
        MakeObject("Attackers", R"("SharedTeamType", "Value": "Team1")"),
        MakeObject("Defenders", R"("SharedTeamType", "Value": "Team2")"),
        MakeObject("Begin", R"("SharedFloat")"),
        MakeObject("Needed 1", R"("SharedFloat")"),
        MakeObject("Needed 2", R"("SharedFloat")"),
        MakeObject("beach", R"("RespawnPoint", "m_respawnType": "Player", "m_mpRespawn": { "m_teamType": "Team1" })"),
        MakeObject("hill", R"("RespawnPoint", "m_respawnType": "Player", "m_mpRespawn": { "m_teamType": "Team2" })"),
        MakeObject("beaches", R"("RespawnGroup", "_respawnPoints": [ "@beach" ])"),
        MakeObject("hills", R"("RespawnGroup", "_respawnPoints": [ "@hill" ])"),
        MakeStep(
            R"("Sequence", "ChecksAgain": false)",
            {
                MakeStep(R"("DespawnCharacters", "_despawnAll": true)"),
                MakeStep(R"("SetAssaultRespawnGroups", "_attackingTeam": "$Attackers", "_defendingTeam": "$Defenders",
                     "_assaultGroups": { "Value": [ "@beaches" ] }, "_defenseGroups": { "Value": [ "@hills" ] })"),
                MakeStep(R"("SaveCurrentBattleTime", "_time": "$Begin")"),
                // The rules of an assault apply for two seconds.
                MakeStep(
                    R"("AssaultRuleSet", "_defendingTeam": "$Defenders")",
                    {MakeStep(
                        R"("Repeater", "EndsOnFailure": true)",
                        {MakeStep(R"("Inverter")",
                                  {MakeStep(R"("IsItTime", "_startTime": "$Begin", "_duration": { "Value": 2 })")})})}),
                MakeStep(score + R"({ "Value": 60 })"),
                MakeStep(R"("SwapTeams", "_team1": "$Attackers", "_team2": "$Defenders")"),
                MakeStep(score + R"({ "Value": 1 })"),
                MakeStep(R"("TeleportPlayersToSpawn")"),
                MakeStep(R"("RestoreAllBuildings")"),
                MakeStep(R"("ConcludeAssault", "_team1Score": "$Needed 1", "_team2Score": "$Needed 2")"),
            }),
    });
    const auto points = tree.GetObject().GetAllInChildren<RespawnPoint>();
    // The scenario's own points must be known to the arena before the first frame, when the step
    // that sets the respawn groups can run.
    Manager().Settings->_respawnPoints.AddRange(points);
    // Half a second is well within the 2 seconds of the assault, so its rules have to apply now.
    Run(0.5);
    EXPECT_TRUE(Manager().AreTeamsAllied(TeamType::Team2, TeamType::Neutral));
    EXPECT_TRUE(Manager().CanRobBuildings(TeamType::Team1));
    EXPECT_FALSE(Manager().CanRobBuildings(TeamType::Team2));
    // During the assault, players can respawn only at the points of the scenario, while points
    // that aren't for players stay enabled.
    for (const auto& point : Manager().Settings->_respawnPoints)
        EXPECT_EQ(point->IsEnabled(), !point->IsForPlayers() || points.Contains(point)) << point->Name();
    // The first step has removed all characters, and no villagers may be back yet.
    EXPECT_FALSE(Battle().CharacterManager->Objects.Exists([](const auto& human) { return human->IsNPC(); }));

    // Now 2.5 seconds have passed, so the rules have ended and the remaining steps are done.
    Run(2);
    EXPECT_EQ(tree.Status(), engine::TreeStatus::Success);
    EXPECT_FALSE(Manager().AreTeamsAllied(TeamType::Team2, TeamType::Neutral));
    // The time is measured in whole frames of 1/30 second, hence the tolerance.
    EXPECT_NEAR(tree.Variable<SharedFloat>("Needed 1")->Value, 2, 0.1);
    EXPECT_EQ(tree.Variable<SharedFloat>("Needed 2")->Value, 1) << "no more than the duration of the round";
    // The lower time wins: 1 against about 2.
    EXPECT_TRUE(GameProgram().Session()->GetTeam(TeamType::Team2).IsTeamWin);
}

TEST_F(ScenarioTest, AControlPointIsCapturedByTheOnlyTeamNearIt) {
    using enum ControlPointState;
    constexpr TeamType Nobody = TeamType::Neutral, Team1 = TeamType::Team1, Team2 = TeamType::Team2;
    // Holding the point for the 8 seconds of "Time" decides the battle. The step writes the team
    // that holds it to "Team", which starts as Neutral.
    const engine::BehaviourTree& tree = StartScenario({
        MakeObject("Team", R"("SharedTeamType", "Value": "Neutral")"),
        MakeObject("Time", R"("SharedFloat", "Value": 8)"),
        MakeObject("Left", R"("SharedFloat")"),
        MakeObject("Contested", R"("SharedBool")"),
        R"({ "name": "place", "template": "entity/renderers/control_points/stones", "position": [ 0, 3, 17 ] })",
        MakeStep(R"("TrackDominationConditions", "_dominatingTeam": "$Team", "_dominationTime": "$Time",
              "_dominationTimeLeft": "$Left", "_dominationContested": "$Contested")"),
    });
    const auto controlPoint = tree.GetObject().GetInChildren<ControlPoint>();
    Manager().Settings->_controlPoints.Add(controlPoint);
    // In this time, the bots' heroes appear.
    Run(6);
    GameProgram().SceneController()->BehaviourManager()->RemoveListener(); // bots stay where they are
    // Takes the first character of the team, who must exist by now.
    const auto fighterOf = [](TeamType team) {
        return *Battle().CharacterManager->Objects.Find([=](const auto& human) { return human->TeamUID() == team; });
    };
    const auto first = fighterOf(Team1), second = fighterOf(Team2);
    // The two places are about 25 units apart, so a fighter outside doesn't count as near.
    const Vector3f inside = controlPoint->GetObject().Position(), outside{0, 1, -8};
    const int32_t score = Battle().ScoreController->GetScoresByTeam(Team1);
    // One phase: which fighters stand at the point, for how long, and what is expected at its end.
    // Phases build on each other, since the capture progress carries over.
    struct Case {
        bool IsFirstPresent, IsSecondPresent;
        double Seconds;
        ControlPointState State;
        TeamType Owner, Dominating;
    };
    // Team1 starts a capture, loses progress while nobody is there and starts again. With both
    // teams present, even 9 seconds don't complete it; alone, Team1 needs less than 4 more. Team2
    // then begins to take the point, but ownership changes only when its capture is complete. In
    // the last phase the empty point stays with Team1 for another 8 seconds, which is enough to
    // win.
    for (const Case& phase : std::initializer_list<Case>{{true, false, 3, Capturing, Nobody, Nobody},
                                                         {false, false, 1, Neutralizing, Nobody, Nobody},
                                                         {true, false, 1, Capturing, Nobody, Nobody},
                                                         {true, true, 9, Capturing, Nobody, Nobody},
                                                         {true, false, 4, UnderControl, Team1, Team1},
                                                         {false, true, 2, ChangingControl, Team1, Team1},
                                                         {false, false, 1, RestoringControl, Team1, Team1},
                                                         {false, true, 6, UnderControl, Team2, Team2},
                                                         {true, false, 6, UnderControl, Team1, Team1},
                                                         {false, false, 8, UnderControl, Team1, Team1}}) {
        // The fighters are put back before each step, so that nothing can move them away during a
        // phase. Returning false lets the phase run for its full time.
        RunUntil(phase.Seconds, [&] {
            first->Relocate(phase.IsFirstPresent ? inside : outside);
            second->Relocate(phase.IsSecondPresent ? inside : outside);
            return false;
        });
        const auto& state = controlPoint->State();
        // Compared as text, so that a failure shows the names of the states.
        EXPECT_EQ(base::EnumText(state.CurrentState()), base::EnumText(phase.State)) << state.CaptureProgress;
        EXPECT_EQ(base::EnumText(state.ControllingTeam()), base::EnumText(phase.Owner));
        EXPECT_EQ(base::EnumText(tree.Variable<SharedTeamType>("Team")->Value), base::EnumText(phase.Dominating));
    }
    EXPECT_GT(Battle().ScoreController->GetScoresByTeam(Team1), score);
    EXPECT_TRUE(GameProgram().Session()->GetTeam(Team1).IsTeamWin);
}

/// A pressure plate opens a gate, and a springboard next to it throws the character away.
TEST_F(ScenarioTest, CharactersTriggerPressurePlatesAndSpringboards) {
    // The sequence checks that the gate is closed, then waits: the repeater goes on until the
    // plate is activated. The steps after it open the gate, light the lamp, switch off the control
    // point and pause the battle. A step that fails ends the sequence, so its success at the end
    // covers all of them.
    const engine::BehaviourTree& tree = StartScenario({
        MakeObject("lamp", R"("PointOfInterest")"),
        R"({ "name": "place", "template": "entity/renderers/control_points/stones" })",
        MakeObject("bars", R"("InteractivObjectPoint", "m_interactivObjectType": "Keygate", "_scenarioId": 77,
                          "m_interactivObjectName": "keygate")"),
        R"({ "name": "plate", "position": [0, 3, 20], "components": [ { "type": "TriggerGroupMonk" },
             { "type": "BoxCollider", "Size": [3, 9, 3], "IsTrigger": true } ] })",
        R"({ "name": "board", "position": [6, 1, 20], "components": [
                 { "type": "SpringboardTrigger", "_boundLinks": [ "@board/link" ] },
                 { "type": "BoxCollider", "Size": [3, 9, 3], "IsTrigger": true } ],
             "children": [ { "name": "link", "components": [
                 { "type": "NavigationLink", "Start": "@board/link/start", "End": "@board/link/end" } ],
                 "children": [ { "name": "start" }, { "name": "end", "position": [8, 3, 0] } ] } ] })",
        MakeStep(R"("Sequence", "ChecksAgain": false)",
                 {
                     MakeStep(R"("InBattleMode", "_battleMode": "RealtimeMultiplayer")"),
                     MakeStep(R"("RespawnInteractives", "_respawnPoints": [ "@bars" ])"),
                     MakeStep(R"("Inverter")", {MakeStep(R"("IsKeyGateOpened", "_spawnPoint": "@bars")")}),
                     MakeStep(R"("Repeater", "EndsOnFailure": true)",
                              {MakeStep(R"("Inverter")", {MakeStep(R"("IsTriggerActivated", "_trigger": "@plate")")})}),
                     MakeStep(R"("OpenKeyGate", "_respawnPoint": "@bars")"),
                     MakeStep(R"("IsKeyGateOpened", "_spawnPoint": "@bars")"),
                     MakeStep(R"("SetActiveSceneObject", "_sceneObject": "@lamp", "_enable": true)"),
                     MakeStep(R"("ChangeControlPointState", "_controlPoint": "@place", "_enable": { "Value": false })"),
                     MakeStep(R"("ChangeBattleState", "_state": "BattlePaused")"),
                 }),
    });
    engine::SceneObject& lamp = *tree.GetObject().Find("lamp");
    // Starts switched off, so that its light can serve as the sign that the sequence has passed
    // the plate.
    lamp.SetActive(false);
    Manager().Settings->_sceneObjects.Add(lamp);
    // The plate joins a battle that has already begun, so the test initialises its trigger itself.
    tree.GetObject().Find("plate")->Get<Trigger>()->Init();
    Run(6);
    // Still running after 6 seconds: the gate was closed as expected, and nobody has activated the
    // plate.
    EXPECT_EQ(tree.Status(), engine::TreeStatus::Running);
    GameProgram().SceneController()->BehaviourManager()->RemoveListener();
    CharacterHuman& hero =
        **Battle().CharacterManager->Objects.Find([](const auto& human) { return human->IsPlayer(); });
    // The board comes first, because the plate leads to the pause of the battle. Both colliders
    // are 3 wide and their objects 6 apart, so the hero touches just one of them.
    hero.Relocate({6, 4, 20});
    // The link ends 8 to the right of the board, at x = 14. Beyond 12, the hero has been thrown
    // most of the way.
    EXPECT_TRUE(RunUntil(5, [&] { return hero.Position().X > 12; })) << hero.Position().ToString();
    hero.Relocate({0, 4, 20});
    EXPECT_TRUE(RunUntil(2, [&] { return lamp.IsActive(); }));
    EXPECT_EQ(tree.Status(), engine::TreeStatus::Success);
    // The pause is the last step, so the battle has run normally until then.
    EXPECT_EQ(BotSession->SessionState(), BattleSessionState::BattlePaused);
    EXPECT_TRUE(tree.GetObject().GetInChildren<ControlPoint>()->State().IsDisabled());
}

TEST_F(ScenarioTest, GuardsRunToTheirGateWhenItBreaks) {
    Run(6);
    const auto gate = Battle().BreakableManager->GetObjects<ZR_Core::World::BreakableGate>()[0];
    const auto distance = [&](const CharacterHuman& human) {
        return Vector3f::Distance(human.Position(), gate->Position());
    };
    CharacterHuman& raider =
        **Battle().CharacterManager->Objects.Find([](const auto& human) { return human->IsPlayer(); });
    // Villagers stay active, because the guard is one of them.
    for (const auto& human : Battle().CharacterManager->Humans())
        if (!human->IsNPC() && human.Get() != &raider) human->SetActive(false); // they would distract the guard
    // A guard of this gate is found by place: a character of the arena within 6 units of it.
    CharacterHuman& guard = **Battle().CharacterManager->Objects.Find(
        [&](const auto& human) { return human->IsNPC() && distance(*human) < 6; });
    guard.Relocate({-3.4f, 4, 20}); // far from the gate
    // Each hit does a damage of 1, and the loop below repeats it until the gate is destroyed.
    PunchInfo hit;
    hit.m_damageDone = 1;
    while (!gate->IsDestroy()) gate->TakeHit(hit);
    // The raider is put back before each step, so that they stay in view while the guard runs.
    EXPECT_TRUE(RunUntil(5, [&] {
        raider.Relocate({0, 4, -8}); // guards do nothing unless an enemy sees them
        return distance(guard) < 5;
    })) << guard.Position().ToString();
}

TEST_F(ScenarioTest, HousesCanBeResetWhileACharacterRunsToOne) {
    Run(6);
    CharacterHuman& robber =
        **Battle().CharacterManager->Objects.Find([](const auto& human) { return human->IsPlayer(); });
    // Kept to compare with after the reset, when the list holds other objects.
    const auto house = Battle().RobBuildingController->RobBuildings()[0];
    GameProgram().Session()->SetTarget(robber, base::Make<RobDoorTarget>(*house), /*runToTarget*/ true);
    // The robber still has the old house as their target at this moment, which is the case under
    // test.
    Manager().ResetAllBuildings();
    // Gives the robber a second to go on with that target. An error in this time would fail the
    // test in the fixture's destructor.
    Run(1);
    // Resetting replaces the houses instead of restoring them in place, so references to the old
    // ones can outlast it.
    EXPECT_NE(Battle().RobBuildingController->RobBuildings()[0], house);
}

}
}
