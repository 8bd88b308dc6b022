#include "ui/locks/InputLocker.h"

#include "base/Describe.h"
#include "engine/input/Input.h"
#include "engine/routine/Time.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/navigation/SelectableItem.h"
#include "ui/screens/ZRPanel.h"
#include "ui/touch/Presses.h"

DESCRIBE(NeverLocked, Base<engine::Component>)

/// Returns false for a control that only blocks touches on what is behind it.
static bool HasAction(InputLocker::Control& control) {
    return control.EventDown || control.EventClick || control.EventRelease || control.MessageClick().m_targetObject;
}

/// Only affects buttons, which have a SelectableItem.
static void SetWidgetOpacity(engine::SceneObject& widget, float opacity) {
    if (widget.Get<SelectableItem>()) engine::CanvasGroup::Of(widget).Opacity = opacity;
}

void InputLocker::LockInput() {
    if (m_isLocked) return;
    PanelContainerRegistrator::Instance().StartContainersCollection(
        Method<&InputLocker::OnPanelContainerRegistered>(this),
        Method<&InputLocker::OnPanelContainerDeregistered>(this));
    m_pressSubscriptions.Add(Presses::EventDown,
                             [this](Control& control) { m_hasPressedUnlocked |= HasAction(control); });
    m_isLocked = true;
}

void InputLocker::UnlockInput() {
    if (!m_isLocked) return;
    PanelContainerRegistrator::Instance().StopContainersCollection(
        Method<&InputLocker::OnPanelContainerRegistered>(this),
        Method<&InputLocker::OnPanelContainerDeregistered>(this));
    m_panels.Clear();
    m_pressSubscriptions.Clear();
    m_isLocked = m_canRefusePress = false;
}

void InputLocker::Tick() {
    m_colliders.Tick();
    m_colliders2D.Tick();
    m_controls.Tick();
    UpdateUnlockedWidgets();
    UpdatePresses();
}

/// Runs every frame, since a reply from the server can close or move a widget at any time.
void InputLocker::UpdateUnlockedWidgets() {
    std::vector<engine::SceneObject*> unlocked;
    m_colliders.AddUnlocked(unlocked);
    m_colliders2D.AddUnlocked(unlocked);
    m_controls.AddUnlocked(unlocked);
    DimAllExcept(unlocked);
    std::vector<Vector3f> positions;
    for (const auto* widget : unlocked) positions.push_back(widget->Position());
    if (positions == m_unlockedPositions) return;
    m_unlockedPositions = std::move(positions);
    m_lastChangeTime = engine::Time::Game();
}

/// Dims locked widgets in every frame, since their screens can change them. Nothing is dimmed while the player can't
/// press anything: then they are reading, or looking at a reward. The parents of an unlocked widget aren't dimmed
/// either.
void InputLocker::DimAllExcept(const std::vector<engine::SceneObject*>& unlocked) {
    constexpr float MinOpacity = 0.5f; // still visible, since arrows can point at a widget before it is unlocked
    const float step = 3 * engine::Time::FrameTime();
    m_lockedOpacity = std::clamp(m_lockedOpacity + (unlocked.empty() ? step : -step), MinOpacity, 1.0f);
    m_colliders.SetOpacity(m_lockedOpacity);
    m_colliders2D.SetOpacity(m_lockedOpacity);
    m_controls.SetOpacity(m_lockedOpacity);
    for (engine::SceneObject* widget : unlocked)
        for (engine::Handle<engine::SceneObject> part = *widget; part; part = part->Parent())
            SetWidgetOpacity(*part, 1);
}

/// Checks fingers, the mouse, the back key, and the gamepad's button for the selected item.
static bool IsAnythingPressed() {
    const engine::Input& input = engine::Input::Current();
    return input.Mouse().IsHeld(engine::MouseButton::Left) || input.RawAxis("Escape") != 0 ||
           input.RawAxis("ButtonA") != 0 ||
           input.Touches().Exists([](const engine::Touch& touch) { return !touch.HasEnded(); });
}

