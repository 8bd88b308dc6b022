/*
 * Shows the graphic effects of abilities that play tasks. Each renderer hands the base class a
 * list of slots, in which an effect is paired with its positions and its timing; the SHOWS lines
 * need nothing more than that list. Classes that also react to events subscribe in Init, after the
 * base Init has run, and their overrides of OnStartCharacterTask pass the task on to the base
 * class as well. Effects listed as Never, such as the wind or the javelin trail, are played by the
 * class's own handlers, which check visibility where it matters.
 */
#include "base/Describe.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/characters/effects/CharacterEffectRendererAnimated.h"
#include "client/presentation/characters/effects/EffectLists.h"
#include "client/presentation/weapons/WeaponsRenderer.h"
#include "engine/routine/Time.h"
#include "game/effects/kinds/Jerk.h"
#include "game/effects/kinds/MultiHits.h"
#include "game/effects/kinds/Strikes.h"

// Abilities that play tasks: something glows while they last, and trails follow the attacks.

/// Renders an effect with a trail that starts after a fraction of a task.
class WithTrail : public CharacterEffectRendererAnimated {
public:
    RECORD(WithTrail)

protected:
    // A fraction of the task's length and not seconds: 0.5 in a task of 2 seconds is 1 second
    // after its start. It is protected because the slots of derived classes take its address, so
    // the value is read through a pointer and must live as long as the renderer.
    float m_trailAnimationTimeMark = 0.5f;
};
// Derived classes name WithTrail as their Base and so don't list the time mark again.
DESCRIBE(WithTrail, Base<CharacterEffectRendererAnimated>, m_trailAnimationTimeMark)

// ---- Renderers that only list their effects (CharacterEffectRenderer.h explains the values)

SHOWS(CharacterEffectRendererDodging, CharacterEffectRendererAnimated, (m_speedEffect),
      {m_speedEffect, OwnTags, TaskStart})
SHOWS(CharacterEffectRendererEagerness, CharacterEffectRendererAnimated, (m_glowEffect, m_baseZealEffect),
      {m_glowEffect, RightWeapon}, {m_baseZealEffect, OwnTags, Start})
SHOWS(CharacterEffectRendererPenetrating, CharacterEffectRendererAnimated, (m_effect),
      {m_effect, RightWeapon, TaskStart})
SHOWS(CharacterEffectRendererFearWave, WithTrail, (m_screamEffect, m_trailEffect), {m_screamEffect, OwnTags, TaskStart},
      {m_trailEffect, OwnTags, TaskMark, InPlace, Keep, &m_trailAnimationTimeMark})
SHOWS(CharacterEffectRendererMasterHit, WithTrail, (m_trailEffect, m_swordGlowActiveEffect),
      {m_trailEffect, OwnTags, TaskMark, InPlace, Keep, &m_trailAnimationTimeMark},
      {m_swordGlowActiveEffect, LeftWeapon, TaskStart})
SHOWS(CharacterEffectRendererParry, WithTrail, (m_blockEffect, m_trailEffect, m_swordGlowActiveEffect),
      {m_trailEffect, OwnTags, EachTaskMark, OneTag, Stop, &m_trailAnimationTimeMark},
      {m_swordGlowActiveEffect, LeftWeapon, Seen | TaskStart}, {m_blockEffect, OwnTags, TaskStart})
SHOWS(CharacterEffectRendererStunning, WithTrail, (m_cycloneEffect, m_trailEffect),
      {m_trailEffect, OwnTags, TaskMark, InPlace, Keep, &m_trailAnimationTimeMark},
      {m_cycloneEffect, OwnTags, TaskStart})

class CharacterEffectRendererCrownHit final : public WithTrail {
    GraphicEffect m_swordGlowEffect, m_fireTrailEffect;
    // When this is off, GetSlots leaves the sword glow out of the list altogether, and only the
    // fire trail remains.
    bool m_useGlow = true;

