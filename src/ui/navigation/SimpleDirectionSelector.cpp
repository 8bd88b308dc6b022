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

/// Without a direction, any will do.
Selectable SimpleDirectionSelector::FindNearest(const Selectable& current, const BXList<Selectable>& items,
                                                Vector3f direction) {
    const bool hasDirection = direction != Vector3f::zero;
    const Vector3f from = current->GetPosition();
    Selectable nearest = current;
    float smallest = std::numeric_limits<float>::infinity();
    for (const Selectable& item : items) {
        if (item == current || !item->IsAvailableForSelect()) continue;
        const Vector3f way = item->GetPosition() - from;
        float distance = way.sqrMagnitude();
        if (hasDirection) {
            const float cosine = Vector3f::Dot(direction.normalized(), way.normalized());
            if (cosine <= SmallestCosine) continue;
            distance += distance * (1 - cosine) * AngleKoeficient;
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
