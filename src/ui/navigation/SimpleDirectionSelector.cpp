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

static float Gap(float fromMin, float fromMax, float toMin, float toMax) {
    return std::max(toMin - fromMax, 0.f) - std::max(fromMin - toMax, 0.f);
}

/// From edge to edge: what is wide lies below all that stands above it. Of what lies on each other, the middles count.
static Vector3f Way(const ISelectableItem& from, const ISelectableItem& to) {
    const engine::Rect one = from.GetRect(), other = to.GetRect();
    const Vector3f gap{Gap(one.Min.X, one.Max.X, other.Min.X, other.Max.X),
                       Gap(one.Min.Y, one.Max.Y, other.Min.Y, other.Max.Y), 0};
    return gap == Vector3f::zero ? to.GetPosition() - from.GetPosition() : gap;
}

/// Without a direction, any will do. Among several that are as near, the middles decide.
Selectable SimpleDirectionSelector::FindNearest(const Selectable& current, const BXList<Selectable>& items,
                                                Vector3f direction) {
    constexpr float ShareOfMiddles = 0.05f;
    const bool hasDirection = direction != Vector3f::zero;
    Selectable nearest = current;
    float smallest = std::numeric_limits<float>::infinity();
    for (const Selectable& item : items) {
        if (item == current || !item->IsAvailableForSelect()) continue;
        float distance = (item->GetPosition() - current->GetPosition()).sqrMagnitude();
        if (hasDirection) {
            const Vector3f way = Way(*current, *item);
            const float cosine = Vector3f::Dot(direction.normalized(), way.normalized());
            if (cosine <= SmallestCosine) continue;
            distance = distance * ShareOfMiddles + way.sqrMagnitude() * (1 + (1 - cosine) * AngleKoeficient);
        }
        if (distance >= smallest) continue;
        smallest = distance;
        nearest = item;
    }
    return nearest;
}

Selectable SimpleDirectionSelector::GetBottom(const Selectable& current, const BXList<Selectable>& items,
                                              Vector3i position) {
    const Vector2f point{float(position.X), float(BX::Core::Engine::UILegacy::Screen::Height() - position.Y)};
    if (current && current->GetRect().Contains(point)) return current;
    const Selectable* found = items.Find([&](const Selectable& item) {
        return item != current && item->IsAvailableForSelect() && item->GetRect().Contains(point);
    });
    return found ? *found : current;
}
