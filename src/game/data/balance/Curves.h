#pragma once

#include "base/Decimal.h"
#include "base/Record.h"
#include "core/collections/BXList.h"

namespace ZR_Core {

/// A piecewise linear function. The points are in ascending order; before the first and after the last one, the value
/// is constant. Interpolated values are rounded up.
class IntPiecewiseLinearDesc {
public:
    struct Point {
        int32_t X = 0;
        int32_t Y = 0;
        RECORD(Point)
    };
    BXList<Point> Points;
    RECORD(IntPiecewiseLinearDesc)

    /// Returns 0 if there are no points.
    int32_t Evaluate(int32_t x) const;
    /// Returns the x for a given y. The values have to be ascending.
    int32_t ReverseEvaluate(int32_t y) const;
    /// Interpolates between two points.
    static int32_t InterpolateBetween(Point from, Point to, int32_t x);
};

/// Like IntPiecewiseLinearDesc, but with decimals and without rounding.
class CurveDecimalDesc {
public:
    struct Frame {
        base::Decimal Time;
        base::Decimal Value;
        RECORD(Frame)
    };
    BXList<Frame> Frames;
    RECORD(CurveDecimalDesc)

    base::Decimal Evaluate(const base::Decimal& time) const;
    void AddKey(base::Decimal time, base::Decimal value);
};

}
