#include "screens/shared/items/Dragging.h"

#include "base/Describe.h"
#include "engine/render/ParticleSystem.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client::UI::Village {

DESCRIBE(DragPrimitiveSettings, Base<engine::Component>, m_templatePath, m_background, m_icon, m_backgroundImage,
         m_iconImage, m_timeToShow)
DESCRIBE(DragPrimitive, Base<engine::Component>, m_background, m_icon, m_indication, m_particlesDummy)
DESCRIBE(DragTargetDelegate, Base<engine::Component>)
DESCRIBE(DragTargetForRemove, Base<engine::Component>)
DESCRIBE(DoubleClickBehaviour, Base<UIBehaviourBase>, m_activateControl)

base::Ref<engine::Sprite> DragPrimitiveSettings::GetSprite(const engine::Handle<engine::SpriteRenderer>& renderer,
                                                           const engine::Handle<engine::Image>& image) {
    if (renderer) return renderer->Sprite;
    return image ? image->Sprite : nullptr;
}

// ---- Dragged picture

void DragPrimitive::Init(const engine::Handle<IDragObject>& object, const DragPrimitiveSettings& settings) {
    UIManager::Instance().EnableMessageBoardCamera();
    m_object = object;
    m_subscriptions.Add(object->Control()->EventMove, Method<&DragPrimitive::OnMove>(this));
    if (m_background) m_background->Sprite = settings.Background();
    m_icon->Sprite = settings.Icon();
    OnMove();
    UpdateIndication();
    object->OnDragStarted();
}

void DragPrimitive::DeInit() {
    UIManager::Instance().DisableMessageBoardCamera();
    m_subscriptions.Clear();
    if (const auto object = std::exchange(m_object, nullptr)) object->OnDragFinished();
}

/// Ends the drag if the item has been destroyed, for example because its list was refilled.
void DragPrimitive::OnFrame() {
    if (!m_object) ReplaceController::Instance().StopDrag();
}

/// Uses the screen position of the touch, because the panels below have their own cameras.
void DragPrimitive::OnMove() {
    constexpr float Distance = 1; // from the camera, in front of the boards
    const auto& touch = m_object->Control()->Touch;
    const Vector3f finger{touch.ScreenPosition.X, touch.ScreenPosition.Y, Distance};
    GetObject().SetPosition(UIMessageBoard::Camera->ScreenToWorld(finger));
    engine::Handle<IDragTarget> target;
    for (const auto& hit : touch.AllControls)
        if (!target && hit.Control) target = hit.Control->GetObject().Get<IDragTarget>();
    if (target == m_target) return;
    m_target = target;
    UpdateIndication();
}

void DragPrimitive::UpdateIndication() {
    const ReplaceState state = m_target ? CombineReplaceStates(m_object, m_target) : ReplaceState::Neutral;
    const engine::Color color = UIManager::Instance().ColorSettings().GetDragColor(state);
    if (m_indication) m_indication->Color = color;
    if (!m_particlesDummy) return;
    for (const auto& particles : m_particlesDummy->GetAllInChildren<engine::ParticleSystem>(engine::Inactive::Included))
        particles->StartColor = color;
}

// ---- Drop targets and other helpers

ReplaceState DragTargetForRemove::GetReplaceState(const engine::Handle<IReplaceableObject>& object) const {
    return ReplaceController::Instance().IsDragInProgress(object) ? ReplaceState::CanBePlaced : ReplaceState::Neutral;
}

void DoubleClickBehaviour::OnInit() {
    m_subscriptions.Add(Control()->EventDoubleClick, [this] {
        m_activateControl->Down();
        m_activateControl->ClickAndRelease();
    });
}

}
