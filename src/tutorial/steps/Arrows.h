#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

/// Whether an arrow can point at it. Screens come softly, and let their things vanish when another one comes over them.
bool IsSeen(const engine::SceneObject& widget);

/// Faces the camera that looks at it.
class TutorialArrow : public engine::Component {
public:
    /// Called in each frame, when all has moved.
    virtual void UpdateCamera();
    virtual engine::Handle<engine::Camera> GetMainCamera() const = 0;
    RECORD(TutorialArrow)

private:
    void OnLate() override { UpdateCamera(); }
};
