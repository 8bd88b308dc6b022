#pragma once

#include "ui/lists/ZRScrollList.h"

/// Makes a list show as many things as there are now, each on a row of its own. Rows that are there already get other
/// things, so the list stays where the player has scrolled it.
template <class Row>
void ShowRows(ZRScrollList& list, engine::SceneObject& prototype, int32_t count,
              std::type_identity_t<std::function<void(Row&, int32_t)>> show) {
    const auto items = list.Items();
    const int32_t kept = std::min(items.Count(), count);
    for (int32_t i = items.Count() - 1; i >= kept; --i) list.RemoveItem(dynamic_cast<UIScrollListItem&>(*items[i]));
    for (int32_t i = 0; i < kept; ++i) show(*items[i]->GetObject().template Get<Row>(), i);
    if (count > kept)
        list.AddItems<Row>(prototype, count - kept, [show, i = kept](Row& row) mutable { show(row, i++); });
}
