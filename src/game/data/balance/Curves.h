#pragma once

#include "base/Decimal.h"
#include "base/Record.h"
#include "core/collections/BXList.h"

namespace ZR_Core {

/// Straight lines from point to point. The points stand in order; before the first and after the last one the value
/// stays. What lies between is rounded up.
class IntPiecewiseLinearDesc {
public:
    struct Point {
        int32_t X = 0;
        int32_t Y = 0;
        RECORD(Point)
    };
    BXList<Point> Points;
    RECORD(IntPiecewiseLinearDesc)

    /// 0 without points.
    int32_t Evaluate(int32_t x) const;
    /// The x of a y, for points that rise.
    int32_t ReverseEvaluate(int32_t y) const;
    /// On the line through two points.
    static int32_t Between(Point from, Point to, int32_t x);
};

/// The same with decimals, which aren't rounded.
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
