#pragma once

namespace BX::Core {

/// The mark of every kind of record that is read from a balance file. Such records stay plain values.
struct IBalanceDesc {
    bool operator==(const IBalanceDesc&) const = default;
};

}
