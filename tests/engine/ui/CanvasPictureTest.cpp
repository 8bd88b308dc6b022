/*
 * Draws canvases and scene objects into pictures and judges them by their pixels. The fixture
 * provides the camera Eye, and each canvas has to be given this camera to appear in its pictures.
 * One test hands a whole picture to ExpectPicture, two look at the middle pixel to see how groups
 * hide or show widgets, and the last compares frames before and after a long series of changes.
 * That last test guards the reuse of built widgets between frames: a reused frame must equal one
 * drawn from scratch.
 */
#include "engine/device/Screen.h"
#include "engine/render/DrawingTest.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/template/DesignFile.h"
#include "engine/template/Instantiate.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Rectangle.h"

namespace engine {
namespace {

// IsMiddleWhite finds its pixel in row Size.Y / 2 and column Size.X / 2 of the row-by-row pixel
// list. It reads only the red channel, which is enough for a white image on a dark background but
// can't tell white from red.
struct CanvasPictureTest : DrawingTest {
    Camera& Eye = AddCamera(2.7f);
    /// Adds a canvas of the same size as the picture.
    SceneObject& AddCanvas() const {
        SceneObject& object = Scene::Create("canvas");
        object.Add<Rectangle>();
        object.Add<Canvas>().Camera = Eye;
        return object;
    }
    /// True if a white image is visible in the middle of the picture.
    bool IsMiddleWhite() { return DrawFrame().Pixels[size_t(Size.Y / 2) * Size.X + Size.X / 2].Red > 200; }
};

TEST_F(CanvasPictureTest, ShowsWidgetsInTheirOrder) {
    DesignFile file{.Path = "design"};
    // Combines features that affect each other: a bar filled to 0.7 of its width, a rotated image
    // that is wider than the mask around it, a text with a coloured word and two alphabets, and a
    // half-transparent group. The white image in that group stretches to its parent's 400 x 30
    // units, because its anchors are at the corners and its SizeDelta is zero.
    const auto design = ReadTemplate(R"({ "name": "panel",
        "components": [ { "type": "Canvas" }, { "type": "Rectangle" } ],
        "children": [
            { "name": "back", "components": [ { "type": "Rectangle", "SizeDelta": [400, 230] },
                                              { "type": "Image", "Color": [0.2, 0.3, 0.5, 1] } ],
              "children": [
                { "name": "bar", "components": [ { "type": "Rectangle", "AnchoredPosition": [0, -90], "SizeDelta": [360, 20] },
                    { "type": "Image", "Color": [0.9, 0.7, 0.2, 1], "Fill": 0.7 } ] },
                { "name": "window", "components": [ { "type": "Rectangle", "AnchoredPosition": [-90, 20], "SizeDelta": [160, 120] },
                    { "type": "Mask" } ],
                  "children": [ { "name": "cut", "rotation": [0, 0, 30], "components": [ { "type": "Rectangle", "SizeDelta": [170, 90] },
                    { "type": "Image", "Color": [0.8, 0.2, 0.2, 1] } ] } ] },
                { "name": "text", "components": [ { "type": "Rectangle", "AnchoredPosition": [95, 20], "SizeDelta": [170, 120] },
                    { "type": "Label", "Text": "Ragnar's <color=#ffc040>longship</color> \u0438 Волки wait", "Style": { "Size": 24, "Anchor": "MiddleCenter" } } ] },
                { "name": "faint", "components": [ { "type": "Rectangle", "AnchoredPosition": [0, 100], "SizeDelta": [400, 30] },
                    { "type": "CanvasGroup", "Opacity": 0.5 } ],
                  "children": [ { "name": "white", "components": [ { "type": "Rectangle", "AnchorMin": [0, 0], "AnchorMax": [1, 1],
                    "SizeDelta": [0, 0] }, { "type": "Image" } ] } ] } ] } ] })",
                                     file);
    EXPECT_THAT(file.Errors, testing::ElementsAre());
    // The camera belongs to the fixture, not to the template, so it is assigned after the objects
    // exist.
    Instantiate(*design).Get<Canvas>()->Camera = Eye;
    ExpectPicture(DrawFrame(), "canvas");
}

