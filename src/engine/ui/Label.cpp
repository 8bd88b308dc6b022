#include "engine/ui/Label.h"

#include "base/Describe.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Rectangle.h"

namespace engine {

DESCRIBE(Label, Base<Widget>, PROPERTY(Text), PROPERTY(Style))

void Label::SetText(std::string text) {
    if (text == Text()) return;
    m_block.SetText(std::move(text));
    GetObject().MarkSizeHintChanged();
}

void Label::SetStyle(TextStyle style) {
    m_block.SetStyle(std::move(style));
    GetObject().MarkSizeHintChanged();
}

void Label::FillSample() {
    Widget::FillSample();
    SetText(Name());
}

Vector2f Label::Room() const {
    const Handle<Rectangle> rectangle = GetObject().Get<Rectangle>();
    if (!rectangle) return {};
    const std::optional<Vector2f> size = rectangle->SizeByAnchors();
    return size ? *size : rectangle->Size();
}

const TextLayout& Label::Layout() const {
    m_block.SetAreaSize(Room());
    return m_block.Layout();
}

TextLayout Label::LayoutOf(std::string_view text) const { return TextLayout(text, Style(), Room()); }

SizeHint Label::SizeHintFor(int axis, float width) const {
    const Vector2f size = m_block.SizeFor(axis == 0 ? 0 : width); // 0: unlimited width
    return {0, axis == 0 ? size.X : size.Y, 0};
}

void Label::Draw(DrawList& list, const Affine& toWorld, const Rect& area, float opacity) const {
    m_block.SetAreaSize(area.Size());
    Affine corner = toWorld;
    corner.Origin = toWorld.Point({area.Min.X, area.Max.Y, 0});
    m_block.Draw(list, corner, TintWith(opacity));
}

}
