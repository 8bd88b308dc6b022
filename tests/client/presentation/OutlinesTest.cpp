/*
 * Plays outlines on simple renderers and compares the colour and width in their property blocks,
 * or their highlight, with the expected values. The fixture is itself the source of the outline
 * quality, so a test changes Quality to decide whether geometry or pixel outlines may register.
 * Time passes through Step, which advances the engine before the manager. The tests cover
 * repeated, single and forced animations and what is left after an outline ends.
 */
#include "app/assets/AssetProvider.h"
#include "client/presentation/outlines/OutlineManager.h"
#include "core/utils/Singleton.h"
#include "engine/Headless.h"
#include "engine/render/MeshRenderer.h"

namespace {

using BX::Core::SingletonManual;
using Geometry = OutlineAnimationControllerGeometry;
using Pixel = OutlineAnimationControllerPixel;

struct OutlinesTest : engine::Headless, IOutlineQuality {
    OutlinesTest() { SingletonManual<IOutlineQuality>::SetInstance(this); }
    // The singleton points to this fixture, so it must be cleared before the fixture is gone.
    ~OutlinesTest() override { SingletonManual<IOutlineQuality>::SetInstance(nullptr); }
    OutlineQuality Outline() const override { return Quality; }

    static engine::Renderer& AddTestRenderer(const std::string& name) {
        auto& renderer = engine::Scene::Create(name).Add<engine::MeshRenderer>();
        const auto material = base::Make<engine::Material>("Mobile/Diffuse");
        // Black and 0.01 are the resting values. Animations start from them, and paused or
        // finished outlines return to them.
        material->SetNumber("_Outline", 0.01f);
        material->SetColor("_OutlineColor", {0, 0, 0, 1});
        renderer.Materials.Add(material);
        return renderer;
    }
    void Step(double seconds) {
        App->Step(seconds);
        Manager.Tick();
    }
    void ExpectOutline(const engine::Renderer& renderer, engine::Color color, float width) const {
        const auto* const shownColor = renderer.Block().Find<engine::Color>("_OutlineColor");
        const auto* const shownWidth = renderer.Block().Find<float>("_Outline");
        // Both values must exist before they are dereferenced. A failure leaves only this
        // function, not the calling test.
        ASSERT_TRUE(shownColor && shownWidth);
        EXPECT_NEAR(shownColor->Red, color.Red, 0.001f);
        EXPECT_NEAR(shownColor->Green, color.Green, 0.001f);
        EXPECT_NEAR(shownColor->Opacity, color.Opacity, 0.001f);
        EXPECT_NEAR(*shownWidth, width, 0.0001f);
    }

