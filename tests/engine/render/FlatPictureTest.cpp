/*
 * Draws small flat scenes of sprites, texts, meshes and particles, and checks the result against a
 * named picture or at single pixels. The helpers paint their sprites in code, so a test knows
 * which colour to expect at a position. A screen pixel is found at row times width plus column.
 * The small lambdas that look one up mostly draw a new frame first, so a changed component counts
 * from the next lookup on. What a test has created stays in its scene for its later checks.
 */
#include "engine/render/DrawingTest.h"
#include "engine/render/Highlighter.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/template/Instantiate.h"
#include "engine/text/TextMesh.h"
#include "engine/text/TextStyle.h"

namespace engine {
namespace {

using Pixel = Picture::Pixel;

// Calls paint row by row, so column x of row y ends up at index y * size.X + x. Row 0 is the
// lowest one, which is why small values of x and y paint the lower left corner of a tile.
base::Ref<Sprite> MakeSprite(Vector2i size, const std::function<Pixel(int, int)>& paint) {
    Picture picture{size, {}, {}};
    for (int y = 0; y < size.Y; ++y)
        for (int x = 0; x < size.X; ++x) picture.Pixels.push_back(paint(x, y));
    return base::Make<Sprite>(base::Make<Texture>(std::move(picture)));
}
/// Has a dark frame, a red corner at the lower left, and an opacity that increases to the right.
base::Ref<Sprite> MakeTile(Vector2i size) {
    const auto sprite = MakeSprite(size, [&](int x, int y) {
        // The distance to the nearest side. It is 0 to 3 on the frame, and x = 4 is the first
        // column that can show the inside.
        const int edge = std::min({x, y, size.X - 1 - x, size.Y - 1 - y});
        // The multiplication must come before the integer division, or the result would be 55
        // everywhere. With 40 columns it runs from 55 to 55 + 200 * 39 / 40 = 250, and it stays
        // below 256 for wider tiles too.
        const uint8_t opacity = uint8_t(55 + 200 * x / size.X);
        if (edge < 4) return Pixel{30, 40, 60, 255};
        return x < 12 && y < 12 ? Pixel{220, 40, 30, 255} : Pixel{90, 190, 240, opacity};
    });
    // The frame and the red corner both end before pixel 12, so the borders enclose them. In a
    // tile of 40 pixels, the 16 pixels between the borders are left for stretching.
    sprite->LowerBorder = sprite->UpperBorder = {12, 12};
    return sprite;
}

SpriteRenderer& AddSprite(const base::Ref<Sprite>& sprite, Vector3f position, Vector2f size = {}) {
    SceneObject& object = Scene::Create("sprite");
    object.SetPosition(position);
    auto& renderer = object.Add<SpriteRenderer>();
    renderer.Sprite = sprite;
    renderer.Size = size;
    return renderer;
}

TEST_F(DrawingTest, SpritesAreVisibleInsideOrOutsideOfMasks) {
    AddCamera(2.7f);
    auto& sprite = AddSprite(MakeSprite({200, 200}, [](int, int) { return Pixel{255, 255, 255, 255}; }), {});
    const auto isSeenAt = [&](int x) {
        const Picture picture = DrawFrame();
        return picture.Pixels[size_t(Size.Y / 2) * Size.X + Size.X / 2 + x].Red > 200;
    };
    // The sprite reaches 100 pixels to each side of the middle and the mask 50, so 75 is on the
    // sprite but beside the mask.
    constexpr int Middle = 0, Edge = 75; // positions on the sprite, whose mask is half as wide
    sprite.Masked = MaskMode::Inside;
    EXPECT_FALSE(isSeenAt(Middle)) << "there is no mask";
    auto& mask = Scene::Create("mask").Add<SpriteMask>();
    mask.Sprite = MakeSprite({100, 100}, [](int, int) { return Pixel{}; }); // only its size matters
    EXPECT_TRUE(isSeenAt(Middle) && !isSeenAt(Edge));
    sprite.Masked = MaskMode::Outside;
    EXPECT_TRUE(!isSeenAt(Middle) && isSeenAt(Edge));
    mask.BackOrder = 5, mask.FrontOrder = 7; // now the mask only applies to other sprites
    // The sprite is still set to Outside, so it can be seen in the middle only if the mask has
    // stopped counting for it.
    EXPECT_TRUE(isSeenAt(Middle));
}

TEST_F(DrawingTest, HighlightedSpritesHaveAnOutline) {
    AddCamera(2.7f);
    auto& sprite = AddSprite(MakeSprite({40, 40},
                                        [](int x, int) {
                                            // Columns 0 to 19 are opaque. As the picture is
                                            // centred, they cover the offsets -20 to -1 from the
                                            // middle of the screen.
                                            return Pixel{0, 0, 255, uint8_t(x < 20 ? 255 : 0)};
                                        }),
                             {});
    auto& highlighter = sprite.GetObject().Add<Highlighter>();
    highlighter.ConstantOn({1, 0, 0, 1});
    const Picture picture = DrawFrame();
    const auto pixelRightOfMiddle = [&](int x) { return picture.Pixels[size_t(Size.Y / 2) * Size.X + Size.X / 2 + x]; };
    EXPECT_EQ(pixelRightOfMiddle(-10), (Pixel{0, 0, 255, 255}));
    // The first pixel to the left of the picture, where nothing but the outline can be.
    EXPECT_EQ(pixelRightOfMiddle(-21), (Pixel{255, 0, 0, 255}));
    EXPECT_GT(pixelRightOfMiddle(1).Red, pixelRightOfMiddle(1).Blue + 100)
        << "the outline surrounds the visible half of the picture";
    // The outline is narrow: it has ended before this pixel, although the picture itself goes on
    // to offset 19.
    EXPECT_LT(pixelRightOfMiddle(5).Red, 200);
    highlighter.ConstantOff();
    EXPECT_LT(DrawFrame().Pixels[size_t(Size.Y / 2) * Size.X + Size.X / 2 - 21].Red, 200);
}

TEST_F(DrawingTest, Sprites) {
    AddCamera(2.7f);
    const auto tile = MakeTile({40, 40});
    AddSprite(tile, {-2, 0.9f, 0});
    AddSprite(tile, {-1.2f, 0.9f, 0}, {0.9f, 0.6f}).Color = {1, 0.8f, 0.4f, 1}; // its corners keep their size
    AddSprite(tile, {-0.2f, 0.9f, 0}).FlipX = true;
    AddSprite(tile, {0.5f, 0.9f, 0}).GetObject().SetEulerAngles({0, 0, 30});
    AddSprite(tile, {1.2f, 0.9f, 0}).GetObject().SetLocalScale({0.4f, 0.4f, 1});

    AddSprite(tile, {2, 0.9f, 0}).Block().SetNumber("_Desaturation", 1);
    auto& bar = AddSprite(tile, {-1.8f, 0.2f, 0}, {0.8f, 0.4f}); // only drawn where its picture is opaque enough
    bar.Materials = {base::Make<Material>("ZR/Sprites/ProgressBar")};
    // Full opacity is 255, so 0.6 of it is 153. The inside of the tile gets there at column 20,
    // with 55 + 200 * 20 / 40 = 155.
    bar.Block().SetNumber("_Cutoff", 0.6f);

    // A large picture has its own texture, but must still be sorted among the others.
    const auto large = MakeSprite({1100, 200}, [](int x, int) { return Pixel{uint8_t(x / 5), 120, 60, 255}; });
    // The large sprite reaches from x = -0.8 to 1.2, so each end of it overlaps one tile. The
    // depths 0.2, 0.1 and 0 put one tile behind it and the other in front.
    AddSprite(tile, {-0.8f, 0.1f, 0.2f});
    AddSprite(large, {0.2f, 0.1f, 0.1f}, {2, 0.3f});
    AddSprite(tile, {1.2f, 0.1f, 0});

    // Later layers are on top, then higher orders, then nearer objects.
    const auto add = [&](float x, float z, Color color, int order, const char* layer) {
        auto& sprite = AddSprite(tile, {x, -0.8f, z}, {0.6f, 0.6f});
        sprite.Color = color;
        sprite.SortingOrder = order;
        sprite.SetSortingLayer(layer);
    };
    // The tiles are 0.6 wide but 0.3 apart, so neighbours overlap. Red is on top because of its
    // layer, although it is the farthest. Green follows because of its order 5, then magenta,
    // which is nearer than yellow.
    add(-1.8f, 0, {1, 0, 0, 1}, 0, "VillageOverlay");
    add(-1.5f, -1, {0, 1, 0, 1}, 5, "");
    add(-1.2f, -2, {1, 1, 0, 1}, 0, "");
    add(-0.9f, -3, {1, 0, 1, 1}, 0, "");
    ExpectPicture(DrawFrame(), "sprites");
}

TEST_F(DrawingTest, Texts) {
    AddCamera(2.7f).Background = {0.35f, 0.45f, 0.55f, 1};
    const auto add = [&](const char* text, Vector2f position, TextStyle style, Vector2f room = {}) -> TextMesh& {
        SceneObject& object = Scene::Create("text");
        object.SetPosition({position.X, position.Y, 0});
        auto& mesh = object.Add<TextMesh>();
        mesh.SetText(text);
        mesh.SetStyle(std::move(style));
        mesh.SetRoom(room);
        return mesh;
    };
    add("Rimehold <color=#FFB02E>42,195</color> <b>Воин</b> <i>победил</i>: well-known words are wrapped",
        {-0.2f, 0.6f}, {.Size = 36}, {400, 130});
    // A material of its own keeps the outline settings away from the other texts.
    const auto outlined = base::Make<Material>("ZR/Text/Default");
    outlined->SetNumber("_Outline", 5);
    outlined->SetColor("_OutlineColor", {0.09f, 0.12f, 0.17f, 1});
    add("Ура!", {-1.4f, -0.5f},
        {.Material = outlined,
         .Size = 80,
         .Color = {1, 0.9f, 0.5f, 1},
         .LowerColor = Color{0.9f, 0.4f, 0.1f, 1},
         .Anchor = TextAnchor::MiddleCenter});
    add("small letters stay clear: 0123456789", {0.7f, -0.4f}, {.Size = 13, .Anchor = TextAnchor::MiddleCenter});
    // None of the texts so far contains the letter that is added next, so this frame can't have
    // prepared it.
    const Picture before = DrawFrame();

    // A letter that wasn't used before must appear in the same frame.
    add("Щ", {2, -0.9f}, {.Size = 40, .Anchor = TextAnchor::MiddleCenter});
    const Picture after = DrawFrame();
    // Proves that the letter has changed the picture at all; the comparison below then checks its
    // shape.
    EXPECT_NE(before.Pixels, after.Pixels);
    ExpectPicture(after, "texts");
}

TEST_F(DrawingTest, APictureStaysUntilThereIsAnother) {
    // Draws a new frame for each call, so the checks below always see the current set of cameras.
    const auto middle = [this] { return DrawFrame().Pixels[size_t(Size.Y / 2) * Size.X + Size.X / 2]; };
    Camera& battle = AddCamera(2);
    battle.Background = {1, 0, 0, 1};
    EXPECT_GT(middle().Red, 200);

    AddCamera(2).Layers = {};                // only clears the screen if another camera draws something
    AddCamera(2).Clear = CameraClear::Depth; // finds nothing to draw
    DestroyNow(battle.GetObject());
    EXPECT_GT(middle().Red, 200) << "the other two cameras draw nothing";
    // The scene holds no objects, so a camera with layers and a background replaces the old
    // picture even if it finds nothing to draw.
    AddCamera(2).Background = {0, 0, 1, 1};
    EXPECT_LT(middle().Red, 50);
    EXPECT_GT(middle().Blue, 200);
}

TEST_F(DrawingTest, ACameraCanRenderToATexture) {
    Camera& screen = AddCamera(2.7f);
    // The layers keep the two cameras apart: the tile is seen by the texture camera, and the
    // sprite that shows the texture by the screen camera. Otherwise the texture would contain
    // itself.
    screen.Layers = LayerMask::Of({"UI"});
    Camera& textureCamera = AddCamera(1);
    // The lower depth puts this camera before the other one, so the screen shows the texture as it
    // was drawn in the same frame.
    textureCamera.Depth = -1;
    textureCamera.Layers = LayerMask::Of({"Default"});
    textureCamera.Background = {0.2f, 0.4f, 0.1f, 1};
    textureCamera.Target = base::Make<Texture>(Vector2i{100, 100});
    AddSprite(MakeTile({40, 40}), {0.1f, 0.2f, 0});
    AddSprite(base::Make<Sprite>(textureCamera.Target), {}).GetObject().SetLayer(Layers::Number("UI"));
    const Picture wholeScreen = DrawFrame();
    ExpectPicture(wholeScreen, "camera_target");
    // The first pixel is a corner that the tile doesn't reach, so it has the background colour:
    // 0.2 * 255 = 51, 0.4 * 255 = 102, and 0.1 * 255 = 25.5, which is rounded to 26.
    EXPECT_EQ(textureCamera.Target->Picture().Pixels[0], (Pixel{51, 102, 26, 255}));
    // Just inside the left edge of the sprite that shows the texture.
    EXPECT_EQ(wholeScreen.Pixels[size_t(135) * Size.X + 195], (Pixel{51, 102, 26, 255}));
}

/// Geometry that is generated by code: a mesh with vertex colours, manually placed letters, and particles.
TEST_F(DrawingTest, MeshesAndParticles) {
    AddCamera(2.7f);
    const auto addMesh = [](float x, const char* shader, const base::Ref<Texture>& texture, const Rect& area,
                            const Rect& textureArea) {
        const auto mesh = base::Make<Mesh>();
        // Goes around the area from the lower left corner by way of the upper left one. The two
        // triangles below depend on this order and share the diagonal from corner 0 to corner 2.
        for (const auto& [right, up] : {std::pair(0, 0), {0, 1}, {1, 1}, {1, 0}}) {
            const Vector2f point = area.PointAt(float(right), float(up));
            mesh->Vertices.push_back({.Position = {point.X, point.Y, 0},
                                      .Color = {0xFFFF, uint16_t(up * 0xFFFF), uint16_t(right * 0xFFFF), 0xFFFF},
                                      .TexCoord = textureArea.PointAt(float(right), float(up))});
        }
        mesh->Parts = {{0, 1, 2, 0, 2, 3}};
        mesh->OnChanged();
        SceneObject& object = Scene::Create("mesh");
        object.SetPosition({x, 0, 0});
        auto& renderer = object.Add<MeshRenderer>();
        renderer.Mesh = mesh;
        renderer.Materials = {base::Make<Material>(shader)};
        renderer.Materials[0]->SetTexture("_MainTex", texture);
    };
    addMesh(-2, "Sprites/Default", MakeTile({40, 40})->Texture, {{0, 0}, {0.8f, 0.8f}}, {{0, 0}, {1, 1}});
    const auto letter = TextStyle::DefaultFont()->Find(U'Ж', 1);
    // Stops the test here if the font lacks the letter, since the next line dereferences it.
    ASSERT_TRUE(letter);
    addMesh(-0.7f, "ZR/Text/Default", nullptr, letter->Box, letter->AtlasArea);

    SceneObject& fire = Scene::Create("fire");
    fire.SetPosition({1.5f, -0.8f, 0});
    auto& flames = fire.Add<ParticleSystem>();
    // A fixed seed makes the random values repeatable, without which the picture could not be
    // compared.
    flames.Seed = 7;
    flames.Rate = 60;
    flames.Sprite = MakeSprite({16, 16}, [](int x, int y) {
        // The opacity is 255 in the middle and 255 - 49 * 4 = 59 at a distance of 7. The limit of
        // 0 matters in the corners: at (0, 0) the value would be 255 - 128 * 4 = -257, which
        // becomes an opaque 255 as a byte.
        const int squaredDistance = (x - 8) * (x - 8) + (y - 8) * (y - 8);
        return Pixel{255, 200, 90, uint8_t(std::max(255 - squaredDistance * 4, 0))};
    });
    flames.IsGlow = true;
    flames.StartSize = 0.5f;
    flames.EndSize = 0.2f;
    flames.EndColor = {1, 0.2f, 0, 0.4f};
    // Leaves the system stopped but with living particles, so they stay where they are while the
    // frames below are drawn.
    flames.Simulate(2);
    EXPECT_FALSE(flames.IsPlaying());
    EXPECT_TRUE(flames.IsAlive());
    // The fire is at a height of -0.8, so some flames must have risen by about half a unit.
    EXPECT_GT(flames.Box().Max().Y, -0.3f);
    const Picture drawn = DrawFrame();
    ExpectPicture(drawn, "made_by_code");
    Drawing::Current().DrawFrame();
    EXPECT_TRUE(Drawing::Current().ReadScreen().Pixels == drawn.Pixels)
        << "drawing the same frame again changes nothing";

    // These 2 seconds are enough for the remaining particles to expire. Had emission resumed,
    // there would still be young ones.
    for (int i = 0; i < 10; ++i) App->Step(0.2);
    EXPECT_FALSE(flames.IsAlive()) << "no particles were emitted after the simulated time";
}

}
}
