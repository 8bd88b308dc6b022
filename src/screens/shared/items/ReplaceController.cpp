/*
 * Keeps one item waiting for a slot and, during a drag, the picture that follows the finger. A tap
 * sets the item through SetObject and a slot completes the move through SetTarget. A drag uses the
 * same path: StartDrag starts a waiting routine, ShowDragged creates the picture and selects the
 * item, and StopDrag passes the slot under the picture to SetTarget. Init must run first, since
 * dragging and placing both use the loaded settings.
 */
#include "screens/shared/items/ReplaceController.h"

#include "base/Describe.h"
#include "core/diagnostics/Assert.h"
#include "engine/device/Screen.h"
#include "engine/resources/Resources.h"
#include "engine/routine/Time.h"
#include "engine/template/Instantiate.h"
#include "screens/shared/items/Dragging.h"
#include "ui/devices/CursorController.h"
#include "ui/locks/IReplacements.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client::UI::Village {

DESCRIBE(ReplaceSettings, Base<engine::Asset>, m_distanceForImmediatelyDrag, m_startDragSound, m_draggingSound,
         m_finishDragSound)

/// Notifies the tutorial of items that were put into slots.
struct TutorialReplacements final : IReplacements, base::Object {
    const BX::Core::Registered<IReplacements> Registration{*this};
};
[[clang::no_destroy]] static const auto s_tutorialReplacements = base::Make<TutorialReplacements>();
[[clang::no_destroy]] static const auto s_controller = base::Make<ReplaceController>();

ReplaceController& ReplaceController::Instance() { return *s_controller; }

static bool IsNavigating() { return CursorController::Instance().IsNavigating(); }

void ReplaceController::Init(UIManager& owner) {
    m_owner = owner;
    m_settings = engine::Resources::Load<ReplaceSettings>("settings/Replacing");
}

void ReplaceController::DeInit() {
    // Comes first because ending a drag still uses the settings, the owner and the waiting item.
    StopDrag();
    m_currentObject = nullptr;
    m_owner = nullptr;
    m_settings = nullptr;
}

// ---- Selecting items and slots

ReplaceState CombineReplaceStates(const ReplaceController::Object& object, const ReplaceController::Target& target) {
    const ReplaceState state = object->GetReplaceState(target);
    // Taking the maximum works only while ReplaceState lists its values from the most lenient to
    // the strictest. Without a target, the item's answer stands alone.
    return target ? std::max(state, target->GetReplaceState(object)) : state;
}

void ReplaceController::SetObject(const Object& object) {
    if (IsNavigating() || object == m_currentObject) return;
    // The new item is stored before the old one is told, so a callback that asks this controller
    // already meets the new state.
    const Object previousObject = std::exchange(m_currentObject, object);
    if (previousObject) previousObject->ReplaceTo(nullptr);
}

void ReplaceController::SetTarget(const Target& target) {
    if (IsNavigating() || !m_currentObject) return;
    const Object object = m_currentObject;
    const ReplaceState state = CombineReplaceStates(object, target);
    if (state == ReplaceState::Neutral) return; // keep waiting for a slot
    // Cleared before the callbacks below, so that they can select another item without having it
    // wiped afterwards.
    m_currentObject = nullptr;
    const bool isPlaced = state == ReplaceState::CanBePlaced && target;
    if (state == ReplaceState::CanBePlaced && !target) // no slot, so the item's answer is wrong; only logs this
        BX::Core::Assert::Throw("m_currentObject.GetReplaceState(m_currentTarget) " + base::EnumText(state));
    // Both sides are told about a refusal too, each with null. The item is told before the slot.
    object->ReplaceTo(isPlaced ? target : nullptr);
    if (target) target->Place(isPlaced ? object : nullptr);
    if (isPlaced) NotifyReplaced(object, target, bool(m_currentDragPrimitive));
}

void ReplaceController::NotifyReplaced(const Object& object, const Target& target, bool isDragged) {
    EventSuccessReplaced.SafeInvoke(object, target, isDragged);
    m_settings->m_finishDragSound.TryPlay(m_owner);
    const auto item = engine::As<engine::Component>(object), slot = engine::As<engine::Component>(target);
    if (item && slot)
        s_tutorialReplacements->EventSuccessReplaced.SafeInvoke(item->GetObject(), slot->GetObject(), isDragged);
}

// ---- Dragging

