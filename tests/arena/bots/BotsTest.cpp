/*
 * Checks how bots behave in a running battle. The fixture starts an arena and waits until the
 * fight is on and the first team has two heroes. Some tests then watch what the bots do by
 * themselves or on command. Others attach a tree with a single step to a hero through TreeDriver
 * and look at its status after each update.
 */
#include "arena/BotsBattle.h"
#include "arena/bots/BehaviourManager.h"
#include "arena/bots/CharacterController.h"
#include "arena/scenario/ScenarioManager.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/template/DesignFile.h"
#include "game/battle/combat/ThrowingManager.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/Arenas.h"

namespace Vevozu::Engine::AI {
namespace {

struct BotsTest : testing::Test, BotsBattle {
    BotsTest() {
        Begin(ArenaType::Breendalen);
        EXPECT_TRUE(RunUntil(20, [&] {
            // Number 1 is the second player with a hero, so this waits for two heroes of Team1,
            // which the tests below use.
            return BotSession->SessionState() == BattleSessionState::Battle && FindPlayer(TeamType::Team1, 1);
        }));
    }
    // Runs before the destructor of BotsBattle, so it covers errors from the start and the test
    // itself, while Errors still exists.
    ~BotsTest() override { EXPECT_THAT(Errors, testing::IsEmpty()); }

    static BehaviourManager& Bots() {
        return static_cast<BehaviourManager&>(*GameProgram().SceneController()->BehaviourManager());
    }
    /// Returns a player of a team, or null until they have a hero.
    SessionInfoPlayer* FindPlayer(TeamType team, int32_t number) const {
        // The count goes down only for players who pass the first two conditions. For number 1,
        // the first match lowers it to 0 and the second match is returned.
        for (const auto& player : BotSession->SessionInfoPlayers)
            if (player->TeamUID == team && player->CharacterUID() != NoUID && number-- == 0) return player.Get();
        return nullptr;
    }
    static CharacterHuman& HeroOf(const SessionInfoPlayer& player) {
        return *Battle().CharacterManager->GetCharacterHuman(player.CharacterUID());
    }

    /// A tree with a single step and its children, which controls a hero in addition to the hero's own tree.
    struct TreeDriver {
        // The step is a quoted type that may be followed by its fields, such as
        // "WatchForDirectHit", "_abortOnHit": true. It's pasted into the JSON right after "type":,
        // so its quotes must be part of the text.
        TreeDriver(CharacterHuman& hero, const std::string& step, const std::string& children = "") {
            engine::DesignFile file{.Path = "tree"};
            const auto source =
                engine::ReadTemplate(R"({ "components": [ { "type": "BehaviourTree", "Repeats": false }, { "type": )" +
                                         step + " } ], \"children\": [ " + children + " ] }",
                                     file);
            EXPECT_THAT(file.Errors, testing::IsEmpty());
            Tree = engine::Instantiate(*source).Get<engine::BehaviourTree>();
            Tree->Load();
            Controller =
                base::Make<CharacterController>(*Tree, hero, BehaviourType::Bot, CharacterRespawnData(), Bots());
            Controller->Enable();
        }
        ~TreeDriver() {
            // The controller was built on the tree, so it goes first.
            Controller->Dispose();
            engine::DestroyNow(Tree->GetObject());
        }
        engine::TreeStatus Update() const {
            Tree->Update();
            return Tree->Status();
        }
        engine::Handle<engine::BehaviourTree> Tree;
        base::Ref<CharacterController> Controller;
    };
};

TEST_F(BotsTest, FollowCommandsOfTheirTeamAndStayToDefend) {
    const Vector3f position{-42, 0, -3}; // far from the route that the bot would choose itself
    const auto distance = [&] {
        // Height is left out, because the ground at the position needn't be at 0.
        const Vector3f offset = HeroOf(*FindPlayer(TeamType::Team1, 0)).Position() - position;
        return Vector3f(offset.X, 0, offset.Z).magnitude();
    };
    SessionInfoPlayer &receiver = *FindPlayer(TeamType::Team1, 0), &other = *FindPlayer(TeamType::Team1, 1);
    Bots().AddCommand(BattleCommandType::Defend, position, other, {receiver.AccountID});
    EXPECT_TRUE(RunUntil(20, [&] { return distance() < 3; })) << distance();
    // Here the timeout is the success: for 8 seconds the bot mustn't go farther than 6. The gap
    // between 3 and 6 leaves it room to move about. An error would also give false, but the
    // fixture's destructor reports that.
    EXPECT_FALSE(RunUntil(8, [&] { return distance() > 6; })) << "the bot has left its position";
}

TEST_F(BotsTest, VillagersPatrolWithinTheRadiusThatTheirArenaSets) {
    std::vector<float> radii;
    // The trees of villagers are recognised by the end of their object's name.
    for (const auto& tree : engine::Scene::FindAll<engine::BehaviourTree>())
        if (tree->GetObject().Name().ends_with(" - NPC"))
            radii.push_back(tree->Variable<engine::SharedFloat>("Patrol Radius")->Value);
    EXPECT_EQ(std::ranges::count(radii, 4), 2) << "the two fishers";
    EXPECT_GT(std::ranges::count(radii, 6), 2) << "the default";
}

TEST_F(BotsTest, AHitAbortsTheWatchedStep) {
    CharacterHuman& hero = HeroOf(*FindPlayer(TeamType::Team1, 0));
    // The child waits for at least 9 seconds, so it can't finish within these few updates. The
    // later failure must therefore come from the hit.
    const TreeDriver driver(hero, R"("WatchForDirectHit", "_abortOnHit": true)", R"({ "name": "rest", "components": [
        { "type": "LookAtTarget", "_randomWaitMinTime": 9, "_randomWaitMaxTime": 10 } ] })");
    EXPECT_EQ(driver.Update(), engine::TreeStatus::Running);
    // A second update without a hit shows that the step doesn't end by itself.
    EXPECT_EQ(driver.Update(), engine::TreeStatus::Running);
    PunchInfo hit;
    hit.m_valid = true;
    hit.m_damageDone = 1;
    hit.m_enemy = &HeroOf(*FindPlayer(TeamType::Team2, 0));
    hero.TakeHit(hit);
    EXPECT_EQ(driver.Update(), engine::TreeStatus::Failure);
}

