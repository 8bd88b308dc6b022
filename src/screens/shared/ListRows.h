#pragma once

#include "ui/lists/ZRScrollList.h"

/// Shows `count` rows in a list. Existing rows are reused, so that the list keeps its scroll position.
template <class Row>
void ShowRows(ZRScrollList& list, engine::SceneObject& prototype, int32_t count,
              std::type_identity_t<std::function<void(Row&, int32_t)>> show) {
    const auto items = list.Items();
    const int32_t reusedCount = std::min(items.Count(), count);
    for (int32_t i = items.Count() - 1; i >= reusedCount; --i)
        list.RemoveItem(dynamic_cast<UIScrollListItem&>(*items[i]));
    for (int32_t i = 0; i < reusedCount; ++i) show(*items[i]->GetObject().template Get<Row>(), i);
    if (count > reusedCount)
        list.AddItems<Row>(prototype, count - reusedCount,
                           [show, i = reusedCount](Row& row) mutable { show(row, i++); });
}
