/*
 * Plays graphic effects and sounds that depend on the presence of an effect, not on the tasks of
 * its owner. The simplest renderers just return slots, which PlayAll plays when the character is
 * seen. Others mark slots with Never and play the graphic effects themselves: in Init, on an event
 * of the effect, or in ProccessRenderVisibleTrue. Where the tags depend on the characters in the
 * battle, GetSlots adds them before it returns the slots. ImmediateSoundRenderer starts the sounds
 * of its subclasses in Init.
 */
#include "app/effects/EffectBehaviours.h"
#include "base/Describe.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/characters/effects/CharacterEffectRendererAnimated.h"
#include "client/presentation/characters/effects/EffectLists.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/TimeManager.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/CharacterEffectArea.h"
#include "game/effects/kinds/Healing.h"
#include "game/effects/kinds/Invisibility.h"
#include "game/effects/kinds/Provocation.h"

// Effects that are shown whatever their owner does, most of them for their whole duration.

// ---- Renderers that only list their effects (CharacterEffectRenderer.h explains the values)

SHOWS(CharacterEffectRendererAccelerationEagerness, CharacterEffectRenderer, (m_zealEffect),
      {m_zealEffect, HandsAndFeet, Seen, EveryTag})
SHOWS(CharacterEffectRendererAccelerationJerk, CharacterEffectRenderer, (m_slowEffect), {m_slowEffect})
SHOWS(CharacterEffectRendererAccelerationMasterHit, CharacterEffectRenderer, (m_slowEffect), {m_slowEffect})
SHOWS(CharacterEffectRendererAttack01, CharacterEffectRenderer, (m_attackEffect), {m_attackEffect, HeadEffect})
SHOWS(CharacterEffectRendererBackstabPoison, CharacterEffectRenderer, (_poisonEffect),
      {_poisonEffect, OwnTags, Seen, EveryTag})
SHOWS(CharacterEffectRendererDefence01, CharacterEffectRenderer, (_defenceEffect), {_defenceEffect})
SHOWS(CharacterEffectRendererLife01, CharacterEffectRenderer, (m_recoveryEffect), {m_recoveryEffect})
SHOWS(CharacterEffectRendererLife02, CharacterEffectRenderer, (m_healEffect),
      {m_healEffect, Body, Seen, EveryTag, Keep})
SHOWS(CharacterEffectRendererStun01, CharacterEffectRenderer, (m_shockEffect),
      {m_shockEffect, StrikingHands, Seen, EveryTag})
SHOWS(CharacterEffectRendererVulnerabilityFearWave, CharacterEffectRenderer, (m_fearEffect), {m_fearEffect})

/// Renders any effect that only needs particles.
class CharacterEffectRendererBasic final : public CharacterEffectRenderer {
    GraphicEffect m_basicEffect;
    // Chooses between Stop and Keep: if false, the particles may outlive the effect.
    bool m_stopAfterEffectEnded = true;

    Slots GetSlots() override { return {{m_basicEffect, Body, Seen, OneTag, m_stopAfterEffectEnded ? Stop : Keep}}; }

public:
    RECORD(CharacterEffectRendererBasic)
};
DESCRIBE(CharacterEffectRendererBasic, Base<CharacterEffectRenderer>, m_basicEffect, m_stopAfterEffectEnded)

/// Renders any effect that needs particles and a sound at the start.
class CharacterEffectRendererPersistent final : public CharacterEffectRenderer {
    GraphicEffect _effect;
    SoundItem _playSound;

    Slots GetSlots() override { return {{_effect}}; }

public:
    // The sound isn't part of a slot: it is tried once here, with no check of visibility, and
    // isn't repeated when the character comes into view.
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        CharacterEffectRenderer::Init(effect, renderer);
        // Players who join the battle later don't hear the start of the effect.
        if (!effect.CurActivateDesc().IsSyncData()) _playSound.TryPlay(*this, GetObject());
    }
    RECORD(CharacterEffectRendererPersistent)
};
DESCRIBE(CharacterEffectRendererPersistent, Base<CharacterEffectRenderer>, _effect, _playSound)

// ---- Healing

