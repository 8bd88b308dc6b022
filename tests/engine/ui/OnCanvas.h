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
struct OnCanvas : Headless {
    OnCanvas() {
        auto& camera = Scene::Create("camera").Add<Camera>();
        camera.IsOrthographic = true;
        camera.OrthographicSize = 3.6f;
        Top.Add<Rectangle>();
        Top.Add<Canvas>().Camera = camera;
    }

    /// Adds the objects of a template to the canvas.
    SceneObject& Show(std::string_view design) {
        DesignFile file{.Path = "design"};
        const auto source = ReadTemplate(design, file);
        EXPECT_THAT(file.Mistakes, testing::ElementsAre());
        SceneObject& shown = Instantiate(*source, {.Parent = Top, .Kept = Keep::LocalPlace});
        shown.SetName(source->Name());
        return shown;
    }
    template <class T> static Handle<T> On(const SceneObject& object, const char* path) {
        return object.Find(path)->Get<T>();
    }
    static Vector2f SizeOf(const SceneObject& object) { return object.Get<Rectangle>()->Size(); }

    // Presses with a finger. Positions are relative to the centre of the canvas. Each call runs a frame.
    void Press(Vector2f at) { Report(FingerDown{1, Pixel(at)}); }
    void Move(Vector2f to) { Report(FingerMove{1, Pixel(to)}); }
    void Lift() { Report(FingerUp{1}); }
    void Tap(Vector2f at) {
        Press(at);
        Lift();
    }
    void Report(const InputEvent& event) {
        Input::Current().Report(event);
        App->Step(0.02);
    }
    static Vector2f Pixel(Vector2f at) { return {640 + at.X, 360 + at.Y}; }

    SceneObject& Top = Scene::Create("canvas");
};

}
