/*
 * Turns the active effects of a character into icons and keeps them up to date. Effects of the
 * registered character arrive through its event, while hit states and partial invisibility are
 * polled in Tick, and only for the local player. These routes meet in AddIcon and RemoveIcon, and
 * the handles they yield are stored per source so that DeregisterCharacter can take everything
 * down again. Once created, an icon reads its sprites, remaining time and stacks from its
 * IDisplayableActiveEffect in its own Tick. ActiveEffectsDisplay lets a hero tracker decide which
 * character is registered.
 */
#include "client/hud/effects/EffectIcons.h"

#include "app/assets/AssetProvider.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "engine/template/Instantiate.h"
#include "game/data/kinds/EffectTypes.h"

DESCRIBE(ActiveEffectBehaviour, Base<UIBehaviourBase>, _stackCounter, _backgroundImage, _image, _progressBar,
         m_scaleGlyphEffects, m_glyphEffectsScale)
DESCRIBE(ImmunityIconPair, State, Template)
DESCRIBE(BaseEffectsDisplay, Base<UIBehaviourBase>, _uniqueEffectsDummy, m_displayShock, _immunityEffectIconMapping,
         m_displayEffects, _characterEffectsDummy, m_displayedEffectTypes, m_effectElementPath,
         m_displayPartialInvisibility, _invisibilityIconTemplate)
DESCRIBE(ActiveEffectsDisplay, Base<BaseEffectsDisplay>)

using BX::Core::Engine::AssetProvider;

// ---- An icon

void ActiveEffectBehaviour::OnDeInit() { DisplayableEffect = nullptr; }

// Needs an effect to be set. Effects that have no second phase return null here and count as not
// finished.
bool ActiveEffectBehaviour::IsTimeFinished() const {
    const auto* effect = DisplayableEffect->TimeFinishedEffect();
    return effect && effect->IsTimeFinished();
}

void ActiveEffectBehaviour::SetEffect(base::Ref<IDisplayableActiveEffect> effect) {
    DisplayableEffect = std::move(effect);
    // Records which phase the sprite below belongs to, so that Tick swaps it only when the phase
    // changes.
    TimeFinishedSpriteUsed = IsTimeFinished();
    ShowBackground();
    ShowForeground(DisplayableEffect->GetForegroundSpritePath());
    if (const auto ring = _progressBar->GetObject().Get<engine::Image>())
        SetSprite(ring, DisplayableEffect->GetProgressBarMaskPath());
    const std::string background = DisplayableEffect->GetBackgroundSpritePath();
    // Glyph effects bring their own background. Without a path, the background sprite and the
    // scale from the template stay as they are.
    if (DisplayableEffect->IsGlyphEffect() && !background.empty()) {
        if (_backgroundImage) SetSprite(_backgroundImage, background);
        SetScale(m_scaleGlyphEffects ? m_glyphEffectsScale : Vector3f(1, 1, 1), /*withBackground*/ true);
    }
    UpdateStackCount();
}

// An empty path keeps the sprite that is already shown.
void ActiveEffectBehaviour::ShowForeground(const std::string& path) {
    if (!path.empty()) SetSprite(_image, path);
}
void ActiveEffectBehaviour::ShowBackground() {
    if (_backgroundImage) _backgroundImage->GetObject().SetActive(DisplayableEffect->ShowBackground());
}

void ActiveEffectBehaviour::SetScale(Vector3f scale, bool withBackground) {
    _image->GetObject().SetLocalScale(scale);
    _progressBar->GetObject().SetLocalScale(scale);
    if (withBackground && _backgroundImage) _backgroundImage->GetObject().SetLocalScale(scale);
}

