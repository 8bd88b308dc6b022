/*
 * Puts the player's hero in a complete battle and checks what is drawn for it: the arrows to the
 * next destination, and the effect of a step in water or on dry ground. The tests place the hero
 * at chosen spots, tick the path drawer or raise the step event by hand, and read the result from
 * the scene or the effect manager. Settings, destinations and control points live in shared
 * managers, so a change stays in force for the checks after it.
 */
#include "app/assets/AssetProvider.h"
#include "app/effects/EffectManager.h"
#include "client/battle/Ground.h"
#include "client/hud/ShownBattle.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/objects/interactives/ControlPointRenderer.h"
#include "engine/render/Projector.h"
#include "game/characters/CharacterManager.h"

namespace {

/// The player's hero in a complete battle, without the bot that usually controls it.
struct PlayerHeroTest : ShownBattle {
    PlayerHeroTest() : Hero(*TakeControl().Player()) {}
    ~PlayerHeroTest() override { EXPECT_THAT(Errors, testing::IsEmpty()); }
    CharacterHuman& Hero;
};

TEST_F(PlayerHeroTest, ThePathToTheNextTaskIsShown) {
    PathDrawerController& path = BattleRenderer::Instance().PathDrawerController();
    // Reads the scene without a tick, so it shows what the last update left; updateArrows ticks
    // the drawer first.
    const auto getArrows = [] { return BattleRenderer::Instance().GetObject().GetAllInChildren<engine::Projector>(); };
    const auto updateArrows = [&] {
        path.Tick();
        return getArrows();
    };
    Hero.Relocate(OnGround(0, -14));
    EXPECT_GT(updateArrows().Count(), 3) << "the path leads to the next fire";
    const auto pointer = BattleRenderer::Instance().GetControllerItem(Hero).GetObject().FindInChildren("arrow_pointer");
    EXPECT_FALSE(pointer->IsActive());

    auto& quality = QualityManager::Instance();
    const auto withoutPath = base::Make<ZRQualitySettings>();
    // A new object takes the values of the first preset, so the flag below changes no shared
    // preset.
    withoutPath->CopyFrom(*quality.AvailableSettings()[0]);
    withoutPath->EnablePathDrawer = false;
    quality.SetPendingSettings(withoutPath);
    quality.ApplyPendingSettings();
    Step();
    EXPECT_EQ(getArrows().Count(), 0) << "the path disappears when the player disables it";
    EXPECT_TRUE(pointer->IsActive());
    quality.RevertPendingSettings(/*loadSavedSettings*/ true);
    EXPECT_FALSE(pointer->IsActive()) << "this arrow is only for players without the path";

    path.EnableMinimapTasks = false;
    EXPECT_EQ(updateArrows().Count(), 0);

    const Vector3f goal = *engine::Navigation::NearestPoint({0, 1, -4}, 5), east = Vector3f(1, 0, 0);
    Hero.Relocate(OnGround(-27, -13));
    // The farther goal comes first, so choosing by order instead of distance would fail the next
    // check.
    path.FinishPositions = {goal + east * 10, goal};
    EXPECT_LT(Vector3f::Distance(path.GetNearestPosition(), goal), 0.1f);
    const auto arrows = updateArrows();
    ASSERT_EQ(arrows.Count(), 19) << "the maximum, however far the goal is";
    Vector3f previousPosition = Hero.Position();
    for (const auto& projector : arrows) {
        const engine::SceneObject& arrow = projector->GetObject();
        // Height is left out, so a slope doesn't lengthen the step. A Dot above 0.5 means less
        // than 60 degrees from east.
        const Vector3f step(arrow.Position().X - previousPosition.X, 0, arrow.Position().Z - previousPosition.Z);
        EXPECT_LT(step.magnitude(), 2.1f);
        EXPECT_GT(Vector3f::Dot(arrow.Forward(), east), 0.5f) << "each arrow points to the next one";
        previousPosition = arrow.Position();
    }
    path.FinishPositions = {Hero.Position() + Vector3f(0.3f, 0, 0)};
    EXPECT_EQ(updateArrows().Count(), 0) << "the hero has arrived";
    // Arrows must be back before the draw, or the 0 after it would prove nothing.
    path.FinishPositions = {goal};
    EXPECT_GT(updateArrows().Count(), 3);
    GameProgram().Session()->SessionController->SetDraw();
    EXPECT_EQ(updateArrows().Count(), 0) << "only the outcome is visible now";
    path.FinishPositions.Clear();
}

TEST_F(PlayerHeroTest, ThePathLeadsToControlPointsThatTheTeamDoesNotOwn) {
    BattleRenderer& battle = BattleRenderer::Instance();
    // A running task could offer another destination and hide the effect of the control point.
    battle.MinimapTaskController().StopCurrentTask();
    const auto point = BX::Core::Engine::AssetProvider::Instance().LoadSceneObject<ZR_Client::ControlPointRenderer>(
        "entity/renderers/control_points/stones");
    const Vector3f position = *engine::Navigation::NearestPoint({0, 1, -4}, 5);
    point->GetObject().SetPosition(position);
    point->Init();
    battle.ControlPointRenderers.Add(point);
    Hero.Relocate(OnGround(-27, -13));
    EXPECT_LT(Vector3f::Distance(battle.PathDrawerController().GetNearestPosition(), position), 0.5f);
    // Once the hero's team owns the point, it no longer counts as a destination, and the nearest
    // position is then more than 10 away from it.
    point->GetObject().Get<Vevozu::Engine::ControlPoint>()->Capture(Hero.TeamUID());
    EXPECT_GT(Vector3f::Distance(battle.PathDrawerController().GetNearestPosition(), position), 10);
}

TEST_F(PlayerHeroTest, SplashesInShallowWaterLikeAllOthers) {
    const auto& characters = GameProgram().BattleController()->CharacterManager->Objects;
    CharacterHuman& other = **characters.Find([&](const auto& human) { return human.Get() != &Hero && human->Alive; });
    const auto getStepEffects = [&](CharacterHuman& fighter, Vector3f position) {
        fighter.Relocate(OnGround(position));
        // The condition is never true, so the battle runs for the full 0.3. Effects that arise
        // meanwhile are stopped, and the list holds those of the step below.
        RunUntil(0.3, [] { return false; });
        EffectManager::Instance().StopAllEffects();
        BattleRenderer::Instance().GetControllerItem(fighter).SetRenderVisible(true);
        fighter.Locomotion().EventStepProcessed.SafeInvoke();
        std::vector<std::string> names;
        for (const auto& effect : EffectManager::Instance().ActiveEffects().LinkedReferences())
            names.push_back(effect->Source()->EffectName());
        return names;
    };
    for (CharacterHuman* const fighter : {&Hero, &other}) {
        // ElementsAre takes exactly one name here, so a step with both effects, or with the same
        // one twice, fails.
        EXPECT_THAT(getStepEffects(*fighter, {0, 0, -22.5f}), testing::ElementsAre("step_water"));
        EXPECT_THAT(getStepEffects(*fighter, {0, 0, -12}), testing::ElementsAre("step_dust"));
    }
}

}
