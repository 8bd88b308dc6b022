/*
 * Ties graphic effects, attack trails and sounds to the weapons a character holds. GetSlots picks
 * the effect that suits the character and adds the positions of its weapons, and the handlers
 * later play that same effect through a stored pointer. GetSlots must therefore have run before a
 * handler does. The trail replacement works differently: it registers itself with the character's
 * trail controller, which then asks it for settings by the name of a task.
 */
#include "base/Describe.h"
#include "client/presentation/characters/CharacterRendererHuman.h"
#include "client/presentation/characters/effects/CharacterEffectRendererAnimated.h"

// Effects that change how a character's weapons look and sound. GetSlots lists graphic effects, the tags (positions) at
// which they are played, and when: see CharacterEffectRenderer.

using TrailSettings = CharacterAttackTrailController::TrailSettings;

/// Changes the trails of the character's attacks and the sounds of its weapons, and makes the weapon in its right hand
/// glow.
class CharacterEffectRendererAttackTrailReplacement final : public CharacterEffectRenderer,
                                                            public CharacterAttackTrailController::IAttackTrailSet {
    BXList<TrailSettings> _trailAnimationSettings;
    GraphicEffect _glowEffect;
    base::Ref<WeaponSoundSettings> _soundSettings;
    // Holds pointers to the elements of _trailAnimationSettings, so that list mustn't grow, shrink
    // or be reordered between Init and DeInit.
    BXDictionary<std::string, TrailSettings*> _trailSettingsByAnimation; // by the name of the task

    Slots GetSlots() override {
        AddTagsOf(CharacterRenderer->RightWeapon(), _glowEffect);
        return {{_glowEffect, Added, Seen, EveryTag}};
    }

public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        CharacterEffectRenderer::Init(effect, renderer);
        for (TrailSettings& settings : _trailAnimationSettings) {
            settings.AlternativeTrail.Init();
            _trailSettingsByAnimation.Add(settings.Animation, &settings);
        }
        // The controller gets a reference to this object, and the trails are initialised and
        // entered in the dictionary before it does, so a lookup finds them ready.
        renderer.AttackTrailController().AddReplacementSet(*this);
        if (_soundSettings) renderer.WeaponSoundOverrides.Add(_soundSettings);
    }
    // Undoes Init in reverse order. The set leaves the controller before its trails are
    // deinitialised, so that the controller no longer finds them here, and the base class comes
    // last because CharacterRenderer is needed until then.
    void DeInit() override {
        if (_soundSettings) CharacterRenderer->WeaponSoundOverrides.Remove(_soundSettings);
        CharacterRenderer->AttackTrailController().RemoveReplacementSet(*this);
        for (TrailSettings& settings : _trailAnimationSettings) settings.AlternativeTrail.DeInit();
        _trailSettingsByAnimation.Clear();
        CharacterEffectRenderer::DeInit();
    }
    TrailSettings* FindTrailSettings(std::string_view taskName) override {
        auto* const found = _trailSettingsByAnimation.Find(taskName);
        // Find gives a pointer to the stored pointer, hence the second step. Null means that this
        // set has nothing for the task.
        return found ? *found : nullptr;
    }
    // Compares addresses and not contents: settings with equal values that belong to another set
    // aren't contained in this one.
    bool Contains(const TrailSettings& settings) const override {
        return std::ranges::any_of(_trailAnimationSettings, [&](const auto& trail) { return &trail == &settings; });
    }
    RECORD(CharacterEffectRendererAttackTrailReplacement)
};
DESCRIBE(CharacterEffectRendererAttackTrailReplacement, Base<CharacterEffectRenderer>, _trailAnimationSettings,
         _glowEffect, _soundSettings)

namespace ZR_Client {
/// Replaces the default effect for a type of character.
struct CharacterEffectVariant {
    CharacterViewType Type{};
    GraphicEffect Effect;
    RECORD(CharacterEffectVariant)
};
DESCRIBE(CharacterEffectVariant, Type, Effect)
}

/// Thor's hammer leaves a trail with each attack.
class CharacterEffectRendererThorHammer final : public CharacterEffectRenderer {
    GraphicEffect _thorHammerEffect, _trailEffect;
    BXList<ZR_Client::CharacterEffectVariant> _alternativeTrailEffects;
    // Points to _trailEffect or into _alternativeTrailEffects, and is null until GetSlots has run.
    GraphicEffect* _activeTrailEffect = nullptr;

