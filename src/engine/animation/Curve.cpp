#include "engine/animation/Curve.h"

#include "base/Describe.h"

namespace engine {

DESCRIBE(Curve::Key, Time, Value)
DESCRIBE(Curve, Keys, Shape)
DESCRIBE(Gradient::Key, At, Color)
DESCRIBE(Gradient, Keys)

float Curve::Evaluate(float time) const {
    if (Keys.empty()) return 0;
    const auto next = std::ranges::upper_bound(Keys, time, {}, &Key::Time);
    if (next == Keys.begin()) return next->Value;
    const Key& from = next[-1];
    if (next == Keys.end() || Shape == CurveShape::Steps) return from.Value;
    const float span = next->Time - from.Time, t = (time - from.Time) / span;
    if (Shape == CurveShape::Linear) return std::lerp(from.Value, next->Value, t);
    const size_t index = size_t(&from - Keys.data());
    const float leave = SlopeAt(index) * span, arrive = SlopeAt(index + 1) * span;
    const float t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * from.Value + (t3 - 2 * t2 + t) * leave + (3 * t2 - 2 * t3) * next->Value +
           (t3 - t2) * arrive;
}

/// From the key before to the one behind. Flat at both ends.
float Curve::SlopeAt(size_t key) const {
    if (key == 0 || key + 1 == Keys.size()) return 0;
    return (Keys[key + 1].Value - Keys[key - 1].Value) / (Keys[key + 1].Time - Keys[key - 1].Time);
}

Color Gradient::Evaluate(float at) const {
    if (Keys.empty()) return {};
    const auto next = std::ranges::upper_bound(Keys, at, {}, &Key::At);
    if (next == Keys.begin()) return next->Color;
    const Key& from = next[-1];
    if (next == Keys.end()) return from.Color;
    const float t = (at - from.At) / (next->At - from.At);
    return {std::lerp(from.Color.Red, next->Color.Red, t), std::lerp(from.Color.Green, next->Color.Green, t),
            std::lerp(from.Color.Blue, next->Color.Blue, t), std::lerp(from.Color.Opacity, next->Color.Opacity, t)};
}

}