/// Shown on all characters that the effect heals.
class CharacterEffectRendererLife03 final : public CharacterEffectRenderer {
    GraphicEffect m_healEffect;

    // Adds the owner and the healed companions as tags, each if visible at this moment. Init then
    // plays the graphic effect once, so a character who comes into view later isn't shown as
    // healed.
    Slots GetSlots() override {
        BXList<GraphicEffect::Tag>& tags = m_healEffect.EffectTags();
        if (IsVisible()) tags.Add(CharacterRenderer->GetObject());
        for (const uint32_t uid : GetCharacterEffect<CharacterEffectLife03>()->AffectedCompanions()) {
            // A uid may find no character, or one without a renderer; both are passed over.
            const auto companion = Battle().CharacterManager->TryGetCharacterHuman(uid);
            const auto renderer =
                companion ? CharactersRenderer::Instance()->GetRenderer<::CharacterRenderer>(*companion) : nullptr;
            if (renderer && renderer->IsRenderVisible()) tags.Add(renderer->GetObject());
        }
        return {{m_healEffect, Added, Never, EveryTag, Keep}};
    }

public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        CharacterEffectRenderer::Init(effect, renderer);
        // Played directly, because PlayAll does nothing for an owner who isn't visible, while some
        // of the companions may be.
        m_healEffect.PlayAllEffects();
    }
    RECORD(CharacterEffectRendererLife03)
};
DESCRIBE(CharacterEffectRendererLife03, Base<CharacterEffectRenderer>, m_healEffect)

// ---- Sounds that play at the start

class ImmediateSoundRenderer : public CharacterEffectRendererSound {
public:
    // The sounds wait neither for a task nor for the character to be seen, and coming into view
    // later doesn't repeat them.
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        CharacterEffectRendererSound::Init(effect, renderer);
        PlaySounds();
    }
};

class CharacterEffectRendererHawkeye final : public ImmediateSoundRenderer {
    GraphicEffect m_sprintEffect, m_hawkEffect;

    Slots GetSlots() override {
        // Without a pet, or without its tag, nothing is added for the hawk; the sprint effect
        // doesn't depend on it.
        const auto& pet = CharacterRenderer->PetController();
        if (pet && pet->EffectTag()) m_hawkEffect.EffectTags().Add(pet->EffectTag());
        return {{m_sprintEffect, Body, Seen, EveryTag}, {m_hawkEffect, Added, Never}};
    }

public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        ImmediateSoundRenderer::Init(effect, renderer);
        m_hawkEffect.PlayAllEffects(); // the hawk may be visible while its owner isn't
    }
    RECORD(CharacterEffectRendererHawkeye)
};
DESCRIBE(CharacterEffectRendererHawkeye, Base<CharacterEffectRendererSound>, m_sprintEffect, m_hawkEffect)

/// The particles end with the effect, even if the character becomes visible in the middle of it.
class RageRenderer : public ImmediateSoundRenderer {
public:
    // Replaces the call of PlayAll, which is why the slot is marked Never. The particles start
    // here each time the character comes into view.
    void ProccessRenderVisibleTrue() override {
        const auto played = m_rageEffect.PlayEffect();
        if (!played || !played->IsValid() || !played->Source()->TimeLimiter()) return;
        // With a Duration of 8 and an activation at 100, a character that comes into view at 103
        // gets a limit of 5. The effect has to implement ICharacterEffectContinuous, since its
        // Duration is read here.
        const float elapsed = TimeManager::BattleHostTime() - CharacterEffect->ActivationTime();
        played->Source()->TimeLimiter()->SetMaxTime(CharacterEffect->As<ICharacterEffectContinuous>()->Duration() -
                                                    elapsed);
    }

protected:
    Slots GetSlots() override { return {{m_rageEffect, OwnTags, Never}}; }
    GraphicEffect m_rageEffect;
};

class CharacterEffectRendererIrrepressible final : public RageRenderer {
public:
    RECORD(CharacterEffectRendererIrrepressible)
};
DESCRIBE(CharacterEffectRendererIrrepressible, Base<CharacterEffectRendererSound>, m_rageEffect)