    Slots GetSlots() override {
        Slots slots{{m_fireTrailEffect, OwnTags, TaskMark, InPlace, Stop, &m_trailAnimationTimeMark}};
        if (m_useGlow) slots.push_back({m_swordGlowEffect, RightWeapon, TaskStart});
        return slots;
    }

public:
    RECORD(CharacterEffectRendererCrownHit)
};
DESCRIBE(CharacterEffectRendererCrownHit, Base<WithTrail>, m_swordGlowEffect, m_fireTrailEffect, m_useGlow)

class CharacterEffectRendererLunge final : public CharacterEffectRendererAnimated {
    GraphicEffect _weaponTrailEffect, _lungeEffect;
    // There are two marks here instead of the single one of WithTrail, so that the lunge and the
    // weapon trail can start at different moments of the same task. With the defaults both start
    // halfway.
    float _lungeAnimationTimeMark = 0.5f, _trailAnimationTimeMark = 0.5f;

    Slots GetSlots() override {
        return {{_lungeEffect, OwnTags, TaskMark, OneTag, Stop, &_lungeAnimationTimeMark},
                {_weaponTrailEffect, OwnTags, TaskMark, OneTag, Stop, &_trailAnimationTimeMark}};
    }

public:
    RECORD(CharacterEffectRendererLunge)
};
DESCRIBE(CharacterEffectRendererLunge, Base<CharacterEffectRendererAnimated>, _weaponTrailEffect, _lungeEffect,
         _lungeAnimationTimeMark, _trailAnimationTimeMark)

// ---- Renderers that also react to events

/// Sword and shield glow until the character answers an attack, and flash when it does.
class CharacterEffectRendererCounterblow final : public WithTrail {
    GraphicEffect m_swordGlowActiveEffect, m_shieldGlowActiveEffect;
    GraphicEffect m_swordGlowStartAbilityEffect, m_swordTrailStartAbilityEffect, m_shieldGlowStartAbilityEffect;

    Slots GetSlots() override {
        return {{m_swordGlowActiveEffect, RightWeapon},
                {m_shieldGlowActiveEffect, LeftWeapon},
                {m_swordGlowStartAbilityEffect, RightWeapon, Seen | TaskStart},
                {m_shieldGlowStartAbilityEffect, LeftWeapon, Seen | TaskStart},
                {m_swordTrailStartAbilityEffect, OwnTags, TaskMark, InPlace, Keep, &m_trailAnimationTimeMark}};
    }

public:
    void OnStartCharacterTask(ICharacterEffectAnimated& effect, CharacterTask& task) override {
        // The steady glows end before the base class handles the task. The flashes are separate
        // effects with slots of their own, so these two calls don't touch them, and nothing that
        // the base call starts is cut off here.
        m_swordGlowActiveEffect.StopEffects();
        m_shieldGlowActiveEffect.StopEffects();
        CharacterEffectRendererAnimated::OnStartCharacterTask(effect, task);
    }
    RECORD(CharacterEffectRendererCounterblow)
};
DESCRIBE(CharacterEffectRendererCounterblow, Base<WithTrail>, m_swordGlowActiveEffect, m_shieldGlowActiveEffect,
         m_swordGlowStartAbilityEffect, m_swordTrailStartAbilityEffect, m_shieldGlowStartAbilityEffect)

class CharacterEffectRendererJerk final : public WithTrail {
    GraphicEffect m_runEffect, m_trailEffect;
    SoundItem m_runSound;

    Slots GetSlots() override {
        // Never, because the run begins at some moment within the ability that only
        // EventJerkRunStarted tells; OnJerkRunStarted plays the effect then.
        return {{m_runEffect, OwnTags, Never},
                {m_trailEffect, OwnTags, TaskMark, InPlace, Keep, &m_trailAnimationTimeMark}};
    }
    // The graphic effect needs a visible character, but the sound is tried in either case, so a
    // run out of sight can still be heard. A run that started unseen isn't made up for here when
    // the character comes into view.
    void OnJerkRunStarted(CharacterEffectJerk&) {
        if (IsVisible()) m_runEffect.TryPlayEffect();
        m_runSound.TryPlay(*this, GetObject());
    }

public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        CharacterEffectRendererAnimated::Init(effect, renderer);
        // GetCharacterEffect has to wait for the base Init, which is what receives the effect.
        m_subscriptions.Add(GetCharacterEffect<CharacterEffectJerk>()->EventJerkRunStarted,
                            Method<&CharacterEffectRendererJerk::OnJerkRunStarted>(this));
    }
    RECORD(CharacterEffectRendererJerk)
};
DESCRIBE(CharacterEffectRendererJerk, Base<WithTrail>, m_runEffect, m_trailEffect, m_runSound)

