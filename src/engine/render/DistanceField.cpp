#include "engine/render/DistanceField.h"

#include <cmath>

namespace engine {

namespace {
constexpr float Far = 1e20f;

float Square(float x) { return x * x; }

/// The exact distance from each pixel to the nearest point of a shape, computed along the columns and then along the
/// rows. After P. Felzenszwalb and D. Huttenlocher, "Distance Transforms of Sampled Functions".
class DistanceMap {
public:
    /// Extends the glyph by a margin on each side. `squaredDistanceOf` returns the squared distance to the shape for a
    /// grey value of the glyph.
    template <class F>
    DistanceMap(const Font::Coverage& glyph, int margin, F squaredDistanceOf)
        : m_margin(margin), m_size{glyph.Size.X + 2 * margin, glyph.Size.Y + 2 * margin},
          m_values(size_t(m_size.X) * m_size.Y, squaredDistanceOf(uint8_t(0))) {
        for (int y = 0; y < glyph.Size.Y; ++y)
            std::transform(&glyph.Pixels[size_t(y) * glyph.Size.X],
                           &glyph.Pixels[size_t(y) * glyph.Size.X] + glyph.Size.X, &At(margin, y + margin),
                           squaredDistanceOf);
        const size_t longest = std::max(m_size.X, m_size.Y);
        m_line.resize(longest);
        m_lowestPoints.resize(longest);
        m_borders.resize(longest + 1);
    }
    /// Computes the distances, but only for every second row of the glyph, beginning with `firstRow`.
    void Compute(int firstRow) {
        for (int x = 0; x < m_size.X; ++x) ComputeLine(&At(x, 0), m_size.Y, m_size.X);
        for (int y = (firstRow + m_margin) & 1; y < m_size.Y; y += 2) ComputeLine(&At(0, y), m_size.X, 1);
    }
    /// The distance at a pixel of the glyph. 0 beyond the margin.
    float DistanceAt(int x, int y) {
        x += m_margin, y += m_margin;
        return x < 0 || y < 0 || x >= m_size.X || y >= m_size.Y ? 0 : std::sqrt(At(x, y));
    }

private:
    float& At(int x, int y) { return m_values[size_t(y) * m_size.X + x]; }

    /// Each value is the vertex of a parabola, and the result is the lower envelope of all parabolas. Values inside the
    /// shape are 0 and stay 0. They are skipped, since they are never the nearest to a pixel outside.
    void ComputeLine(float* values, int count, int step) {
        for (int i = 0; i < count; ++i) m_line[i] = values[ptrdiff_t(i) * step];
        const auto isInsideShape = [&](int i) {
            return i > 0 && i + 1 < count && m_line[i - 1] == 0 && m_line[i] == 0 && m_line[i + 1] == 0;
        };
        int last = -1;
        for (int i = 0; i < count; ++i) {
            if (m_line[i] == Far || isInsideShape(i)) continue;
            float border = -Far;
            while (last >= 0 && (border = BorderOf(m_lowestPoints[last], i)) <= m_borders[last]) --last;
            m_lowestPoints[++last] = i;
            m_borders[last] = border;
        }
        if (last < 0) return;
        m_borders[last + 1] = Far;
        for (int i = 0, at = 0; i < count; ++i) {
            if (m_line[i] == 0) continue;
            while (m_borders[at + 1] < i) ++at;
            values[ptrdiff_t(i) * step] = Square(i - m_lowestPoints[at]) + m_line[m_lowestPoints[at]];
        }
    }
    float BorderOf(int a, int b) const { return (m_line[b] + Square(b) - m_line[a] - Square(a)) / (2.0f * (b - a)); }

    const int m_margin;
    const Vector2i m_size;
    std::vector<float> m_values, m_line, m_borders;
    std::vector<int> m_lowestPoints;
};
}

Font::Coverage ToDistances(const Font::Coverage& glyph, int32_t spread) {
    if (glyph.Pixels.empty()) return {};
    // The result has half the glyph's resolution. It begins at an even pixel, so that its pixels coincide with pixels
    // of the glyph.
    const Vector2i shift{glyph.Corner.X & 1, glyph.Corner.Y & 1};
    const Vector2i size{(glyph.Size.X + shift.X + 1) / 2 + 2 * spread, (glyph.Size.Y + shift.Y + 1) / 2 + 2 * spread};
    // From inside the glyph, the nearest empty pixel is at most one pixel beyond its edge, so `inside` only needs a
    // margin of 1.
    DistanceMap outside(glyph, 2 * spread + 2,
                        [](uint8_t grey) { return grey > 0 ? Square(std::max(0.0f, 0.5f - grey / 255.0f)) : Far; });
    DistanceMap inside(glyph, 1,
                       [](uint8_t grey) { return grey < 255 ? Square(std::max(0.0f, grey / 255.0f - 0.5f)) : Far; });
    outside.Compute(shift.Y);
    inside.Compute(shift.Y);

    Font::Coverage field{{(glyph.Corner.X - shift.X) / 2 - spread, (glyph.Corner.Y - shift.Y) / 2 - spread}, size, {}};
    field.Pixels.reserve(size_t(size.X) * size.Y);
    for (int y = 0; y < size.Y; ++y) {
        for (int x = 0; x < size.X; ++x) {
            const int glyphX = 2 * (x - spread) - shift.X, glyphY = 2 * (y - spread) - shift.Y;
            const float distance = inside.DistanceAt(glyphX, glyphY) - outside.DistanceAt(glyphX, glyphY);
            field.Pixels.push_back(uint8_t(std::clamp(128 + distance / 2 * 127 / spread, 0.0f, 255.0f)));
        }
    }
    return field;
}

}