void ActiveEffectBehaviour::Tick() {
    if (!DisplayableEffect) return;
    const bool isContinuous = DisplayableEffect->IsContinuous();
    // True once per change of phase: with the flag at false and the time just finished, the sprite
    // is swapped and the flag becomes true, so the next tick skips this block.
    if (isContinuous && IsTimeFinished() != TimeFinishedSpriteUsed) {
        TimeFinishedSpriteUsed = !TimeFinishedSpriteUsed;
        ShowForeground(DisplayableEffect->GetForegroundSpritePath());
        ShowBackground();
        // A glyph that loses its background in the new phase goes back to normal size. The
        // background is hidden by then, so its scale is left alone.
        if (DisplayableEffect->IsGlyphEffect() && !DisplayableEffect->ShowBackground())
            SetScale({1, 1, 1}, /*withBackground*/ false);
    }
    // Clamps the ring at empty: a remainder of -0.1 is shown as 0. Effects that aren't continuous
    // have no ring at all.
    _progressBar->SetValue(isContinuous ? std::max(DisplayableEffect->RemaningTimePercent(), 0.0f) : 0);
    if (DisplayableEffect->StackCount() != DisplayedStackCount) UpdateStackCount();
}

// A custom text wins over the number. With neither a custom text nor stacks, the text is set to
// empty, which clears an earlier count.
void ActiveEffectBehaviour::UpdateStackCount() {
    DisplayedStackCount = DisplayableEffect->StackCount();
    std::string text = DisplayableEffect->CustomStackFormat();
    if (text.empty() && DisplayableEffect->HasStacks()) text = base::ToText(DisplayedStackCount);
    _stackCounter->SetText(std::move(text));
}

// ---- A row of icons

void BaseEffectsDisplay::OnDeInit() { DeregisterCharacter(); }

void BaseEffectsDisplay::RegisterCharacter(CharacterHuman& character) {
    // Drops the icons and the subscription of the previous character first. Otherwise its events
    // would go on adding icons to this row.
    DeregisterCharacter();
    Character = &character;
    if (m_displayEffects) {
        m_characterEvents.Add(
            character.EventCharacterEffectChanged,
            [this](Punchable&, ::CharacterEffect& effect, bool isAdded) { OnEffectChanged(effect, isAdded); });
        // Effects that began before the subscription are added by hand, through the same path as
        // later ones.
        for (const auto& effect : character.CharacterEffects) OnEffectChanged(*effect, /*isAdded*/ true);
    }
    // Brings hit states and invisibility up to date at once instead of on the next tick.
    Tick();
}

void BaseEffectsDisplay::DeregisterCharacter() {
    if (!Character) return;
    m_characterEvents.Clear();
    for (const auto& [state, icon] : ImmunityEffects) RemoveIcon(icon);
    for (const auto& [effect, icon] : CharacterEffects) RemoveIcon(icon);
    ImmunityEffects.Clear();
    CharacterEffects.Clear();
    // The handle is cleared along with the icon, because UpdateInvisibility takes a set handle to
    // mean that the icon is shown. RemoveIcon ignores null.
    RemoveIcon(std::exchange(PartialInvisibilityEffect, nullptr));
    Character = nullptr;
}

/// On characters that the player doesn't control, only the aura of Thor's hammer is shown.
bool BaseEffectsDisplay::IsDisplayed(CharacterEffectType type) const {
    // Needs a registered character. The list of displayed types applies to the hammer's aura as
    // well.
    return (type == CharacterEffectType::ThorHammerAura || Character->IsLocalPlayer()) &&
           m_displayedEffectTypes.Contains(type);
}

void BaseEffectsDisplay::OnEffectChanged(::CharacterEffect& effect, bool isAdded) {
    // The key is the effect object, not its type, so two effects of one type get two icons. An
    // effect reported as added twice has its icon replaced, not doubled.
    if (const Icon* icon = CharacterEffects.Find(&effect)) {
        // The icon goes first, since the pointer refers to the entry that Remove deletes.
        RemoveIcon(*icon);
        CharacterEffects.Remove(&effect);
    }
    if (!isAdded || !IsDisplayed(effect.CharacterEffectType())) return;
    const auto prototype =
        AssetProvider::Instance().LoadAsset<engine::SceneObject>(m_effectElementPath, LoadingParams::DefaultCached);
    CharacterEffects.Add(
        &effect, AddIcon(base::Make<DisplayableCharacterEffectAdapter>(effect), *prototype, _characterEffectsDummy));
}

