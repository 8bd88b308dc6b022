#pragma once

#include "engine/animation/Animation.h"
#include "engine/render/Material.h"
#include "ui/lists/UIScrollableArea.h"

namespace ZR_Client::UI::Common {

/// A switch that is flipped by a tap, or by a swipe to the side where it isn't.
class UISlideableToggleBehaviour : public UIBehaviourBase {
public:
    ActionNative<bool, UISlideableToggleBehaviour&> EventToggleStateChanged;

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    bool Toggled() const noexcept { return m_toggled; }
    virtual void SetToggled(bool isOn);
    /// Without the way there.
    void SetInitialToggleValue(bool isOn);
    virtual void InvertToggleAnimated();
    /// The same, for a binding of gamepads.
    void InvertToggleAnimatedGamepad() { InvertToggleAnimated(); }
    /// Shows it where it is, at once.
    virtual void RefreshAnimationStateImmediately();

    bool IsEnabled() const noexcept { return m_isEnabled; }
    /// It can't be touched otherwise, and may be grey.
    void SetIsEnabled(bool isEnabled);
    RECORD(UISlideableToggleBehaviour)

private:
    void OnDown();
    void OnRelease();
    void ProcessSwipe();
    void UseMaterial(const base::Ref<engine::Material>& material) const;
    void UpdateDesaturation() const;

    BX::Core::Engine::UILegacy::Axes m_slideAxis{};
    bool m_invertPositiveAxisDirection = false;
    float m_minSwipeActivationRange = 0.05f; // as a share of the screen's larger side
    base::Ref<engine::AnimationClip> m_switchOnTransitAnimation, m_switchOffTransitAnimation;
    bool m_applyDesaturation = false;
    base::Ref<engine::Material> m_desaturatedMaterial;

    bool m_toggled = false, m_isEnabled = true;
    base::Ref<engine::Material> m_sharedSliderMaterial; // of all that it shows
    bool m_swipeProcessed = false;                      // this press has flipped it
    Vector3f m_swipeStartPosition;
    engine::Handle<engine::Animation> m_animationComponent;
};

/// A group of toggles, of which one is on. That one can't be touched then.
class UISlideableToggleGroupBehaviour final : public UIBehaviourBase {
public:
    ActionNative<int32_t> EventToggled; ///< the one that is on now

    void OnInit() override;
    /// False when there is no such toggle.
    bool SetToggled(int32_t index);
    RECORD(UISlideableToggleGroupBehaviour)

private:
    void OnToggled(bool isOn, UISlideableToggleBehaviour& toggle);

    BXList<engine::Handle<UISlideableToggleBehaviour>> _toggles;
};

}
