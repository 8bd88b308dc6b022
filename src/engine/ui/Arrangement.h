#pragma once

#include "engine/scene/Component.h"
#include "engine/text/TextStyle.h"
#include "engine/ui/SizeWish.h"

#include <span>

namespace engine {

ENUM(ArrangementKind, int32_t, Row, Column, Grid)

/// Lays out the rectangles below its own one after the other. Skips those that are switched off.
class Arrangement : public Component {
public:
    ArrangementKind Kind = ArrangementKind::Column;
    float Left = 0, Right = 0, Top = 0, Bottom = 0; // kept free at its edges
    Vector2f Spacing;
    TextAnchor Align = TextAnchor::UpperLeft; // where they lie when room is left
    // Children get the size that they wish for, in place of the one that they have.
    bool SetsWidth = true, SetsHeight = true;
    // Whether the things in it share the room that is left.
    bool FillsWidth = false, FillsHeight = false;
    // What a grid has besides:
    Vector2f CellSize{100, 100};
    int32_t ColumnCount = 0; // as many as there is room for

    /// Along an axis: 0 is x, 1 is y.
    bool Sets(int axis) const { return axis == 0 ? SetsWidth : SetsHeight; }
    /// What it needs for all children. `width` is its own, as far as it is known.
    SizeWish WishFor(int axis, std::span<const SizeWish> children, float width) const;
    struct Slot {
        float Start, Size; // from its left or upper edge
    };
    void Arrange(int axis, Vector2f size, std::span<const SizeWish> children, std::span<Slot> slots) const;
    RECORD(Arrangement)

private:
    bool RunsAlong(int axis) const { return (Kind == ArrangementKind::Row) == (axis == 0); }
    float Free(int axis) const { return axis == 0 ? Left + Right : Top + Bottom; }
    /// 0, 0.5 or 1.
    float AlignOn(int axis) const;
    int32_t ColumnsIn(float width) const;
    void ArrangeLine(int axis, float size, std::span<const SizeWish> children, std::span<Slot> slots) const;
    void ArrangeAcross(int axis, float size, std::span<const SizeWish> children, std::span<Slot> slots) const;
    void ArrangeGrid(int axis, Vector2f size, std::span<Slot> slots) const;
};

/// Makes its rectangle as large as what it holds wishes.
class FitToContent : public Component {
public:
    bool IsWidthFitted = false, IsHeightFitted = true;
    bool Fits(int axis) const { return axis == 0 ? IsWidthFitted : IsHeightFitted; }
    RECORD(FitToContent)
};

/// What its rectangle wishes for, whatever it holds. Negative: as it would be without this.
class LayoutSize : public Component {
public:
    Vector2f Min{-1, -1}, Preferred{-1, -1}, Flexible{-1, -1};
    bool IsIgnored = false; // the arrangement above leaves it where it is
    SizeWish Over(SizeWish wish, int axis) const;
    RECORD(LayoutSize)
};

}