void ReplaceController::StartDrag(const DragObject& object, const DragPrimitiveSettings& settings, Panel& initiator) {
    // With a picture on screen, a second touch is ignored. If the first touch is still waiting,
    // StopDrag cancels it and the new one takes over.
    if (m_currentDragPrimitive) return;
    StopDrag();
    m_currentInitiator = initiator;
    m_panelSubscriptions.Add(initiator.EventHideFinish, Method<&ReplaceController::OnPanelHideFinish>(this));
    m_settings->m_startDragSound.TryPlay(m_owner);
    SubscribeToFinger(object);
    m_currentDragWaiter =
        m_owner->StartRoutine(WaitForDrag(object, engine::Handle(const_cast<DragPrimitiveSettings&>(settings))));
}

void ReplaceController::SubscribeToFinger(const DragObject& object) {
    m_fingerSubscriptions.Add(object->Control()->EventPostRelease, Method<&ReplaceController::StopDrag>(this));
}

engine::Routine<> ReplaceController::WaitForDrag(DragObject object, engine::Handle<DragPrimitiveSettings> settings) {
    const auto fingerX = [&] { return object->Control()->Touch.ScreenPosition.X; };
    // With the default of 0.01 and a screen 2000 pixels wide, a horizontal move of 20 pixels
    // starts the drag at once. Vertical movement doesn't count.
    const float start = fingerX(),
                dragDistance = m_settings->m_distanceForImmediatelyDrag * float(engine::Screen::Current().Size().X);
    // Uses real frame time and ends at whichever comes first, the delay or the distance.
    for (float time = 0; time < settings->TimeToShow(); time += engine::Time::RealFrameTime()) {
        if (std::abs(fingerX() - start) >= dragDistance) break;
        co_await engine::NextFrame();
        // The item or its settings may have been destroyed during the frame. No picture exists
        // yet, so dropping the subscriptions is enough.
        if (!object || !settings) co_return ClearDrag();
    }
    ShowDragged(object, *settings);
}

void ReplaceController::ShowDragged(const DragObject& object, const DragPrimitiveSettings& settings) {
    const auto source = engine::Resources::Load<engine::SceneObject>(settings.TemplatePath());
    m_currentDragPrimitive = engine::Instantiate(*source).Get<DragPrimitive>();
    m_currentDragPrimitive->Init(object, settings);
    m_settings->m_draggingSound.TryPlay(m_owner);
    SetObject(object);
    // End the press on the item without a click. The touch itself continues, and its end drops the item.
    m_fingerSubscriptions.Clear();
    object->Control()->Release();
    // Subscribed only after Release, so that this forced release doesn't reach StopDrag and drop
    // the item straight away.
    SubscribeToFinger(object);
}

void ReplaceController::ClearDrag() {
    m_fingerSubscriptions.Clear();
    m_panelSubscriptions.Clear();
    m_currentInitiator = nullptr;
}

void ReplaceController::StopDrag() {
    // The subscriptions go first, so that nothing that happens while the item is dropped can call
    // StopDrag through them again.
    ClearDrag();
    if (const auto picture = m_currentDragPrimitive) {
        m_settings->m_draggingSound.Stop();
        // m_currentDragPrimitive must still be set here, because SetTarget reads it to report the
        // move as a drag.
        SetTarget(picture->Target());
        m_currentDragPrimitive = nullptr;
        picture->DeInit();
        engine::Destroy(picture->GetObject());
    } else if (m_currentDragWaiter.IsRunning()) {
        // The finger was lifted before the picture appeared, so this was a tap: no item is dropped
        // and the selection stays as it was.
        m_currentDragWaiter.Stop();
    }
}

void ReplaceController::TryStopDrag(Panel& initiator) {
    // A panel can end only the drag that started in it.
    if (m_currentInitiator == engine::Handle(initiator)) StopDrag();
}

void ReplaceController::OnPanelHideFinish() {
    // Read before StopDrag, which clears m_currentInitiator.
    const std::string type = m_currentInitiator.ClassName();
    StopDrag();
    BX::Core::Assert::Throw("Panel hide finish, but drag isn't stop! Panel type " + type);
}

bool ReplaceController::IsDragInProgress(const Object& object) const {
    // False while the finger is down but the picture hasn't appeared yet.
    return m_currentDragPrimitive && Object(m_currentDragPrimitive->Object()) == object;
}

}
