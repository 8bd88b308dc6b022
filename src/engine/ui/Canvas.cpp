/*
 * Fits a canvas to its camera, and draws or hit-tests the widgets below it by walking a shared
 * layout tree. FindLayout supplies the tree and the canvas's own index; Draw and FindHit then
 * descend from there, passing the effect of groups down as a parameter. Nodes are stored with
 * parents before their children, and a node's End is the index after its last descendant, so whole
 * subtrees can be skipped. Enabled canvases are kept in a static list, through which UpdateAll
 * reaches them.
 */
#include "engine/ui/Canvas.h"

#include "base/Describe.h"
#include "engine/device/Screen.h"
#include "engine/render/DrawList.h"
#include "engine/render/Drawing.h"
#include "engine/render/FlatLook.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/LayoutTree.h"
#include "engine/ui/PointerEvents.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/Widget.h"

namespace engine {

DESCRIBE(Canvas, Base<Renderer>, Camera, PlaneDistance, SortsItself)

static bool Contains(const Rect& area, Vector2f point) {
    // The upper bounds are excluded, so a point on the common edge of two adjacent areas is in
    // only one of them.
    return point.X >= area.Min.X && point.X < area.Max.X && point.Y >= area.Min.Y && point.Y < area.Max.Y;
}

// ---- Position and size

/// The size of the camera's view at that distance, in scene units.
static Vector2f ViewSize(const Camera& camera, float distance) {
    // OrthographicSize is already half the height. The field of view is in degrees, and dividing
    // by 360 converts half of it to radians: 60 degrees at a distance of 100 give 100 * tan(30°),
    // or about 57.7.
    const float halfHeight = camera.IsOrthographic
                                 ? camera.OrthographicSize
                                 : distance * std::tan(camera.FieldOfView * std::numbers::pi_v<float> / 360);
    return {halfHeight * 2 * camera.Aspect(), halfHeight * 2};
}

void Canvas::FitToCamera() const {
    const Handle<Rectangle> rectangle = GetObject().Get<Rectangle>();
    if (!Camera || !rectangle) return;
    SceneObject& object = GetObject();
    const Vector2f viewSize = ViewSize(*Camera, PlaneDistance);
    const SceneObject& eye = Camera->GetObject();
    object.SetPosition(eye.Position() + eye.Forward() * PlaneDistance);
    object.SetRotation(eye.Rotation());
    // This scale cancels the factor in the size below: a view 10 scene units high gets a height of
    // 1000 canvas units, each 0.01 scene units large.
    object.SetLocalScale({1 / CanvasUnitsPerSceneUnit, 1 / CanvasUnitsPerSceneUnit, 1 / CanvasUnitsPerSceneUnit});
    rectangle->SetPivot({0.5f, 0.5f});
    rectangle->SetSizeDelta({viewSize.X * CanvasUnitsPerSceneUnit, viewSize.Y * CanvasUnitsPerSceneUnit});
}

std::pair<const LayoutTree*, int32_t> Canvas::FindLayout() const {
    const Handle<Rectangle> rectangle = GetObject().Get<Rectangle>();
    if (!rectangle) return {};
    // Getting the tree also updates the layout, so the node index is read only afterwards.
    const LayoutTree& tree = rectangle->Tree();
    const int32_t index = rectangle->m_node;
    // The cast turns a negative index into a huge one, which fails the range check.
    const bool isInTree = size_t(index) < tree.Nodes().size() && tree.Nodes()[index].Rectangle == rectangle.Get();
    if (!isInTree) return {}; // it is about to be destroyed
    return {&tree, index};
}

bool Canvas::IsDrawnSeparately() const {
    const Handle<SceneObject> parent = GetObject().Parent();
    return SortsItself || !parent || !parent->GetInParents<Canvas>(Inactive::Included);
}

Handle<Camera> Canvas::ViewCamera() const {
    for (Handle<SceneObject> object = GetObject(); object; object = object->Parent())
        if (const auto canvas = object->Get<Canvas>(); canvas && canvas->Camera) return canvas->Camera;
    // Among cameras of equal depth, the later one in the list wins.
    engine::Camera* last = nullptr;
    for (engine::Camera* camera : Drawing::Current().Cameras())
        if (camera->Layers.Has(GetObject().Layer()) && !(last && last->Depth > camera->Depth)) last = camera;
    return last ? Handle<engine::Camera>(*last) : nullptr;
}

Vector2i Canvas::PixelSize() const {
    const Handle<engine::Camera> camera = ViewCamera();
    return camera ? camera->PixelSize() : Screen::Current().Size();
}

Bounds Canvas::Box() const {
    const auto [tree, index] = FindLayout();
    const Affine& toWorld = GetObject().ToWorld();
    return tree ? BoxOf(toWorld, tree->Nodes()[index].Rectangle->Area()) : Bounds{toWorld.Origin, {}};
}

/// Returns the combined opacity of all parent groups, and whether they block pointers. They also affect a canvas that
/// sorts itself.
static std::pair<float, bool> ParentOpacity(const LayoutTree& tree, int32_t index) {
    float opacity = 1;
    bool isBlocking = true;
    // The search starts at the parent, because Draw and FindHit apply the canvas's own group
    // themselves. Groups of 0.5 and 0.8 give 0.4. A group that ignores its parents still counts,
    // but ends the search.
    for (int32_t ancestor = tree.Nodes()[index].Parent; ancestor >= 0; ancestor = tree.Nodes()[ancestor].Parent) {
        const CanvasGroup* group = tree.Nodes()[ancestor].Group;
        if (!group) continue;
        opacity *= group->Opacity;
        isBlocking = isBlocking && group->BlocksPointers;
        if (group->IgnoresParents) break;
    }
    return {opacity, isBlocking};
}

void Canvas::UpdateAll() {
    for (const Canvas* canvas : s_canvases) canvas->FindLayout(); // also updates it
}

void Canvas::OnEngineEnabled() {
    Renderer::OnEngineEnabled();
    s_canvases.push_back(this);
}
void Canvas::OnEngineDisabled() {
    Renderer::OnEngineDisabled();
    std::erase(s_canvases, this);
}

// ---- Drawing

void Canvas::Draw(DrawList& list) const {
    // Without this check, a nested canvas would be drawn twice: here and in the walk of its parent
    // canvas.
    if (!IsDrawnSeparately()) return;
    if (const auto [tree, index] = FindLayout(); tree) Draw(list, *tree, index, ParentOpacity(*tree, index).first);
}

void Canvas::Draw(DrawList& list, const LayoutTree& tree, int32_t index, float opacity) const {
    const LayoutTree::Node& node = tree.Nodes()[index];
    // A nested canvas that sorts itself is left out with everything below it, as it is drawn by
    // its own call. The comparison with this lets such a canvas draw its own root node.
    if (!node.IsShown || (node.Canvas && node.Canvas != this && node.Canvas->SortsItself)) return;
    if (node.Group) opacity = node.Group->Opacity * (node.Group->IgnoresParents ? 1 : opacity);
    const Affine& toWorld = node.Object->ToWorld();
    if (node.Mask) list.BeginClip(toWorld, node.Rectangle->CurrentArea());
    // At zero opacity only the widget is skipped. The walk goes on, since a group further down may
    // ignore its parents and be visible.
    if (node.Widget && opacity > 0) node.Widget->Draw(list, toWorld, node.Rectangle->CurrentArea(), opacity);
    // Moves from sibling to sibling: if node 2 ends at 7 and its first child 3 ends at 5, the next
    // child is 5. If that one ends at 7, the loop stops.
    for (int32_t child = index + 1; child < node.End; child = tree.Nodes()[child].End) Draw(list, tree, child, opacity);
    // The clip area is closed after the children, so that it covers the whole subtree but not the
    // next sibling.
    if (node.Mask) list.EndClip();
}

// ---- Pointer hits

struct Canvas::Search {
    const Canvas& Canvas;
    const LayoutTree& Tree;
    const Ray& Ray;
    SceneObject* Hit = nullptr;
};

Handle<SceneObject> Canvas::Hit(const Ray& ray) const {
    const auto [tree, index] = FindLayout();
    if (!tree) return nullptr;
    Search search{*this, *tree, ray};
    FindHit(search, index, ParentOpacity(*tree, index).second);
    return search.Hit ? Handle<SceneObject>(*search.Hit) : nullptr;
}

/// Widgets that are drawn later are on top, so the last hit counts. Touches pass through the widgets of a group that
/// doesn't block pointers.
void Canvas::FindHit(Search& search, int32_t index, bool isBlocking) {
    const auto& nodes = search.Tree.Nodes();
    const LayoutTree::Node& node = nodes[index];
    if (!node.IsShown || (node.Canvas && node.Canvas != &search.Canvas && node.Canvas->SortsItself)) return;
    if (node.Group) isBlocking = node.Group->BlocksPointers && (node.Group->IgnoresParents || isBlocking);
    const bool isTarget = node.Widget && node.Widget->IsTarget && isBlocking;
    // A mask is tested even if its node is no target, because a point outside it rules out all
    // nodes below.
    if (isTarget || node.Mask) {
        const auto point = PointOn(*node.Object, search.Ray);
        const bool isInside = point && Contains(node.Rectangle->CurrentArea(), *point);
        if (node.Mask && !isInside) return;
        // Children are visited after their parent, so a hit on a child replaces this one.
        if (isTarget && isInside) search.Hit = node.Object;
    }
    for (int32_t child = index + 1; child < node.End; child = nodes[child].End) FindHit(search, child, isBlocking);
}

}
