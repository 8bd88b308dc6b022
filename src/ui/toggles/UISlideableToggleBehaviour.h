#pragma once

#include "engine/animation/Animation.h"
#include "engine/render/Material.h"
#include "ui/lists/UIScrollableArea.h"

namespace ZR_Client::UI::Common {

/// A switch that is toggled with a tap, or with a swipe towards its other side.
class UISlideableToggleBehaviour : public UIBehaviourBase {
public:
    ActionNative<bool, UISlideableToggleBehaviour&> EventToggleStateChanged;

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    bool Toggled() const noexcept { return m_toggled; }
    virtual void SetToggled(bool isOn);
    /// Sets the state without an animation.
    void SetInitialToggleValue(bool isOn);
    virtual void InvertToggleAnimated();
    /// Another name for InvertToggleAnimated, for the bindings of gamepads.
    void InvertToggleAnimatedGamepad() { InvertToggleAnimated(); }
    /// Shows the current state without an animation.
    virtual void RefreshAnimationStateImmediately();

    bool IsEnabled() const noexcept { return m_isEnabled; }
    /// A disabled switch can't be touched, and can be shown in grey.
    void SetIsEnabled(bool isEnabled);
    RECORD(UISlideableToggleBehaviour)

private:
    void OnDown();
    void OnClick();
    void ProcessSwipe();
    void InvertOnce();
    float SwipeDistance() const;
    void UseMaterial(const base::Ref<engine::Material>& material) const;
    void UpdateDesaturation() const;

    BX::Core::Engine::UILegacy::Axes m_slideAxis{};
    bool m_invertPositiveAxisDirection = false;
    float m_minSwipeActivationRange = 0.05f; // as a fraction of the screen's longer side
    base::Ref<engine::AnimationClip> m_switchOnTransitAnimation, m_switchOffTransitAnimation;
    bool m_applyDesaturation = false;
    base::Ref<engine::Material> m_desaturatedMaterial;

    bool m_toggled = false, m_isEnabled = true;
    base::Ref<engine::Material> m_sharedSliderMaterial; // used by all parts of the switch
    bool m_swipeProcessed = false;                      // the current press has already toggled the switch
    Vector3f m_swipeStartPosition;
    engine::Handle<engine::Animation> m_animationComponent;
};

/// A group of toggles, only one of which is on. That toggle can't be touched.
class UISlideableToggleGroupBehaviour final : public UIBehaviourBase {
public:
    ActionNative<int32_t> EventToggled; ///< the index of the toggle that was turned on

    void OnInit() override;
    /// Returns false if the index is invalid.
    bool SetToggled(int32_t index);
    RECORD(UISlideableToggleGroupBehaviour)

private:
    void OnToggled(bool isOn, UISlideableToggleBehaviour& toggle);

    BXList<engine::Handle<UISlideableToggleBehaviour>> _toggles;
};

}
