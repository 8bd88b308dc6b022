#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/input/KeysAndButtons.h"
#include "ui/panels/UIBehaviour.h"

// What lies on the object of a control and answers to it.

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
    void FollowHover();
    void StartTween(Vector3f from, Vector3f to);
    void FinishTween();

    bool m_isTweenerEnabled = true;
    bool m_isUseHover = true;  // a finger that slides off lets it grow back
    bool m_canHeldDown = true; // it stays small until the release; else a press is a pulse
    Vector3f m_onDownScale{0.9f, 0.9f, 0.9f};
    float m_tweenDuration = 0.1f; // seconds; 0 changes the size at once

    Vector3f m_tweenStartingScale{1, 1, 1}, m_tweenTargetScale{1, 1, 1};
    float m_tweenTimeElapsed = 0;
    Vector3f m_onUpScaleStore{1, 1, 1}, m_onDownScaleStore{1, 1, 1}; // at rest and pressed
    Subscriptions m_hoverSubscriptions;
};

/// Plays a sound when it is pressed, clicked or released. No template has one yet.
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
    base::Ref<engine::AudioClip> m_downButtonSound, m_clickButtonSound, m_releaseButtonSound; // none: silent
    engine::Handle<engine::AudioSource> m_source;
};

/// Looks different while the control has the focus.
class UIFocusBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    virtual void FocusChanged();
    RECORD(UIFocusBehaviour)

private:
    engine::Handle<engine::SceneObject> m_focused, m_unfocused;
};

/// Looks different while the mouse is over it. What is held elsewhere doesn't change it.
class UIHoverBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    virtual void HoverChanged();
    RECORD(UIHoverBehaviour)

private:
    engine::Handle<engine::SceneObject> m_hoverIn, m_hoverOut;
};

/// Keys that press the control where fingers could: not while it is switched off or input is blocked.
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
