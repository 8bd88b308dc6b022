#pragma once

#include <atomic>
#include <string_view>

namespace BX::Core {

/// Ensures that its owner is disposed only once, even if several threads try.
class DisposeHelper {
public:
    /// Returns true for the first call only.
    bool TrySet() noexcept { return !m_isSet.exchange(true); }
    /// Throws AssertionException from the second call on; the message names the method.
    void Set(std::string_view disposeMethodName);

private:
    std::atomic<bool> m_isSet = false;
};

}