class CharacterEffectRendererRush final : public RageRenderer {
public:
    void ProccessRenderVisibleTrue() override {
        // Asked at each appearance: once the time is finished, a character that comes into view
        // gets no particles, though the effect is still on it.
        if (!CharacterEffect->As<ICharacterEffectTimeFinished>()->IsTimeFinished())
            RageRenderer::ProccessRenderVisibleTrue();
    }
    RECORD(CharacterEffectRendererRush)
};
DESCRIBE(CharacterEffectRendererRush, Base<CharacterEffectRendererSound>, m_rageEffect)

/// Lightning without a target strikes the ground. On targets, LightningAreaStrike01 shows it.
class CharacterEffectRendererLightning01 final : public ImmediateSoundRenderer {
    GraphicEffect m_effectLightning;

    Slots GetSlots() override { return {{m_effectLightning, OwnTags, Never, InPlace, Keep}}; }
    void OnEventAreaEffectMissed(CharacterEffectArea& area) {
        // Visibility is tested when the event comes; a strike out of view isn't made up for later.
        if (!IsVisible()) return;
        const CharacterHuman& character = CharacterRenderer->Character();
        // With a radius of 6 and a Direction of length 1, the lightning strikes 5 units ahead of
        // the character, one unit inside the radius.
        m_effectLightning.PlayEffectInPos(character.Position() + character.Direction() * (area.LightningRadius() - 1),
                                          {});
    }

public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        ImmediateSoundRenderer::Init(effect, renderer);
        m_subscriptions.Add(GetCharacterEffect<CharacterEffectArea>()->EventAreaEffectMissed,
                            Method<&CharacterEffectRendererLightning01::OnEventAreaEffectMissed>(this));
    }
    RECORD(CharacterEffectRendererLightning01)
};
DESCRIBE(CharacterEffectRendererLightning01, Base<CharacterEffectRendererSound>, m_effectLightning)

class CharacterEffectRendererLightningAreaStrike01 final : public ImmediateSoundRenderer {
    GraphicEffect m_effectLightning;

    Slots GetSlots() override { return {{m_effectLightning, OwnTags, Never, InPlace, Keep}}; }

public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        ImmediateSoundRenderer::Init(effect, renderer);
        // Strikes where the target is when the effect begins, and stays there if the target moves
        // on.
        if (IsVisible()) m_effectLightning.PlayEffectInPos(effect.Target()->Position(), {});
    }
    RECORD(CharacterEffectRendererLightningAreaStrike01)
};
DESCRIBE(CharacterEffectRendererLightningAreaStrike01, Base<CharacterEffectRendererSound>, m_effectLightning)

// ---- Provocation

/// Shown on the provoking character. Fades out while that character's defence bonus decreases.
class CharacterEffectRendererProvocation final : public ImmediateSoundRenderer {
    using State = CharacterEffectProvocation::EffectState;

    GraphicEffect m_effect;
    // Null until the effect has been played, after DeInit, and when the graphic effect has no such
    // component. Replaced at each successful play.
    engine::Handle<ParticleEffectColorSetter> m_effectParticleSystem; // of the playing effect

    // The root bone belongs to this one character, so the tag is added here. Never leaves the
    // playing to ProccessRenderVisibleTrue, which needs to get hold of the played effect.
    Slots GetSlots() override {
        m_effect.EffectTags().Add(CharacterRenderer->RootBone);
        return {{m_effect, Added, Never}};
    }
    CharacterEffectProvocation& Provocation() const { return *GetCharacterEffect<CharacterEffectProvocation>(); }
    /// The only change is from Active to Ending.
    void OnStateChanged(CharacterEffectProvocation& provocation, State) {
        // Fades what is playing now, from the very start of the fade. If nothing has been played
        // yet, ProccessRenderVisibleTrue takes up the fade when the character is seen.
        if (m_effect.IsAllEffectsValid() && m_effectParticleSystem)
            m_effectParticleSystem->FadeOut(provocation.PostDuration(), /*elapsedFadeTime*/ 0);
    }

public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        ImmediateSoundRenderer::Init(effect, renderer);
        m_subscriptions.Add(Provocation().EventStateChanged,
                            Method<&CharacterEffectRendererProvocation::OnStateChanged>(this));
    }
    void DeInit() override {
        ImmediateSoundRenderer::DeInit();
        m_effectParticleSystem = nullptr;
    }
    void ProccessRenderVisibleTrue() override {
        const auto played = m_effect.PlayEffect();
        if (!played || !played->IsValid()) return;
        // Stored even while the state is Active, because OnStateChanged needs it when the fade
        // begins.
        m_effectParticleSystem = played->Source()->GetObject().Get<ParticleEffectColorSetter>();
        const CharacterEffectProvocation& provocation = Provocation();
        if (provocation.State != State::Ending || !m_effectParticleSystem) return;
        // The fade begins when Duration is over. Activated at 100, with a Duration of 6 and a
        // PostDuration of 3, the effect fades from 106 to 109; a character seen at 107 starts with
        // 1 already elapsed.
        const float end = provocation.ActivationTime() + provocation.Duration();
        m_effectParticleSystem->FadeOut(provocation.PostDuration(), TimeManager::BattleHostTime() - end);
    }
    RECORD(CharacterEffectRendererProvocation)
};
DESCRIBE(CharacterEffectRendererProvocation, Base<CharacterEffectRendererSound>, m_effect)

