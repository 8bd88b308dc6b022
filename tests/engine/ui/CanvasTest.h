#pragma once

#include "engine/Headless.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/template/DesignFile.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasEvents.h"
#include "engine/ui/Rectangle.h"

namespace engine {

/// A canvas of 1280 x 720 units on a screen with the same number of pixels.
struct CanvasTest : Headless {
    CanvasTest() {
        auto& camera = Scene::Create("camera").Add<Camera>();
        camera.IsOrthographic = true;
        camera.OrthographicSize = 3.6f;
        CanvasObject.Add<Rectangle>();
        CanvasObject.Add<Canvas>().Camera = camera;
    }

    /// Adds the objects of a template to the canvas.
    SceneObject& Show(std::string_view design) {
        DesignFile file{.Path = "design"};
        const auto source = ReadTemplate(design, file);
        EXPECT_THAT(file.Errors, testing::ElementsAre());
        SceneObject& shown = Instantiate(*source, {.Parent = CanvasObject, .Keep = Keep::LocalTransform});
        shown.SetName(source->Name());
        return shown;
    }
    template <class T> static Handle<T> GetAt(const SceneObject& object, const char* path) {
        return object.Find(path)->Get<T>();
    }
    static Vector2f SizeOf(const SceneObject& object) { return object.Get<Rectangle>()->Size(); }

    // Presses with a finger. Positions are relative to the centre of the canvas. A frame runs after each event.
    void Press(Vector2f at) { Report(FingerDown{1, ToScreenPoint(at)}); }
    void Move(Vector2f to) { Report(FingerMove{1, ToScreenPoint(to)}); }
    void Release() { Report(FingerUp{1}); }
    void Tap(Vector2f at) {
        Press(at);
        Release();
    }
    void Report(const InputEvent& event) {
        Input::Current().Report(event);
        App->Step(0.02);
    }
    static Vector2f ToScreenPoint(Vector2f at) { return {640 + at.X, 360 + at.Y}; }

    SceneObject& CanvasObject = Scene::Create("canvas");
};

}