class CharacterEffectRendererRam final : public CharacterEffectRendererAnimated {
    GraphicEffect m_startEffect, m_runEffect, m_shrineEffect, m_wavePowerEffect;

    Slots GetSlots() override {
        return {{m_startEffect, OwnTags, Start, InPlace},
                {m_runEffect, OwnTags, TaskStart},
                {m_shrineEffect, OwnTags, Start},
                {m_wavePowerEffect, LeftWeapon, Never}};
    }
    // Played once for each punch event of the rendered character, whoever is hit: the arguments
    // aren't used. The slot gives the effect its position at the left weapon, and Never leaves the
    // start to this handler.
    void OnCharacterPunch(Character&, Character&, PunchInfo&) {
        if (IsVisible()) m_wavePowerEffect.TryPlayEffect();
    }

public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        CharacterEffectRendererAnimated::Init(effect, renderer);
        m_subscriptions.Add(renderer.Character().EventCharacterPunch,
                            Method<&CharacterEffectRendererRam::OnCharacterPunch>(this));
    }
    RECORD(CharacterEffectRendererRam)
};
DESCRIBE(CharacterEffectRendererRam, Base<CharacterEffectRendererAnimated>, m_startEffect, m_runEffect, m_shrineEffect,
         m_wavePowerEffect)

/// The trails of the final attack have a different timing from the others.
class CharacterEffectRendererTrippleHit final : public CharacterEffectRendererAnimated {
    GraphicEffect m_rSwordGlowActiveEffect, m_rSwordTrailStartAbilityEffect;
    GraphicEffect m_lSwordGlowActiveEffect, m_lSwordTrailStartAbilityEffect;
    float m_leftTrailAnimationTimeMark = 0.5f, m_rightTrailAnimationTimeMark = 0.5f;
    float m_leftTrailAnimationEndTimeMark = 0.5f, m_rightTrailAnimationEndTimeMark = 0.5f;
    // The marks in use. The slots point at these and not at the settings above, so that one slot
    // can serve both timings. They aren't in DESCRIBE, since each task start overwrites them.
    float m_leftTrailCurrentMark = 0.5f, m_rightTrailCurrentMark = 0.5f;

    Slots GetSlots() override {
        return {{m_rSwordGlowActiveEffect, RightWeapon},
                {m_lSwordGlowActiveEffect, LeftWeapon},
                {m_lSwordTrailStartAbilityEffect, OwnTags, EachTaskMark, InPlace, Keep, &m_leftTrailCurrentMark},
                {m_rSwordTrailStartAbilityEffect, OwnTags, EachTaskMark, InPlace, Keep, &m_rightTrailCurrentMark}};
    }

public:
    void OnStartCharacterTask(ICharacterEffectAnimated& effect, CharacterTask& task) override {
        CharacterEffectRendererAnimated::OnStartCharacterTask(effect, task);
        // The final attack is recognised by the exact name of its task, so renaming the task would
        // silently give it the ordinary timing. With a left mark of 0.5 and a left end mark of
        // 0.3, the slot reads 0.3 during "Ability 1 End", and the next task with another name puts
        // 0.5 back.
        const bool isLast = task.GetName() == "Ability 1 End";
        m_leftTrailCurrentMark = isLast ? m_leftTrailAnimationEndTimeMark : m_leftTrailAnimationTimeMark;
        m_rightTrailCurrentMark = isLast ? m_rightTrailAnimationEndTimeMark : m_rightTrailAnimationTimeMark;
    }
    RECORD(CharacterEffectRendererTrippleHit)
};
DESCRIBE(CharacterEffectRendererTrippleHit, Base<CharacterEffectRendererAnimated>, m_rSwordGlowActiveEffect,
         m_rSwordTrailStartAbilityEffect, m_lSwordGlowActiveEffect, m_lSwordTrailStartAbilityEffect,
         m_leftTrailAnimationTimeMark, m_rightTrailAnimationTimeMark, m_leftTrailAnimationEndTimeMark,
         m_rightTrailAnimationEndTimeMark)

