#pragma once

#include "engine/text/TextBlock.h"
#include "engine/ui/Widget.h"

namespace engine {

/// A text in its rectangle. The widget's Color is multiplied by the colour of the text's style.
class Label : public Widget {
public:
    Label() { IsTarget = false; } ///< touches reach the objects behind the text

    const std::string& Text() const noexcept { return m_block.Text(); }
    /// Virtual, so that game classes can change the displayed text.
    virtual void SetText(std::string text);
    const TextStyle& Style() const noexcept { return m_block.Style(); }
    void SetStyle(TextStyle style);
    /// The current positions of its lines and glyphs in the rectangle.
    const TextLayout& Layout() const;
    /// The layout that another text would have in this label.
    TextLayout LayoutOf(std::string_view text) const;

    SizeHint SizeHintFor(int axis, float width) const override;
    void Draw(DrawList& list, const Affine& toWorld, const Rect& area, float opacity) const override;
    /// Displays the object's name.
    void FillSample() override;
    RECORD(Label)

private:
    Vector2f Room() const; // the size of its rectangle; only updates the canvas's layout if necessary

    mutable TextBlock m_block;
};

}
