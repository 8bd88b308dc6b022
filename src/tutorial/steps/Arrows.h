#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

/// True if the widget is visible enough for an arrow. Screens fade in, and the widgets behind them fade out.
bool CanPointAt(const engine::SceneObject& widget);

/// An arrow that always faces the camera.
class TutorialArrow : public engine::Component {
public:
    /// Turns the arrow to the camera. Called every frame, after all objects have moved.
    virtual void UpdateCamera();
    virtual engine::Handle<engine::Camera> GetMainCamera() const = 0;
    RECORD(TutorialArrow)

private:
    void OnLate() override { UpdateCamera(); }
};
