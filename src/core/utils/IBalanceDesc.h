#pragma once

namespace BX::Core {

/// The base class of records that are read from balance files.
struct IBalanceDesc {
    bool operator==(const IBalanceDesc&) const = default;
};

}
