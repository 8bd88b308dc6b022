#include "engine/input/InputAxes.h"

#include "base/Describe.h"
#include "base/File.h"
#include "base/RecordJson.h"
#include "engine/device/Folders.h"
#include "engine/device/Screen.h"

namespace engine {

DESCRIBE(AxisDesign, Name, Plus, Minus, Pad, Buttons, Mouse, Scale, SecondsToFull, Sweep)

namespace {
/// Gamepad buttons that also control an axis, such as the directional pad.
struct CrossDesign {
    std::string Axis;
    PadPart Plus{}, Minus{};
    RECORD(CrossDesign)
};
DESCRIBE(CrossDesign, Axis, Plus, Minus)

struct InputDesign {
    BXList<AxisDesign> Axes;
    BXList<CrossDesign> Crosses;
    RECORD(InputDesign)
};
DESCRIBE(InputDesign, Axes, Crosses)

const InputDesign& Design() {
    static const InputDesign& design = *new InputDesign(base::FromJson<InputDesign>(
        base::ReadTextFile(Folders::Content / "input.json"), {}, base::JsonSource::HandWritten));
    return design;
}

/// Applies the dead zone, since sticks are never exactly centred.
float ApplyDeadZone(float value) {
    constexpr float DeadZone = 0.2f;
    const float beyond = std::max(std::abs(value) - DeadZone, 0.f) / (1 - DeadZone);
    return std::copysign(std::min(beyond, 1.f), value);
}

float LargestMagnitude(std::initializer_list<float> values) {
    return std::ranges::max(values, {}, [](float value) { return std::abs(value); });
}

float KeyValue(const AxisDesign& design, const KeyButtons& keys, const MouseButtons& mouse) {
    const auto isHeld = [&](Key key) { return keys.IsHeld(key); };
    const bool isClicked =
        std::ranges::any_of(design.Buttons, [&](MouseButton button) { return mouse.IsHeld(button); });
    return float(isClicked || std::ranges::any_of(design.Plus, isHeld)) -
           float(std::ranges::any_of(design.Minus, isHeld));
}

float PadValue(const AxisDesign& design, const AnalogValues& analog) {
    const auto isForAxis = [&](const CrossDesign& cross) { return cross.Axis == design.Name; };
    const CrossDesign* const cross = Design().Crosses.Find(isForAxis);
    const float pressed = cross ? analog.Pad[size_t(cross->Plus)] - analog.Pad[size_t(cross->Minus)] : 0;
    return LargestMagnitude({ApplyDeadZone(analog.Pad[size_t(design.Pad)]), pressed});
}

/// The value of the axis when a key is held or a stick is pushed all the way. With a Sweep, both act like a moving
/// mouse.
float FullValue(const AxisDesign& design, float seconds) {
    if (design.Sweep == 0) return 1;
    const Vector2i screen = Screen::Current().Size();
    return design.Sweep * float(design.Mouse == MouseAxis::Y ? screen.Y : screen.X) * seconds * design.Scale;
}

/// For keys, the value grows gradually, but drops to 0 immediately when the key is released or the direction changes.
float Smooth(float smoothed, float target, float step) {
    if (smoothed * target < 0 || target == 0) smoothed = 0;
    return smoothed + std::clamp(target - smoothed, -step, step);
}
}

InputAxes::InputAxes() {
    for (const AxisDesign& design : Design().Axes) m_axes.emplace(design.Name, Axis{&design});
}

void InputAxes::Update(const KeyButtons& keys, const MouseButtons& buttons, const AnalogValues& analog, float seconds) {
    for (auto& [name, axis] : m_axes) {
        const AxisDesign& design = *axis.Design;
        const float fullValue = FullValue(design, seconds);
        const float held = KeyValue(design, keys, buttons) * fullValue;
        const float pad = PadValue(design, analog) * fullValue;
        const float mouse = analog.Mouse[size_t(design.Mouse)] * design.Scale;
        axis.Raw = LargestMagnitude({held, pad, mouse});
        const bool isSmoothed = axis.Raw == held && design.SecondsToFull > 0;
        axis.Smoothed = isSmoothed ? Smooth(axis.Smoothed, held, seconds / design.SecondsToFull) : axis.Raw;
    }
}

const InputAxes::Axis& InputAxes::Find(std::string_view name) const {
    const auto found = m_axes.find(name);
    if (found == m_axes.end()) throw base::ArgumentException("There is no input axis " + std::string(name) + ".");
    return found->second;
}

}