    OutlineQuality Quality = OutlineQuality::Geometry;
    OutlineManager Manager;
    // The two outlines are added to the ship's object, so the ship has to be declared first.
    engine::Renderer& Ship = AddTestRenderer("ship");
    Geometry& GeometryOutline = Ship.GetObject().Add<Geometry>();
    Pixel& PixelOutline = Ship.GetObject().Add<Pixel>();
};

TEST_F(OutlinesTest, TheStartAnimationPlaysOnceAndThePeriodicOneRepeats) {
    Manager.Register(GeometryOutline);
    Manager.Register(PixelOutline);
    // The pixel outline was refused because the quality allows geometry only.
    EXPECT_TRUE(GeometryOutline.IsRegistered() && !PixelOutline.IsRegistered());
    Manager.ResetAnimation(GeometryOutline, /*startPlay*/ true, /*force*/ false);
    // The default animations: from black to white, then to red and green by turns, and to transparent at the end. When
    // an animation ends, the outline doesn't change for one step.
    const struct {
        // Counted from the row before. After the first 0.25 s, half of a 0.5 s transition has
        // passed: the colour is halfway from black to white, 0.5, and the width halfway from 0.01
        // to 0.02, 0.015.
        double Seconds;
        engine::Color Color;
        float Width;
    } steps[] = {
        {0.25, {0.5f, 0.5f, 0.5f, 1}, 0.015f},
        {0.5, {1, 1, 1, 1}, 0.02f}, // white
        {0.5, {1, 1, 1, 1}, 0.02f}, // the start animation ends
        {0.25, {1, 0.5f, 0.5f, 1}, 0.025f},
        {0.5, {0.5f, 0.5f, 0, 1}, 0.03f}, // red, then green
        {1.25, {0, 1, 0, 1}, 0.03f},
        {0.05, {0, 1, 0, 0.5f}, 0.03f},
        {0.1, {0, 1, 0, 0.5f}, 0.03f},        // the periodic animation ends
        {0.25, {0.5f, 0.5f, 0, 0.5f}, 0.03f}, // the next round: from transparent to red
    };
    for (const auto& step : steps) {
        // Names the row in failure messages, as the same check runs for all of them.
        SCOPED_TRACE(&step - steps);
        Step(step.Seconds);
        ExpectOutline(Ship, step.Color, step.Width);
    }
    Manager.PauseAll();
    ExpectOutline(Ship, {0, 0, 0, 1}, 0.01f);
    // Resuming begins again with the start animation, so 0.25 s later the values are those of the
    // first row.
    Manager.ResumeAll();
    Step(0.25);
    ExpectOutline(Ship, {0.5f, 0.5f, 0.5f, 1}, 0.015f);
}

TEST_F(OutlinesTest, AnAnimationThatPlaysOnceFadesAway) {
    Manager.Register(GeometryOutline);
    GeometryOutline.PlayStartAnimationOnce();
    // Long enough for the start animation to reach white. It then runs back: 0.5 s later it is
    // halfway, and after another 0.6 s it is at rest.
    Step(1);
    ExpectOutline(Ship, {1, 1, 1, 1}, 0.02f);
    Step(0.5);
    ExpectOutline(Ship, {0.5f, 0.5f, 0.5f, 1}, 0.015f);
    Step(0.6);
    ExpectOutline(Ship, {0, 0, 0, 1}, 0.01f);
    EXPECT_FALSE(GeometryOutline.IsPlaying());
}

TEST_F(OutlinesTest, AForcedOutlineIsShownOnlyWhileItPlays) {
    // No outline is allowed by the quality, so whatever registers below does so because it is
    // forced. Even then, the pixel outline stays out.
    Quality = OutlineQuality::None;
    for (int i = 0; i < 2; i++) { // the second time, the outline is already registered
        Manager.ResetAnimation(GeometryOutline, /*startPlay*/ true, /*force*/ true);
        Manager.ResetAnimation(PixelOutline, /*startPlay*/ true, /*force*/ true);
        EXPECT_TRUE(GeometryOutline.IsRegistered() && !PixelOutline.IsRegistered());
    }
    Manager.ResetAnimation(GeometryOutline, /*startPlay*/ false, /*force*/ true);
    EXPECT_FALSE(GeometryOutline.IsRegistered());
    // The properties must be removed altogether, not merely set back to the material's values.
    EXPECT_TRUE(Ship.Block().IsEmpty());
}

TEST_F(OutlinesTest, NothingStaysBehindWhenAnOutlineEnds) {
    const auto water = AssetProvider::Instance().LoadAsset<engine::Material>("materials/water");
    // The painted material stands in for water while an outline is shown. The pair is set before
    // Init.
    Manager.SetAlternativeOutlineSharedMaterial("materials/water", "materials/painted");
    Manager.Init();
    engine::Renderer &weapon = AddTestRenderer("weapon"), &shield = AddTestRenderer("shield");
    weapon.Materials[0] = water;
    Quality = OutlineQuality::PixelAndGeometry;
    Manager.Register(PixelOutline);
    // Further renderers join the ship's outline, so they must light up and go dark together with
    // it.
    PixelOutline.AddRenderer(weapon, Manager);
    PixelOutline.AddRenderer(shield, Manager);
    Manager.ResetAnimation(PixelOutline, /*startPlay*/ true, /*force*/ false);
    Step(0.25);
    EXPECT_TRUE(Ship.Highlight && weapon.Highlight && shield.Highlight);
    EXPECT_NE(weapon.Materials[0], water);
    PixelOutline.RemoveRenderer(shield, Manager);
    EXPECT_FALSE(shield.Highlight);

    // The quality changes before the outline is deregistered, so the clean-up can't rely on pixel
    // outlines still being allowed.
    Quality = OutlineQuality::Geometry;
    Manager.Deregister(PixelOutline);
    EXPECT_FALSE(PixelOutline.IsRegistered() || Ship.Highlight || weapon.Highlight);
    EXPECT_EQ(weapon.Materials[0], water);

    Manager.Register(GeometryOutline);
    engine::Destroy(Ship.GetObject()); // the manager must forget its outline
    // Nothing is compared after this: the test passes if the manager's ticks don't trip over the
    // destroyed outline. The fixture's references to the ship must not be used any more.
    Step(0.1);
    Step(0.1);
}

}
