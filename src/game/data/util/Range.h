#pragma once

#include "base/Errors.h"
#include "base/Format.h"
#include "base/Record.h"

#include <optional>

namespace ZR_Core {

/// How many or how much there may be.
class Range {
public:
    Range() = default;
    /// Throws ArgumentException when they are crossed, as do all that make a new range.
    Range(int32_t min, int32_t max) : m_min(min), m_max(max) {
        if (min > max) throw base::ArgumentException(base::Format("min-value > max-value: {0} > {1}", min, max));
    }
    int32_t Min() const { return m_min; }
    int32_t Max() const { return m_max; }
    bool IsEmpty() const { return m_min == 0 && m_max == 0; }

    /// The same with another end, or with both.
    Range With(std::optional<int32_t> min, std::optional<int32_t> max) const {
        return {min.value_or(m_min), max.value_or(m_max)};
    }
    Range operator+(Range other) const { return {m_min + other.m_min, m_max + other.m_max}; }
    bool operator==(const Range&) const = default;
    /// "3-5", or "4" where both are the same.
    std::string ToString() const {
        return m_min == m_max ? base::ToText(m_min) : base::Format("{0}-{1}", m_min, m_max);
    }
    RECORD(Range)

private:
    // JSON has the lower end first, so that the upper one finds a range.
    void SetMin(int32_t min) { m_min = min; }
    void SetMax(int32_t max) { *this = Range(m_min, max); }

    int32_t m_min = 0;
    int32_t m_max = 0;
};

}