TEST_F(CanvasPictureTest, AGroupAlsoAffectsCanvasesWithTheirOwnSorting) {
    SceneObject& panel = AddCanvas();
    SceneObject& menu = Scene::Create("menu", panel);
    menu.Add<Rectangle>();
    menu.Add<Image>();
    auto& canvas = menu.Add<Canvas>();
    // The inner canvas now has its own place in the drawing order, but the group added to the
    // outer panel must still reach it.
    canvas.SortsItself = true;
    auto& group = panel.Add<CanvasGroup>();
    // The menu lies in the middle of the picture, so this ray meets the same spot that
    // IsMiddleWhite looks at.
    const Ray ray = Eye.RayThrough({float(Size.X) / 2, float(Size.Y) / 2});
    EXPECT_TRUE(IsMiddleWhite() && canvas.Hit(ray));
    group.Opacity = 0;
    group.BlocksPointers = false;
    // Both parts must be false here, just as both had to be true above. Opacity is responsible for
    // the picture and BlocksPointers for the hit, so the two settings are tested separately.
    EXPECT_FALSE(IsMiddleWhite() || canvas.Hit(ray));
}

TEST_F(CanvasPictureTest, AGroupCanBeVisibleInAnInvisibleOne) {
    SceneObject& panel = AddCanvas();
    panel.Add<CanvasGroup>().Opacity = 0;
    // Has neither an image nor a group. It puts a level between the invisible group and the
    // button, so that an exception further down has to be found through an invisible branch.
    SceneObject& row = Scene::Create("row", panel);
    row.Add<Rectangle>();
    SceneObject& button = Scene::Create("button", row);
    button.Add<Rectangle>();
    button.Add<Image>();
    auto& group = button.Add<CanvasGroup>();
    // A group of its own doesn't make the button visible as long as the parent's opacity of 0
    // still applies.
    EXPECT_FALSE(IsMiddleWhite());
    group.IgnoresParents = true;
    EXPECT_TRUE(IsMiddleWhite());
}

// Makes squares of 8 x 8 pixels, starting with white, so that shifted, cropped or mirrored
// textures look different. In a width of 64, pixel 8 is in column 1 and row 0 of the squares and
// gets the colour; pixel 520 is in column 1 and row 1, an even sum, and is white.
Picture Chequered(Vector2i size, Picture::Pixel color) {
    Picture picture{size, {}, {}};
    for (int i = 0; i < size.X * size.Y; ++i)
        picture.Pixels.push_back((i % size.X / 8 + i / size.X / 8) % 2 ? color : Picture::Pixel{255, 255, 255, 255});
    return picture;
}

