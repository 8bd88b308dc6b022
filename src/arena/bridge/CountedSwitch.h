#pragma once

#include <cstdint>

namespace Vevozu::Engine {

/// A switch that has to be turned on as often as it was turned off.
class CountedSwitch {
public:
    bool IsOn() const noexcept { return Counter >= 0; }
    /// Returns true if the state has changed.
    bool Set(bool isOn) noexcept {
        const bool wasOn = IsOn();
        Counter += isOn ? 1 : -1;
        return IsOn() != wasOn;
    }
    int32_t Counter = 0;
};

}
