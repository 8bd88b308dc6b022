/*
 * Computes the sizes and positions of a root rectangle and the rectangles below it, and moves
 * their scene objects to match. Update compares version counters and, if something has changed,
 * brings m_nodes up to date, a flat list with parents before their children. Rebuild then handles
 * x and y in turn: size hints flow from the leaves up, sizes and slots from the root down.
 * MoveObjects finally writes the local positions for both axes at once. FindArranged fills scratch
 * lists that the hint and arranging steps share, so their content is only valid until its next
 * call.
 */
#include "engine/ui/LayoutTree.h"

#include "base/RecordType.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Arrangement.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/Widget.h"

namespace engine {

static float& Along(int axis, Vector2f& v) { return axis == 0 ? v.X : v.Y; }
static float Along(int axis, const Vector2f& v) { return axis == 0 ? v.X : v.Y; }

void LayoutTree::Update() {
    if (m_isUpdating) return; // a widget may ask for its own size while it computes its preferred size
    const SceneObject& top = m_top.GetObject();
    // A rectangle that becomes a root still has the index from its former tree, so the nodes must
    // be collected again.
    const bool wasInAnotherTree = m_top.m_node != 0; // its index in this tree is 0
    const bool hasTreeChanged = !m_isBuilt || wasInAnotherTree || m_treeVersion != top.TreeVersion();
    if (hasTreeChanged) {
        m_nodes.clear();
        Collect(m_top.GetObject(), m_top, /*parent*/ -1, /*isShown*/ true);
        m_usesSizeHints = std::ranges::any_of(m_nodes, [](const Node& node) { return node.Arrangement || node.Fit; });
    }
    // Runs before the content versions are compared, so that a change it causes is laid out in
    // this same call.
    if (m_nodes[0].Canvas) m_nodes[0].Canvas->FitToCamera();
    const bool haveSizeHintsChanged = m_usesSizeHints && m_sizeHintVersion != top.SizeHintVersion();
    if (!hasTreeChanged && !haveSizeHintsChanged && m_contentVersion == top.ContentVersion()) return;
    m_treeVersion = top.TreeVersion();
    m_isBuilt = true;
    Rebuild();
}

void LayoutTree::Rebuild() {
    m_isUpdating = true;
    // Stored before the layout starts: if a version rises during the layout, the next Update sees
    // a difference and lays out again.
    m_contentVersion = m_top.GetObject().ContentVersion();
    m_sizeHintVersion = m_top.GetObject().SizeHintVersion();
    m_isArranged.assign(m_nodes.size(), false);
    // For example, an object that was placed at x = 10 and is now at 14 turns an m_position.X of 3
    // into 7.
    for (const Node& node : m_nodes) { // keep objects where other code has moved them
        const Vector2f movement = node.Rectangle->ExternalMovement();
        node.Rectangle->m_position = {node.Rectangle->m_position.X + movement.X,
                                      node.Rectangle->m_position.Y + movement.Y};
    }
    // In the x pass, SizeHintOf still gets the width of the previous layout; in the y pass, it
    // gets the new one.
    for (const int axis : {0, 1}) { // x first, since heights may depend on widths
        if (m_usesSizeHints) ComputeSizeHints(axis);
        PositionAll(axis);
    }
    MoveObjects();
    m_isUpdating = false;
}

// Works depth first, so a subtree fills the indexes from its own up to End. A child without a
// Rectangle is left out with everything below it, while an inactive child is kept with IsShown set
// to false.
void LayoutTree::Collect(SceneObject& object, Rectangle& rectangle, int32_t parent, bool isShown) {
    const auto index = rectangle.m_node = int32_t(m_nodes.size());
    Node node{&object, &rectangle, parent, /*End*/ 0, isShown};
    for (const auto& component : object.Components()) {
        if (!component->IsOn()) continue;
        const base::RecordType& type = component->AsRecord().Type;
        // The first enabled component of a type wins. The type check has to come before the
        // static_cast, which verifies nothing itself.
        const auto assignIfMatching = [&]<class T>(T*& member) { // much faster than dynamic_cast, for many components
            if (!member && type.Is(base::RecordTypeOf<T>())) member = static_cast<T*>(component.Get());
        };
        assignIfMatching(node.Widget);
        assignIfMatching(node.Canvas);
        assignIfMatching(node.Group);
        assignIfMatching(node.Mask);
        assignIfMatching(node.Arrangement);
        assignIfMatching(node.Fit);
        assignIfMatching(node.Size);
    }
    m_nodes.push_back(node);
    for (int32_t i = 0; i < object.ChildCount(); ++i) {
        SceneObject& child = object.Child(i);
        const Handle<Rectangle> childRectangle = child.IsMarkedForDestruction() ? nullptr : child.Get<Rectangle>();
        if (childRectangle) Collect(child, *childRectangle, index, isShown && child.IsActive());
    }
    // Goes through the index, since the recursion may have reallocated m_nodes.
    m_nodes[index].End = int32_t(m_nodes.size());
}

// ---- Preferred sizes, from the leaves to the root

void LayoutTree::ComputeSizeHints(int axis) {
    // Children have higher indexes than their parents, so in reverse order their hints are ready
    // when FindArranged reads them.
    for (auto node = m_nodes.rbegin(); node != m_nodes.rend(); ++node) node->SizeHints[axis] = SizeHintOf(*node, axis);
}

// The node must be an element of m_nodes, not a copy, since its index is derived from its address.
// A widget hint of {10, 40, 0} and a content hint of {20, 30, 1} combine to {20, 40, 1}; a
// LayoutSize is applied last.
SizeHint LayoutTree::SizeHintOf(const Node& node, int axis) {
    const float width = node.Rectangle->m_size.X;
    SizeHint hint;
    if (node.Widget) hint = node.Widget->SizeHintFor(axis, width);
    if (node.Arrangement) {
        FindArranged(int32_t(&node - m_nodes.data()), axis);
        const SizeHint content = node.Arrangement->SizeHintFor(axis, m_childSizeHints, width);
        hint = {std::max(hint.Min, content.Min), std::max(hint.Preferred, content.Preferred),
                std::max(hint.Flexible, content.Flexible)};
    }
    return node.Size ? node.Size->Override(hint, axis) : hint;
}

void LayoutTree::FindArranged(int32_t index, int axis) {
    const Node& node = m_nodes[index];
    m_arrangedNodes.clear();
    m_childSizeHints.clear();
    // Jumping to End skips the descendants of a child: if child 1 has End 4, the next child is 4.
    for (int32_t i = index + 1; i < node.End; i = m_nodes[i].End) {
        const Node& child = m_nodes[i];
        if (!child.Object->IsActive() || (child.Size && child.Size->IsIgnored)) continue;
        // If neither the arrangement nor the child's own fit determines this axis, the child
        // counts with its current size and can't stretch.
        const bool keepsSize = !node.Arrangement->Sets(axis) && !(child.Fit && child.Fit->Fits(axis));
        const float size = Along(axis, child.Rectangle->m_sizeDelta);
        m_arrangedNodes.push_back(i);
        m_childSizeHints.push_back(keepsSize ? SizeHint{size, size, 0} : child.SizeHints[axis]);
    }
}

// ---- Sizes and positions, from the root to the leaves

void LayoutTree::PositionAll(int axis) {
    // Parents come first, so Arrange has already sized and marked its children when their turn
    // comes.
    for (size_t i = 0; i < m_nodes.size(); ++i) {
        Node& node = m_nodes[i];
        if (!m_isArranged[i]) ResizeByAnchors(node, axis);
        if (node.Arrangement) Arrange(int32_t(i), axis);
    }
}

// With a parent width of 200 and anchors at 0.25 and 0.75, the anchor distance is 100, and a size
// delta of 20 gives a width of 120. A fit with a preferred width of 150 changes the delta to 50.
// Fields are written directly, not with Change, so the layout doesn't mark the content as changed.
void LayoutTree::ResizeByAnchors(Node& node, int axis) {
    Rectangle& rectangle = *node.Rectangle;
    const float parent = node.Parent < 0 ? 0 : Along(axis, m_nodes[node.Parent].Rectangle->m_size);
    const float anchorDistance = parent * (Along(axis, rectangle.m_anchors.Max) - Along(axis, rectangle.m_anchors.Min));
    if (node.Fit && node.Fit->Fits(axis))
        Along(axis, rectangle.m_sizeDelta) =
            std::max(node.SizeHints[axis].Min, node.SizeHints[axis].Preferred) - anchorDistance;
    Along(axis, rectangle.m_size) = anchorDistance + Along(axis, rectangle.m_sizeDelta);
}

/// Puts the children into their slots, anchored to the upper left corner.
void LayoutTree::Arrange(int32_t index, int axis) {
    const Node& node = m_nodes[index];
    // Collected again, because the lists hold the children of whichever node was handled last.
    FindArranged(index, axis);
    m_slots.resize(m_arrangedNodes.size());
    node.Arrangement->Arrange(axis, node.Rectangle->m_size, m_childSizeHints, m_slots);
    for (size_t i = 0; i < m_arrangedNodes.size(); ++i) {
        Rectangle& child = *m_nodes[m_arrangedNodes[i]].Rectangle;
        const float pivot = Along(axis, child.m_pivot), edge = axis == 0 ? 0 : 1;
        Along(axis, child.m_anchors.Min) = Along(axis, child.m_anchors.Max) = edge;
        Along(axis, child.m_size) = Along(axis, child.m_sizeDelta) = m_slots[i].Size;
        // Slots start at the top for y, but positions grow upwards, hence the signs. A slot with
        // Start 10 and Size 40 and a pivot of 0.25 give x = 20 or y = -40.
        Along(axis, child.m_position) =
            axis == 0 ? m_slots[i].Start + m_slots[i].Size * pivot : -m_slots[i].Start - m_slots[i].Size * (1 - pivot);
        m_isArranged[m_arrangedNodes[i]] = true;
    }
}

void LayoutTree::MoveObjects() {
    for (Node& node : m_nodes) {
        Rectangle& rectangle = *node.Rectangle;
        if (node.Parent >= 0) {
            // CurrentArea is relative to the parent's pivot, which is the origin of the child's
            // local position. Parents needn't be moved first, since only their sizes matter here.
            const Rect parent = m_nodes[node.Parent].Rectangle->CurrentArea();
            const auto positionOn = [&](int axis) {
                const float fraction = std::lerp(Along(axis, rectangle.m_anchors.Min),
                                                 Along(axis, rectangle.m_anchors.Max), Along(axis, rectangle.m_pivot));
                return std::lerp(Along(axis, parent.Min), Along(axis, parent.Max), fraction) +
                       Along(axis, rectangle.m_position);
            };
            const Vector3f previousPosition = node.Object->LocalPosition();
            const Vector3f newPosition{positionOn(0), positionOn(1), previousPosition.Z};
            if (newPosition != previousPosition) node.Object->SetLocalPosition(newPosition);
        }
        // Read for the root too, which isn't moved here. From now on, ExternalMovement is zero
        // until other code moves the object.
        const Vector3f localPosition = node.Object->LocalPosition();
        rectangle.m_lastPosition = {localPosition.X, localPosition.Y};
        rectangle.m_isPlaced = true;
    }
}

}
