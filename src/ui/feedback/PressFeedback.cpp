#include "ui/feedback/PressFeedback.h"

#include "base/Describe.h"
#include "base/Unhandled.h"
#include "engine/input/Input.h"
#include "engine/routine/Time.h"
#include "ui/panels/Panel.h"
#include "ui/panels/ShowEither.h"
#include "ui/panels/UISpin.h"
#include "ui/touch/Control.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UITweenBehaviour, Base<UIBehaviourBase>, m_isTweenerEnabled, m_isUseHover, m_canHeldDown, m_onDownScale,
         m_tweenDuration)
DESCRIBE(UISoundBehaviour, Base<UIBehaviourBase>, m_downButtonSound, m_clickButtonSound, m_releaseButtonSound)
DESCRIBE(UIFocusBehaviour, Base<UIBehaviourBase>, m_focused, m_unfocused)
DESCRIBE(UIHoverBehaviour, Base<UIBehaviourBase>, m_hoverIn, m_hoverOut)
DESCRIBE(UIInputBehaviour, Base<UIBehaviourBase>, m_inputKeys)

// ---- Size

void UITweenBehaviour::OnInit() {
    m_onUpScaleStore = GetObject().LocalScale();
    const Vector3f up = m_onUpScaleStore, down = m_onDownScale;
    m_onDownScaleStore = {up.X * down.X, up.Y * down.Y, up.Z * down.Z};
    m_tweenTimeElapsed = 0;
    m_subscriptions.Add(Control()->EventDown, Method<&UITweenBehaviour::OnPressed>(this));
    m_subscriptions.Add(Control()->EventRelease, Method<&UITweenBehaviour::OnReleased>(this));
    if (Control()->Pressed()) SubscribeToHover();
}

/// Restores the original size, because the next OnInit takes the current size as the original one.
void UITweenBehaviour::OnDeInit() {
    m_hoverSubscriptions.Clear();
    GetObject().SetLocalScale(m_onUpScaleStore);
}

void UITweenBehaviour::OnPressed() {
    ButtonDown();
    SubscribeToHover();
}

void UITweenBehaviour::OnReleased() {
    m_hoverSubscriptions.Clear();
    if (m_canHeldDown) ButtonUp();
}

void UITweenBehaviour::SubscribeToHover() {
    m_hoverSubscriptions.Clear();
    if (!m_isUseHover) return;
    m_hoverSubscriptions.Add(Control()->EventHoverIn, Method<&UITweenBehaviour::OnHoverIn>(this));
    m_hoverSubscriptions.Add(Control()->EventHoverOut, Method<&UITweenBehaviour::OnHoverOut>(this));
}

void UITweenBehaviour::ButtonDown() { StartTween(m_onUpScaleStore, m_onDownScaleStore); }
void UITweenBehaviour::ButtonUp() { StartTween(GetObject().LocalScale(), m_onUpScaleStore); }

void UITweenBehaviour::StartTween(Vector3f from, Vector3f to) {
    const bool isInstant = m_tweenDuration <= 0;
    GetObject().SetLocalScale(isInstant ? to : from);
    if (isInstant) return;
    m_tweenStartingScale = from;
    m_tweenTargetScale = to;
    m_tweenTimeElapsed = 0;
    SetInProggres(m_isTweenerEnabled);
}

void UITweenBehaviour::Tick() {
    if (!InProggres()) return;
    const float fraction = std::clamp(m_tweenTimeElapsed / m_tweenDuration, 0.0f, 1.0f);
    GetObject().SetLocalScale(m_tweenStartingScale + (m_tweenTargetScale - m_tweenStartingScale) * fraction);
    m_tweenTimeElapsed += engine::Time::RealFrameTime();
    if (m_tweenTimeElapsed >= m_tweenDuration) FinishTween();
}

void UITweenBehaviour::FinishTween() {
    GetObject().SetLocalScale(m_tweenTargetScale);
    const bool isPulse = !m_canHeldDown && m_tweenTargetScale == m_onDownScaleStore;
    isPulse ? ButtonUp() : SetInProggres(false);
}

// ---- Sound

void UISoundBehaviour::OnInit() {
    m_source = Panel()->GetAudioSource(GetObject());
    if (m_downButtonSound) m_subscriptions.Add(Control()->EventDown, Method<&UISoundBehaviour::PlayDownSound>(this));
    if (m_clickButtonSound) m_subscriptions.Add(Control()->EventClick, Method<&UISoundBehaviour::PlayClickSound>(this));
    if (m_releaseButtonSound)
        m_subscriptions.Add(Control()->EventRelease, Method<&UISoundBehaviour::PlayReleaseSound>(this));
}

void UISoundBehaviour::PlaySound(const base::Ref<engine::AudioClip>& clip) {
    m_source->Clip = clip;
    m_source->Play();
    SetInProggres(true);
}

// ---- Appearance

void UIFocusBehaviour::OnInit() {
    m_subscriptions.Add(Control()->EventFocusGain, Method<&UIFocusBehaviour::FocusChanged>(this));
    m_subscriptions.Add(Control()->EventFocusLost, Method<&UIFocusBehaviour::FocusChanged>(this));
    FocusChanged();
}

void UIFocusBehaviour::FocusChanged() { ShowEither(Control()->Focused(), m_focused, m_unfocused); }

void UIHoverBehaviour::OnInit() {
    m_subscriptions.Add(Control()->EventHoverIn, Method<&UIHoverBehaviour::HoverChanged>(this));
    m_subscriptions.Add(Control()->EventHoverOut, Method<&UIHoverBehaviour::HoverChanged>(this));
    HoverChanged();
}

void UIHoverBehaviour::HoverChanged() {
    const auto& captured = Control()->Touch.CapturedControl;
    if (!captured || captured == Control()) ShowEither(Control()->Hover(), m_hoverIn, m_hoverOut);
}

// ---- Keys

/// An error here ends the game, like one in touch input. An error in another widget's Tick only stops that widget.
void UIInputBehaviour::Tick() {
    base::Unhandled::Run(base::UnhandledKind::Frame, [this] { PressWithKeys(); });
}

void UIInputBehaviour::PressWithKeys() {
    const engine::KeyButtons& keys = engine::Input::Current().Keys();
    const UISpin* spin = UISpin::TryInstance();
    const bool isBlocked = (spin && spin->IsUIBlock()) || !Control()->GetObject().IsActiveInHierarchy();
    for (const engine::Key key : BXList(m_inputKeys)) { // a copy, since a press may change the keys
        if (keys.WentDown(key) && !isBlocked) Control()->Down();
        if (!keys.WentUp(key)) continue;
        Control()->Up();
        Control()->Release();
    }
}

void UIInputBehaviour::SetKey(engine::Key key, bool isUsed) {
    if (!isUsed)
        m_inputKeys.Remove(key);
    else if (!HasKey(key))
        m_inputKeys.Add(key);
}

}
