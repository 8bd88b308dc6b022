#pragma once

#include "client/battle/LocalHeroTracker.h"
#include "client/hud/joystick/ActionButtons.h"
#include "engine/animation/StateMachine.h"
#include "engine/ui/Image.h"
#include "game/effects/fatality/Fatality.h"
#include "ui/bars/UIProgressBarBase.h"
#include "ui/timers/UIFormattableTimerBehaviour.h"

/// Images that pulse because a press would help the player now.
class Pulsation {
public:
    BXList<engine::Handle<engine::Image>> Pictures; ///< empty: nothing pulses

    /// Does nothing if the state doesn't change, unless `isForced`.
    void Activate(bool isOn, bool isForced);
    /// `period`: seconds between the two colours.
    void Tick(float period);

private:
    void Paint() const;

    bool m_isOn = false, m_isRising = true;
    float m_colorPosition = 0; // 0 is the first colour, 1 the second
};

/// A button for an ability of the player's hero. A shade and a countdown show when it can be used again.
class AbilityButton : public AnimatedButtonContent {
public:
    static constexpr const char* RefusalAnimationName = "hud_button_ability_not_active";

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    void OnClick() override;
    void ActivatePulsation(bool activate, bool force) { m_pulsation.Activate(activate, force); }
    RECORD(AbilityButton)

protected:
    /// Returns null if the hero has no such ability. The button is hidden in that case.
    virtual base::Ptr<ZR_Core::AbilitySlot> AbilitySlotOf(CharacterHuman& hero) const = 0;
    /// Overrides connect the slot's events with OnActivated and UpdateCountdown.
    virtual void SubscribeToAbility(ZR_Core::AbilitySlot& slot, ViewSubscriptions& subscriptions) = 0;
    virtual float Cooldown() const = 0; ///< seconds
    /// Returns false if it can't be used.
    virtual bool Use(InputController& input) = 0;
    virtual std::string Description() const;

    void OnActivated();
    virtual void UpdateCountdown();
    void PlayCountdownChange();
    virtual void ShowState(ActivationFailReason reasons);
    void ShowLabel(float seconds);
    void HideLabel();
    const base::Ptr<ZR_Core::AbilitySlot>& CurrentSlot() const noexcept { return m_slot; }
    base::Ptr<CharacterHuman> Hero() const noexcept { return m_hero.Get(); }

    engine::Handle<BX::Core::Engine::UILegacy::UIFormattableCanvasTimerBehaviour> m_timer;

private:
    void OnAppearStart() override;
    void SubscribeToHero(CharacterHuman& hero, ViewSubscriptions& subscriptions);
    float ShadeFor(ActivationFailReason reasons) const;
    void ShowCountdown(float seconds);

    engine::Handle<BX::Core::Engine::UILegacy::UIProgressBarBase> m_cooldownProgressBar; // 1: completely shaded
    engine::Handle<engine::StateMachine> m_cooldownTimerAnimator;
    engine::Handle<engine::Image> m_pulsationFrame;
    float m_pulsationPeriod = 1;
    // The label. The template shows it while the pointer is on the button, so this is only set for the finishing move,
    // whose label also appears after a press that comes too early, and when the move is ready for the first time.
    engine::Handle<engine::SceneObject> m_word;
    engine::Handle<ZRText> m_name, m_about; // on the label: the ability's name and an explanation

    base::Ptr<ZR_Core::AbilitySlot> m_slot;
    LocalHeroTracker m_hero;
    Pulsation m_pulsation;
    // The seconds for which the label remains visible. Negative: the seconds since it was hidden.
    float m_labelTimeLeft = -std::numeric_limits<float>::infinity();
};

/// One of the hero's abilities.
class AbilityBehaviour final : public AbilityButton {
public:
    RECORD(AbilityBehaviour)

private:
    base::Ptr<ZR_Core::AbilitySlot> AbilitySlotOf(CharacterHuman& hero) const override;
    void SubscribeToAbility(ZR_Core::AbilitySlot& slot, ViewSubscriptions& subscriptions) override;
    float Cooldown() const override;
    bool Use(InputController& input) override;

    int32_t m_abilityIndex = 0;
    engine::Handle<engine::Image> m_sprite;
};

/// The button for the hero's finishing move, in battles against other players.
class FatalityBehaviour final : public AbilityButton {
public:
    static constexpr const char* ExplainedPref = "FatalityExplained";
    RECORD(FatalityBehaviour)

private:
    base::Ptr<ZR_Core::AbilitySlot> AbilitySlotOf(CharacterHuman& hero) const override;
    void SubscribeToAbility(ZR_Core::AbilitySlot& slot, ViewSubscriptions& subscriptions) override;
    float Cooldown() const override { return ZR_Core::Fatality::Cooldown(); }
    bool Use(InputController& input) override;
    std::string Description() const override;
    void UpdateCountdown() override;
    void ShowState(ActivationFailReason reasons) override;
    void ExplainOnce();

    engine::Handle<engine::SceneObject> m_activeDummy; // shown while it can be used
    bool m_isExplained = false;
};

/// A glyph of the player's locket, shown until its last charge is used.
class GlyphBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    void OnClick();
    void SetGlyph(ZR_Core::Glyph& glyph);
    void UnsetGlyph();
    void ActivatePulsation(bool activate, bool force) { m_pulsation.Activate(activate, force); }
    RECORD(GlyphBehaviour)

private:
    void SubscribeToHero();
    void OnPlayerAdded(SessionInfoPlayer& player);
    void OnPlayerRemoved(SessionInfoPlayer& player);
    void OnLocalSessionInfoChanged();
    void BindToLocket();
    void OnActivated(ZR_Core::Glyph& glyph);
    void ShowCount();
    void Refresh();

    static constexpr float m_updateTimer = 0.1f; // seconds between two updates

    engine::Handle<UITimerBehaviour> m_timer;
    engine::Handle<BX::Core::Engine::UILegacy::UIProgressBarBase> m_timerProgressBar;
    engine::Handle<engine::Image> m_glyphSprite, m_glyphStone, m_availabilityMask;
    engine::Handle<ZRText> m_glyphsCount, m_name, m_about;
    int32_t m_slotIndex = 0;
    engine::Handle<engine::Image> m_pulsationGlyphStone;
    BXList<engine::Handle<engine::Image>> m_pulsationFrames;
    float m_pulsationPeriod = 1;

    base::Ptr<ZR_Core::Glyph> m_glyph;
    LocalHeroTracker m_hero;
    Pulsation m_pulsation;
    double m_nextUpdateTime = 0;
    Subscriptions m_glyphEvents;
};
