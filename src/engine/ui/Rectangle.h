#pragma once

#include "core/math/Vector3f.h"
#include "engine/render/Rect.h"
#include "engine/scene/Component.h"

#include <array>
#include <memory>
#include <optional>

namespace engine {

class LayoutTree;

/// The position and size of an object on a canvas: a rectangle that is anchored to its parent's. A widget is only drawn
/// if its object and all parents up to the canvas have one. The object's position is the rectangle's pivot. Sizes are
/// in canvas units.
///
/// Sizes and positions are always up to date, except after the few changes that need Rebuild.
class Rectangle : public Component {
public:
    Rectangle();
    ~Rectangle() override;

    /// The points of the parent's rectangle that the corners are attached to, as fractions from its lower left corner.
    Vector2f AnchorMin() const noexcept { return m_anchors.Min; }
    void SetAnchorMin(Vector2f anchor) { Change(m_anchors.Min, anchor); }
    Vector2f AnchorMax() const noexcept { return m_anchors.Max; }
    void SetAnchorMax(Vector2f anchor) { Change(m_anchors.Max, anchor); }
    /// The point of the rectangle that is at the object's position, as a fraction of its size.
    Vector2f Pivot() const noexcept { return m_pivot; }
    void SetPivot(Vector2f pivot) { Change(m_pivot, pivot); }
    /// The position of the pivot relative to the anchors.
    Vector2f AnchoredPosition() const;
    void SetAnchoredPosition(Vector2f position);
    /// The size relative to the distance between the anchors; if both anchors are the same, it is the actual size.
    Vector2f SizeDelta() const;
    void SetSizeDelta(Vector2f size) { Change(m_sizeDelta, size); }

    Vector2f Size() const { return Area().Size(); }
    /// Like Size, but doesn't update the canvas's layout, for use while the canvas is being filled. Nullopt if the size
    /// of this rectangle or a parent doesn't only depend on anchors.
    std::optional<Vector2f> SizeByAnchors() const;
    /// Sets the actual size, regardless of the anchors.
    void SetSize(Vector2f size);
    /// Relative to the pivot.
    Rect Area() const;
    /// Clockwise from the lower left corner.
    std::array<Vector3f, 4> WorldCorners() const;

    /// Recomputes the layout of the whole canvas. Only necessary after changing the members of an Arrangement,
    /// FitToContent or LayoutSize.
    void Rebuild() const;
    /// The topmost rectangle among its parents.
    const Rectangle& Top() const;
    /// The up-to-date layout, which belongs to the topmost rectangle.
    LayoutTree& Tree() const;
    RECORD(Rectangle)

private:
    friend class Canvas; // updates the layout once for all rectangles
    friend class LayoutTree;
    void Change(Vector2f& member, Vector2f value);
    /// True if its size and position don't only depend on its anchors.
    bool IsArranged() const;
    Rect CurrentArea() const;
    /// How far other code has moved the object since the last layout.
    Vector2f ExternalMovement() const;

    Rect m_anchors{{0.5f, 0.5f}, {0.5f, 0.5f}};
    Vector2f m_pivot{0.5f, 0.5f};
    Vector2f m_position;
    Vector2f m_sizeDelta{100, 100};

    // Set by the layout:
    Vector2f m_size;
    Vector2f m_lastPosition; // the object's local position
    bool m_isPlaced = false;
    int32_t m_node = 0;                 // its index in the tree
    std::unique_ptr<LayoutTree> m_tree; // only set in the topmost rectangle
};

}
