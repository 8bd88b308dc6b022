#pragma once

#include <atomic>
#include <string_view>

namespace BX::Core {

/// Sees to it that its owner is disposed of once, whichever threads try.
class DisposeHelper {
public:
    /// True for the first call only.
    bool TrySet() noexcept { return !m_isSet.exchange(true); }
    /// Throws AssertionException from the second call on, with the name of the method that was called again.
    void Set(std::string_view disposeMethodName);

private:
    std::atomic<bool> m_isSet = false;
};

}