/// Wind from the first turn to the last.
class CharacterEffectRendererWhirligig final : public CharacterEffectRendererAnimated {
    GraphicEffect m_windEffect;
    bool m_continueWindEffect = false; // until the end of the last task
    // Progress of the ability, kept apart from what is on screen: both flags are set even while
    // the character is unseen. Nothing in this class resets them, so after the ending task the
    // wind can't start again.
    bool m_startedPlaying = false, m_endTaskPlayed = false;

    Slots GetSlots() override { return {{m_windEffect, OwnTags, Never}}; }

public:
    void OnStartCharacterTask(ICharacterEffectAnimated& effect, CharacterTask& task) override {
        CharacterEffectRendererAnimated::OnStartCharacterTask(effect, task);
        const auto& whirl = *GetCharacterEffect<CharacterEffectWhirligigBase>();
        // The ending task is tested first, so a task that is both the first and the last counts as
        // the last and starts no wind. If m_continueWindEffect is set, the wind isn't stopped here
        // and may go on through the ending task.
        if (task.GetName() == whirl.EffectEndingTask()) {
            m_endTaskPlayed = true;
            if (!m_continueWindEffect) m_windEffect.StopEffects();
        } else if (!m_endTaskPlayed && task.GetName() == whirl.EffectStartingTask()) {
            // Set before the visibility check, so that ProccessRenderVisibleTrue knows of a start
            // that nobody saw.
            m_startedPlaying = true;
            if (IsVisible()) m_windEffect.TryPlayEffect();
        }
    }
    // Catches up when the character comes into view in the middle of the ability. If it was hidden
    // at the first turn, the wind starts now; before the first turn or once the ending task has
    // begun, nothing is played.
    void ProccessRenderVisibleTrue() override {
        if (m_startedPlaying && !m_endTaskPlayed) m_windEffect.TryPlayEffect();
    }
    RECORD(CharacterEffectRendererWhirligig)
};
DESCRIBE(CharacterEffectRendererWhirligig, Base<CharacterEffectRendererAnimated>, m_windEffect, m_continueWindEffect)

// ---- Lightning and javelins

class CharacterEffectRendererLightning final : public CharacterEffectRendererAnimated {
    GraphicEffect m_effectLightning, m_effectGlow;

    // Both weapon slots name the same m_effectGlow. The positions of the right weapon thus join
    // those of the left, and the one start at TaskStart, with EveryTag, covers both.
    Slots GetSlots() override {
        return {{m_effectLightning, OwnTags, Never},
                {m_effectGlow, LeftWeapon, TaskStart, EveryTag},
                {m_effectGlow, RightWeapon, Never}}; // only adds positions to the glow
    }
    // The lightning strikes at the victim, so it is the victim's visibility that counts here and
    // not that of the attacker. A victim without a renderer, or one that isn't rendered at the
    // moment, gets no lightning.
    void OnAttackSuccesfull(CharacterEffectLightningBase&, Character& victim, PunchInfo&) {
        const auto renderer = CharactersRenderer::Instance()->GetRenderer<::CharacterRenderer>(victim);
        if (renderer && renderer->IsRenderVisible())
            m_effectLightning.PlayEffectInPos(renderer->GetObject().Position(), renderer->GetObject().Rotation());
    }
    // A miss has no victim whose renderer could be asked, so the effect is played at the given
    // point without a visibility check and with a default rotation.
    void OnAttackMissed(CharacterEffectLightningBase&, Vector3f position) {
        m_effectLightning.PlayEffectInPos(position, {});
    }

public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        using Self = CharacterEffectRendererLightning;
        CharacterEffectRendererAnimated::Init(effect, renderer);
        auto& lightning = *GetCharacterEffect<CharacterEffectLightningBase>();
        m_subscriptions.Add(lightning.EventAttackSuccesfull, Method<&Self::OnAttackSuccesfull>(this));
        m_subscriptions.Add(lightning.EventAttackMissed, Method<&Self::OnAttackMissed>(this));
        PlaySounds();
    }
    RECORD(CharacterEffectRendererLightning)
};
DESCRIBE(CharacterEffectRendererLightning, Base<CharacterEffectRendererAnimated>, m_effectLightning, m_effectGlow)

