/*
 * Computes, one axis at a time, how much space a row, column or grid needs and where each child
 * goes. SizeHintFor merges the children's hints and adds the padding; Arrange then fills one slot
 * per child for the final size. Along a line, the children share the space, while across it each
 * one is placed independently. A grid ignores the hints and uses only its cell size and the number
 * of children. Its rows depend on its width, so that must be known before the height is requested.
 */
#include "engine/ui/Arrangement.h"

#include "base/Describe.h"

#include <numeric>

namespace engine {

DESCRIBE(Arrangement, Base<Component>, Kind, Left, Right, Top, Bottom, Spacing, Align, SetsWidth, SetsHeight,
         FillsWidth, FillsHeight, CellSize, ColumnCount)
DESCRIBE(FitToContent, Base<Component>, IsWidthFitted, IsHeightFitted)
DESCRIBE(LayoutSize, Base<Component>, Min, Preferred, Flexible, IsIgnored)

static float OnAxis(int axis, Vector2f v) { return axis == 0 ? v.X : v.Y; }

/// Includes the spacing between the children.
static SizeHint Sum(std::span<const SizeHint> hints, float spacing) {
    SizeHint sum;
    for (const SizeHint& hint : hints) {
        sum.Min += hint.Min;
        // A preferred size below the minimum counts as the minimum: 50 and 30 add 50.
        sum.Preferred += std::max(hint.Min, hint.Preferred);
        sum.Flexible += hint.Flexible;
    }
    // The check for an empty list also keeps the unsigned size() - 1 from wrapping around.
    const float spaces = hints.empty() ? 0 : spacing * float(hints.size() - 1);
    return {sum.Min + spaces, sum.Preferred + spaces, sum.Flexible};
}

static SizeHint MaxOf(std::span<const SizeHint> hints) {
    SizeHint largest;
    for (const SizeHint& hint : hints)
        largest = {std::max(largest.Min, hint.Min), std::max({largest.Preferred, hint.Min, hint.Preferred}),
                   std::max(largest.Flexible, hint.Flexible)};
    return largest;
}

SizeHint LayoutSize::Override(SizeHint hint, int axis) const {
    const auto set = [&](float& value, Vector2f setting) {
        if (OnAxis(axis, setting) >= 0) value = OnAxis(axis, setting);
    };
    set(hint.Min, Min);
    set(hint.Preferred, Preferred);
    set(hint.Flexible, Flexible);
    return hint;
}

float Arrangement::AlignmentOn(int axis) const {
    // Align counts row by row through a 3 x 3 table: the value 5 gives 5 % 3 = 2, so 1 on the x
    // axis, and 5 / 3 = 1, so 0.5 on the y axis.
    const int32_t alignment = axis == 0 ? int32_t(Align) % 3 : int32_t(Align) / 3;
    return float(alignment) / 2;
}

SizeHint Arrangement::SizeHintFor(int axis, std::span<const SizeHint> children, float width) const {
    SizeHint hint;
    if (Kind == ArrangementKind::Grid) {
        const auto count = int32_t(children.size());
        // The requested width can't depend on the width itself, so a grid without a fixed column
        // count asks for just one column.
        const int32_t columns = axis == 0 ? std::max(ColumnCount, 1) : ColumnsIn(width);
        // The number of rows is rounded up: 7 children in 3 columns need (7 + 2) / 3 = 3 rows.
        const int32_t cells = axis == 0 ? std::min(columns, count) : (count + columns - 1) / columns;
        hint.Min = hint.Preferred =
            float(cells) * (OnAxis(axis, CellSize) + OnAxis(axis, Spacing)) - (cells ? OnAxis(axis, Spacing) : 0);
    } else {
        hint = RunsAlong(axis) ? Sum(children, OnAxis(axis, Spacing)) : MaxOf(children);
    }
    return {hint.Min + PaddingOn(axis), hint.Preferred + PaddingOn(axis), hint.Flexible};
}

void Arrangement::Arrange(int axis, Vector2f size, std::span<const SizeHint> children, std::span<Slot> slots) const {
    if (Kind == ArrangementKind::Grid)
        ArrangeGrid(axis, size, slots);
    else if (RunsAlong(axis))
        ArrangeLine(axis, OnAxis(axis, size), children, slots);
    else
        ArrangeAcross(axis, OnAxis(axis, size), children, slots);
}

/// If there isn't enough space for the preferred sizes, all children shrink proportionally towards their minimum sizes.
/// Any extra space goes to the flexible children. If Sets returns false, each child keeps its current size, which its
/// hint contains as the preferred one.
void Arrangement::ArrangeLine(int axis, float size, std::span<const SizeHint> children, std::span<Slot> slots) const {
    const bool isFilled = axis == 0 ? FillsWidth : FillsHeight;
    const float availableSize = size - PaddingOn(axis), spacing = OnAxis(axis, Spacing);
    const SizeHint total = Sum(children, spacing);
    // The position between minimum and preferred sizes: totals of 100 and 200 with 150 available
    // give 0.5. If both totals are equal, 1 avoids a division by zero.
    const float growth = total.Preferred > total.Min
                             ? std::clamp((availableSize - total.Min) / (total.Preferred - total.Min), 0.f, 1.f)
                             : 1;
    const float extraSpace = std::max(availableSize - total.Preferred, 0.f);
    const auto flexible = [&](const SizeHint& child) {
        return isFilled ? std::max(child.Flexible, 1.f) : child.Flexible;
    };
    const float totalFlexible = std::accumulate(
        children.begin(), children.end(), 0.f, [&](float sum, const SizeHint& child) { return sum + flexible(child); });
    // The whole line is aligned only if no child takes the extra space; otherwise none of it is
    // left over.
    float position = (axis == 0 ? Left : Top) + (totalFlexible > 0 ? 0 : extraSpace * AlignmentOn(axis));
    for (size_t i = 0; i < children.size(); ++i) {
        const float preferred = std::max(children[i].Min, children[i].Preferred);
        const float share = totalFlexible > 0 ? extraSpace * flexible(children[i]) / totalFlexible : 0;
        // A child that keeps its size still gets a larger cell from its share, and is aligned
        // within that cell.
        const float cell = Sets(axis) ? std::lerp(children[i].Min, preferred, growth) + share : preferred + share;
        const float itemSize = Sets(axis) ? cell : preferred;
        slots[i] = {position + (cell - itemSize) * AlignmentOn(axis), itemSize};
        position += cell + spacing;
    }
}

void Arrangement::ArrangeAcross(int axis, float size, std::span<const SizeHint> children, std::span<Slot> slots) const {
    const bool isFilled = axis == 0 ? FillsWidth : FillsHeight;
    const float availableSize = size - PaddingOn(axis);
    for (size_t i = 0; i < children.size(); ++i) {
        const float preferred = std::max(children[i].Min, children[i].Preferred);
        const bool isStretched = isFilled || children[i].Flexible > 0;
        // A child that isn't stretched gets the available size, limited to the range from its
        // minimum to its preferred size. Even a stretched one never falls below its minimum, so it
        // may overflow.
        const float itemSize = !Sets(axis)   ? preferred
                               : isStretched ? std::max(availableSize, children[i].Min)
                                             : std::clamp(availableSize, children[i].Min, preferred);
        slots[i] = {(axis == 0 ? Left : Top) + (availableSize - itemSize) * AlignmentOn(axis), itemSize};
    }
}

int32_t Arrangement::ColumnsIn(float width) const {
    if (ColumnCount > 0) return ColumnCount;
    const float step = CellSize.X + Spacing.X;
    // A row of n cells has only n - 1 gaps, so one spacing is added before dividing: with cells of
    // 100 and a spacing of 10, a width of 320 gives 330 / 110 = 3 columns. The small constant
    // keeps a rounding error from losing a column that just fits. The result is at least 1, as
    // callers divide by it.
    return step > 0 ? std::max(int32_t((width - PaddingOn(0) + Spacing.X + 0.001f) / step), 1) : 1;
}

void Arrangement::ArrangeGrid(int axis, Vector2f size, std::span<Slot> slots) const {
    const auto count = int32_t(slots.size());
    const int32_t columns = ColumnsIn(size.X);
    const int32_t cells = axis == 0 ? std::min(columns, count) : (count + columns - 1) / columns;
    const float step = OnAxis(axis, CellSize) + OnAxis(axis, Spacing);
    // This is negative if the cells don't fit. Centred cells then overflow equally on both sides
    // of the padded area.
    const float extraSpace = OnAxis(axis, size) - PaddingOn(axis) - (float(cells) * step - OnAxis(axis, Spacing));
    for (int32_t i = 0; i < count; ++i)
        slots[i] = {(axis == 0 ? Left : Top) + extraSpace * AlignmentOn(axis) +
                        float(axis == 0 ? i % columns : i / columns) * step,
                    OnAxis(axis, CellSize)};
}

}
