#pragma once

#include "base/Errors.h"
#include "base/Format.h"
#include "base/Record.h"

#include <optional>

namespace ZR_Core {

/// A range of numbers, with both ends included.
class Range {
public:
    Range() = default;
    /// Throws ArgumentException if `min` is greater than `max`. This also applies to all functions that return a new
    /// range.
    Range(int32_t min, int32_t max) : m_min(min), m_max(max) {
        if (min > max) throw base::ArgumentException(base::Format("min-value > max-value: {0} > {1}", min, max));
    }
    int32_t Min() const { return m_min; }
    int32_t Max() const { return m_max; }
    /// True for the default range, from 0 to 0.
    bool IsEmpty() const { return m_min == 0 && m_max == 0; }

    /// Returns a copy with one or both ends replaced.
    Range With(std::optional<int32_t> min, std::optional<int32_t> max) const {
        return {min.value_or(m_min), max.value_or(m_max)};
    }
    Range operator+(Range other) const { return {m_min + other.m_min, m_max + other.m_max}; }
    bool operator==(const Range&) const = default;
    /// Returns "3-5", or "4" if both ends are the same.
    std::string ToString() const {
        return m_min == m_max ? base::ToText(m_min) : base::Format("{0}-{1}", m_min, m_max);
    }
    RECORD(Range)

private:
    // The JSON form has the lower end first. The range is complete, and can be checked, when the upper end is set.
    void SetMin(int32_t min) { m_min = min; }
    void SetMax(int32_t max) { *this = Range(m_min, max); }

    int32_t m_min = 0;
    int32_t m_max = 0;
};

}
