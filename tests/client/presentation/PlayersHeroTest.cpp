/*
 * Exercises the way from the game's state to what the player sees of the hero: destinations become
 * a trail of arrows, and a step becomes an effect that depends on the ground. A test moves the
 * hero with Relocate, lets the drawer or the battle run, and then examines the scene. The path
 * drawer takes destinations from minimap tasks, from its own FinishPositions and from control
 * points, so the path tests switch off the tasks before they supply their own.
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

/// The hero is in the complete arena.
struct PlayersHeroTest : ShownBattle {
    // The battle has to exist before TakeControl() can return its player, and it does, because
    // bases are constructed before members.
    PlayersHeroTest() : Hero(*TakeControl().Player()) {}
    // The check runs after the body of each test, while the base and its Errors still exist.
    ~PlayersHeroTest() override { EXPECT_THAT(Errors, testing::IsEmpty()); }
    CharacterHuman& Hero;
};

TEST_F(PlayersHeroTest, ThePathToTheNextTaskIsShown) {
    PathDrawerController& way = BattleRenderer::Instance().PathDrawerController();
    const auto shown = [] { return BattleRenderer::Instance().GetObject().GetAllInChildren<engine::Projector>(); };
    const auto arrows = [&] {
        way.Tick();
        return shown();
    };
    Hero.Relocate(OnGround(0, -14));
    EXPECT_GT(arrows().Count(), 3) << "to the next fire";
    const auto pointer = BattleRenderer::Instance().GetControllerItem(Hero).GetObject().FindInChildren("arrow_pointer");
    EXPECT_FALSE(pointer->IsActive());

    auto& quality = QualityManager::Instance();
    const auto plain = base::Make<ZRQualitySettings>();
    plain->CopyFrom(*quality.AvailableSettings()[0]);
    plain->EnablePathDrawer = false;
    quality.SetPendingSettings(plain);
    quality.ApplyPendingSettings();
    // This is a frame of the battle and no direct Tick(), so the arrows have to go in the normal
    // course of the game.
    Step();
    EXPECT_EQ(shown().Count(), 0) << "none stays when the player's settings end it";
    EXPECT_TRUE(pointer->IsActive());
    quality.RevertPendingSettings(true);
    EXPECT_FALSE(pointer->IsActive()) << "it has a ring of its own";

    // From here on, the test supplies the destinations itself through FinishPositions.
    way.EnableMinimapTasks = false;
    EXPECT_EQ(arrows().Count(), 0);

    const Vector3f goal = *engine::Navigation::NearestPoint({0, 1, -4}, 5), east = Vector3f(1, 0, 0);
    Hero.Relocate(OnGround(-27, -13));
    way.FinishPositions = {goal + east * 10, goal};
    EXPECT_LT(Vector3f::Distance(way.GetNearestPosition(), goal), 0.1f);
    const auto trail = arrows();
    ASSERT_EQ(trail.Count(), 19) << "no more, however far it is";
    // The hero's position serves as the arrow before the first, so the gap between the hero and
    // the trail is limited to 2.1 as well.
    Vector3f last = Hero.Position();
    for (const auto& mark : trail) {
        const engine::SceneObject& arrow = mark->GetObject();
        const Vector3f step(arrow.Position().X - last.X, 0, arrow.Position().Z - last.Z);
        EXPECT_LT(step.magnitude(), 2.1f);
        EXPECT_GT(Vector3f::Dot(arrow.Forward(), east), 0.5f) << "it points to the next";
        last = arrow.Position();
    }
    way.FinishPositions = {Hero.Position() + Vector3f(0.3f, 0, 0)};
    EXPECT_EQ(arrows().Count(), 0) << "the hero is there";
    way.FinishPositions.Clear();
}

TEST_F(PlayersHeroTest, ThePathToControlPointsOfOthersIsShown) {
    BattleRenderer& battle = BattleRenderer::Instance();
    battle.MinimapTaskController().StopCurrentTask();
    const auto shown = BX::Core::Engine::AssetProvider::Instance().LoadSceneObject<ZR_Client::ControlPointRenderer>(
        "entity/renderers/control_points/stones");
    const Vector3f place = *engine::Navigation::NearestPoint({0, 1, -4}, 5);
    shown->GetObject().SetPosition(place);
    // The point gets its position before Init() and joins the list of renderers after it; the
    // drawer finds it there.
    shown->Init();
    battle.ControlPointRenderers.Add(shown);
    Hero.Relocate(OnGround(-27, -13));
    EXPECT_LT(Vector3f::Distance(battle.PathDrawerController().GetNearestPosition(), place), 0.5f);
    shown->GetObject().Get<Vevozu::Engine::ControlPoint>()->Capture(Hero.TeamUID());
    EXPECT_GT(Vector3f::Distance(battle.PathDrawerController().GetNearestPosition(), place), 10);
}

TEST_F(PlayersHeroTest, SplashesInShallowWaterLikeAllOthers) {
    const auto& all = GetMainManager().BattleController()->CharacterManager->Objects;
    // Find gives access to an element, and the element to a character, hence the two asterisks. It
    // has to be someone alive other than the hero.
    CharacterHuman& other = **all.Find([&](const auto& one) { return one.Get() != &Hero && one->Alive; });
    const auto stepsOf = [&](CharacterHuman& fighter, Vector3f place) {
        fighter.Relocate(OnGround(place));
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
        EXPECT_THAT(stepsOf(*fighter, {0, 0, -22.5f}), testing::ElementsAre("step_water"));
        EXPECT_THAT(stepsOf(*fighter, {0, 0, -12}), testing::ElementsAre("step_dust"));
    }
}

}
