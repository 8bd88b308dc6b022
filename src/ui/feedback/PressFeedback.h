#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/input/KeysAndButtons.h"
#include "ui/panels/UIBehaviour.h"

// Feedback for a control on the same object, and keys that press it.

namespace BX::Core::Engine::UILegacy {

/// Shrinks the object while it is pressed.
class UITweenBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    virtual void ButtonDown();
    virtual void ButtonUp();
    void SetTweenerEnabled(bool isEnabled) { m_isTweenerEnabled = isEnabled; }
    RECORD(UITweenBehaviour)

protected:
    virtual void OnHoverIn() { ButtonDown(); }
    virtual void OnHoverOut() { ButtonUp(); }

private:
    void OnPressed();
    void OnReleased();
    void SubscribeToHover();
    void StartTween(Vector3f from, Vector3f to);
    void FinishTween();

    bool m_isTweenerEnabled = true;
    bool m_isUseHover = true;  // the object grows back if the finger slides off
    bool m_canHeldDown = true; // false: a press is only a short pulse
    Vector3f m_onDownScale{0.9f, 0.9f, 0.9f};
    float m_tweenDuration = 0.1f; // seconds; 0: instantly

    Vector3f m_tweenStartingScale{1, 1, 1}, m_tweenTargetScale{1, 1, 1};
    float m_tweenTimeElapsed = 0;
    Vector3f m_onUpScaleStore{1, 1, 1}, m_onDownScaleStore{1, 1, 1}; // while released and while pressed
    Subscriptions m_hoverSubscriptions;
};

/// Plays sounds when the control is pressed, clicked or released. Not used by any template yet.
class UISoundBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    void Tick() override { SetInProggres(m_source->IsPlaying()); }

    virtual void PlayDownSound() { PlaySound(m_downButtonSound); }
    virtual void PlayClickSound() { PlaySound(m_clickButtonSound); }
    virtual void PlayReleaseSound() { PlaySound(m_releaseButtonSound); }
    virtual void PlaySound(const base::Ref<engine::AudioClip>& clip);
    RECORD(UISoundBehaviour)

private:
    base::Ref<engine::AudioClip> m_downButtonSound, m_clickButtonSound, m_releaseButtonSound; // all are optional
    engine::Handle<engine::AudioSource> m_source;
};

/// Changes the appearance while the control has the focus.
class UIFocusBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    virtual void FocusChanged();
    RECORD(UIFocusBehaviour)

private:
    engine::Handle<engine::SceneObject> m_focused, m_unfocused;
};

/// Changes the appearance while the mouse is over the control, unless another control is being held.
class UIHoverBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    virtual void HoverChanged();
    RECORD(UIHoverBehaviour)

private:
    engine::Handle<engine::SceneObject> m_hoverIn, m_hoverOut;
};

/// Lets keys press the control. As with touch, that doesn't work while the control is inactive or input is blocked.
class UIInputBehaviour : public UIBehaviourBase {
public:
    void Tick() override;
    bool HasKey(engine::Key key) const { return m_inputKeys.Contains(key); }
    void SetKey(engine::Key key, bool isUsed);
    RECORD(UIInputBehaviour)

private:
    void PressWithKeys();

    BXList<engine::Key> m_inputKeys;
};

}
