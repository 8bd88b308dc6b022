/*
 * Evaluates piecewise linear curves, with integers in both directions and with decimals. Both
 * kinds look for the first segment that ends after the position and rely on ascending points;
 * AddKey sorts its frames for that, while the integer Points have to arrive in order.
 */
#include "game/data/balance/Curves.h"

#include "base/Describe.h"
#include "base/Rounding.h"

namespace ZR_Core {

using Point = IntPiecewiseLinearDesc::Point;
DESCRIBE(IntPiecewiseLinearDesc::Point, X, Y)
DESCRIBE(IntPiecewiseLinearDesc, Points)

namespace {
/// Interpolates the value on axis `Y` for `position` on axis `X`.
int32_t Interpolate(const BXList<Point>& points, int32_t position, int32_t Point::*X, int32_t Point::*Y) {
    if (points.empty()) return 0;
    if (position <= points[0].*X) return points[0].*Y;
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        const Point &from = points[i], &to = points[i + 1];
        // Skipping on equality also skips segments of zero width, so with ascending points the
        // interpolation doesn't divide by zero. For (0,0), (10,5), (20,5), (30,8), the reverse
        // lookup of 5 passes the flat part and gives 20.
        if (position >= to.*X) continue;
        return IntPiecewiseLinearDesc::InterpolateBetween({from.*X, from.*Y}, {to.*X, to.*Y}, position);
    }
    return points.Last().*Y;
}
}

int32_t IntPiecewiseLinearDesc::InterpolateBetween(Point from, Point to, int32_t x) {
    // The two X values must differ. From (0,0) to (10,5), x = 3 gives 0.3 * 5 = 1.5, rounded up to
    // 2.
    const float fraction = static_cast<float>(x - from.X) / static_cast<float>(to.X - from.X);
    return base::RoundedUp(fraction * static_cast<float>(to.Y - from.Y) + static_cast<float>(from.Y));
}

int32_t IntPiecewiseLinearDesc::Evaluate(int32_t x) const { return Interpolate(Points, x, &Point::X, &Point::Y); }

int32_t IntPiecewiseLinearDesc::ReverseEvaluate(int32_t y) const {
    return Interpolate(Points, y, &Point::Y, &Point::X);
}

DESCRIBE(CurveDecimalDesc::Frame, Time, Value)
DESCRIBE(CurveDecimalDesc, Frames)

base::Decimal CurveDecimalDesc::Evaluate(const base::Decimal& time) const {
    if (Frames.empty()) return {};
    if (time < Frames[0].Time) return Frames[0].Value;
    for (size_t i = 0; i + 1 < Frames.size(); ++i) {
        const Frame &from = Frames[i], &to = Frames[i + 1];
        if (time < to.Time) return from.Value + (to.Value - from.Value) * ((time - from.Time) / (to.Time - from.Time));
    }
    return Frames.Last().Value;
}

void CurveDecimalDesc::AddKey(base::Decimal time, base::Decimal value) {
    Frames.Add({std::move(time), std::move(value)});
    // The sort isn't stable: frames with the same time are both kept, in no fixed order.
    std::ranges::sort(Frames, {}, &Frame::Time);
}

}
