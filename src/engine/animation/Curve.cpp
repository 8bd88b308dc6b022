/*
 * Finds the two keys around a position by binary search and interpolates between them, for numbers
 * and for colours. Both searches rely on sorted keys; outside the keys, the nearest one holds.
 */
#include "engine/animation/Curve.h"

#include "base/Describe.h"

namespace engine {

DESCRIBE(Curve::Key, Time, Value, SlopeBefore, SlopeBehind)
DESCRIBE(Curve, Keys)
DESCRIBE(Gradient::Key, Place, Color)
DESCRIBE(Gradient, Keys)

Curve Curve::Linear(float startTime, float startValue, float endTime, float endValue) {
    Curve curve;
    curve.Keys = {{.Time = startTime, .Value = startValue}, {.Time = endTime, .Value = endValue}};
    return curve;
}

float Curve::At(float time) const {
    if (Keys.empty()) return 0;
    // The first key later than the time. A key exactly at the time therefore becomes `from`, and
    // of several keys at one time the last counts, so the span below is never 0.
    const auto next = std::ranges::upper_bound(Keys, time, {}, &Key::Time);
    if (next == Keys.begin()) return next->Value;
    if (next == Keys.end()) return Last().Value;
    const Key &from = next[-1], &to = *next;
    const float span = to.Time - from.Time, t = (time - from.Time) / span;
    if (!from.SlopeBehind || !to.SlopeBefore) return from.Value + (to.Value - from.Value) * t;
    const float t2 = t * t, t3 = t2 * t;
    // The cubic Hermite form. Slopes are per unit of time while t runs from 0 to 1, hence the
    // factor span.
    return (2 * t3 - 3 * t2 + 1) * from.Value + (t3 - 2 * t2 + t) * span * *from.SlopeBehind +
           (3 * t2 - 2 * t3) * to.Value + (t3 - t2) * span * *to.SlopeBefore;
}

Color Gradient::At(float position) const {
    if (Keys.empty()) return {};
    const auto next = std::ranges::upper_bound(Keys, position, {}, &Key::Place);
    if (next == Keys.begin()) return next->Color;
    if (next == Keys.end()) return next[-1].Color;
    const Color &from = next[-1].Color, &to = next->Color;
    // Between places 0.2 and 0.6, position 0.3 gives 0.25.
    const float t = (position - next[-1].Place) / (next->Place - next[-1].Place);
    const auto interpolate = [&](float Color::*channel) { return from.*channel + (to.*channel - from.*channel) * t; };
    return {interpolate(&Color::Red), interpolate(&Color::Green), interpolate(&Color::Blue),
            interpolate(&Color::Opacity)};
}

}