    Slots GetSlots() override {
        const auto alternative = std::ranges::find(_alternativeTrailEffects, CharacterRenderer->Character().ViewType,
                                                   &ZR_Client::CharacterEffectVariant::Type);
        // Only the first entry for the character's type is looked at. If its effect name isn't
        // valid, the default trail is used, even if a later entry for the same type has a valid
        // one.
        const bool hasAlternative =
            alternative != _alternativeTrailEffects.end() && alternative->Effect.IsValidEffectName();
        _activeTrailEffect = hasAlternative ? &alternative->Effect : &_trailEffect;
        AddTagsOf(CharacterRenderer->LeftWeapon(), *_activeTrailEffect);
        AddTagsOf(CharacterRenderer->RightWeapon(), *_activeTrailEffect);
        return {{_thorHammerEffect, OwnTags, Seen, EveryTag}, {*_activeTrailEffect, Added, Never}};
    }
    // Not an override: it is called by the EventTaskStarted of the character's locomotion, which
    // reports other tasks too, so those that aren't attacks are filtered out by their ID. The
    // trail is played at the positions of both weapons.
    void OnStartCharacterTask(CharacterHuman& character, CharacterTask& task) {
        if (IsVisible() && character.Locomotion().TaskIDs->IsAttack(task.GetID())) _activeTrailEffect->PlayAllEffects();
    }

public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        CharacterEffectRenderer::Init(effect, renderer);
        m_subscriptions.Add(renderer.Character().Locomotion().EventTaskStarted,
                            Method<&CharacterEffectRendererThorHammer::OnStartCharacterTask>(this));
    }
    RECORD(CharacterEffectRendererThorHammer)
};
DESCRIBE(CharacterEffectRendererThorHammer, Base<CharacterEffectRenderer>, _thorHammerEffect, _trailEffect,
         _alternativeTrailEffects)

/// All weapons of the character glow, even those it picks up later, but no shields and torches.
class CharacterEffectRendererWeaponGlow final : public CharacterEffectRenderer {
public:
    struct GlowEffectVariant {
        GraphicEffect Effect;
        BXList<CharacterViewType> ViewTypes;
        RECORD(GlowEffectVariant)
    };

    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        using Self = CharacterEffectRendererWeaponGlow;
        CharacterEffectRenderer::Init(effect, renderer);
        m_subscriptions.Add(renderer.Character().EventAttachWeapon, Method<&Self::OnAttachWeapon>(this));
        m_subscriptions.Add(renderer.Character().EventWeaponStateChanged, Method<&Self::OnWeaponStateChanged>(this));
    }
    // The character can be in view while its weapons aren't, so both are checked. The handlers
    // below reuse this method to start the glow again.
    void ProccessRenderVisibleTrue() override {
        if (CharacterRenderer->WeaponsVisible()) m_activeEffect->PlayAllEffects();
    }
    RECORD(CharacterEffectRendererWeaponGlow)

private:
    Slots GetSlots() override {
        const CharacterViewType type = CharacterRenderer->Character().ViewType;
        const auto found = std::ranges::find_if(m_effectVariants,
                                                [&](const auto& variant) { return variant.ViewTypes.Contains(type); });
        // If several variants contain the type, the first one wins; a type in none of them gets
        // the default effect.
        m_activeEffect = found != m_effectVariants.end() ? &found->Effect : &m_defaultEffect;
        UpdateTags();
        return {{*m_activeEffect, Added, Never}};
    }
    void UpdateTags() {
        // Without this, weapons the character no longer holds would keep their positions, and
        // those it still holds would be added again at each change. If only the right weapon has a
        // glow effect, just its positions remain afterwards.
        m_activeEffect->EffectTags().Clear();
        for (const auto& weapon : {CharacterRenderer->RightWeapon(), CharacterRenderer->LeftWeapon()})
            if (weapon && weapon->Weapon().HasGlowEffect()) AddTagsOf(weapon, *m_activeEffect);
    }
    // It doesn't matter which weapon was attached: the positions are collected anew from both
    // hands. That happens even when unseen, so that they are right once the character comes into
    // view.
    void OnAttachWeapon(CharacterHuman&, Weapon&, bool) {
        UpdateTags();
        if (IsVisible()) ProccessRenderVisibleTrue();
    }
    void OnWeaponStateChanged(bool isShown) {
        if (isShown && IsVisible()) ProccessRenderVisibleTrue();
    }

    GraphicEffect m_defaultEffect;
    BXList<GlowEffectVariant> m_effectVariants;
    GraphicEffect* m_activeEffect = nullptr;
};
DESCRIBE(CharacterEffectRendererWeaponGlow::GlowEffectVariant, Effect, ViewTypes)
DESCRIBE(CharacterEffectRendererWeaponGlow, Base<CharacterEffectRenderer>, m_defaultEffect, m_effectVariants)
