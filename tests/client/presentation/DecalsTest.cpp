/*
 * Runs the blood decals in a launched program, and particle effect behaviours in a bare headless
 * engine. The decal fixture starts a program whose launch creates the QualityManager, then drives
 * the delayed actions and the decal manager by hand, since stains appear through both. The test
 * sets its limits through the quality settings before the first hit. The effect tests build small
 * scenes and step the engine to reach a certain moment of a fade or burst.
 */
#include "app/Program.h"
#include "app/effects/EffectBehaviours.h"
#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/quality/QualityManager.h"
#include "engine/Headless.h"

namespace {

class DecalsLauncher final : public PlainLauncher {
    Task HandleLaunch() override { return QualityManager::CreateInstanceAsync(); }
    RECORD(DecalsLauncher)
};
DESCRIBE(DecalsLauncher, Base<engine::Component>)

struct DecalsTest : testing::Test {
    // The program must have launched before the tests use QualityManager, which is created during
    // the launch.
    DecalsTest() {
        Program.Start();
        Program.WaitUntilLaunched();
        Profile::Instance().MiscSettings.BloodEnabled = true;
        Decals().Init();
    }
    ~DecalsTest() override {
        Decals().DeInit();
        BattleRenderer::FreeInstance();
        (void)QualityManager::DisposeInstanceAsync();
    }
    static DecalManager& Decals() { return BattleRenderer::Instance().DecalManager; }
    // Advances in steps of 0.02 s, so Wait(0.12f) is about six rounds. The delayed actions run
    // before the decals, so that a stain they add is already seen by the same round's decal tick.
    void Wait(float seconds) {
        for (; seconds > 0; seconds -= 0.02f) {
            Program.Step();
            BattleRenderer::Instance().DelayRendererController.Tick();
            Decals().Tick();
        }
    }
    ::Program<DecalsLauncher> Program;
};

TEST_F(DecalsTest, StainsAppearOneByOneAndTheOldestDisappearFirst) {
    ZRQualitySettingsCustom& quality = *QualityManager::Instance().CustomQuality();
    quality.Decals = {.DecalPoolSize = 3, .DecalsLimit = 2}; // at most three stains, and two per hit
    QualityManager::Instance().SetPendingSettings(QualityManager::Instance().CustomQuality());
    quality.UpdatePendingSettings(quality); // copies the limits to the pending values, which are then applied
    QualityManager::Instance().ApplyPendingSettings();

    engine::SceneObject& victim = engine::Scene::Create("victim");
    Decals().CreateWeakBlood(victim);
    // A hit only schedules its stains; none exists until time passes.
    EXPECT_EQ(Decals().Stains().Count(), 0);
    Wait(0.12f);
    ASSERT_EQ(Decals().Stains().Count(), 1);
    const auto first = Decals().Stains()[0];
    EXPECT_LT(first->Color.Opacity, 0.1f);
    Wait(1.2f);
    EXPECT_EQ(first->Color.Opacity, 1);
    EXPECT_EQ(Decals().Stains().Count(), 2);

    // Two stains exist and a hit may add two more, which makes four for a pool of three, so the
    // first one has to give way.
    Decals().CreateStrongBlood(victim);
    Wait(0.3f);
    EXPECT_EQ(Decals().Stains().Count(), 3);
    EXPECT_FALSE(Decals().Stains().Contains(first));
    EXPECT_LT(first->Color.Opacity, 1);

    const auto stains = Decals().Stains();
    Profile::Instance().MiscSettings.BloodEnabled = false;
    Decals().CreateStrongBlood(victim);
    Wait(0.3f);
    // The lists are compared as a whole: with blood switched off, a hit must neither add a stain
    // nor push an old one out.
    EXPECT_EQ(Decals().Stains(), stains);
}

struct EffectBehavioursTest : engine::Headless {};

TEST_F(EffectBehavioursTest, AFadedEffectComesBackWithItsColours) {
    engine::SceneObject& buff = engine::Scene::Create("buff");
    auto& sparks = engine::Scene::Create("sparks", buff).Add<engine::ParticleSystem>();
    auto& fading = buff.Add<ParticleEffectColorSetter>();
    // At 0.5 s of a one-second fade, the opacity is 1 - 0.5 = 0.5. The step of 0.02 s lowers it to
    // about 0.48, within the tolerance.
    fading.FadeOut(/*duration*/ 2, /*elapsedFadeTime*/ 0.5f);
    App->Step(0.02);
    EXPECT_NEAR(sparks.StartColor.Opacity, 0.5f, 0.05f)
        << "fading takes one second, and the last particles live for another";
    // 0.5 + 0.02 + 8 * 0.2 = 2.12 s, just past the duration of 2 s, when the effect switches its
    // object off.
    for (int i = 0; i < 8; i++) App->Step(0.2);
    EXPECT_FALSE(buff.IsActive());
    buff.SetActive(true);
    EXPECT_EQ(sparks.StartColor.Opacity, 1);
}

TEST_F(EffectBehavioursTest, AnAnimationShowsAnEffectAtOnce) {
    auto& sparks = engine::Scene::Create("sparks").Add<engine::ParticleSystem>();
    sparks.Burst = 5;
    // The burst is used up and its particles are cleared, so the five counted at the end can come
    // only from PlayEffect. No step follows that call, because they must exist at once.
    App->Step(0.02);
    sparks.Stop();
    sparks.Clear();
    auto& walker = engine::Scene::Create("walker").Add<EffectOnAnimation>();
    walker.PlayEffect("unknown");
    walker.PlayEffect("sparks");
    EXPECT_EQ(sparks.Particles().size(), 5u);
}

}
