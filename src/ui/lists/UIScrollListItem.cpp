#include "ui/lists/UIScrollListItem.h"

#include "base/Describe.h"
#include "engine/render/FlatLook.h"
#include "engine/ui/Rectangle.h"
#include "ui/measures/UIRendererBoundsHelper.h"
#include "ui/panels/FirstError.h"
#include "ui/panels/Panel.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIScrollListItem, Base<UIScrollAreaItem>, m_includeInactiveRenderersBounds)

void UIScrollListItem::OnInit() {
    UIScrollAreaItem::OnInit();
    IsMarkedForRemove = false;
}

void UIScrollListItem::InitAllBehaviours(UILegacy::Panel& owner) {
    Behaviours.Clear();
    for (const auto& behaviour : GetObject().GetAllInChildren<UIBehaviourBase>(engine::Inactive::Included)) {
        Behaviours.Add(behaviour);
        owner.AddBehaviour(*behaviour);
    }
    Behaviours.Remove(*this);
}

void UIScrollListItem::InitDynamicBehaviours(const engine::SceneObject& root) {
    for (const auto& behaviour : root.GetAllInChildren<UIBehaviourBase>(engine::Inactive::Included)) {
        Panel()->AddBehaviour(*behaviour);
        Behaviours.Add(behaviour);
    }
}

/// In reverse order, the item itself last.
void UIScrollListItem::DeInitAllBehaviours() {
    const auto panel = Panel();
    const auto behaviours = std::exchange(Behaviours, {});
    FirstError errors;
    for (int32_t i = behaviours.Count(); i-- > 0;)
        if (behaviours[i]) errors.Try([&] { panel->TryRemoveBehaviourImmediate(*behaviours[i]); });
    if (IsInited()) errors.Try([&] { panel->RemoveBehaviourImmediate(*this); });
    errors.Throw();
}

const engine::Bounds& UIScrollListItem::Bounds() {
    UpdateBoundsCenter();
    return m_bounds;
}

void UIScrollListItem::UpdateBounds() { m_bounds = Measure(GetObject()); }

/// Uses the rectangle of an object on a canvas if it has no renderer itself, otherwise the renderers. The bounds of
/// inactive objects are empty unless m_includeInactiveRenderersBounds is true.
engine::Bounds UIScrollListItem::Measure(const engine::SceneObject& object) const {
    const auto rectangle = object.Get<engine::Rectangle>();
    const bool isIncluded = m_includeInactiveRenderersBounds || object.IsActiveInHierarchy();
    if (!rectangle || !isIncluded || object.Get<engine::Renderer>())
        return UIRendererBoundsHelper::GetBounds(object, m_includeInactiveRenderersBounds);
    const engine::Rect area = rectangle->Area(); // this call also moves the object to its final position
    return engine::BoxOf(object.ToWorld(), area);
}

}
