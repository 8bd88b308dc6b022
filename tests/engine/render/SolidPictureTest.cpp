/*
 * Draws solid scenes and checks lighting, shadows, outlines, levels of detail and screen effects.
 * Two tests compare whole frames with named pictures. The others share a fixture with a camera at
 * the origin and a grey wall, and compare pixels before and after one setting changes. Looking up
 * a pixel draws a frame, so a test sets its values first and keeps earlier results in variables.
 * The quality settings, the screen and the lightmaps are reached through shared current objects,
 * so a value set there stays in force for the later steps of a test.
 */
#include "engine/render/Atmosphere.h"
#include "engine/render/DrawingTest.h"
#include "engine/render/Highlighter.h"
#include "engine/render/Lightmaps.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/PostProcessing.h"
#include "engine/render/Projector.h"
#include "engine/render/Quality.h"
#include "engine/render/ReflectionProbe.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Terrain.h"
#include "engine/render/TerrainPart.h"
#include "engine/resources/Model.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"
#include "engine/text/TextMesh.h"

namespace engine {
namespace {

/// Ground, sea, metal, a fire, and a bending post in a team's colour, in daylight and on a winter morning.
TEST_F(DrawingTest, Scenes) {
    auto& camera = Scene::Create("camera").Add<Camera>();
    camera.FieldOfView = 40;
    camera.GetObject().SetPosition({1, 3.5f, -7});
    camera.GetObject().LookAt({0, 0.7f, 0.5f});
    // The path is relative, so the tests must run in the directory that contains the tests folder.
    const auto model = Model::Read(base::ReadFile("tests/engine/resources/models/scene.glb"));
    const auto sceneTemplate =
        model.MakeTemplate([](const std::string& name) { return Resources::Load<Material>("materials/" + name); });
    SceneObject& scene = Instantiate(*sceneTemplate);
    // Turns the upper bone by 50 degrees, which is what bends the post.
    scene.Find("foot/top")->SetEulerAngles({0, 0, 50});
    auto& post = *scene.Find("post")->Get<MeshRenderer>();
    // Values in the block belong to this renderer alone. The ghost below uses the same mesh but
    // gets neither the team colour nor, later, the outline.
    post.Block().SetColor("_TeamColor", {0.18f, 0.43f, 0.8f, 1});

    // A transparent object with one text behind it and one in front of it.
    auto& ghost = Scene::Create("ghost").Add<MeshRenderer>();
    ghost.GetObject().SetPosition({-2.6f, 0, -1});
    ghost.Mesh = post.Mesh;
    ghost.Block().SetNumber("_Alpha", 0.5f);
    const auto write = [](const char* text, Vector3f position) {
        auto& mesh = Scene::Create("text").Add<TextMesh>();
        mesh.SetText(text);
        mesh.SetStyle({.Size = 60, .Anchor = TextAnchor::MiddleCenter});
        mesh.GetObject().SetPosition(position);
    };
    // The ghost is at a depth of -1 and the camera at -7, so this text at 0 is behind the ghost
    // and the next one at -2 in front. Each overlaps it, which shows whether transparent things
    // are sorted.
    write("behind", {-2.6f, 1.2f, 0});
    write("before", {-2.2f, 0.5f, -2});
    ExpectPicture(DrawFrame(), "scene_day");

    // The scene stays as it is from here on; the second picture differs by the quality, the
    // outline of the post and the atmosphere.
    Quality::Current().Samples = 4;
    Quality::Current().ShadowCascades = 4;
    post.Block().SetNumber("_Outline", 4);
    post.Block().SetColor("_OutlineColor", {1, 0.9f, 0.3f, 1});
    Scene::Create("morning").Add<SceneAtmosphere>().Atmosphere = Resources::Load<Atmosphere>("atmospheres/winter");
    ExpectPicture(DrawFrame(), "scene_winter");
}

/// A camera at the origin that looks at a wall, which extends one metre to each side.
struct WallTest : DrawingTest {
    // The camera already exists here, because the initializer of its member runs before this body.
    // The wall is a pointer since it is created only now.
    WallTest() {
        Eye.Clear = CameraClear::Color;
        // A black background without fog means that any brightness in a pixel comes from an
        // object.
        Eye.Background = {0, 0, 0, 1};
        Eye.HasFog = false;
        auto& scene = Scene::Create("atmosphere").Add<SceneAtmosphere>();
        scene.Atmosphere = base::Make<Atmosphere>();
        // The sun is above and behind the camera, so it shines on the side of the wall that the
        // camera sees.
        scene.Atmosphere->ToSun = {0, 1, -1};
        scene.Atmosphere->Exposure = 0.3f;
        Wall = &AddWall({0, 0, 5}, {0, 0, 0}, {0x4000, 0x4000, 0x4000, 0});
    }
    /// Mesh::Vertex explains the colour and the texture coordinates.
    static MeshRenderer& AddWall(Vector3f position, Vector3f turn, std::array<uint16_t, 4> color, float metal = 0) {
        // Each wall gets a mesh of its own, so a test can change the vertices of one without
        // affecting another.
        const auto mesh = base::Make<Mesh>();
        for (const Vector3f& corner : {Vector3f(-1, -1, 0), {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}})
            mesh->Vertices.push_back(
                {.Position = corner, .Normal = -Vector3f::forward, .Color = color, .TexCoord = {1, metal}});
        mesh->Parts = {{0, 1, 2, 0, 2, 3}};
        mesh->OnChanged();
        SceneObject& object = Scene::Create("wall");
        object.SetPosition(position);
        object.SetEulerAngles(turn);
        auto& renderer = object.Add<MeshRenderer>();
        renderer.Mesh = mesh;
        return renderer;
    }
    /// Draws a frame and returns the pixel at a position in the world.
    Picture::Pixel PixelAt(Vector3f position) {
        // The position must be on the screen, as the index isn't checked. The row length comes
        // from the picture and not from the fixture, because one test changes the size of the
        // screen.
        const Picture picture = DrawFrame();
        const Vector3f point = Eye.WorldToScreen(position);
        return picture.Pixels[size_t(point.Y) * picture.Size.X + size_t(point.X)];
    }
    Camera& Eye = Scene::Create("eye").Add<Camera>();
    MeshRenderer* Wall;
};

TEST_F(WallTest, SoftParticlesFadeWhereTheyTouchIt) {
    auto& smoke = Scene::Create("smoke").Add<ParticleSystem>();
    smoke.Sprite = Sprite::White();
    const auto brightness = [&](float distance) {
        // Replaces whatever particles there are by a single one that outlives the test, so its
        // distance from the wall is the only thing that varies.
        smoke.SetParticles({{.Position = {0, 0, distance}, .Lifetime = 99, .Size = 1}});
        return PixelAt({0.1f, 0.1f, distance}).Green;
    };
    smoke.PlaysAutomatically = false;
    // Without this, the system would add particles of its own to the one that is placed by hand.
    smoke.Stop();
    EXPECT_GT(brightness(4.9f), 250);
    Quality::Current().SoftParticles = true;
    // The wall is at 5, so the first particle is 0.1 in front of it and the second a whole metre.
    const int touching = brightness(4.9f), free = brightness(4);
    Quality::Current().SoftParticles = false;
    EXPECT_LT(touching, free - 40);
    EXPECT_GT(free, 250);
}

TEST_F(WallTest, TheNearestFireLightsItUnlessAnotherHasPriority) {
    const auto addFire = [](Color color, float x) -> Light& {
        auto& fire = Scene::Create("fire").Add<Light>();
        fire.GetObject().SetPosition({x, 0, 4});
        fire.Color = color;
        return fire;
    };
    // Red is 1 metre from the middle of the wall and green about 1.4, so red is the nearest.
    Light &red = addFire({1, 0, 0, 4}, 0), &green = addFire({0, 1, 0, 4}, 1);
    const auto isRed = [&] {
        // This point is equally far from both fires, so its colour tells which of them was chosen
        // rather than which is closer to the pixel.
        const Picture::Pixel pixel = PixelAt({0.5f, 0, 5});
        return pixel.Red > pixel.Green;
    };
    Quality::Current().PixelLightCount = 1;
    EXPECT_TRUE(isRed());
    green.RenderMode = LightRenderMode::ForcePixel;
    EXPECT_FALSE(isRed());
    // Green is back to normal and still farther away, so it can win only because red gives up its
    // place.
    green.RenderMode = LightRenderMode::Auto;
    red.RenderMode = LightRenderMode::ForceVertex;
    EXPECT_FALSE(isRed());
}

/// The wall is evenly transparent in front of the watched character and everybody near it, and opaque elsewhere.
TEST_F(WallTest, TheWatchedCharacterIsVisibleThroughIt) {
    Wall->GetObject().SetLocalScale({3, 3, 1});
    MeshRenderer& watched = AddWall({0, 0, 7}, {}, {0xFFFF, 0, 0, 0});
    watched.GetObject().SetLocalScale({0.5f, 0.5f, 1});
    watched.IsFocus = true;
    AddWall({1.2f, 0, 7.5f}, {}, {0, 0, 0xFFFF, 0}).GetObject().SetLocalScale({0.4f, 0.4f, 1});
    for (const int samples : {1, 4}) {
        Quality::Current().Samples = samples;
        // The pixel beside the character is measured without a focus point, as a reference for the
        // last check of this round.
        Eye.FocusPoint = {};
        const Picture::Pixel beside = PixelAt({2.5f, 0, 5});
        Eye.FocusPoint = watched.GetObject().Position();
        const Picture picture = DrawFrame();
        const Vector3f middle = Eye.WorldToScreen({0, 0, 5});
        const auto pixelRightOfMiddle = [&](int x) {
            return picture.Pixels[size_t(middle.Y) * Size.X + size_t(middle.X) + x];
        };
        // The character is purely red and the wall grey, so more red than green means that the
        // character shows through.
        EXPECT_GT(pixelRightOfMiddle(0).Red, pixelRightOfMiddle(0).Green + 30);
        EXPECT_GT(pixelRightOfMiddle(0).Green, 0) << "there is still a wall";
        // Neighbouring pixels must match, which rules out a pattern of opaque and missing pixels.
        // This has to hold with one sample as well as with four.
        EXPECT_NEAR(pixelRightOfMiddle(0).Red, pixelRightOfMiddle(1).Red, 2);
        // Seen from the camera, the enemy crosses the wall at x = 1.2 * 5 / 7.5 = 0.8, which is
        // still near the character. The pixel at 2.5 below is not.
        const Picture::Pixel enemy = PixelAt({1.2f, 0, 7.5f});
        EXPECT_GT(enemy.Blue, enemy.Red + 30);
        EXPECT_NEAR(PixelAt({2.5f, 0, 5}).Red, beside.Red, 2);
    }
}

/// Developers use this to find out what is slow to draw.
TEST_F(WallTest, OutlinesAndSharedDrawCallsCanBeDisabled) {
    AddWall({0.5f, 0, 4}, {}, {0x8000, 0, 0, 0});
    const std::vector<Picture::Pixel> before = DrawFrame().Pixels;
    Wall->Highlight = {.Color = {1, 1, 0, 1}, .ShowsThrough = true}; // tints the part behind the other wall
    EXPECT_NE(DrawFrame().Pixels, before);
    // The highlight itself stays set. Getting the first picture back shows that the outline is
    // skipped and that separate draw calls give the same pixels as shared ones.
    Eye.HasOutlines = Wall->IsInstanced = false;
    EXPECT_EQ(DrawFrame().Pixels, before);
}

TEST_F(WallTest, AnOutlineBehindTheHeroIsFainterIfTheHeroHasOneToo) {
    // Both walls are turned, because a surface that faces the camera has no outline. The hero is
    // nearer and covers the whole wall, so the red outline can appear only through the hero.
    Wall->GetObject().SetEulerAngles({0, 45, 0});
    MeshRenderer& hero = AddWall({0, 0, 3}, {0, 45, 0}, {0, 0, 0x4000, 0});
    hero.IsFocus = true;
    Eye.FocusPoint = hero.GetObject().Position();
    hero.Highlight = {.Color = {0, 1, 0, 1}, .ShowsThrough = true};
    Wall->Highlight = {.Color = {1, 0, 0, 1}, .ShowsThrough = true};
    const Picture::Pixel middle = PixelAt({0, 0, 3});
    // An outline runs along the edges and must not fill the middle of the hero.
    EXPECT_LT(middle.Red, 100);
    EXPECT_LT(middle.Green, 100);
    // Draws a new frame for each count, so a changed highlight takes effect at once.
    const auto count = [this](auto isWanted) { return std::ranges::count_if(DrawFrame().Pixels, isWanted); };
    const auto isRed = [](const auto& pixel) { return pixel.Red > 240 && pixel.Green < 10; };
    const auto isFaint = [](const auto& pixel) { return pixel.Red > 60 && pixel.Red < 200 && pixel.Green < 40; };
    const auto faintCount = count(isFaint);
    EXPECT_GT(faintCount, 100);
    EXPECT_EQ(count(isRed), 0);
    hero.Highlight.reset(); // without an outline of its own, the hero doesn't make others fainter
    // The same pixels are now fully red, which is why the numbers must be equal.
    EXPECT_EQ(count(isRed), faintCount);
}

TEST_F(WallTest, ItsOutlineIsAboveSpritesOfOrderZeroAndBelowHigherOnes) {
    Wall->GetObject().SetEulerAngles({0, 45, 0}); // surfaces that face the camera have no outline
    Wall->Highlight = {.Color = {1, 1, 0, 1}};
    auto& sprite = Scene::Create("before").Add<SpriteRenderer>();
    sprite.GetObject().SetPosition({0, 0, 4});
    sprite.Size = {4, 4};
    const auto countYellow = [this] {
        return std::ranges::count_if(DrawFrame().Pixels,
                                     [](const auto& pixel) { return pixel.Red > 240 && pixel.Blue < 10; });
    };
    // The sprite has a size but no picture yet, so this counts the outline without anything in
    // front of it.
    const auto outlineSize = countYellow();
    EXPECT_GT(outlineSize, 100);
    // White has full blue and never counts as yellow. The sprite covers the wall, so an unchanged
    // number means that the outline is drawn over it.
    sprite.Sprite = Sprite::White();
    EXPECT_EQ(countYellow(), outlineSize);
    sprite.SortingOrder = 1;
    EXPECT_EQ(countYellow(), 0);
}

TEST_F(WallTest, TheTerrainSetsTheDistanceAndDetailOfItsParts) {
    const auto meshOf = [](std::array<uint16_t, 4> color) {
        MeshRenderer& wall = AddWall({0, 0, 4}, {}, color);
        // The wall is needed just for its mesh. Left on, it would be drawn at the place of the
        // part.
        wall.SetOn(false);
        return wall.Mesh;
    };
    auto& terrain = Scene::Create("ground").Add<Terrain>();
    auto& part = Scene::Create("part").Add<TerrainPart>();
    part.GetObject().SetPosition({0, 0, 4});
    part.Mesh = meshOf({0x8000, 0, 0, 0});
    part.Simple = meshOf({0, 0x8000, 0, 0});
    part.Error = 0.1f; // which is 16 pixels at this distance
    using Kind = TerrainPartKind;
    const struct {
        Kind Kind;
        float MaxDistance, FullDetailDistance, PixelError;
        bool HasDetails;
        // The part is 4 metres away, so a maximum of 5 shows it and 3 hides it; likewise a tree
        // has full detail up to 5 but not up to 3. For the ground, an error of 16 pixels exceeds
        // the allowed 12 but not 20, and the distances of 0 don't matter.
        char ExpectedColor; // red: the detailed mesh, green: the simple one, '-': the grey wall behind the part
    } cases[] = {{Kind::Trees, 5, 5, 0, true, 'r'},    {Kind::Trees, 5, 3, 0, true, 'g'},
                 {Kind::Trees, 3, 5, 0, true, '-'},    {Kind::Details, 5, 0, 0, false, '-'},
                 {Kind::Details, 3, 0, 0, true, '-'},  {Kind::Details, 5, 0, 0, true, 'r'},
                 {Kind::Ground, 0, 0, 12, false, 'r'}, {Kind::Ground, 0, 0, 20, false, 'g'}};
    for (const auto& testCase : cases) {
        part.Kind = testCase.Kind;
        // Both limits get the same value, so the kind of the part decides which one applies.
        terrain.TreeDistance = terrain.DetailDistance = testCase.MaxDistance;
        terrain.TreeBillboardDistance = testCase.FullDetailDistance;
        terrain.PixelError = testCase.PixelError;
        terrain.HasDetails = testCase.HasDetails;
        const Picture::Pixel pixel = PixelAt({0, 0, 4});
        const char color = pixel.Red > pixel.Green + 50 ? 'r' : pixel.Green > pixel.Red + 50 ? 'g' : '-';
        // The loop variable is a reference into the array, so the difference of the addresses is
        // the index of the case.
        EXPECT_EQ(color, testCase.ExpectedColor) << "case " << &testCase - cases;
    }
}

/// Far away from the origin, since only the distance from the camera counts.
TEST_F(WallTest, ATreeNearTheCameraCastsTheShadowOfItsFullMesh) {
    const Vector3f place(50, 0, 0), middle = place + Vector3f(0, 0, 5);
    Eye.GetObject().SetPosition(place);
    Wall->GetObject().SetPosition(middle);
    const int inSunlight = PixelAt(middle).Red;
    auto& terrain = Scene::Create("ground").Add<Terrain>();
    // The tree is at (0, 3, 2) from the camera, which is about 3.6 metres. That is less than 9
    // here and more than 1 below, while its distance from the origin is over 50 and would fail the
    // first check.
    terrain.TreeBillboardDistance = 9;
    auto& tree = Scene::Create("tree").Add<TerrainPart>();
    tree.Kind = TerrainPartKind::Trees;
    tree.Mesh = Wall->Mesh;
    tree.Simple = base::Make<Mesh>(); // casts no shadow
    // Equally far up and towards the camera, which is the direction of the sun, so the shadow
    // falls on the middle of the wall.
    tree.GetObject().SetPosition(middle + Vector3f(0, 3, -3));
    EXPECT_LT(PixelAt(middle).Red, inSunlight - 10);
    terrain.TreeBillboardDistance = 1;
    EXPECT_EQ(PixelAt(middle).Red, inSunlight);
}

/// Flat objects stay sharp, and are still hidden by solid objects in front of them.
TEST_F(WallTest, SolidObjectsCanBeDrawnWithFewerPixels) {
    const auto countChangedPixels = [&] {
        const Picture full = DrawFrame();
        // Half the height of the screen; 0 removes the limit again, so the next call starts with a
        // full picture.
        Quality::Current().MaxRenderHeight = Size.Y / 2;
        const Picture stretched = DrawFrame();
        Quality::Current().MaxRenderHeight = 0;
        int64_t count = 0;
        for (size_t i = 0; i < full.Pixels.size(); ++i)
            count += std::abs(full.Pixels[i].Green - stretched.Pixels[i].Green) > 10;
        return count;
    };
    // The wall alone sets the reference. The sprites below must not add to it: the first must be
    // equally sharp in both pictures, and the second must stay hidden in both.
    const int64_t wallCount = countChangedPixels();
    EXPECT_GT(wallCount, 0) << "along the edges of the wall";
    for (const Vector3f position : {Vector3f(-0.5f, 0, 4.5f), {0.5f, 0, 5.5f}}) { // in front of the wall, and behind it
        auto& sprite = Scene::Create("sprite").Add<SpriteRenderer>();
        sprite.Sprite = Sprite::White();
        sprite.Size = {0.3f, 0.3f};
        sprite.GetObject().SetPosition(position);
        EXPECT_EQ(countChangedPixels(), wallCount) << position.ToString();
    }
}

/// Equal objects are drawn in a single call.
TEST_F(WallTest, EqualObjectsHaveTheirOwnPositionsAndMaterials) {
    const auto isSeen = [&](float x, char color) {
        const Picture::Pixel pixel = PixelAt({x, 0, 4});
        const char strongest = pixel.Red > pixel.Green + 50 ? 'r' : pixel.Green > pixel.Red + 50 ? 'g' : '-';
        return strongest == color;
    };
    const auto addTile = [](float x, const base::Ref<Mesh>& mesh) -> SkinnedMeshRenderer& {
        SceneObject& object = Scene::Create("tile");
        object.SetPosition({x, 0, 4});
        // Each tile reaches 0.1 to both sides, so tiles that are 0.3 apart leave gaps in which the
        // grey wall is seen.
        object.SetLocalScale({0.1f, 0.1f, 1});
        auto& tile = object.Add<SkinnedMeshRenderer>();
        tile.Mesh = mesh;
        return tile;
    };
    // These walls stay on, but 9 metres above the camera, where they are out of view.
    const auto meshOf = [](std::array<uint16_t, 4> color) { return AddWall({0, 9, 0}, {}, color).Mesh; };
    const auto pale = meshOf({0xFFFF, 0xFFFF, 0xFFFF, 0}), bending = meshOf({0xFFFF, 0, 0, 0});
    addTile(-0.7f, pale).Block().SetColor("_Color", {1, 0, 0, 1});
    addTile(-0.4f, pale).Block().SetColor("_Color", {0, 1, 0, 1});
    addTile(-0.1f, pale).Block().SetColor("_Color", {1, 0, 0, 1});
    // The three tiles share a mesh and differ by their position and colour. Nothing is at 0.2 yet,
    // so a tile with a wrong position would be noticed.
    EXPECT_TRUE(isSeen(-0.7f, 'r') && isSeen(-0.4f, 'g') && isSeen(-0.1f, 'r') && isSeen(0.2f, '-'));

    bending->BindPoses = {Affine(), Affine()}; // all vertices follow the second bone
    for (Mesh::Vertex& vertex : bending->Vertices) vertex.Bones[0] = 1;
    bending->OnChanged();
    for (const float x : {0.2f, 0.5f}) {
        SkinnedMeshRenderer& tile = addTile(x, bending);
        // The first bone is the camera. A tile that used the wrong bone, or that of its neighbour,
        // would be missing at its own place.
        tile.Bones = {Eye.GetObject(), tile.GetObject()};
    }
    EXPECT_TRUE(isSeen(0.2f, 'r') && isSeen(0.5f, 'r') && isSeen(0.35f, '-'));

    // Two meshes at the same position, with different vertices.
    const auto left = meshOf({0, 0xFFFF, 0, 0}), right = meshOf({0xFFFF, 0, 0, 0});
    // The tiles are scaled by 0.1, so this moves the green one by 0.3 in the world, from 1.1 to
    // 0.8.
    for (Mesh::Vertex& vertex : left->Vertices) vertex.Position.X -= 3;
    left->OnChanged();
    for (const auto& mesh : {left, right}) addTile(1.1f, mesh);
    EXPECT_TRUE(isSeen(0.8f, 'g') && isSeen(1.1f, 'r'));
}

/// The other meshes are so large that the graphics memory is defragmented.
TEST_F(WallTest, ItStaysVisibleWhileOthersAppearAndDisappear) {
    const Picture::Pixel before = PixelAt({0, 0, 5});
    for (int i = 0; i < 5; ++i) {
        MeshRenderer& other = AddWall({0, 0, 4}, {}, {0xFFFF, 0, 0, 0});
        // The triangles still use the first four vertices, so the wall looks the same and the
        // others merely take up memory.
        other.Mesh->Vertices.resize(50'000);
        other.Mesh->OnChanged();
        EXPECT_GT(PixelAt({0, 0, 4}).Red, before.Red + 50);
        DestroyNow(other.GetObject());
        // Compared exactly: a wall whose vertices were moved in memory must not change in a single
        // pixel.
        EXPECT_EQ(PixelAt({0, 0, 5}), before);
    }
}

TEST_F(WallTest, MetalReflectsThePictureOfAProbe) {
    AddWall({0, 0, 4}, {}, {0x8000, 0x8000, 0x8000, 0}, 1);
    // Turned around, it faces the metal from behind the camera. Its red can get into the picture
    // only as a reflection.
    AddWall({0, 0, -3}, {0, 180, 0}, {0xFFFF, 0, 0, 0}).GetObject().SetLocalScale({9, 9, 1}); // behind the camera
    const Picture::Pixel before = PixelAt({0, 0, 4});
    auto& probe = Scene::Create("probe").Add<ReflectionProbe>();
    for (int i = 0; i < 6; ++i) DrawFrame(); // the probe draws one side per frame
    const Picture::Pixel after = PixelAt({0, 0, 4});
    EXPECT_GT(after.Red, before.Red + 10);
    // The reflected wall has no green, so a general gain in brightness would fail here.
    EXPECT_NEAR(after.Green, before.Green, 10);
    probe.SetOn(false);
    EXPECT_EQ(PixelAt({0, 0, 4}), before);
}

TEST_F(WallTest, SkinnedMeshesAreSimplerFarAway) {
    // The error of a simplified mesh covers fewer pixels the farther away it is, so 15 allowed
    // pixels are exceeded at 3 metres but not at 4.9.
    Scene::Create("ground").Add<Terrain>().PixelError = 15;
    const auto addBone = [](const base::Ref<Mesh>& mesh) {
        mesh->BindPoses = {Affine()};
        mesh->OnChanged();
        return mesh;
    };
    auto& fighter = Scene::Create("fighter").Add<SkinnedMeshRenderer>();
    fighter.Bones = {fighter.GetObject()};
    // The detailed mesh is green and the simple one red, so the colour tells which one was drawn.
    fighter.Mesh = addBone(AddWall({0, 9, 0}, {}, {0, 0xFFFF, 0, 0}).Mesh);
    fighter.SimpleMesh = addBone(AddWall({0, 9, 0}, {}, {0xFFFF, 0, 0, 0}).Mesh);
    const auto isSimple = [&](float distance) {
        fighter.GetObject().SetPosition({0, 0, distance});
        const Picture::Pixel pixel = PixelAt({0, 0, distance});
        return pixel.Red > pixel.Green;
    };
    EXPECT_FALSE(isSimple(3));
    EXPECT_TRUE(isSimple(4.9f));
    Terrain::Active()->PixelError = 1;
    EXPECT_FALSE(isSimple(4.9f)) << "the highest quality shows all details";
}

TEST_F(WallTest, ADistantCloakStillHasTwoSides) {
    auto& cloak = Scene::Create("cloak").Add<SkinnedMeshRenderer>();
    cloak.Bones = {cloak.GetObject()};
    cloak.Mesh = base::Make<Mesh>();
    // Corners 0 to 3 are the red side, which faces away, and 4 to 7 the green one. They are only
    // 0.02 apart, so at 40 metres their depths hardly differ.
    for (const float side : {1.0f, -1.0f}) // the side that faces the camera comes last
        for (const Vector3f& corner : {Vector3f(-1, -1, 0), {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}})
            cloak.Mesh->Vertices.push_back(
                {.Position = corner + Vector3f(0, 0, side * 0.01f),
                 .Normal = {0, 0, side},
                 .Color = {uint16_t(side > 0 ? 0xFFFF : 0), uint16_t(side > 0 ? 0 : 0xFFFF), 0, 0}});
    // The first two triangles run the other way round, since that side is seen from behind.
    cloak.Mesh->Parts = {{0, 2, 1, 0, 3, 2, 4, 5, 6, 4, 6, 7}};
    cloak.Mesh->BindPoses = {Affine()};
    cloak.Mesh->OnChanged();
    // The wall is at 5 metres and would hide the cloak at 40.
    Wall->SetOn(false);
    for (const float distance : {4.0f, 40.0f}) {
        cloak.GetObject().SetPosition({0, 0, distance});
        const Picture::Pixel pixel = PixelAt({0, 0, distance});
        EXPECT_GT(pixel.Green, pixel.Red + 30) << distance;
    }
}

/// Adjacent facets share vertices, whose colours can't be right for all of them. The last vertex of each facet has a
/// tone that corrects this.
TEST_F(WallTest, EachFacetHasItsOwnBrightness) {
    const auto paint = [this](uint16_t color, float tone, float surface) {
        for (Mesh::Vertex& corner : Wall->Mesh->Vertices) {
            corner.Color = {color, color, color, 0};
            // Gives all corners the same tone, so it doesn't matter here which of them is the last
            // of its facet.
            corner.Tone = tone;
            corner.Normal = {0, 0.9f, -0.4f};
            corner.TexCoord.Y = surface;
        }
        Wall->Mesh->OnChanged();
        return PixelAt({0, 1.5f, 5});
    };
    Wall->GetObject().SetPosition({0, 2, 5});
    for (const float snow : {0.0f, 1.0f})
        for (const float surface : {0.0f, 2.0f}) { // matt, glowing
            Scene::FindFirst<SceneAtmosphere>()->Atmosphere->Snow = snow;
            const int usual = paint(0x2000, 1, surface).Red;
            // A quarter of 0x8000 is 0x2000, so colour and tone together amount to the same as
            // above and must look the same, with or without snow.
            EXPECT_NEAR(paint(0x8000, 0.25f, surface).Red, usual, 2) << snow << " " << surface;
        }
}

TEST_F(WallTest, BeyondTheShadowsALightmapShowsWhatTheSunReaches) {
    // The wall is moved to 9 metres, well beyond this distance, so the shadow map can't decide
    // what is lit.
    Quality::Current().ShadowDistance = 4;
    Wall->GetObject().SetPosition({0, 0, 9});
    const Picture::Pixel black{0, 0, 0, 255}, white{255, 255, 255, 255};
    // The pixels are listed row by row, so the left column is black and the right one white.
    const auto map = base::Make<Texture>(Picture{{2, 2}, {black, white, black, white}, {}});
    // Covers x from -1 to 1 and z from 8 to 10. The point at -0.6 is at (-0.6 + 1) / 2 = 0.2 of
    // the width and thus on black, the one at 0.6 at 0.8 and on white.
    Lightmaps::Current() = {{.Color = map, .Corner = {-1, 8}, .Side = 2}};
    for (const int32_t cascadeCount : {1, 2}) {
        Quality::Current().ShadowCascades = cascadeCount;
        EXPECT_GT(PixelAt({0.6f, 0, 9}).Red, PixelAt({-0.6f, 0, 9}).Red + 10) << cascadeCount;
    }
    // The list is shared, so the map would otherwise remain for whatever is drawn later.
    Lightmaps::Current().Clear();
}

TEST_F(WallTest, ItIsNotRedrawnForAStaticCamera) {
    const auto isVisible = [this] { return PixelAt({0, 0, 5}).Red > 0; };
    const auto drawOnceAndHideWall = [&] {
        // Starts over with a fresh picture that contains the wall, since each check below leaves
        // the wall hidden. The second frame is drawn with a static camera before the wall
        // disappears, so seeing the wall afterwards means that its picture was kept.
        Eye.IsStatic = false;
        Wall->SetOn(true);
        DrawFrame();
        Eye.IsStatic = true;
        DrawFrame();
        Wall->SetOn(false);
        EXPECT_TRUE(isVisible());
    };
    drawOnceAndHideWall();
    Eye.GetObject().SetPosition({0.1f, 0, 0});
    EXPECT_FALSE(isVisible()) << "the camera has moved";
    drawOnceAndHideWall();
    Quality::Current().HasGlow = !Quality::Current().HasGlow;
    EXPECT_FALSE(isVisible()) << "the quality settings have changed";
    drawOnceAndHideWall();
    Screen::Current().SetSize({400, 300}, /*isFullScreen*/ false);
    EXPECT_FALSE(isVisible()) << "the size of the screen has changed";
    drawOnceAndHideWall();
    Eye.IsStatic = false;
    EXPECT_FALSE(isVisible()) << "the camera isn't static any more";
}

TEST_F(WallTest, ItIsDarkerInCorners) {
    AddWall({0, 1, 4}, {-90, 0, 0}, {0x4000, 0x4000, 0x4000, 0}); // a roof that leans against it
    // The corner is just below the line where the roof meets the wall, and the middle is well away
    // from it. Both are measured before the effect exists.
    const Picture::Pixel corner = PixelAt({0, 0.95f, 5}), middle = PixelAt({0, 0, 5});
    auto& post = Eye.GetObject().Add<PostProcessing>();
    post.Profile = base::Make<PostProcessingProfile>();
    post.Profile->AmbientOcclusion.Intensity = 1;
    for (const bool isDownsampled : {false, true}) {
        post.Profile->AmbientOcclusion.IsDownsampled = isDownsampled;
        EXPECT_LT(PixelAt({0, 0.95f, 5}).Green, corner.Green * 0.9f);
        EXPECT_NEAR(PixelAt({0, 0, 5}).Green, middle.Green, 3);
    }
    Quality::Current().HasPostProcessing = false; // the player has disabled it in the options
    // The component is still there with its full intensity, so an equal value shows that the
    // option overrules it.
    EXPECT_EQ(PixelAt({0, 0.95f, 5}).Green, corner.Green);
}

/// Decals, an outline that is visible through objects, and post-processing.
TEST_F(DrawingTest, Effects) {
    auto& camera = Scene::Create("camera").Add<Camera>();
    camera.FieldOfView = 40;
    camera.GetObject().SetPosition({1, 3.5f, -7});
    camera.GetObject().LookAt({0, 0.7f, 0.5f});
    const auto model = Model::Read(base::ReadFile("tests/engine/resources/models/scene.glb"));
    SceneObject& scene = Instantiate(*model.MakeTemplate([](auto&) { return nullptr; }));

    auto& mark = Scene::Create("mark").Add<Projector>();
    mark.GetObject().SetPosition({1.6f, 0.3f, -0.3f}); // across the edge of the cube
    mark.GetObject().SetEulerAngles({0, 20, 0});
    mark.Size = {2, 2, 2};
    Picture rings{{64, 64}, {}, {}};
    for (int i = 0; i < 64 * 64; ++i) {
        // The distance from the centre at (32, 32). Opaque rings cover the distances 0 to 5, 10 to
        // 15 and 20 to 25. Everything from 30 on is transparent, including the border of the
        // picture.
        const double distance = std::hypot(i % 64 - 32, i / 64 - 32);
        rings.Pixels.push_back({170, 20, 20, uint8_t(distance < 30 && int(distance) % 10 < 6 ? 255 : 0)});
    }
    mark.Sprite = base::Make<Sprite>(base::Make<Texture>(std::move(rings)));

    auto& highlighter = scene.Find("fire")->Add<Highlighter>();
    highlighter.SeeThrough = true;
    highlighter.ConstantOn({0.2f, 1, 1, 1});
    scene.Find("fire")->SetPosition({1.7f, 0, 0.2f}); // half hidden by the post
    auto& vignette = camera.GetObject().Add<VignetteEffect>();
    vignette.Material = base::Make<Material>("Screen");
    vignette.Material->SetNumber("_Vignette", 0.5f);
    vignette.Material->SetColor("_VignetteColor", {0.7f, 0, 0, 1});
    ExpectPicture(DrawFrame(), "effects");

    // The second picture shows blur and sun shafts without the vignette; the mark and the
    // highlighted fire remain in the scene.
    vignette.SetOn(false);
    camera.GetObject().Add<BlurEffect>();
    camera.GetObject().LookAt(camera.GetObject().Position() + Vector3f(0.55f, 0.45f, 0.45f));
    camera.GetObject().Add<SunShaftsEffect>();
    ExpectPicture(DrawFrame(), "effects_blur");
}

}
}
