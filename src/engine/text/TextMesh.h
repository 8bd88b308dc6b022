#pragma once

#include "engine/render/Renderer.h"
#include "engine/text/TextBlock.h"

namespace engine {

/// Shows a text in the scene: around its object as the anchor says, or in a room whose middle the object is.
class TextMesh : public Renderer {
public:
    const std::string& Text() const noexcept { return m_block.Text(); }
    void SetText(std::string text) { m_block.SetText(std::move(text)); }
    const TextStyle& Style() const noexcept { return m_block.Style(); }
    void SetStyle(TextStyle style) { m_block.SetStyle(std::move(style)); }
    /// In the units of the text. Zero: as much as it needs.
    Vector2f Room() const noexcept { return m_block.Room(); }
    void SetRoom(Vector2f room) { m_block.SetRoom(room); }
    /// Where its lines and letters are, as of now.
    const TextLayout& Layout() const { return m_block.Layout(); }

    /// A text of size 100 is one unit high.
    static constexpr float UnitsPerPoint = 0.01f;

    Bounds Box() const override;
    void Draw(DrawList& list) const override;
    RECORD(TextMesh)

private:
    Affine CornerToWorld() const;

    TextBlock m_block;
};

}