/// Unchanged widgets aren't rebuilt in each frame, so every visible property is changed here once.
TEST_F(CanvasPictureTest, EachChangeIsVisibleImmediately) {
    SceneObject& panel = Scene::Create("panel", AddCanvas());
    // Becomes a mask later. Narrowing it from 340 to 250 units then moves its left edge from -170
    // to -125, across the image at x = -140, which makes the change visible.
    panel.Add<Rectangle>().SetSize({480, 270});
    const auto add = [&](const char* name, Vector2f position) -> SceneObject& {
        SceneObject& object = Scene::Create(name, panel);
        object.Add<Rectangle>().SetAnchoredPosition(position);
        return object;
    };
    const auto sprite = base::Make<Sprite>(base::Make<Texture>(Chequered({64, 64}, {200, 40, 30, 255})));
    // The changes below edit only this sprite and its texture. The other one stays as it is for
    // the cover and the sprite in the scene.
    const auto otherSprite = base::Make<Sprite>(base::Make<Texture>(Chequered({64, 64}, {30, 40, 200, 255})));
    // The two images must overlap, and the cover is drawn later. Otherwise, moving the image to
    // sibling index 2, past the cover, would change no pixel.
    Image &image = add("image", {-150, 50}).Add<Image>(), &cover = add("cover", {-110, 20}).Add<Image>();
    image.Sprite = cover.Sprite = sprite;
    cover.Color = {0.5f, 1, 0.5f, 1};
    Label& label = add("label", {0, 50}).Add<Label>();
    label.SetText("Axe");
    add("last", {0, -80}).Add<Image>().Sprite = otherSprite;
    auto& spriteInScene = Scene::Create("sprite").Add<SpriteRenderer>();
    spriteInScene.Sprite = sprite;
    spriteInScene.GetObject().SetPosition({1.2f, 0.5f, 0});
    auto& textInScene = Scene::Create("text").Add<TextMesh>();
    textInScene.SetText("Shield");
    // Starts below the sprite. A later change moves the text to about where the sprite is by then,
    // with a z of -1, so that their order matters.
    textInScene.GetObject().SetPosition({1.2f, -0.5f, 0});

    // Kept in variables because the changes first assign these materials and then edit their
    // values, which must show without assigning them again.
    const auto material = base::Make<Material>("Sprites/Default"),
               textMaterial = base::Make<Material>("ZR/Text/Default");
    // The image's object. It is destroyed by one of the changes, together with the cover, which
    // has become its child by then. Changes after that may use only the label, the scene objects,
    // the camera and the screen.
    SceneObject& object = image.GetObject();
    Rectangle& rectangle = *object.Get<Rectangle>();
    // clang-format off
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"colour", [&] { image.Color = {1, 0.5f, 0.5f, 1}; }},
        {"colour of a state", [&] { image.StateColor = {0.5f, 0.5f, 0.5f, 1}; }},
        {"material", [&] { material->SetColor("_Color", {1, 1, 0, 1}), image.Material = material; }},
        {"value of the material", [&] { material->SetNumber("_Desaturation", 1); }},
        {"outline", [&] { material->SetColor("_OutlineColor", {1, 0, 1, 1}); }},
        {"sprite", [&] { image.Sprite = otherSprite; }},
        {"part of the texture", [&] { otherSprite->Corner = {4, 0}, otherSprite->Size = {40, 64}; }},
        {"borders", [&] { otherSprite->LowerBorder = {16, 16}; }},
        {"pixels of the texture", [&] { otherSprite->Texture->SetPicture(Chequered({64, 64}, {0, 90, 0, 255})); }},
        {"size of the texture", [&] { otherSprite->Texture->SetPicture(Chequered({96, 96}, {0, 90, 0, 255})); }},
        {"texture", [&] { otherSprite->Texture = base::Make<Texture>(Chequered({64, 64}, {90, 0, 90, 255})); }},
        {"texture too large for a sheet",
         [&] { otherSprite->Texture = base::Make<Texture>(Chequered({1100, 64}, {90, 90, 0, 255})); }},
        {"another large texture of the same size",
         [&] { otherSprite->Texture = base::Make<Texture>(Chequered({1100, 64}, {0, 90, 90, 255})); }},
        {"aspect", [&] { image.KeepsAspect = true; }},
        {"fill", [&] { image.Fill = 0.6f; }},
        {"side of the fill", [&] { image.FillFrom = FillFrom::Top; }},
        {"text of the same length", [&] { label.SetText("Oar"); }},
        {"a letter that wasn't used before", [&] { label.SetText("Щит"); }},
        {"style", [&] { label.SetStyle({.Material = textMaterial, .Size = 30}); }},
        {"outline of the letters", [&] { textMaterial->SetNumber("_Outline", 3); }},
        {"colour of that outline", [&] { textMaterial->SetColor("_OutlineColor", {1, 0, 0, 1}); }},
        {"position", [&] { rectangle.SetAnchoredPosition({-140, 40}); }},
        {"size", [&] { rectangle.SetSize({80, 90}); }},
        {"rotation", [&] { object.SetLocalEulerAngles({0, 0, 20}); }},
        {"drawing order", [&] { object.SetSiblingIndex(2); }},
        {"group", [&] { object.Add<CanvasGroup>().Opacity = 0.5f; }},
        {"opacity of the group", [&] { object.Get<CanvasGroup>()->Opacity = 0.8f; }},
        {"parent", [&] { cover.GetObject().SetParent(object); }},
        {"mask", [&] { object.Add<Mask>(); }},
        {"size of the mask", [&] { rectangle.SetSize({60, 60}); }},
        {"colour in a mask", [&] { cover.Color = {0, 0.5f, 1, 1}; }},
        {"mask around a mask", [&] { panel.Add<Mask>(), panel.Get<Rectangle>()->SetSize({340, 180}); }},
        {"text in a mask", [&] { label.SetText("Bow"); }},
        {"outer mask", [&] { panel.Get<Rectangle>()->SetSize({250, 180}); }},
        {"no outer mask", [&] { panel.Get<Mask>()->SetOn(false); }},
        {"no mask", [&] { object.Get<Mask>()->SetOn(false); }},
        {"inactive object", [&] { object.SetActive(false); }},
        {"active object", [&] { object.SetActive(true); }},
        {"disabled component", [&] { image.SetOn(false); }},
        {"destroyed object", [&] { Destroy(object); }},
        {"colour in the scene", [&] { spriteInScene.Color = {1, 1, 0, 1}; }},
        {"mirrored, rotated sprite", [&] { spriteInScene.FlipX = true, spriteInScene.GetObject().Turn({0, 0, 10}); }},
        {"property block", [&] { spriteInScene.Block().SetNumber("_Desaturation", 1); }},
        {"position in the scene", [&] { spriteInScene.GetObject().Move({0.1f, 0, 0}); }},
        {"text in the scene", [&] { textInScene.SetText("Sword!"); }},
        {"order in the scene", [&] { textInScene.GetObject().SetPosition({1.3f, 0.5f, -1}); }},
        {"position of the camera", [&] { Eye.GetObject().Move({0.3f, 0, 0}); }},
        {"size of the camera's view", [&] { Eye.OrthographicSize = 1.5f; }},
        {"size of the screen", [&] { Screen::Current().SetSize({400, 270}, /*isFullScreen*/ false); }},
    };
    // clang-format on
    Picture before = DrawFrame();
    // The order matters, since the changes build on each other: a value of the material shows only
    // after the image uses that material, and a mask has to exist before its size can matter. A
    // new change must fit the state left by those before it.
    for (const auto& [name, change] : changes) {
        DrawFrame(); // reuses what the previous frame has built
        // Runs between two frames with nothing else touched, so the renderer has to notice the
        // change by itself.
        change();
        const Picture after = DrawFrame();
        // Fails if the change was missed, but also if it is hidden in the current state, for
        // example behind a mask.
        EXPECT_FALSE(after.Pixels == before.Pixels) << "not visible: " << name;
        // Forces a complete redraw: a camera that was off and texts with a new style start from scratch.
        Eye.SetOn(false);
        Eye.SetOn(true);
        // Setting the same style again changes nothing visible, but makes the text start anew.
        label.SetStyle(label.Style());
        textInScene.SetStyle(textInScene.Style());
        // Serves twice: as the reference for the frame just drawn and as the starting point for
        // the next change. An error in a reused frame is therefore reported for the change that
        // caused it and not carried on to the next.
        before = DrawFrame();
        // Catches changes that are only partly applied, such as a new colour with old positions,
        // which the first comparison would accept.
        EXPECT_TRUE(after.Pixels == before.Pixels) << "differs from a complete redraw: " << name;
    }
}

}
}
