/*
 * Turns the grey pixels of a glyph into a distance field of half the resolution, in which 128 is
 * the edge, higher values are inside and lower ones outside. ToDistances seeds two maps at the
 * glyph's resolution, one with distances to the glyph and one with distances to its surroundings.
 * Both must be spread before every second pixel of their difference is read.
 */
#include "engine/text/DistanceField.h"

#include <cmath>

namespace engine {

namespace {
// Finite on purpose: the difference of two such values is 0, while infinity would give NaN in
// BorderOf.
constexpr float Far = 1e20f;

float Square(float x) { return x * x; }

/// Squared distances to the nearest point of a form, worked out exactly: along the columns, then along the rows.
/// After P. Felzenszwalb and D. Huttenlocher, "Distance Transforms of Sampled Functions".
class DistanceMap {
public:
    explicit DistanceMap(Vector2i size) : m_size(size), m_values(size_t(size.X) * size.Y, Far) {
        const size_t longest = std::max(size.X, size.Y);
        m_line.resize(longest);
        m_lowest.resize(longest);
        m_borders.resize(longest + 1);
    }
    float& At(int x, int y) { return m_values[size_t(y) * m_size.X + x]; }

    void Spread() {
        // The order of the passes could be swapped, but the second must work on the results of the
        // first: it adds the squared distance along its line to the one already found across it.
        for (int x = 0; x < m_size.X; ++x) SpreadLine(&At(x, 0), m_size.Y, m_size.X);
        for (int y = 0; y < m_size.Y; ++y) SpreadLine(&At(0, y), m_size.X, 1);
    }

private:
    /// Each value stands for a parabola over its place. The result is the lowest of them everywhere.
    void SpreadLine(float* values, int count, int step) {
        for (int i = 0; i < count; ++i) m_line[i] = values[ptrdiff_t(i) * step];
        int last = 0;
        m_lowest[0] = 0;
        m_borders[0] = -Far;
        m_borders[1] = Far;
        for (int i = 1; i < count; ++i) {
            float border;
            while ((border = BorderOf(m_lowest[last], i)) <= m_borders[last]) --last;
            m_lowest[++last] = i;
            m_borders[last] = border;
            m_borders[last + 1] = Far;
        }
        for (int i = 0, at = 0; i < count; ++i) {
            while (m_borders[at + 1] < i) ++at;
            values[ptrdiff_t(i) * step] = Square(i - m_lowest[at]) + m_line[m_lowest[at]];
        }
    }
    float BorderOf(int a, int b) const {
        // The limit lies above the first border, -Far, so the loop in SpreadLine never drops the
        // first entry.
        return std::max((m_line[b] + Square(b) - m_line[a] - Square(a)) / (2.0f * (b - a)), -Far / 2);
    }

    const Vector2i m_size;
    std::vector<float> m_values, m_line, m_borders;
    std::vector<int> m_lowest;
};
}

Font::Coverage ToDistances(const Font::Coverage& glyph, int32_t spread) {
    if (glyph.Pixels.empty()) return {};
    // The result begins at an even place, so that its pixels are those of the glyph.
    const Vector2i shift{glyph.Corner.X & 1, glyph.Corner.Y & 1};
    // The margin is `spread` pixels of the result on each side. With width 5, shift 1 and spread
    // 4, the result is (5 + 1 + 1) / 2 + 8 = 11 wide, and the maps 22.
    const Vector2i size{(glyph.Size.X + shift.X + 1) / 2 + 2 * spread, (glyph.Size.Y + shift.Y + 1) / 2 + 2 * spread};
    DistanceMap outside({size.X * 2, size.Y * 2}), inside({size.X * 2, size.Y * 2});
    for (int y = 0; y < size.Y * 2; ++y) {
        for (int x = 0; x < size.X * 2; ++x) {
            const int fromX = x - 2 * spread - shift.X, fromY = y - 2 * spread - shift.Y;
            const bool isGlyph = fromX >= 0 && fromY >= 0 && fromX < glyph.Size.X && fromY < glyph.Size.Y;
            const uint8_t grey = isGlyph ? glyph.Pixels[size_t(fromY) * glyph.Size.X + fromX] : 0;
            const float share = grey / 255.0f;
            // A partly covered pixel puts the edge within itself: grey 51 is a share of 0.2, so
            // the glyph begins 0.3 pixels away. Pixels with grey 0 stay Far, and get their
            // distance from others.
            if (grey > 0) outside.At(x, y) = Square(std::max(0.0f, 0.5f - share));
            if (grey < 255) inside.At(x, y) = Square(std::max(0.0f, share - 0.5f));
        }
    }
    outside.Spread();
    inside.Spread();

    Font::Coverage field{{(glyph.Corner.X - shift.X) / 2 - spread, (glyph.Corner.Y - shift.Y) / 2 - spread}, size, {}};
    field.Pixels.reserve(size_t(size.X) * size.Y);
    for (int y = 0; y < size.Y; ++y) {
        for (int x = 0; x < size.X; ++x) {
            const float distance = std::sqrt(inside.At(2 * x, 2 * y)) - std::sqrt(outside.At(2 * x, 2 * y));
            // Half the distance is in pixels of the result, and `spread` of them span 127 steps,
            // so `spread` must be above 0. Clamping must come before the cast, which is undefined
            // for values that don't fit.
            field.Pixels.push_back(uint8_t(std::clamp(128 + distance / 2 * 127 / spread, 0.0f, 255.0f)));
        }
    }
    return field;
}

}
