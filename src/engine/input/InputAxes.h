#pragma once

#include "base/Record.h"
#include "core/collections/BXList.h"
#include "engine/input/Buttons.h"

#include <array>
#include <map>
#include <string>

namespace engine {

ENUM(MouseAxis, int32_t, None, X, Y, Wheel)

/// What turns an axis, as "input.json" says. Of several, the one that is furthest from rest counts.
struct AxisDesign {
    std::string Name;
    BXList<Key> Plus, Minus;
    PadPart Pad{};
    BXList<MouseButton> Buttons;
    MouseAxis Mouse{};
    float Scale = 1;         // of the mouse, from pixels or steps of the wheel
    float SecondsToFull = 0; // in which a key takes the smoothed value from 0 to 1
    float Sweep = 0;         // screens a second that keys and sticks move the mouse of this axis, when fully turned
    RECORD(AxisDesign)
};

/// How far everything but the keys is turned.
struct Turned {
    std::array<float, PadPartCount> Pad{};
    std::array<float, size_t(MouseAxis::Wheel) + 1> Mouse{}; // since the frame before
};

/// The named axes of the project.
class InputAxes {
public:
    /// Throws when "input.json" is missing or broken.
    InputAxes();

    void Update(const KeyButtons& keys, const MouseButtons& mouse, const Turned& turned, float seconds);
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
