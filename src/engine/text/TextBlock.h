#pragma once

#include "engine/render/FlatLook.h"
#include "engine/text/TextLayout.h"

namespace engine {

class DrawList;

/// The text of a component. Its layout is computed on first use, and again after a change.
class TextBlock {
public:
    const std::string& Text() const noexcept { return m_text; }
    const TextStyle& Style() const noexcept { return m_style; }
    Vector2f AreaSize() const noexcept { return m_areaSize; }
    void SetText(std::string text);
    void SetStyle(TextStyle style);
    void SetAreaSize(Vector2f areaSize);

    const TextLayout& Layout() const;
    /// The size of the text when wrapped at this width; 0 means unlimited.
    Vector2f SizeFor(float width) const;
    /// `tint` is multiplied by the colours of the style. The upper left corner of the text area is at the origin.
    void Draw(DrawList& list, const Affine& toWorld, const Tint& tint) const;

private:
    std::string m_text;
    TextStyle m_style;
    Vector2f m_areaSize;
    mutable TextLayout m_layout;
    // Reset by changes:
    mutable bool m_isLaidOut = false;
    mutable std::optional<Vector2f> m_unwrappedSize;
    /// The parameters of the last drawing, which is reused if nothing has changed.
    struct DrawParameters {
        std::array<float, 12> ToWorld;
        Tint TextTint, EdgeTint;
        float EdgeWidth;
        bool operator==(const DrawParameters&) const = default;
    };
    mutable std::optional<DrawParameters> m_lastDrawing;
    mutable std::vector<Vertex2D> m_drawnVertices;
    mutable DrawnRange m_drawnRange;
};

}
