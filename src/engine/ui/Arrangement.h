#pragma once

#include "engine/scene/Component.h"
#include "engine/text/TextStyle.h"
#include "engine/ui/SizeHint.h"

#include <span>

namespace engine {

ENUM(ArrangementKind, int32_t, Row, Column, Grid)

/// A layout that arranges the child rectangles in a row, column or grid. Inactive children are skipped.
class Arrangement : public Component {
public:
    ArrangementKind Kind = ArrangementKind::Column;
    float Left = 0, Right = 0, Top = 0, Bottom = 0; // padding
    Vector2f Spacing;
    TextAnchor Align = TextAnchor::UpperLeft; // alignment if there is extra space
    // Whether children get their preferred size instead of keeping their current one.
    bool SetsWidth = true, SetsHeight = true;
    // Whether all children share any extra space, not only the flexible ones.
    bool FillsWidth = false, FillsHeight = false;
    // Only for a grid:
    Vector2f CellSize{100, 100};
    int32_t ColumnCount = 0; // 0: as many as fit

    /// The axis is 0 for x and 1 for y.
    bool Sets(int axis) const { return axis == 0 ? SetsWidth : SetsHeight; }
    /// The size needed for all children. `width` is the layout's own width. Only the height of a grid depends on it.
    SizeHint SizeHintFor(int axis, std::span<const SizeHint> children, float width) const;
    struct Slot {
        float Start; // distance from the left or upper edge
        float Size;
    };
    /// For a child that keeps its current size, its hint must contain this size as the preferred one.
    void Arrange(int axis, Vector2f size, std::span<const SizeHint> children, std::span<Slot> slots) const;
    RECORD(Arrangement)

private:
    bool RunsAlong(int axis) const { return (Kind == ArrangementKind::Row) == (axis == 0); }
    float PaddingOn(int axis) const { return axis == 0 ? Left + Right : Top + Bottom; }
    /// Returns 0, 0.5 or 1.
    float AlignmentOn(int axis) const;
    int32_t ColumnsIn(float width) const;
    void ArrangeLine(int axis, float size, std::span<const SizeHint> children, std::span<Slot> slots) const;
    void ArrangeAcross(int axis, float size, std::span<const SizeHint> children, std::span<Slot> slots) const;
    void ArrangeGrid(int axis, Vector2f size, std::span<Slot> slots) const;
};

/// Gives its rectangle the preferred size of its content.
class FitToContent : public Component {
public:
    bool IsWidthFitted = false, IsHeightFitted = true;
    bool Fits(int axis) const { return axis == 0 ? IsWidthFitted : IsHeightFitted; }
    RECORD(FitToContent)
};

/// Overrides the size that its rectangle requests for its content. Negative values have no effect.
class LayoutSize : public Component {
public:
    Vector2f Min{-1, -1}, Preferred{-1, -1}, Flexible{-1, -1};
    bool IsIgnored = false; // the parent's layout doesn't move it
    SizeHint Override(SizeHint hint, int axis) const;
    RECORD(LayoutSize)
};

}