/// Message boards, the picture shown before the village, and pending requests block the widgets below them.
static bool IsCovered() {
    const auto* const boards = UIMessageBoard::TryInstance();
    return UIManager::IsUIBlock() || UIManager::VillageIntroContainer || (boards && boards->CurrentMessage());
}

/// Evaluates a press when it ends, since all listeners have been notified by then. Presses that began before the lock,
/// or while everything was covered, don't count: they were meant for what the player saw at that time. Neither does the
/// second press of a double click, whose target may have gone by then.
void InputLocker::UpdatePresses() {
    constexpr double ReactionTime = 0.6; // seconds
    const bool wasPressed = std::exchange(m_isPressed, IsAnythingPressed());
    const bool hadTimeToReact = engine::Time::Game() - m_lastChangeTime > ReactionTime;
    m_canRefusePress = (m_canRefusePress || !wasPressed) && m_isLocked && !IsCovered() && hadTimeToReact;
    if (!wasPressed || m_isPressed) return;
    if (std::exchange(m_hasPressedUnlocked, false))
        m_lastChangeTime = engine::Time::Game();
    else if (m_canRefusePress)
        EventRefused.SafeInvoke();
}

// ---- Panels

void InputLocker::OnPanelContainerRegistered(PanelContainerRegistrator::Container container) {
    container->StartShowedPanelCollection(Method<&InputLocker::OnPanelShow>(this),
                                          Method<&InputLocker::OnPanelHide>(this));
}
void InputLocker::OnPanelContainerDeregistered(PanelContainerRegistrator::Container container) {
    container->StopShowedPanelCollection(Method<&InputLocker::OnPanelShow>(this),
                                         Method<&InputLocker::OnPanelHide>(this));
}

void InputLocker::OnPanelShow(IPanelContainer&, Panel& panel) {
    if (dynamic_cast<MessageBoardPanel*>(&panel) || m_panels.Contains(panel)) return;
    m_panels.Add(panel);
    panel.StartBehaviourCollection(Method<&InputLocker::OnBehaviourRegistered>(this),
                                   Method<&InputLocker::OnBehaviourDeregistered>(this));
    LockCanvases(panel);
    if (const auto container = engine::As<IPanelContainer>(engine::Handle(panel)))
        OnPanelContainerRegistered(container);
}

/// A hidden screen doesn't always report that its subpanels are hidden too, so they are removed together with it.
void InputLocker::OnPanelHide(IPanelContainer& container, Panel& panel) {
    if (!m_panels.Remove(panel)) return;
    if (const auto innerContainer = engine::As<IPanelContainer>(engine::Handle(panel))) {
        OnPanelContainerDeregistered(innerContainer);
        for (const auto& other : BXList(m_panels))
            if (other && other->GetObject().IsPartOf(panel.GetObject())) OnPanelHide(container, *other);
    }
    UnlockCanvases(panel);
    panel.StopBehaviourCollection(Method<&InputLocker::OnBehaviourRegistered>(this),
                                  Method<&InputLocker::OnBehaviourDeregistered>(this));
}

/// Returns the groups that designers have set, or the panel's own group.
static BXList<engine::Handle<engine::CanvasGroup>> GroupsOf(const Panel& panel) {
    const auto* screen = dynamic_cast<const ZRPanel*>(&panel);
    if (screen && !screen->ParentCanvasGroups().empty()) return screen->ParentCanvasGroups();
    return {engine::Handle(engine::CanvasGroup::Of(panel.GetObject()))};
}

/// Several open screens can share a group. It is unlocked together with the last of them.
void InputLocker::LockCanvases(const Panel& panel) {
    for (const auto& group : GroupsOf(panel)) {
        if (!m_canvasGroupStates.ContainsKey(group)) m_canvasGroupStates.Add(group, {group->Interactable()});
        ++m_canvasGroupStates[group].Panels;
        group->SetInteractable(false);
    }
}

void InputLocker::UnlockCanvases(const Panel& panel) {
    for (const auto& group : GroupsOf(panel)) {
        CanvasGroupState* state = m_canvasGroupStates.Find(group);
        if (!state || --state->Panels > 0) continue;
        group->SetInteractable(state->WasInteractable);
        m_canvasGroupStates.Remove(group);
    }
}

