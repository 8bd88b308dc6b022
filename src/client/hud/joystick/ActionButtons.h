#pragma once

#include "app/effects/GraphicEffect.h"
#include "client/battle/LocalHeroTracker.h"
#include "engine/animation/Animation.h"
#include "ui/panels/Panel.h"

class InputController;

/// A button for one action of the player's hero. Some actions last until the button is released.
class SetStateBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    void OnDown();
    void OnRelease();
    /// Called when developers start or stop moving the buttons.
    void OnDragActive(bool isActive);
    RECORD(SetStateBehaviour)

private:
    using TouchControl = BX::Core::Engine::UILegacy::Control;

    void OnAppearStart() override { ShowPressedEnd(); }
    void ShowPressedEnd();
    void UpdateDropFire(const CharacterHuman& hero);
    void UpdateThrowing();

    CharacterAction m_action{};
    engine::Handle<TouchControl> m_clickControl, m_dragControl;
    std::string m_downAnimationClipName, m_releaseAnimationClipName;
    engine::Handle<TouchControl> _dependingControl; // the action continues while this control is pressed

    engine::Handle<engine::Animation> m_animation;
    base::Ptr<InputController> m_inputController;
    bool m_dragActive = false;
    bool m_needApplyState = false; // pressed before the fight began
    bool m_playedDownAnimtion = false;
    bool m_isGrey = false;
    LocalHeroTracker m_hero;
};

/// A button that is only shown in some situations. Has an animation for its appearance, and one for a press.
class AnimatedButtonContent : public UIBehaviourBase {
public:
    static constexpr const char* AppearAnimationName = "hud_button_appear";
    static constexpr const char* ClickAnimationName = "hud_button_standart_push";

    void OnInit() override;
    /// Shows or hides the button immediately, without an animation.
    void SetActiveState(bool isActive);
    virtual void OnClick() = 0;
    RECORD(AnimatedButtonContent)

protected:
    void OnAppearStart() override { Play(AppearAnimationName); }
    void Play(const char* animation) const;
    /// Plays the animation of a press with a burst of light, to confirm the click.
    void PlayClick() const;

private:
    engine::Handle<engine::Animation> m_animation, m_flareAnimation;
};

/// Highlights the block button when the hero is still in shock after a hit, but can already block.
class HitImmuneCanBlockBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override { UpdateState(); }
    void SetState(bool isOn);
    RECORD(HitImmuneCanBlockBehaviour)

private:
    void UpdateState();

    std::string m_hitImmuneCanBlockClipName;
    engine::Handle<engine::Animation> m_animation;
    GraphicEffect m_effect{"effect_shield_button"};
    base::Ptr<InputController> m_inputController;
    bool m_state = false;
};
