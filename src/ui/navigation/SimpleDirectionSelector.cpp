#include "ui/navigation/SimpleDirectionSelector.h"

#include "ui/measures/Screen.h"

Selectable SimpleDirectionSelector::GetNext(const Selectable& current, const BXList<Selectable>& items,
                                            Vector3i direction) {
    if (direction.X == 0 && direction.Y == 0) return current;
    return FindNearest(current, items, {float(direction.X), float(direction.Y), float(direction.Z)});
}

Selectable SimpleDirectionSelector::GetNearest(const Selectable& current, const BXList<Selectable>& items) {
    return FindNearest(current, items, Vector3f::zero);
}

/// Returns the distance to the second range: negative if that comes first, and 0 if the ranges overlap. Neighbours
/// whose frames overlap only slightly still have a distance.
static float Gap(float fromMin, float fromMax, float toMin, float toMax) {
    const float tolerance = std::min(fromMax - fromMin, toMax - toMin) * 0.1f;
    return std::max(toMin - fromMax + tolerance, 0.f) - std::max(fromMin - toMax + tolerance, 0.f);
}

static bool IsInside(const engine::Rect& inner, const engine::Rect& outer) {
    return inner.Min.X >= outer.Min.X && inner.Max.X <= outer.Max.X && inner.Min.Y >= outer.Min.Y &&
           inner.Max.Y <= outer.Max.Y;
}

/// Measured between the edges, so a wide item is straight below all items above it, not only below those in its middle.
/// Nested items are measured between their centres: from an item in a selectable row, the row's other items are closer
/// than the row itself.
static Vector3f GapVector(const ISelectableItem& from, const ISelectableItem& to) {
    const engine::Rect fromRect = from.GetRect(), toRect = to.GetRect();
    const Vector3f gap{Gap(fromRect.Min.X, fromRect.Max.X, toRect.Min.X, toRect.Max.X),
                       Gap(fromRect.Min.Y, fromRect.Max.Y, toRect.Min.Y, toRect.Max.Y), 0};
    if (gap != Vector3f::zero) return gap;
    const Vector3f toCenter = to.GetPosition() - from.GetPosition();
    const bool isNested = IsInside(fromRect, toRect) || IsInside(toRect, fromRect);
    return isNested ? toCenter : toCenter.normalized(); // a partial overlap counts as a distance of 1
}

/// An item whose action can't be undone is selected only if its centre lies straight ahead. Otherwise, a wide item
/// could be selected by accident from everything above it.
static bool IsStraightAhead(Vector3f ahead, const ISelectableItem& from, const ISelectableItem& to) {
    constexpr float MinCosine = 0.85f; // 32 degrees to either side
    return Vector3f::Dot(ahead, (to.GetPosition() - from.GetPosition()).normalized()) > MinCosine;
}

/// If the list or panel that contains an item is above or below the current item, only up and down lead to that item,
/// even if it is far to the side.
static bool IsInDirection(Vector3f ahead, float cosine, const ISelectableItem& from, const ISelectableItem& to) {
    if (to.IsDestructive()) return IsStraightAhead(ahead, from, to);
    constexpr float MinCosine = 0.5f; // 60 degrees to either side
    const engine::Rect fromRect = from.GetRect(), part = to.GetPartOutside(fromRect);
    const bool isAboveOrBelow = Gap(fromRect.Min.X, fromRect.Max.X, part.Min.X, part.Max.X) == 0 &&
                                Gap(fromRect.Min.Y, fromRect.Max.Y, part.Min.Y, part.Max.Y) != 0;
    return isAboveOrBelow ? ahead.Y != 0 && cosine > 0 : cosine > MinCosine;
}

/// Without a direction, items on all sides are considered. Among items at the same distance, the one whose centre is
/// least to the side is selected.
Selectable SimpleDirectionSelector::FindNearest(const Selectable& current, const BXList<Selectable>& items,
                                                Vector3f direction) {
    constexpr float CenterWeight = 0.05f;
    const bool hasDirection = direction != Vector3f::zero;
    const Vector3f ahead = direction.normalized();
    Selectable nearest = current;
    float smallest = std::numeric_limits<float>::infinity();
    for (const Selectable& item : items) {
        if (item == current || !item->IsAvailableForSelect()) continue;
        const Vector3f toCenter = item->GetPosition() - current->GetPosition();
        float distance = toCenter.sqrMagnitude();
        if (hasDirection) {
            const Vector3f offset = GapVector(*current, *item);
            const float cosine = Vector3f::Dot(ahead, offset.normalized());
            if (!IsInDirection(ahead, cosine, *current, *item)) continue;
            const Vector3f sideways = toCenter - ahead * Vector3f::Dot(ahead, toCenter);
            const float factor = std::pow(1 + (1 - cosine) * AngleKoeficient, 3.f); // prefers the same row or column
            distance = sideways.sqrMagnitude() * CenterWeight + offset.sqrMagnitude() * factor;
        }
        if (distance >= smallest) continue;
        smallest = distance;
        nearest = item;
    }
    return nearest;
}

/// Returns the item under the pointer.
Selectable SimpleDirectionSelector::GetBottom(const Selectable& current, const BXList<Selectable>& items,
                                              Vector3i position) {
    const Vector2f point{float(position.X), float(BX::Core::Engine::UILegacy::Screen::Height() - position.Y)};
    if (current && current->GetRect().Contains(point)) return current;
    const Selectable* found = items.Find([&](const Selectable& item) {
        return item != current && item->IsAvailableForSelect() && item->GetRect().Contains(point);
    });
    return found ? *found : current;
}
