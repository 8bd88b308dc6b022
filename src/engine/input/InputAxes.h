#pragma once

#include "base/Record.h"
#include "core/collections/BXList.h"
#include "engine/input/Buttons.h"

#include <array>
#include <map>
#include <string>

namespace engine {

ENUM(MouseAxis, int32_t, None, X, Y, Wheel)

/// The inputs that control an axis, as defined in "input.json". If several are used, the largest value counts.
struct AxisDesign {
    std::string Name;
    BXList<Key> Plus, Minus;
    PadPart Pad{};
    BXList<MouseButton> Buttons;
    MouseAxis Mouse{};
    float Scale = 1;         // applied to mouse movement in pixels or wheel steps
    float SecondsToFull = 0; // the time in which a key moves the smoothed value from 0 to 1
    float Sweep = 0;         // how fast keys and sticks move this mouse axis, in screen sizes per second
    RECORD(AxisDesign)
};

/// The values of the gamepad and the mouse.
struct AnalogValues {
    std::array<float, PadPartCount> Pad{};
    std::array<float, size_t(MouseAxis::Wheel) + 1> Mouse{}; // since the previous frame
};

/// The project's named input axes.
class InputAxes {
public:
    /// Throws if "input.json" is missing or invalid.
    InputAxes();

    void Update(const KeyButtons& keys, const MouseButtons& mouse, const AnalogValues& analog, float seconds);
    float Raw(std::string_view name) const { return Find(name).Raw; }
    float Smoothed(std::string_view name) const { return Find(name).Smoothed; }

private:
    struct Axis {
        const AxisDesign* Design;
        float Raw = 0, Smoothed = 0;
    };
    const Axis& Find(std::string_view name) const;

    std::map<std::string, Axis, std::less<>> m_axes;
};

}
