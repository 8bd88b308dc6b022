/*
 * Turns a text into glyph quads and caches each step, so that an unchanged text costs little to
 * draw or measure. The setters only store values and discard the caches that depend on them;
 * Layout rebuilds the lines when they are next needed. Draw compares its parameters with the last
 * ones, and either reuses the earlier vertices or lets LetterPainter add the glyphs, first for the
 * outline and then for the letters. The caches are mutable, so even const calls write to them.
 */
#include "engine/text/TextBlock.h"

#include "engine/render/DrawList.h"
#include "engine/render/GlyphAtlas.h"

#include <bit>

namespace engine {

namespace {
// Relative to the font size.
constexpr float BoldWidening = 0.018f, ItalicSlant = 0.2f;
/// The maximum outline width in pixels of the glyph atlas. The atlas stores how far each pixel is from the glyph's
/// edge, but only up to Spread. So a wider outline would take the shape of the glyph's cell.
constexpr float WidestEdge = GlyphAtlas::Spread * 0.8f;

/// Draws the glyphs of a text one by one.
class LetterPainter {
public:
    LetterPainter(DrawList& list, const Affine& toWorld, const TextLayout& layout, const TextStyle& style)
        : m_list(list), m_toWorld(toWorld), m_layout(layout), m_style(style) {}

    /// Draws the text, or its outline: the same letters, but wider and in other colours. `widening` is in the units of
    /// the text.
    void DrawAll(const Tint& tint, bool isOutline, float widening) {
        Tint textTint = tint;
        if (!isOutline) {
            textTint.Color = tint.Color * m_style.Color;
            if (m_style.LowerColor) textTint.Lower = tint.Color * *m_style.LowerColor;
        }
        const DrawList::GlyphColors colors(textTint);
        for (const TextLayout::Glyph& glyph : m_layout.Glyphs()) {
            const ParsedText::Look& look = m_layout.LookOf(glyph);
            // Both terms are fractions of the font size: an outline of 2 on a glyph of size 40
            // gives 0.05, and bold adds 0.018. Bold counts in both passes, so the outline keeps
            // its width around bold letters.
            const float relativeWidening = widening / glyph.Size + (m_style.IsBold || look.IsBold ? BoldWidening : 0);
            const bool isItalic = m_style.IsItalic || look.IsItalic;
            const auto& color = isOutline ? look.EdgeColor : look.Color;
            if (!color) {
                Draw(glyph, colors, isItalic, relativeWidening);
                continue;
            }
            Tint glyphTint = tint;
            // A tag's colour replaces the style's colour but is still tinted. For the outline,
            // `tint` holds the material's outline colour, so only its opacity is used.
            glyphTint.Color = *color * (isOutline ? Color{1, 1, 1, tint.Color.Opacity} : tint.Color);
            if (!isOutline && look.LowerColor) glyphTint.Lower = tint.Color * *look.LowerColor;
            Draw(glyph, DrawList::GlyphColors(glyphTint), isItalic, relativeWidening);
        }
    }

private:
    void Draw(const TextLayout::Glyph& glyph, const DrawList::GlyphColors& colors, bool isItalic,
              float relativeWidening) {
        const GlyphAtlas::Place& place = m_list.Glyphs().Find(m_layout.Font(), glyph.Number);
        if (place.Size == Vector2i()) return;
        Affine toWorld{m_toWorld.X * glyph.Size, m_toWorld.Y * glyph.Size, m_toWorld.Z,
                       m_toWorld.Point({glyph.Pen.X, glyph.Pen.Y, 0})};
        // Shifts points in proportion to their height above the baseline: at size 30, a point 30
        // units up moves 6 to the right.
        if (isItalic) toWorld.Y += toWorld.X * ItalicSlant;
        const auto& [corner, size] = std::pair(place.Corner, place.Size);
        m_list.AddGlyph(toWorld, {place.Min, place.Max},
                        {{float(corner.X), float(corner.Y)}, {float(corner.X + size.X), float(corner.Y + size.Y)}},
                        colors, std::min(relativeWidening * GlyphAtlas::PixelsPerSize, WidestEdge));
    }

    DrawList& m_list;
    const Affine& m_toWorld;
    const TextLayout& m_layout;
    const TextStyle& m_style;
};
}

void TextBlock::SetText(std::string text) {
    if (m_text == text) return;
    m_text = std::move(text);
    m_isLaidOut = false;
    m_lastDrawing.reset();
    m_unwrappedSize.reset();
}
void TextBlock::SetStyle(TextStyle style) {
    m_style = std::move(style);
    m_isLaidOut = false;
    m_lastDrawing.reset();
    m_unwrappedSize.reset();
}
void TextBlock::SetAreaSize(Vector2f areaSize) {
    if (m_areaSize.Equals(areaSize)) return;
    m_areaSize = areaSize;
    // m_unwrappedSize stays, since it doesn't depend on the area.
    m_isLaidOut = false;
    m_lastDrawing.reset();
}

const TextLayout& TextBlock::Layout() const {
    if (!m_isLaidOut) m_layout.Set(m_text, m_style, m_areaSize);
    // Set after the layout has succeeded, so that a later call tries again if the font couldn't be
    // loaded.
    m_isLaidOut = true;
    return m_layout;
}

Vector2f TextBlock::SizeFor(float width) const {
    if (width == m_areaSize.X) return Layout().Size();
    // An unwrapped layout already has this size. m_layout is up to date here because the condition
    // has called Layout.
    if (!m_unwrappedSize) m_unwrappedSize = Layout().IsWrapped() ? TextLayout(m_text, m_style).Size() : m_layout.Size();
    const bool fits = width <= 0 || !m_style.IsWrapped || m_unwrappedSize->X <= width;
    return fits ? *m_unwrappedSize : TextLayout(m_text, m_style, {width, 0}).Size();
}

void TextBlock::Draw(DrawList& list, const Affine& toWorld, const Tint& tint) const {
    static const PropertyBlock::Key outline("_Outline"), outlineColor("_OutlineColor");
    DrawParameters parameters{std::bit_cast<std::array<float, 12>>(toWorld), tint, tint, 0};
    if (m_style.Material) parameters.EdgeWidth = m_style.Material->Number(outline);
    if (parameters.EdgeWidth > 0) {
        parameters.EdgeTint.Color = m_style.Material->ColorOf(outlineColor);
        // The outline fades with the text: with both opacities at 0.5, it keeps a quarter of its
        // own.
        parameters.EdgeTint.Color.Opacity *= tint.Color.Opacity * m_style.Color.Opacity;
    }
    // After a setter, m_lastDrawing is empty and equals nothing, which forces a new drawing.
    const bool isSame = m_lastDrawing == parameters;
    list.AddOrKeep(m_drawnRange, isSame, [&] {
        if (isSame && !m_drawnVertices.empty() && !list.IsClipped()) return list.AddGlyphs(m_drawnVertices);
        const size_t first = list.Vertices().size();
        LetterPainter painter(list, toWorld, Layout(), m_style);
        // Added first, so that the letters cover its inner part.
        if (parameters.EdgeWidth > 0) painter.DrawAll(parameters.EdgeTint, /*isOutline*/ true, parameters.EdgeWidth);
        painter.DrawAll(tint, /*isOutline*/ false, /*widening*/ 0);
        const auto drawn = list.Vertices().subspan(first);
        m_drawnVertices.clear(); // clipped glyphs can't be reused
        if (!list.IsClipped()) m_drawnVertices.assign(drawn.begin(), drawn.end());
        m_lastDrawing = parameters;
    });
}

}
