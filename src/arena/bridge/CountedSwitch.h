#pragma once

#include <cstdint>

namespace Vevozu::Engine {

/// Two who switch something off need two who switch it on.
class CountedSwitch {
public:
    bool IsOn() const noexcept { return Counter >= 0; }
    /// True when this has really switched it.
    bool Set(bool isOn) noexcept {
        const bool before = IsOn();
        Counter += isOn ? 1 : -1;
        return IsOn() != before;
    }
    int32_t Counter = 0;
};

}
