#pragma once

#include "client/battle/LocalHeroTracker.h"
#include "client/hud/effects/DisplayableEffects.h"
#include "core/collections/BXDictionary.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/ui/Image.h"
#include "ui/bars/UIProgressBarBehaviourImage.h"
#include "ui/panels/Panel.h"
#include "ui/texts/ZRText.h"

/// The icon of an active effect on a character. The ring around it empties with the remaining time.
class ActiveEffectBehaviour final : public UIBehaviourBase {
public:
    void OnDeInit() override;
    void Tick() override;
    void SetEffect(base::Ref<IDisplayableActiveEffect> effect);
    void UpdateStackCount();
    RECORD(ActiveEffectBehaviour)

private:
    /// True during the second phase, which some effects have after their duration.
    bool IsTimeFinished() const;
    void ShowForeground(const std::string& path);
    void ShowBackground();
    void SetScale(Vector3f scale, bool withBackground);

    engine::Handle<ZRText> _stackCounter;
    engine::Handle<engine::Image> _backgroundImage; // may be null
    engine::Handle<engine::Image> _image;
    engine::Handle<UIProgressBarBehaviourImage> _progressBar;
    bool m_scaleGlyphEffects = false;
    Vector3f m_glyphEffectsScale{1, 1, 1};

    base::Ref<IDisplayableActiveEffect> DisplayableEffect;
    bool TimeFinishedSpriteUsed = false;
    int32_t DisplayedStackCount = 0;
};

/// The icon of a state that a hit causes.
struct ImmunityIconPair {
    DisplayableHitImmuneIcon::State State{};
    base::Ref<engine::SceneObject> Template;
    RECORD(ImmunityIconPair)
};

/// A row of icons with the active effects of a character. For characters that the player doesn't control, it only shows
/// the aura of Thor's hammer.
class BaseEffectsDisplay : public UIBehaviourBase {
public:
    void OnDeInit() override;
    void Tick() override;
    void RegisterCharacter(CharacterHuman& character);
    /// Does nothing if there is no character.
    void DeregisterCharacter();
    RECORD(BaseEffectsDisplay)

private:
    using Icon = engine::Handle<ActiveEffectBehaviour>;
    using HitState = DisplayableHitImmuneIcon::State;

    bool IsDisplayed(CharacterEffectType type) const;
    void OnEffectChanged(CharacterEffect& effect, bool isAdded);
    void UpdateHitStates();
    void UpdateHitState(HitState state, bool isActive);
    void UpdateInvisibility();
    Icon AddIcon(base::Ref<IDisplayableActiveEffect> effect, const engine::SceneObject& prototype,
                 const engine::Handle<engine::SceneObject>& container);
    void RemoveIcon(const Icon& icon);

    engine::Handle<engine::SceneObject> _uniqueEffectsDummy; // parent of the icons for hits and invisibility
    bool m_displayShock = true;                              // and the other states after a hit
    BXList<ImmunityIconPair> _immunityEffectIconMapping;
    bool m_displayEffects = true;
    engine::Handle<engine::SceneObject> _characterEffectsDummy;
    BXList<CharacterEffectType> m_displayedEffectTypes;
    std::string m_effectElementPath; // the template of the icons for effects
    bool m_displayPartialInvisibility = false;
    base::Ref<engine::SceneObject> _invisibilityIconTemplate;

    base::Ptr<CharacterHuman> Character;
    BXDictionary<HitState, Icon> ImmunityEffects;
    BXDictionary<const ::CharacterEffect*, Icon> CharacterEffects;
    Icon PartialInvisibilityEffect;
    ViewSubscriptions m_characterEvents;
};

/// The effects on the hero that the player controls.
class ActiveEffectsDisplay final : public BaseEffectsDisplay {
public:
    void OnInit() override;
    void OnDeInit() override;
    RECORD(ActiveEffectsDisplay)

private:
    LocalHeroTracker m_hero;
};
