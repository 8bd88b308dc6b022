#pragma once

#include "base/Errors.h"
#include "base/Format.h"

#include <algorithm>

namespace base {

/// Finds the row of a table by its key: FindRow(Rules, &Rule::Type, type). Throws KeyNotFoundException if there is
/// none.
template <class Row, class Key>
const Row& FindRow(std::span<const Row> table, Key Row::*key, const std::type_identity_t<Key>& wanted) {
    const auto row = std::ranges::find(table, wanted, key);
    if (row == table.end()) throw KeyNotFoundException(Format("{0} has no row for {1}.", TypeName<Row>(), wanted));
    return *row;
}
template <class Row, size_t Count, class Key>
const Row& FindRow(const Row (&table)[Count], Key Row::*key, const std::type_identity_t<Key>& wanted) {
    return FindRow(std::span<const Row>(table), key, wanted);
}

}