/// Marks a provoked character, which has to attack the owner of the effect.
class CharacterEffectRendererProvocationMagnet final : public CharacterEffectRendererSound {
    GraphicEffect m_effect;

    Slots GetSlots() override {
        // The mark goes to the health bar tag of the effect's target, so the target needs a
        // renderer by the time the slots are made. The slot's defaults do the rest: it is played
        // when seen and stopped with the effect.
        m_effect.EffectTags().Add(
            CharactersRenderer::Instance()->GetControllerItem(*CharacterEffect->Target()).TagHealthBar);
        return {{m_effect, Added}};
    }

public:
    RECORD(CharacterEffectRendererProvocationMagnet)
};
DESCRIBE(CharacterEffectRendererProvocationMagnet, Base<CharacterEffectRendererSound>, m_effect)

// ---- Stealthiness

/// Smoke where a character vanishes or appears. While the character is visible, the smoke follows.
class CharacterEffectRendererStealthiness final : public ImmediateSoundRenderer {
    GraphicEffect _invisibleEffect;
    float _effectHeightOffset = 0.2f;
    // The latest smoke, which LateTick moves. A new one takes its place here, and the earlier one
    // is left where it is.
    GraphicEffect::PlayedEffect _effectReference;

    Slots GetSlots() override { return {{_invisibleEffect, OwnTags, Never, InPlace, Keep}}; }
    void OnInvisibilityEffectPlayed(Vector3f position) {
        _effectReference = _invisibleEffect.PlayEffectInPos(position + Vector3f(0, _effectHeightOffset, 0), {});
    }

public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        ImmediateSoundRenderer::Init(effect, renderer);
        m_subscriptions.Add(GetCharacterEffect<CharacterEffectInvisibility>()->EventInvisibilityEffectPlayed,
                            Method<&CharacterEffectRendererStealthiness::OnInvisibilityEffectPlayed>(this));
    }
    void DeInit() override {
        // If the effect ends while the character is still invisible, one last smoke is tried. Its
        // result isn't stored, so LateTick doesn't move it.
        if (CharacterRenderer->Character().InvisibilityState() == InvisibilityState::Invisible)
            _invisibleEffect.TryPlayEffectInPos();
        _effectReference = nullptr;
        ImmediateSoundRenderer::DeInit();
    }
    // Moves the smoke to the first tag, without the height offset. While the character can't be
    // seen the smoke isn't moved, so it marks the place of vanishing instead of following someone
    // invisible. Without tags it stays where it started.
    void LateTick() override {
        const auto& tags = _invisibleEffect.EffectTags();
        if (!_effectReference || !_effectReference->IsValid() || tags.empty()) return;
        if (IsVisible() && CharacterRenderer->GetObject().IsActiveInHierarchy())
            _effectReference->Source()->GetObject().SetPosition(tags[0]->Position());
    }
    RECORD(CharacterEffectRendererStealthiness)
};
DESCRIBE(CharacterEffectRendererStealthiness, Base<CharacterEffectRendererSound>, _invisibleEffect, _effectHeightOffset)