void BaseEffectsDisplay::Tick() {
    if (!Character || !Character->IsLocalPlayer()) return;
    if (m_displayShock) UpdateHitStates();
    if (m_displayPartialInvisibility) UpdateInvisibility();
    // The parent is shown while it has at least one icon. This runs after both updates so that it
    // sees their result.
    if (_uniqueEffectsDummy) _uniqueEffectsDummy->SetActive(!ImmunityEffects.empty() || PartialInvisibilityEffect);
}

void BaseEffectsDisplay::UpdateHitStates() {
    const auto& mode = *Character->Locomotion().ModeNormal;
    const bool isImmune = mode.IsHitImmuneTimeActive();
    UpdateHitState(HitState::Immunity, isImmune);
    // Immunity hides shock, but Blockable is independent: with all three times active, the icons
    // are Immunity and Blockable.
    UpdateHitState(HitState::Shock, !isImmune && mode.IsHitShockTimeActive());
    UpdateHitState(HitState::Blockable, mode.IsHitImmuneBlockableTimeActive());
}

void BaseEffectsDisplay::UpdateHitState(HitState state, bool isActive) {
    const Icon* icon = ImmunityEffects.Find(state);
    // Acts on changes only: no icon and active adds one, an icon and inactive removes it, and the
    // other two cases return here. A state without an entry in the mapping gets no icon.
    if (bool(icon) == isActive) return;
    if (icon) {
        RemoveIcon(*icon);
        ImmunityEffects.Remove(state);
    } else if (const auto* pair =
                   _immunityEffectIconMapping.Find([=](const auto& each) { return each.State == state; })) {
        ImmunityEffects.Add(state, AddIcon(base::Make<DisplayableHitImmuneIcon>(*Character, state), *pair->Template,
                                           _uniqueEffectsDummy));
    }
}

/// Enemies can partly see an invisible hero whom they have detected.
void BaseEffectsDisplay::UpdateInvisibility() {
    const bool isDetected = Character->InvisibilityState() == InvisibilityState::Detected;
    // Same test as for hit states: the handle itself tells whether the icon is shown.
    if (bool(PartialInvisibilityEffect) == isDetected) return;
    if (isDetected)
        PartialInvisibilityEffect = AddIcon(base::Make<DisplayablePartialInvisibilityIcon>(*Character),
                                            *_invisibilityIconTemplate, _uniqueEffectsDummy);
    else
        RemoveIcon(std::exchange(PartialInvisibilityEffect, nullptr));
}

BaseEffectsDisplay::Icon BaseEffectsDisplay::AddIcon(base::Ref<IDisplayableActiveEffect> effect,
                                                     const engine::SceneObject& prototype,
                                                     const engine::Handle<engine::SceneObject>& container) {
    engine::SceneObject& object = engine::Instantiate(prototype, {.Parent = container});
    object.SetLocalRotation(Quaternion::identity);
    // The panel has to know the new behaviours before the icon is used. The prototype must contain
    // an ActiveEffectBehaviour, as the handle is used without a check.
    Panel()->AddBehaviours(object);
    const Icon icon = object.Get<ActiveEffectBehaviour>();
    icon->SetEffect(std::move(effect));
    return icon;
}

void BaseEffectsDisplay::RemoveIcon(const Icon& icon) {
    if (!icon) return;
    engine::SceneObject& object = icon->GetObject();
    // Undoes AddIcon in reverse: the behaviours leave the panel while their object still exists.
    Panel()->TryRemoveBehavioursImmediate(object);
    engine::Destroy(object);
}

// ---- The row of the player's own hero

void ActiveEffectsDisplay::OnInit() {
    // The row follows the tracker: a new hero is registered, and a lost one takes its icons along.
    m_hero.Start([this](CharacterHuman& hero, ViewSubscriptions&) { RegisterCharacter(hero); },
                 [this](CharacterHuman&) { DeregisterCharacter(); });
}

void ActiveEffectsDisplay::OnDeInit() {
    // The tracker stops first so that it can't register a hero after the cleanup. The base call
    // does nothing if the hero is already deregistered.
    m_hero.Stop();
    BaseEffectsDisplay::OnDeInit();
}
