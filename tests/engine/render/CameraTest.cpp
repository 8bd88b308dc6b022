#include "engine/render/Camera.h"

#include "engine/Headless.h"
#include "engine/device/Screen.h"
#include "engine/render/Occlusion.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Terrain.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

struct CameraTest : Headless {
    CameraTest() {
        Screen::Current().SetSize({800, 400}, /*isFullScreen*/ false);
        View.GetObject().SetPosition({1, 2, 3});
        View.GetObject().SetEulerAngles({10, 90, 0});
    }
    Camera& View = Scene::Create("camera").Add<Camera>();
};

TEST_F(CameraTest, ConvertsPointsBetweenScreenAndWorld) {
    View.ViewportCorner = {0.5f, 0};
    View.ViewportSize = {0.5f, 0.5f};
    for (const bool isOrthographic : {false, true}) {
        View.IsOrthographic = isOrthographic;
        const Vector3f ahead = View.GetObject().Position() + View.GetObject().Forward() * 7;
        EXPECT_EQ(View.WorldToViewport(ahead), Vector3f(0.5f, 0.5f, 7));
        EXPECT_LT((View.WorldToScreen(ahead) - Vector3f(600, 100, 7)).magnitude(), 0.001f);
        EXPECT_GT(View.WorldToViewport(ahead + View.GetObject().Up()).Y, 0.5f);
        EXPECT_GT(View.WorldToViewport(ahead + View.GetObject().Right()).X, 0.5f);

        const Vector3f point(450, 30, 12);
        EXPECT_LT((View.WorldToScreen(View.ScreenToWorld(point)) - point).magnitude(), 0.01f);
        const Ray ray = View.RayThrough({450, 30});
        const Vector3f far = View.ScreenToWorld(point);
        EXPECT_LT(Vector3f::Cross(ray.Direction, far - ray.Origin).magnitude(), 0.001f);
    }
}

/// Visibility is computed even without a window, since the game asks what players can see.
TEST_F(CameraTest, RenderersKnowWhetherTheyAreVisible) {
    const Vector3f eye = View.GetObject().Position(), forward = View.GetObject().Forward();
    const auto add = [&](Vector3f position) -> SpriteRenderer& {
        SceneObject& object = Scene::Create("sprite");
        object.SetPosition(position);
        return object.Add<SpriteRenderer>();
    };
    auto &ahead = add(eye + forward * 10), &behind = add(eye - forward * 10), &far = add(eye + forward * 2000),
         &hidden = add(eye + forward * 10), &ignored = add(eye + forward * 10), &distant = add(eye + forward * 10);
    hidden.GetObject().SetActive(false);
    ignored.GetObject().SetLayer(5);
    View.Layers.Bits &= ~(1u << 5);
    distant.GetObject().SetLayer(6);
    View.LayerDistances[6] = 8;
    App->Step(0.02);
    EXPECT_TRUE(ahead.IsVisible());
    for (const SpriteRenderer* other : {&behind, &far, &hidden, &ignored, &distant}) EXPECT_FALSE(other->IsVisible());

    View.AreDistancesSpherical = true;
    distant.GetObject().SetPosition(eye + forward * 7 + View.GetObject().Right() * 4);
    App->Step(0.02);
    EXPECT_FALSE(distant.IsVisible()) << "8.1 m away";
    View.AreDistancesSpherical = false;
    App->Step(0.02);
    EXPECT_TRUE(distant.IsVisible());

    ahead.GetObject().SetPosition(eye - forward);
    App->Step(0.02);
    App->Step(0.02); // what was seen in the previous frame still counts as visible
    EXPECT_FALSE(ahead.IsVisible());
}

