#pragma once

#include "ui/lists/UIScrollAreaItem.h"

namespace BX::Core::Engine::UILegacy {

/// An entry of a list, with the widgets that lie in it.
class UIScrollListItem : public UIScrollAreaItem {
public:
    int32_t Index = 0; ///< how many there were before it was added
    bool IsMarkedForRemove = false;
    BXList<engine::Handle<UIBehaviourBase>> Behaviours; ///< without the item itself

    void OnInit() override;

    /// Starts all widgets of the item, and the item.
    void InitAllBehaviours(UILegacy::Panel& owner);
    /// The same for what was put into the item later.
    void InitDynamicBehaviours(const engine::SceneObject& root);
    void DeInitAllBehaviours();

    /// What it covers in the world: as large as when it was last measured, where the item is now.
    const engine::Bounds& Bounds();
    float GetExtentsX() { return Bounds().Extents.X; }
    float GetExtentsY() { return Bounds().Extents.Y; }

    virtual void UpdateBounds();
    virtual void SetPositionInContent(Vector3f position) { GetObject().SetPosition(position); }
    virtual void UpdateBoundsCenter() { m_bounds.Center = GetObject().Position(); }
    // What is chosen, for players with a gamepad.
    virtual void ResetSelection() {}
    virtual void SetFirstSelected() {}
    RECORD(UIScrollListItem)

protected:
    /// How much room this object takes, which is the item or a part of it.
    engine::Bounds Measure(const engine::SceneObject& object) const;

    bool m_includeInactiveRenderersBounds = true;
    engine::Bounds m_bounds;
};

}

using BX::Core::Engine::UILegacy::UIScrollListItem;
