#pragma once

#include "core/events/Event.h"
#include "core/math/Vector3f.h"
#include "engine/scene/Component.h"
#include "engine/ui/PointerEvents.h"

/// Reports clicks on a canvas with their position on the screen.
class PointerClicker final : public engine::Component, public engine::IPointerClick {
public:
    ActionNative<Vector3f, engine::Handle<engine::Camera>> EventPointerClick; ///< position in pixels, canvas camera
    RECORD(PointerClicker)

private:
    void OnPointerClick(engine::PointerEvent& event) override {
        EventPointerClick.SafeInvoke({event.Position.X, event.Position.Y, 0}, event.Camera);
    }
};
