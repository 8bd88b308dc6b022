#pragma once

#include "core/math/Vector3f.h"
#include "engine/render/Rect.h"
#include "engine/scene/Component.h"

#include <array>
#include <memory>
#include <optional>

namespace engine {

class LayoutTree;

/// The place of an object on a canvas: a rectangle that hangs on its parent's. All below an object with one have one
/// too; the object's place is the rectangle's pivot. Sizes are in units of the canvas.
///
/// Whoever asks for a size or place gets it as it is after all changes so far.
class Rectangle : public Component {
public:
    Rectangle();
    ~Rectangle() override;

    /// Shares of the parent's rectangle, from its lower left corner, that the own corners follow.
    Vector2f AnchorMin() const noexcept { return m_anchors.Min; }
    void SetAnchorMin(Vector2f share) { Change(m_anchors.Min, share); }
    Vector2f AnchorMax() const noexcept { return m_anchors.Max; }
    void SetAnchorMax(Vector2f share) { Change(m_anchors.Max, share); }
    /// The point, as a share of the rectangle, that lies at the object's place.
    Vector2f Pivot() const noexcept { return m_pivot; }
    void SetPivot(Vector2f share) { Change(m_pivot, share); }
    /// Where the pivot is, seen from the anchors.
    Vector2f AnchoredPosition() const;
    void SetAnchoredPosition(Vector2f position);
    /// How much larger it is than the space between its anchors: its size where they are one.
    Vector2f SizeDelta() const;
    void SetSizeDelta(Vector2f size) { Change(m_sizeDelta, size); }

    Vector2f Size() const { return Area().Size(); }
    /// The same without laying out the canvas, for those who ask while it is being filled. None when something else
    /// than anchors has a say in it, for this one or one above.
    std::optional<Vector2f> SizeByAnchors() const;
    /// Whatever its anchors.
    void SetSize(Vector2f size);
    /// Around the pivot.
    Rect Area() const;
    /// From the lower left corner, clockwise.
    std::array<Vector3f, 4> WorldCorners() const;

    /// Brings it and all on the same canvas up to date. Only who writes into layouts from outside needs it.
    void Rebuild() const;
    /// The rectangle of which all others around are parts.
    const Rectangle& Top() const;
    /// The layout that the topmost one has for all below, up to date.
    LayoutTree& Tree() const;
    RECORD(Rectangle)

private:
    friend class Canvas; // which brings all up to date once
    friend class LayoutTree;
    void Change(Vector2f& member, Vector2f value);
    /// Whether something else than its anchors has a say in its size and place.
    bool IsArranged() const;
    Rect AreaNow() const;
    /// What somebody has moved the object by since its layout was made.
    Vector2f MovedBy() const;

    Rect m_anchors{{0.5f, 0.5f}, {0.5f, 0.5f}};
    Vector2f m_pivot{0.5f, 0.5f};
    Vector2f m_position;
    Vector2f m_sizeDelta{100, 100};

    // By the layout:
    Vector2f m_size;
    Vector2f m_placedAt; // the object's local position
    bool m_isPlaced = false;
    int32_t m_node = 0;                 // which of the tree's it is
    std::unique_ptr<LayoutTree> m_tree; // of the topmost one
};

}
