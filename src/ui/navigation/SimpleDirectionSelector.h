#pragma once

#include "ui/navigation/Navigable.h"

/// Finds the item to select: the nearest one, the nearest in a direction, or the one under a pointer (GetBottom).
class SimpleDirectionSelector final : public INextItemSelector {
public:
    static constexpr float AngleKoeficient = 1.8f; ///< the penalty for items to the side

    Selectable GetNext(const Selectable& current, const BXList<Selectable>& items, Vector3i direction) override;
    Selectable GetBottom(const Selectable& current, const BXList<Selectable>& items, Vector3i position) override;
    Selectable GetNearest(const Selectable& current, const BXList<Selectable>& items) override;

private:
    static Selectable FindNearest(const Selectable& current, const BXList<Selectable>& items, Vector3f direction);
};
