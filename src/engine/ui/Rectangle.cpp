/*
 * Stores the anchors, pivot, position and size delta of a rectangle and answers queries about its
 * layout on demand. Setters only record a value and mark the content as changed; the LayoutTree of
 * the topmost rectangle does the work when a query next calls Tree. Queries that depend on anchors
 * alone avoid that step.
 */
#include "engine/ui/Rectangle.h"

#include "base/Describe.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Arrangement.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutTree.h"

namespace engine {

DESCRIBE(Rectangle, Base<Component>, PROPERTY(AnchorMin), PROPERTY(AnchorMax), PROPERTY(Pivot),
         PROPERTY(AnchoredPosition), PROPERTY(SizeDelta))

Rectangle::Rectangle() = default;
// Defined here because destroying m_tree needs the complete LayoutTree, which the header only
// declares.
Rectangle::~Rectangle() = default;

// Setting an equal value doesn't mark the content, so it causes no new layout.
void Rectangle::Change(Vector2f& member, Vector2f value) {
    if (member.Equals(value)) return;
    member = value;
    GetObject().MarkContentChanged();
}

Vector2f Rectangle::ExternalMovement() const {
    // Before the first layout, m_lastPosition has no meaning yet.
    if (!m_isPlaced) return {};
    const Vector3f now = GetObject().LocalPosition();
    return {now.X - m_lastPosition.X, now.Y - m_lastPosition.Y};
}

// While a canvas is being filled, updating its whole layout for each query would take quadratic time. So values that
// only depend on anchors are computed directly.

bool Rectangle::IsArranged() const {
    const auto isOn = [](const auto& component) { return component && component->IsOn(); };
    const Handle<SceneObject> parent = GetObject().Parent();
    // A fit counts on the object itself, an arrangement on its parent. A child that the
    // arrangement ignores also counts as arranged, which only costs a full layout.
    return isOn(GetObject().Get<FitToContent>()) || (parent && isOn(parent->Get<Arrangement>()));
}

std::optional<Vector2f> Rectangle::SizeByAnchors() const {
    // The empty braces mean "no answer", not a zero size.
    if (IsArranged()) return {};
    const Handle<SceneObject> parent = GetObject().Parent();
    const Handle<Rectangle> parentRectangle = parent ? parent->Get<Rectangle>() : nullptr;
    if (!parentRectangle) {
        if (const Handle<Canvas> canvas = GetObject().Get<Canvas>()) canvas->FitToCamera();
        return m_sizeDelta;
    }
    const std::optional<Vector2f> parentSize = parentRectangle->SizeByAnchors();
    if (!parentSize) return {};
    // For example, a parent width of 400, anchors at 0 and 0.5 and a delta of -20 give 180.
    return Vector2f{parentSize->X * (m_anchors.Max.X - m_anchors.Min.X) + m_sizeDelta.X,
                    parentSize->Y * (m_anchors.Max.Y - m_anchors.Min.Y) + m_sizeDelta.Y};
}

// Templates aren't in the scene: reading or copying their fields doesn't compute their layout.

Vector2f Rectangle::AnchoredPosition() const {
    if (GetObject().IsInScene() && IsArranged()) Tree(); // updates m_position
    const Vector2f by = ExternalMovement();
    return {m_position.X + by.X, m_position.Y + by.Y};
}

void Rectangle::SetAnchoredPosition(Vector2f position) {
    // The getter and the next layout add the external movement, so it is subtracted here. If the
    // object was moved by 4, setting 50 stores 46.
    const Vector2f by = ExternalMovement();
    Change(m_position, {position.X - by.X, position.Y - by.Y});
}

Vector2f Rectangle::SizeDelta() const {
    if (GetObject().IsInScene() && IsArranged()) Tree(); // updates m_sizeDelta
    return m_sizeDelta;
}

void Rectangle::SetSize(Vector2f size) {
    // Size must come first: it updates the layout, which may rewrite m_sizeDelta. With a size of
    // 180 and a delta of -20, asking for 150 gives a delta of -50.
    const Vector2f now = Size();
    SetSizeDelta({m_sizeDelta.X + size.X - now.X, m_sizeDelta.Y + size.Y - now.Y});
}

Rect Rectangle::CurrentArea() const {
    const Vector2f corner{-m_size.X * m_pivot.X, -m_size.Y * m_pivot.Y};
    return {corner, {corner.X + m_size.X, corner.Y + m_size.Y}};
}

Rect Rectangle::Area() const {
    Tree(); // also moves the objects to their positions
    return CurrentArea();
}

std::array<Vector3f, 4> Rectangle::WorldCorners() const {
    // Area has to be called before ToWorld, since it may move the object.
    const Rect area = Area();
    const Affine& toWorld = GetObject().ToWorld();
    return {toWorld.Point({area.Min.X, area.Min.Y, 0}), toWorld.Point({area.Min.X, area.Max.Y, 0}),
            toWorld.Point({area.Max.X, area.Max.Y, 0}), toWorld.Point({area.Max.X, area.Min.Y, 0})};
}

const Rectangle& Rectangle::Top() const {
    const Rectangle* top = this;
    for (Handle<SceneObject> above = GetObject().Parent(); above; above = above->Parent()) {
        const Handle<Rectangle> rectangle = above->Get<Rectangle>();
        // A parent without a rectangle ends the tree, just as Collect doesn't descend into such
        // objects.
        if (!rectangle) break;
        top = &*rectangle;
    }
    return *top;
}

LayoutTree& Rectangle::Tree() const {
    // The tree is a cache that is created on first use, even by const queries.
    auto& top = const_cast<Rectangle&>(Top());
    if (!top.m_tree) top.m_tree = std::make_unique<LayoutTree>(top);
    top.m_tree->Update();
    return *top.m_tree;
}

// Tree collects the nodes if necessary; Rebuild then computes them regardless of the versions.
void Rectangle::Rebuild() const { Tree().Rebuild(); }

}
