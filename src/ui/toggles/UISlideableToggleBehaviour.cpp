/*
 * Runs a switch that flips on a tap or a swipe, and a group that keeps one such switch on. A press
 * records where it starts; Tick, click and release then measure the movement, and the first test
 * that passes flips the state. Changes go through SetToggled, which raises the event the group
 * listens to but leaves the view to its callers.
 */
#include "ui/toggles/UISlideableToggleBehaviour.h"

#include "app/utils/Utils.h"
#include "base/Describe.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/template/Instantiate.h"
#include "engine/ui/Image.h"
#include "ui/touch/Locks.h"

namespace ZR_Client::UI::Common {

using BX::Core::Engine::UILegacy::Axes;

DESCRIBE(UISlideableToggleBehaviour, Base<UIBehaviourBase>, m_slideAxis, m_invertPositiveAxisDirection,
         m_minSwipeActivationRange, m_switchOnTransitAnimation, m_switchOffTransitAnimation, m_applyDesaturation,
         m_desaturatedMaterial, m_toggled, m_isEnabled)
DESCRIBE(UISlideableToggleGroupBehaviour, Base<UIBehaviourBase>, _toggles)

void UISlideableToggleBehaviour::OnInit() {
    m_animationComponent = GetObject().Get<engine::Animation>();
    RefreshAnimationStateImmediately();
    m_subscriptions.Add(Control()->EventDown, Method<&UISlideableToggleBehaviour::OnDown>(this));
    m_subscriptions.Add(Control()->EventClick, Method<&UISlideableToggleBehaviour::OnClick>(this));
    // The finger may have moved since the last frame.
    m_subscriptions.Add(Control()->EventRelease, Method<&UISlideableToggleBehaviour::ProcessSwipe>(this));
    if (!m_applyDesaturation) return;
    m_sharedSliderMaterial = engine::CopyAsset(m_desaturatedMaterial);
    UpdateDesaturation();
    UseMaterial(m_sharedSliderMaterial);
}

void UISlideableToggleBehaviour::OnDeInit() {
    if (std::exchange(m_sharedSliderMaterial, nullptr)) UseMaterial(nullptr);
    m_animationComponent = nullptr;
}

/// Null restores the default material.
void UISlideableToggleBehaviour::UseMaterial(const base::Ref<engine::Material>& material) const {
    for (const auto& image : GetObject().GetAllInChildren<engine::Image>(engine::Inactive::Included))
        image->Material = material;
    for (const auto& sprite : GetObject().GetAllInChildren<engine::SpriteRenderer>(engine::Inactive::Included)) {
        sprite->Materials.Clear();
        if (material) sprite->Materials.Add(material);
    }
}

void UISlideableToggleBehaviour::UpdateDesaturation() const {
    // Before OnInit there is no copy to update; OnInit calls this again and picks up the current
    // m_isEnabled.
    if (m_sharedSliderMaterial) m_sharedSliderMaterial->SetNumber("_Desaturation", m_isEnabled ? 0 : 1);
}

void UISlideableToggleBehaviour::SetIsEnabled(bool isEnabled) {
    if (std::exchange(m_isEnabled, isEnabled) == isEnabled) return;
    SetLocked(Control()->GetObject(), GetObject(), !isEnabled);
    UpdateDesaturation();
}

// ---- Taps and swipes

void UISlideableToggleBehaviour::OnDown() {
    m_swipeStartPosition = Control()->Touch.ScreenPosition;
    m_swipeProcessed = false;
}

/// A swipe towards the side where the knob already is changes nothing, even if it ends on the switch.
void UISlideableToggleBehaviour::OnClick() {
    // With a range of 0.05, a finger that drifted back by 0.02 still counts as a tap, since -0.02
    // > -0.05; one that went back by 0.08 doesn't.
    if (SwipeDistance() > -m_minSwipeActivationRange) InvertOnce();
}

void UISlideableToggleBehaviour::Tick() {
    if (Control()->Pressed()) ProcessSwipe();
}

void UISlideableToggleBehaviour::ProcessSwipe() {
    if (SwipeDistance() >= m_minSwipeActivationRange) InvertOnce();
}

/// Each press toggles the switch only once.
void UISlideableToggleBehaviour::InvertOnce() {
    // Flipping m_toggled also flips the sign of SwipeDistance. Without the flag, a finger that
    // swipes out and then back past its start could flip the switch twice in one press.
    if (!std::exchange(m_swipeProcessed, true)) InvertToggleAnimated();
}

/// Returns how far the finger has moved towards the other side, as a fraction of the screen's longer side.
float UISlideableToggleBehaviour::SwipeDistance() const {
    const auto& touch = Control()->Touch;
    // With a positive range, zero passes the test in OnClick but not the one in ProcessSwipe, so a
    // gamepad toggles the switch by the click alone.
    if (touch.FingerId == touch.NoFinger) return 0; // pressed with a gamepad
    const Vector3f offset = Vector3Extensions::ToCorrectedPercent(touch.ScreenPosition - m_swipeStartPosition);
    const float along = m_slideAxis == Axes::XAxis ? offset.X : offset.Y;
    // If m_invertPositiveAxisDirection is false and the switch is off, a move of 0.08 along the
    // axis gives 0.08; when it is on, the same move gives -0.08.
    return m_invertPositiveAxisDirection == m_toggled ? along : -along;
}

// ---- State

void UISlideableToggleBehaviour::InvertToggleAnimated() {
    // This clip leads away from the current state, so it is chosen before SetToggled. Playing it
    // comes first too, so that a group's handler can replace the transition with its final pose.
    const auto& clip = m_toggled ? m_switchOffTransitAnimation : m_switchOnTransitAnimation;
    if (m_animationComponent && clip) m_animationComponent->Play(clip->Name());
    SetToggled(!m_toggled);
}

void UISlideableToggleBehaviour::RefreshAnimationStateImmediately() {
    // Unlike in InvertToggleAnimated, this clip leads into the current state, so its end shows
    // that state.
    const auto& clip = m_toggled ? m_switchOnTransitAnimation : m_switchOffTransitAnimation;
    const auto state = m_animationComponent && clip ? m_animationComponent->State(clip->Name()) : nullptr;
    if (!state) return;
    m_animationComponent->Play(clip->Name());
    state->Time = state->Length();
    m_animationComponent->Sample();
    m_animationComponent->Stop();
}

void UISlideableToggleBehaviour::SetToggled(bool isOn) {
    // The value is stored before the event, so listeners that read Toggled() get the new state.
    if (std::exchange(m_toggled, isOn) != isOn) EventToggleStateChanged.SafeInvoke(isOn, *this);
}

void UISlideableToggleBehaviour::SetInitialToggleValue(bool isOn) {
    SetToggled(isOn);
    RefreshAnimationStateImmediately();
}

// ---- UISlideableToggleGroupBehaviour

void UISlideableToggleGroupBehaviour::OnInit() {
    for (const auto& toggle : _toggles)
        m_subscriptions.Add(toggle->EventToggleStateChanged, Method<&UISlideableToggleGroupBehaviour::OnToggled>(this));
}

void UISlideableToggleGroupBehaviour::OnToggled(bool isOn, UISlideableToggleBehaviour& switched) {
    // Turning the other toggles off below raises their events, which come back here and end at
    // this line.
    if (!isOn) return;
    for (const auto& toggle : _toggles) {
        const bool isSwitched = toggle.Get() == &switched;
        SetTouchable(toggle->Control()->GetObject(), toggle->GetObject(), !isSwitched);
        toggle->SetInitialToggleValue(isSwitched); // skips the animation
    }
    EventToggled.SafeInvoke(_toggles.IndexOf(switched));
}

bool UISlideableToggleGroupBehaviour::SetToggled(int32_t index) {
    if (index < 0 || index >= _toggles.Count()) return false;
    const auto toggle = _toggles[index];
    // SetToggled raises no event for a toggle that is on already, so the handler is called
    // directly; otherwise the subscription from OnInit leads to it.
    toggle->Toggled() ? OnToggled(/*isOn*/ true, *toggle) : toggle->SetToggled(true);
    return true;
}

}
