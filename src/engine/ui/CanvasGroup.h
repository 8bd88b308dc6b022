#pragma once

#include "engine/scene/Component.h"

namespace engine {

/// Rules all that lies below its object on a canvas.
class CanvasGroup : public Component {
public:
    /// That of an object, which gets one if it has none.
    static CanvasGroup& Of(SceneObject& object);

    float Opacity = 1;
    /// Whether what lies below takes presses. It shows at once when it doesn't.
    bool Interactable() const noexcept { return m_isInteractable; }
    void SetInteractable(bool isInteractable);
    bool BlocksPointers = true; // false: fingers reach what lies behind
    bool IgnoresParents = false;

    /// Whether no group above, up to one that ignores its parents, says otherwise.
    static bool AllowsInteraction(const SceneObject& object);
    RECORD(CanvasGroup)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
    void ShowBelow() const;

    bool m_isInteractable = true;
};

/// Hides all below its object that lies outside its rectangle.
class Mask : public Component {
    RECORD(Mask)
};

}