/// The javelin of an ability glows, and leaves a trail some time after the throw began.
class CharacterEffectRendererSpear final : public CharacterEffectRendererAnimated {
    GraphicEffect m_trailEffect, m_spearThrowEffect;
    float m_trailEffectStartTime = 1.5f; // seconds
    float m_currentAnimationTime = -1;   // seconds since the throw began; negative: no trail is due
    // The first javelin attached since the last DeInit. It also serves as the mark that one has
    // been found: while it is set, OnAttachWeapon ignores further weapons.
    base::Ref<Weapon> m_javelin;

    Slots GetSlots() override {
        m_trailEffect.EffectTags().Clear(); // empty until the hero holds the javelin
        return {{m_trailEffect, Added, Never}, {m_spearThrowEffect, Added, Never}};
    }
    void OnAttachWeapon(CharacterHuman&, Weapon& weapon, bool) {
        if (m_javelin || !weapon.IsJavelin()) return;
        m_javelin = base::Ref(&weapon);
        const auto renderer = BattleRenderer::Instance().WeaponsRenderer->GetRenderer(weapon);
        // The trail gets its positions even if the character is unseen, because it is due only
        // later, when the character may be visible. The throw effect belongs to this very moment,
        // so it is skipped when unseen.
        AddWeaponTags(renderer, m_trailEffect);
        if (!IsVisible()) return;
        AddWeaponTags(renderer, m_spearThrowEffect);
        m_spearThrowEffect.PlayAllEffects();
    }

public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        CharacterEffectRendererAnimated::Init(effect, renderer);
        m_subscriptions.Add(renderer.Character().EventAttachWeapon,
                            Method<&CharacterEffectRendererSpear::OnAttachWeapon>(this));
    }
    void DeInit() override {
        // Lets go of the weapon and allows OnAttachWeapon to accept a new javelin after the next
        // Init.
        m_javelin = nullptr;
        CharacterEffectRendererAnimated::DeInit();
    }
    void OnStartCharacterTask(ICharacterEffectAnimated& effect, CharacterTask& task) override {
        CharacterEffectRendererAnimated::OnStartCharacterTask(effect, task);
        // Starts the clock that Tick advances. Another task that begins before the trail was
        // played sets it back to zero, and the wait starts afresh.
        m_currentAnimationTime = 0;
    }
    // Plays the trail once for each throw. With the default of 1.5 and frames of 0.5 seconds, the
    // clock reads 0.5, 1 and 1.5, and the third tick plays the trail and sets the clock to -1,
    // which makes later ticks return early.
    void Tick() override {
        CharacterEffectRendererAnimated::Tick();
        if (m_currentAnimationTime < 0) return;
        m_currentAnimationTime += engine::Time::FrameTime();
        // Without a javelin the clock keeps running. If one is attached only after 2 seconds, the
        // trail follows at the next tick, since the start time has already passed.
        if (m_trailEffect.EffectTags().empty() || m_currentAnimationTime < m_trailEffectStartTime) return;
        // The weapon may have left the battle during the wait. The clock is reset whether or not
        // the trail was played, so a missed trail isn't tried again.
        if (IsVisible() && m_javelin->IsRegistered()) m_trailEffect.TryPlayEffect();
        m_currentAnimationTime = -1;
    }
    RECORD(CharacterEffectRendererSpear)
};
DESCRIBE(CharacterEffectRendererSpear, Base<CharacterEffectRendererAnimated>, m_trailEffect, m_spearThrowEffect,
         m_trailEffectStartTime)
