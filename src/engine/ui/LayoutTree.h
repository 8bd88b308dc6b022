#pragma once

#include "engine/ui/Arrangement.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace engine {

class Canvas;
class CanvasGroup;
class FitToContent;
class LayoutSize;
class Mask;
class Rectangle;
class SceneObject;
class Widget;

/// The layout of a root rectangle and all rectangles below it, in drawing order, with the components that are relevant
/// for canvases.
class LayoutTree {
public:
    struct Node {
        SceneObject* Object;
        engine::Rectangle* Rectangle;
        int32_t Parent; // -1 for the root
        int32_t End;    // the index after its last descendant
        bool IsShown;   // its object and all parents below the root are active
        engine::Widget* Widget = nullptr;
        engine::Canvas* Canvas = nullptr;
        CanvasGroup* Group = nullptr;
        engine::Mask* Mask = nullptr;
        // Components that determine sizes:
        engine::Arrangement* Arrangement = nullptr;
        FitToContent* Fit = nullptr;
        LayoutSize* Size = nullptr;
        std::array<SizeHint, 2> SizeHints{};
    };

    explicit LayoutTree(Rectangle& top) : m_top(top) {}

    /// Updates the layout if something has changed.
    void Update();
    /// Updates the layout even if nothing seems to have changed.
    void Rebuild();
    const std::vector<Node>& Nodes() const noexcept { return m_nodes; }

private:
    void Collect(SceneObject& object, Rectangle& rectangle, int32_t parent, bool isShown);
    void ComputeSizeHints(int axis);
    SizeHint SizeHintOf(const Node& node, int axis);
    /// Fills m_arrangedNodes with the children that the node's layout component arranges, and m_childSizeHints with
    /// their preferred sizes.
    void FindArranged(int32_t index, int axis);
    void PositionAll(int axis);
    void ResizeByAnchors(Node& node, int axis);
    void Arrange(int32_t index, int axis);
    void MoveObjects();

    Rectangle& m_top;
    std::vector<Node> m_nodes;
    std::vector<char> m_isArranged; // by index: true if placed by a layout component
    std::vector<int32_t> m_arrangedNodes;
    std::vector<SizeHint> m_childSizeHints;
    std::vector<Arrangement::Slot> m_slots;
    uint32_t m_treeVersion = 0, m_contentVersion = 0, m_sizeHintVersion = 0;
    bool m_usesSizeHints = false; // a node uses preferred sizes
    bool m_isBuilt = false;
    bool m_isUpdating = false;
};

}