TEST_F(CameraTest, BoxesAreRightForInactiveObjects) {
    SceneObject& object = Scene::Create("sprite");
    auto& sprite = object.Add<SpriteRenderer>();
    sprite.Sprite = base::Make<Sprite>(base::Make<Texture>(Vector2i{200, 100}), Vector2f{0, 0});
    object.SetActive(false);
    object.SetPosition({5, 0, 0});
    object.SetEulerAngles({0, 0, 90});
    const Bounds box = sprite.Box();
    EXPECT_EQ(box.Min(), Vector3f(4, 0, 0));
    EXPECT_EQ(box.Max(), Vector3f(5, 2, 0));
}

TEST_F(CameraTest, DrawsInOrderOfDepthAndRaisesEvents) {
    std::string drawn;
    for (const auto& [name, depth] : {std::pair("c", 3), std::pair("a", 1), std::pair("b", 2)}) {
        auto& camera = Scene::Create(name).Add<Camera>();
        camera.Depth = depth;
        camera.EventDraw += [&drawn](Camera& drawing) { drawn += drawing.Name(); };
        camera.EventDrawn += [&drawn](Camera&) { drawn += "."; };
    }
    App->Step(0.02);
    EXPECT_EQ(drawn, "a.b.c.");
}

/// The picture in a mirror is drawn by a camera behind the mirror.
TEST_F(CameraTest, MirrorsCutOffWhatIsBehindThem) {
    const Vector3f eye = View.GetObject().Position(), forward = View.GetObject().Forward();
    const Plane mirror{forward, -Vector3f::Dot(forward, eye + forward * 5)};
    View.Projection = View.ObliqueMatrix(mirror);
    const auto isSeen = [&](float distance) {
        return CanSee(View.Planes(), Bounds{eye + forward * distance, {0.01f, 0.01f, 0.01f}});
    };
    EXPECT_FALSE(isSeen(4.9f));
    EXPECT_TRUE(isSeen(5.1f));
    EXPECT_EQ(View.WorldToViewport(eye + forward * 7), Vector3f(0.5f, 0.5f, 7)) << "everything else stays the same";
}

/// OcclusionRoleOf checks several points between the camera and the character. A flat roof could lie between two of
/// them.
TEST_F(CameraTest, AFlatRoofIsAnOccluderAtAnyHeight) {
    Mesh roof;
    for (const Vector3f& position : {Vector3f(-0.4f, 0, -0.4f), {-0.4f, 0, 0.4f}, {0.4f, 0, 0.4f}, {0.4f, 0, -0.4f}})
        roof.Vertices.push_back({.Position = position});
    roof.Parts = {{0, 1, 2, 0, 2, 3}};
    roof.OnChanged();
    const Vector3f eye(5, 14.5f, 0), character;
    for (float height = 1; height < eye.Y; height += 0.25f) {
        const Affine toWorld{.X = {50, 0, 0}, .Z = {0, 0, 50}, .Origin = {0, height, 0}};
        EXPECT_EQ(OcclusionRoleOf(roof, 0, {&toWorld, 1}, eye, character), OcclusionRole::Occluder) << height;
    }
}

TEST_F(CameraTest, TheGroundKnowsItsHeight) {
    auto& terrain = Scene::Create("ground").Add<Terrain>();
    terrain.GetObject().SetPosition({10, 1, 0});
    terrain.Mesh = base::Make<Mesh>();
    for (const Vector3f& position : {Vector3f(0, 0, 0), {0, 0, 8}, {8, 4, 8}, {8, 4, 0}})
        terrain.Mesh->Vertices.push_back({.Position = position});
    terrain.Mesh->Parts = {{0, 1, 2, 0, 2, 3}};
    terrain.Mesh->OnChanged();
    EXPECT_FLOAT_EQ(Terrain::Active()->HeightAt({12, 50, 7}), 2);
    EXPECT_FLOAT_EQ(terrain.HeightAt({17, 0, 1}), 4.5f);
    EXPECT_FLOAT_EQ(terrain.HeightAt({9, 0, 1}), 1) << "next to the ground, the position of its object counts";
}

}
}
