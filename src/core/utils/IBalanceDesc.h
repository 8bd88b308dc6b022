#pragma once

namespace BX::Core {

/// Marks all types of records that are read from balance files. Such records remain aggregates.
struct IBalanceDesc {
    bool operator==(const IBalanceDesc&) const = default;
};

}
