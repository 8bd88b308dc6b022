#pragma once

#include "client/battle/PlayersHero.h"
#include "client/hud/joystick/ActionButtons.h"
#include "engine/animation/StateMachine.h"
#include "engine/ui/Image.h"
#include "game/effects/fatality/Fatality.h"
#include "ui/bars/UIProgressBarBase.h"
#include "ui/timers/UIFormattableTimerBehaviour.h"

/// Pictures that shine up and fade again and again: a press would help the player now.
class Pulsation {
public:
    BXList<engine::Handle<engine::Image>> Pictures; ///< none: nothing pulses

    /// Nothing happens when it is so already, unless it is forced.
    void Activate(bool isOn, bool isForced);
    /// `period`: seconds from one end of the colours to the other.
    void Tick(float period);

private:
    void Paint() const;

    bool m_isOn = false, m_isRising = true;
    float m_place = 0; // among the colours
};

/// A button for a power of the player's hero. A shade and a countdown tell when he can use it again.
class PowerButton : public AnimatedButtonContent {
public:
    static constexpr const char* RefusalAnimationName = "hud_button_ability_not_active";

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    void OnClick() override;
    void ActivatePulsation(bool activate, bool force) { m_pulsation.Activate(activate, force); }
    RECORD(PowerButton)

protected:
    /// None: he has no such power, and the button doesn't show.
    virtual base::Ptr<ZR_Core::AbilitySlot> PowerOf(CharacterHuman& hero) const = 0;
    /// Begins with OnActivated and UpdateCountdown.
    virtual void Follow(ZR_Core::AbilitySlot& power, ViewSubscriptions& to) = 0;
    virtual float Cooldown() const = 0; ///< seconds
    /// False when he can't.
    virtual bool Use(InputController& input) = 0;
    virtual std::string About() const; ///< what it does

    void OnActivated();
    virtual void UpdateCountdown();
    void PlayCountdownChange();
    virtual void ShowState(ActivationFailReason reasons);
    void ShowWord(float seconds);
    void HideWord();
    const base::Ptr<ZR_Core::AbilitySlot>& Power() const noexcept { return m_power; }
    base::Ptr<CharacterHuman> Hero() const noexcept { return m_hero.Get(); }

    engine::Handle<BX::Core::Engine::UILegacy::UIFormattableCanvasTimerBehaviour> m_timer;

private:
    void OnAppearStart() override;
    void FollowHero(CharacterHuman& hero, ViewSubscriptions& to);
    float ShadeFor(ActivationFailReason reasons) const;
    void ShowCountdown(float seconds);

    engine::Handle<BX::Core::Engine::UILegacy::UIProgressBarBase> m_cooldownProgressBar; // 1: all in the shade
    engine::Handle<engine::StateMachine> m_cooldownTimerAnimator;
    engine::Handle<engine::Image> m_pulsationFrame;
    float m_pulsationPeriod = 1;
    engine::Handle<engine::SceneObject> m_word; // for who presses it too early; may be missing
    engine::Handle<ZRText> m_name, m_about;     // for who asks what it does

    base::Ptr<ZR_Core::AbilitySlot> m_power;
    PlayersHero m_hero;
    Pulsation m_pulsation;
    float m_wordTime = -std::numeric_limits<float>::infinity(); // seconds that it is still shown; below 0: since then
};

/// One of his abilities.
class AbilityBehaviour final : public PowerButton {
public:
    RECORD(AbilityBehaviour)

private:
    base::Ptr<ZR_Core::AbilitySlot> PowerOf(CharacterHuman& hero) const override;
    void Follow(ZR_Core::AbilitySlot& power, ViewSubscriptions& to) override;
    float Cooldown() const override;
    bool Use(InputController& input) override;

    int32_t m_abilityIndex = 0;
    engine::Handle<engine::Image> m_sprite;
};

/// The button for the hero's finishing move, in battles against other players.
class FatalityBehaviour final : public PowerButton {
public:
    static constexpr const char* ExplainedPref = "FatalityExplained";
    RECORD(FatalityBehaviour)

private:
    base::Ptr<ZR_Core::AbilitySlot> PowerOf(CharacterHuman& hero) const override;
    void Follow(ZR_Core::AbilitySlot& power, ViewSubscriptions& to) override;
    float Cooldown() const override { return ZR_Core::Fatality::Cooldown(); }
    bool Use(InputController& input) override;
    std::string About() const override;
    void UpdateCountdown() override;
    void ShowState(ActivationFailReason reasons) override;
    void ExplainOnce();

    engine::Handle<engine::SceneObject> m_activeDummy; // shown while he can use it
    bool m_isExplained = false;
};

/// A spell of the player's locket, until its last charge is used.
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
    void FollowHero();
    void OnPlayerAdded(SessionInfoPlayer& player);
    void OnPlayerRemoved(SessionInfoPlayer& player);
    void OnLocalSessionInfoChanged();
    void BindToLocket();
    void OnActivated(ZR_Core::Glyph& glyph);
    void ShowCount();
    void Refresh();

    static constexpr float m_updateTimer = 0.1f; // seconds between two looks at its state

    engine::Handle<UITimerBehaviour> m_timer;
    engine::Handle<BX::Core::Engine::UILegacy::UIProgressBarBase> m_timerProgressBar;
    engine::Handle<engine::Image> m_glyphSprite, m_glyphStone, m_availabilityMask;
    engine::Handle<ZRText> m_glyphsCount, m_name, m_about;
    int32_t m_slotIndex = 0;
    engine::Handle<engine::Image> m_pulsationGlyphStone;
    BXList<engine::Handle<engine::Image>> m_pulsationFrames;
    float m_pulsationPeriod = 1;

    base::Ptr<ZR_Core::Glyph> m_glyph;
    PlayersHero m_hero;
    Pulsation m_pulsation;
    double m_nextUpdateTime = 0;
    Subscriptions m_glyphEvents;
};
