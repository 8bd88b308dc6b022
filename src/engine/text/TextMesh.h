#pragma once

#include "engine/render/Renderer.h"
#include "engine/text/TextBlock.h"

namespace engine {

/// Shows a text in the scene. The style's anchor aligns it in a text area that is centred on the object, or relative to
/// the object if there is no area.
class TextMesh : public Renderer {
public:
    const std::string& Text() const noexcept { return m_block.Text(); }
    void SetText(std::string text) { m_block.SetText(std::move(text)); }
    const TextStyle& Style() const noexcept { return m_block.Style(); }
    void SetStyle(TextStyle style) { m_block.SetStyle(std::move(style)); }
    /// The size of the text area, in the units of the text. Zero: no area.
    Vector2f Room() const noexcept { return m_block.AreaSize(); }
    void SetRoom(Vector2f areaSize) { m_block.SetAreaSize(areaSize); }
    /// The current positions of its lines and glyphs.
    const TextLayout& Layout() const { return m_block.Layout(); }

    /// A text of size 100 is one scene unit high.
    static constexpr float UnitsPerPoint = 0.01f;

    Bounds Box() const override;
    void Draw(DrawList& list) const override;
    RECORD(TextMesh)

private:
    Affine CornerToWorld() const;

    TextBlock m_block;
};

}
