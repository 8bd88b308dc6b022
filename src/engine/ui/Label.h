#pragma once

#include "engine/text/TextBlock.h"
#include "engine/ui/Widget.h"

namespace engine {

/// A text in its rectangle. Its colour changes that of the style.
class Label : public Widget {
public:
    Label() { IsTarget = false; }

    const std::string& Text() const noexcept { return m_block.Text(); }
    /// Game classes may change what becomes of a text.
    virtual void SetText(std::string text);
    const TextStyle& Style() const noexcept { return m_block.Style(); }
    void SetStyle(TextStyle style);
    /// Its lines and letters, as they lie in the rectangle now.
    const TextLayout& Layout() const;
    /// The same for another text.
    TextLayout LayoutOf(std::string_view text) const;

    SizeWish WishFor(int axis, float width) const override;
    void Draw(DrawList& list, const Affine& toWorld, const Rect& area, float opacity) const override;
    /// Shows its own name.
    void FillSample() override;
    RECORD(Label)

private:
    Vector2f Room() const;

    mutable TextBlock m_block;
};

}
