#pragma once

#include "ui/lists/UIScrollAreaItem.h"

namespace BX::Core::Engine::UILegacy {

/// An item of a list, with the widgets that it contains.
class UIScrollListItem : public UIScrollAreaItem {
public:
    int32_t Index = 0; ///< the number of items when it was added
    bool IsMarkedForRemove = false;
    BXList<engine::Handle<UIBehaviourBase>> Behaviours; ///< without the item itself

    void OnInit() override;

    /// Initialises the item and all widgets that it contains.
    void InitAllBehaviours(UILegacy::Panel& owner);
    /// Initialises widgets that were added to the item later.
    void InitDynamicBehaviours(const engine::SceneObject& root);
    void DeInitAllBehaviours();

    /// The bounds in world space: the size from the last measurement, at the item's current position.
    const engine::Bounds& Bounds();
    float GetExtentsX() { return Bounds().Extents.X; }
    float GetExtentsY() { return Bounds().Extents.Y; }

    virtual void UpdateBounds();
    virtual void SetPositionInContent(Vector3f position) { GetObject().SetPosition(position); }
    virtual void UpdateBoundsCenter() { m_bounds.Center = GetObject().Position(); }
    // These remove and add the mark of the selected item.
    virtual void ResetSelection() {}
    virtual void SetFirstSelected() {}
    RECORD(UIScrollListItem)

protected:
    /// Returns the bounds of an object, which is the item or a part of it.
    engine::Bounds Measure(const engine::SceneObject& object) const;

    bool m_includeInactiveRenderersBounds = true;
    engine::Bounds m_bounds;
};

}

using BX::Core::Engine::UILegacy::UIScrollListItem;
