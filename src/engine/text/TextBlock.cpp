#include "engine/text/TextBlock.h"

#include "engine/text/GlyphSheet.h"

#include <bit>

namespace engine {

namespace {
// In shares of the text's size.
constexpr float BoldWidening = 0.018f, ItalicSlant = 0.2f;
/// In pixels of the sheet. Where distances are no longer known, an edge would have the shape of the letter's cell.
constexpr float WidestEdge = GlyphSheet::Spread * 0.8f;

/// Around letters.
struct Edge {
    engine::Tint Tint;
    float Width = 0; // in the units of the text
};
Edge EdgeOf(const base::Ref<Material>& material, const Tint& tint, const TextStyle& style) {
    static const PropertyBlock::Key outline("_Outline"), outlineColor("_OutlineColor");
    Edge edge{tint, material ? material->Number(outline) : 0};
    if (edge.Width <= 0) return edge;
    edge.Tint.Color = material->ColorOf(outlineColor);
    edge.Tint.Color.Opacity *= tint.Color.Opacity * style.Color.Opacity;
    return edge;
}

/// Draws the letters of one text one by one.
class LetterPainter {
public:
    LetterPainter(DrawList& list, const Affine& toWorld, const TextLayout& layout, const TextStyle& style)
        : m_list(list), m_toWorld(toWorld), m_layout(layout), m_style(style) {}

    void DrawEdges(const Edge& usual, const Tint& tint) {
        for (const TextLayout::Glyph& glyph : m_layout.Glyphs()) {
            const auto& own = m_layout.LookOf(glyph).Material;
            const Edge edge = own ? EdgeOf(own, tint, m_style) : usual;
            if (edge.Width > 0) Draw(glyph, DrawList::Ink(edge.Tint), edge.Width);
        }
    }

    void DrawLetters(const Tint& tint) {
        Tint usual = tint;
        usual.Color = tint.Color * m_style.Color;
        if (m_style.LowerColor) usual.Lower = tint.Color * *m_style.LowerColor;
        const DrawList::Ink ink(usual);
        for (const TextLayout::Glyph& glyph : m_layout.Glyphs()) {
            const MarkedText::Look& look = m_layout.LookOf(glyph);
            if (!look.Color) {
                Draw(glyph, ink, 0);
                continue;
            }
            Tint own = tint;
            own.Color = tint.Color * *look.Color;
            if (look.LowerColor) own.Lower = tint.Color * *look.LowerColor;
            Draw(glyph, DrawList::Ink(own), 0);
        }
    }

private:
    void Draw(const TextLayout::Glyph& glyph, const DrawList::Ink& ink, float edge) {
        const MarkedText::Look& look = m_layout.LookOf(glyph);
        const float widening = edge / glyph.Size + (m_style.IsBold || look.IsBold ? BoldWidening : 0);
        const GlyphSheet::Place& place = m_list.Glyphs().Find(m_layout.Font(), glyph.Number);
        if (place.Size == Vector2i()) return;
        Affine toWorld{m_toWorld.X * glyph.Size, m_toWorld.Y * glyph.Size, m_toWorld.Z,
                       m_toWorld.Point({glyph.Pen.X, glyph.Pen.Y, 0})};
        if (m_style.IsItalic || look.IsItalic) toWorld.Y += toWorld.X * ItalicSlant;
        const auto& [corner, size] = std::pair(place.Corner, place.Size);
        m_list.AddGlyph(toWorld, {place.Min, place.Max},
                        {{float(corner.X), float(corner.Y)}, {float(corner.X + size.X), float(corner.Y + size.Y)}}, ink,
                        std::min(widening * GlyphSheet::PixelsPerSize, WidestEdge));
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
    m_layout.reset();
    m_drawnAs.reset();
    m_freeSize.reset();
}
void TextBlock::SetStyle(TextStyle style) {
    m_style = std::move(style);
    m_layout.reset();
    m_drawnAs.reset();
    m_freeSize.reset();
}
void TextBlock::SetRoom(Vector2f room) {
    if (m_room.Equals(room)) return;
    m_room = room;
    m_layout.reset();
    m_drawnAs.reset();
}

const TextLayout& TextBlock::Layout() const {
    if (!m_layout) m_layout.emplace(m_text, m_style, m_room);
    return *m_layout;
}

Vector2f TextBlock::SizeFor(float width) const {
    if (width == m_room.X) return Layout().Size();
    if (!m_freeSize) m_freeSize = TextLayout(m_text, m_style).Size();
    const bool fits = width <= 0 || !m_style.IsWrapped || m_freeSize->X <= width;
    return fits ? *m_freeSize : TextLayout(m_text, m_style, {width, 0}).Size();
}

void TextBlock::Draw(DrawList& list, const Affine& toWorld, const Tint& tint) const {
    const Edge edge = EdgeOf(m_style.Material, tint, m_style);
    const Drawn now{std::bit_cast<std::array<float, 12>>(toWorld), tint, edge.Tint, edge.Width};
    if (m_drawnAs == now && !list.IsClipped()) return list.AddGlyphs(m_drawn);

    const size_t first = list.Vertices().size();
    LetterPainter painter(list, toWorld, Layout(), m_style);
    painter.DrawEdges(edge, tint);
    painter.DrawLetters(tint);
    m_drawnAs.reset();
    if (list.IsClipped()) return;
    const auto drawn = list.Vertices().subspan(first);
    m_drawn.assign(drawn.begin(), drawn.end());
    m_drawnAs = now;
}

}