/// The game's own trees use only a few of these steps, but designers can use all of them.
TEST_F(BotsTest, StepsCanCheckTheStateOfTheBattle) {
    CharacterHuman& hero = HeroOf(*FindPlayer(TeamType::Team1, 0));
    CharacterHuman& teammate = HeroOf(*FindPlayer(TeamType::Team1, 1));
    // Each step gets a driver of its own, which is destroyed before the next one starts. There is
    // just one update, so a step that is still running counts as not successful.
    const auto expect = [&](bool succeeds, std::initializer_list<std::string> steps) {
        for (const std::string& step : steps)
            EXPECT_EQ(TreeDriver(hero, step).Update() == engine::TreeStatus::Success, succeeds) << step;
    };
    expect(true,
           {R"("IsActive")", R"("SetCharacterActive", "_active": true)", R"("SetSharedBattleCommandType")",
            R"("SetSharedCompanionMode")", R"("IsFocusValid")", R"("CharacterTaskHasNoCooldown")",
            R"("ControlPointsCapturedEverywhere", "_onlyByPlayersTeam": true)",
            R"("HasCharacterViewType", "_viewType": ")" + base::EnumText(hero.ViewType) + '"',
            R"("HasValidPatrolPoints", "_patrolPoints": { "Value": [ [0, 0, 1], [0, 0, 2] ] })",
            R"("CompareSharedBattleCommandType", "Variable": { "Value": "Move" }, "CompareTo": { "Value": "Move" })",
            R"("ShouldMoveToFireplaceOffCooldown")"});
    expect(false,
           {R"("HasValidMaster")", R"("TeamGateExists")", R"("InTutorialMode")", R"("IsBranchActive")",
            R"("IsCurrentlyRobbing")", R"("IsExistingTargetInvalid")", R"("IsMasterFocused")", R"("IsMasterRobbing")",
            R"("IsTargetFireplaceBurning")", R"("IsTargetInteractionOnCooldown")", R"("IsUsingAnimatedAbility")",
            R"("CharacterTaskCooldownEnding", "Threshold": 1)",
            R"("CompareSharedCompanionMode", "CompareTo": { "Value": "Passive" })", R"("SelectBreakableGateTarget")",
            R"("HasBetterDrakkarTarget")", R"("ShouldMoveToThorHammerOffCooldown")"});

    // This step has just failed in the list above, and the respawned hammer is what changes its
    // result. The word class is needed because a method of BotsBattle has the same name as the
    // type.
    static_cast<class SceneController&>(*GameProgram().SceneController()).Scenario().ForceThorHammerRespawn();
    expect(true, {R"("ShouldMoveToThorHammerOffCooldown")"});

    // The teammate attacks the first ship, so the second one is a better target.
    const auto ships = Battle().DrakarManager->GetEnemyDrakars(TeamType::Team1);
    // The target is set before the event, so that the teammate's throw is aimed at the first ship.
    teammate.SetTarget(base::Ref<ITarget>(ships[0].Get()));
    Battle().ThrowingManager->EventCharacterThrowStart.SafeInvoke(teammate);
    hero.SetTarget(base::Ref<ITarget>(ships[0].Get()));
    expect(true, {R"("HasBetterDrakkarTarget")"});
    // On the second ship, the hero already has the better target.
    hero.SetTarget(base::Ref<ITarget>(ships[1].Get()));
    expect(false, {R"("HasBetterDrakkarTarget")"});
}

}
}
