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

/// All rectangles below a topmost one, in the order in which they are drawn, with the components that matter to
/// canvases.
class LayoutTree {
public:
    struct Node {
        SceneObject* Object;
        engine::Rectangle* Rectangle;
        int32_t Parent; // -1 for the topmost one
        int32_t End;    // all before it and behind this one lie below it
        bool IsShown;   // by the switches of its object and those above, up to the topmost one
        engine::Widget* Widget = nullptr;
        engine::Canvas* Canvas = nullptr;
        CanvasGroup* Group = nullptr;
        engine::Mask* Mask = nullptr;
        // Components that rule sizes:
        engine::Arrangement* Arrangement = nullptr;
        FitToContent* Fit = nullptr;
        LayoutSize* Size = nullptr;
        std::array<SizeWish, 2> Wishes{};
    };

    explicit LayoutTree(Rectangle& top) : m_top(top) {}

    /// Looks for what has changed, and lays everything out again if something has.
    void Update();
    void Rebuild();
    const std::vector<Node>& Nodes() const noexcept { return m_nodes; }

private:
    void Collect(SceneObject& object, Rectangle& rectangle, int32_t parent, bool isShown);
    void FindWishes(int axis);
    SizeWish WishOf(const Node& node, int axis);
    /// Fills m_arranged with the children that the node's arrangement lays out, and m_childWishes with their wishes.
    void FindArranged(int32_t index, int axis);
    void PlaceAll(int axis);
    void PlaceByAnchors(Node& node, int axis);
    void Arrange(int32_t index, int axis);
    void MoveObjects();

    Rectangle& m_top;
    std::vector<Node> m_nodes;
    std::vector<char> m_isArranged; // by index: an arrangement has placed it
    std::vector<int32_t> m_arranged;
    std::vector<SizeWish> m_childWishes;
    std::vector<Arrangement::Slot> m_slots;
    uint32_t m_treeVersion = 0, m_contentVersion = 0, m_wishVersion = 0;
    bool m_goesByWishes = false; // somewhere
    bool m_isBuilt = false;
    bool m_isUpdating = false;
};

}
