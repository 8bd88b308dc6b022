#include "engine/render/Drawn.h"
#include "engine/template/DesignFile.h"
#include "engine/template/Instantiate.h"
#include "engine/ui/Canvas.h"

namespace engine {
namespace {

struct CanvasPictureTest : Drawn {};

TEST_F(CanvasPictureTest, ShowsWidgetsInTheirOrder) {
    Camera& camera = AddCamera(2.7f);
    DesignFile file{.Path = "design"};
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
    EXPECT_THAT(file.Mistakes, testing::ElementsAre());
    Instantiate(*design).Get<Canvas>()->Camera = camera;
    ExpectPicture(DrawFrame(), "canvas");
}

}
}
