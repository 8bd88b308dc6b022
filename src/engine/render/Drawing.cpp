#include "engine/render/Drawing.h"

#include "base/Unhandled.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/gl/GraphicsCard.h"
#include "engine/scene/SceneObject.h"

namespace engine {

using BX::Core::SingletonManual;

Drawing::Drawing(Window* window) : m_card(window ? std::make_unique<GraphicsCard>(*window) : nullptr) {
    SingletonManual<Drawing>::SetInstance(this);
}
Drawing::~Drawing() { SingletonManual<Drawing>::SetInstance(nullptr); }

void Drawing::DrawFrame() {
    std::vector<Handle<Camera>> cameras; // who is told of the drawing may change them
    for (Camera* camera : m_cameras) cameras.emplace_back(*camera);
    std::ranges::stable_sort(cameras, {}, [](const Handle<Camera>& camera) { return camera->Depth; });
    if (m_card) m_card->BeginFrame();
    for (const Handle<Camera>& camera : cameras)
        if (camera && camera->IsActiveAndEnabled())
            base::Unhandled::Run(base::UnhandledKind::Frame, [&] { Draw(*camera); });
    if (m_card) m_card->Show();
}

void Drawing::Draw(Camera& camera) {
    camera.EventDraw.SafeInvoke(camera);
    CollectSeen(camera);
    if (m_card) {
        m_list.Clear();
        for (const Renderer* renderer : m_seen) renderer->Draw(m_list);
        m_card->Draw(camera, m_list, m_pictures, m_glyphs);
    }
    camera.EventDrawn.SafeInvoke(camera);
}

Picture Drawing::ReadScreen() const { return m_card ? m_card->ReadScreen() : Picture(); }
Picture Drawing::ReadTarget(const Texture& target) const { return m_card ? m_card->ReadTarget(target) : Picture(); }

void Drawing::CollectSeen(Camera& camera) {
    struct Item {
        int32_t Layer, Order;
        float Distance;
        engine::Renderer* Renderer;
    };
    const auto planes = camera.Planes();
    const Affine view = camera.View();
    std::vector<Item> items;
    for (Renderer* renderer : m_renderers) {
        const int32_t layer = renderer->Object().Layer();
        if (!camera.Layers.Has(layer)) continue;
        const Bounds box = renderer->Box();
        if (!CanSee(planes, box)) continue;
        const float distance = view.Point(renderer->SortingPoint()).Z, farthest = camera.LayerDistances[layer];
        if (farthest > 0 && distance > farthest) continue;
        renderer->MarkSeen();
        items.push_back({renderer->SortingLayerNumber(), renderer->SortingOrder, distance, renderer});
    }
    std::ranges::stable_sort(items, [](const Item& a, const Item& b) {
        return std::tuple(a.Renderer->IsClear(), a.Layer, a.Order, -a.Distance) <
               std::tuple(b.Renderer->IsClear(), b.Layer, b.Order, -b.Distance);
    });
    m_seen.clear();
    for (const Item& item : items) m_seen.push_back(item.Renderer);
    for (Renderer* renderer : m_seen) renderer->OnWillBeDrawn(camera);
}

}