// ---- Widgets of panels

static bool HasCollider(const engine::SceneObject& object) {
    return object.Get<engine::Collider>() || object.Get<engine::Collider2D>();
}

static const engine::SceneObject* LockableObject(const UIBehaviourBase& behaviour) {
    if (dynamic_cast<const ICustomLock*>(&behaviour) || !behaviour.Control()) return nullptr;
    const engine::SceneObject& object = behaviour.Control()->GetObject();
    return object.Get<NeverLocked>() ? nullptr : &object;
}

void InputLocker::OnBehaviourRegistered(Panel&, UIBehaviourBase& behaviour) {
    const auto* object = LockableObject(behaviour);
    if (!object) return;
    m_colliders.Lock(*object);
    m_colliders2D.Lock(*object);
    if (!HasCollider(*object)) m_controls.Lock(*object);
}

void InputLocker::OnBehaviourDeregistered(Panel&, UIBehaviourBase& behaviour) {
    const auto* object = LockableObject(behaviour);
    if (!object) return;
    m_colliders.Unlock(*object);
    m_colliders2D.Unlock(*object);
    m_controls.Unlock(*object);
}

// ---- Colliders

template <class T> void InputLocker::Colliders<T>::Lock(const engine::SceneObject& object) {
    for (const Collider& collider : object.GetAll<T>()) {
        if (States.ContainsKey(collider) || NeedUpdate.Contains(collider) || Forced.Contains(collider)) continue;
        if (!collider->IsOn()) {
            NeedUpdate.Add(collider);
            continue;
        }
        States.Add(collider, true);
        collider->SetOn(false);
    }
}

/// 3D colliders that were enabled in the meantime stay enabled. 2D colliders get their previous state back.
template <class T> void InputLocker::Colliders<T>::Unlock(const engine::SceneObject& object) {
    constexpr bool KeepsOn = std::same_as<T, engine::Collider>;
    for (const Collider& collider : object.GetAll<T>()) {
        if (const bool* wasOn = States.Find(collider)) {
            collider->SetOn(*wasOn || (KeepsOn && collider->IsOn()));
            SetWidgetOpacity(collider->GetObject(), 1);
            States.Remove(collider);
        }
        NeedUpdate.Remove(collider);
        Forced.Remove(collider);
    }
}

template <class T> void InputLocker::Colliders<T>::Tick() {
    for (const Collider& collider : std::exchange(NeedUpdate, {})) {
        if (!collider) continue;
        States.Add(collider, collider->IsOn());
        collider->SetOn(false);
    }
}

template <class T> void InputLocker::Colliders<T>::Force(const Collider& collider, bool enabled) {
    if (Forced.Contains(collider) == enabled) return;
    collider->SetOn(enabled);
    if (!enabled) {
        Forced.Remove(collider);
        return;
    }
    Forced.Add(collider);
    NeedUpdate.Remove(collider);
}

template <class T> void InputLocker::Colliders<T>::AddUnlocked(std::vector<engine::SceneObject*>& unlocked) const {
    for (const Collider& collider : Forced)
        if (collider && collider->IsActiveAndEnabled()) unlocked.push_back(&collider->GetObject());
}

template <class T> void InputLocker::Colliders<T>::SetOpacity(float opacity) const {
    for (const auto& [collider, wasOn] : States)
        if (collider) SetWidgetOpacity(collider->GetObject(), opacity);
}

void InputLocker::SetColliderStateExternal(Control& control, bool enabled) {
    if (const auto collider = control.GetObject().Get<engine::Collider>()) SetColliderStateExternal(*collider, enabled);
    if (const auto collider = control.GetObject().Get<engine::Collider2D>())
        SetColliderStateExternal(*collider, enabled);
    if (!HasCollider(control.GetObject())) m_controls.Force(control, enabled);
}
void InputLocker::SetColliderStateExternal(engine::Collider& collider, bool enabled) {
    m_colliders.Force(collider, enabled);
}
void InputLocker::SetColliderStateExternal(engine::Collider2D& collider, bool enabled) {
    m_colliders2D.Force(collider, enabled);
}
