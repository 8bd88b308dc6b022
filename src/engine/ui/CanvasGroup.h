#pragma once

#include "engine/scene/Component.h"

namespace engine {

/// Common settings for everything under its object on a canvas.
class CanvasGroup : public Component {
public:
    /// Returns the group of an object, adding one if necessary.
    static CanvasGroup& Of(SceneObject& object);

    float Opacity = 1;
    /// Whether the controls in this group accept input. If not, they are shown as disabled.
    bool Interactable() const noexcept { return m_isInteractable; }
    void SetInteractable(bool isInteractable);
    bool BlocksPointers = true;  // false: touches reach the objects behind
    bool IgnoresParents = false; // true: the settings of groups above it don't apply

    /// True if no group of the object or its parents disables interaction. The search ends at the first group that
    /// ignores its parents.
    static bool AllowsInteraction(const SceneObject& object);
    RECORD(CanvasGroup)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
    void UpdateChildren() const;

    bool m_isInteractable = true;
};

/// Clips its object's children to its rectangle.
class Mask : public Component {
    RECORD(Mask)
};

}
