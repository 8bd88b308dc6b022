#pragma once

#include "app/effects/GraphicEffect.h"
#include "core/events/ViewSubscriptions.h"
#include "game/effects/CharacterEffect.h"

class CharacterRendererHuman;
class WeaponRenderer;

/// Renders an effect that a character has: an ability, a glyph, a card. The template of the effect's type has one of
/// the classes in this folder at its root; each effect gets a copy of the template, below the renderer of its
/// character, until the effect ends.
///
/// Most classes only list which graphic effects they play, when and where:
///
///     class CharacterEffectRendererFearWave final : public CharacterEffectRendererAnimated {
///         GraphicEffect m_screamEffect, m_trailEffect;
///         float m_trailAnimationTimeMark = 0.5f;
///         Slots GetSlots() override {
///             return {{m_screamEffect, OwnTags, TaskStart},
///                     {m_trailEffect, OwnTags, TaskMark, InPlace, Keep, &m_trailAnimationTimeMark}};
///         }
///         ...
class CharacterEffectRenderer : public engine::Component {
public:
    base::Ptr<::CharacterEffect> CharacterEffect;             ///< null before Init and after DeInit
    engine::Handle<CharacterRendererHuman> CharacterRenderer; ///< of the character that has the effect
    bool Finished = false;                                    ///< not used at the moment

    virtual void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer);
    virtual void DeInit();
    virtual void Tick() {}
    virtual void LateTick() {}
    /// Called when the character becomes visible, or when the effect begins on a visible one. Graphic effects needn't
    /// be stopped when the character becomes invisible.
    virtual void ProccessRenderVisibleTrue() { PlayAll(Seen); }
    /// Not used at the moment: all renderers end with their effects.
    virtual bool ContinueAfterEffectRemoved() const { return false; }
    /// Called after Init.
    void PostInit();
    /// Null if the effect is of another class.
    template <class T> base::Ptr<T> GetCharacterEffect() const { return dynamic_cast<T*>(CharacterEffect.Get()); }
    RECORD(CharacterEffectRenderer)

protected:
    /// The tags (positions) at which a graphic effect is played, in addition to those in its template. OwnTags: only
    /// those in the template. Added: the class adds tags itself.
    enum Tags : uint8_t { OwnTags, Added, Body, HeadEffect, HandsAndFeet, StrikingHands, RightWeapon, LeftWeapon };
    enum Moments : uint8_t {
        Never, // played by the class itself
        Seen = 1,
        Start = 2, // when the effect begins
        TaskStart = 4,
        TaskMark = 8,      // once, after a fraction of a task
        EachTaskMark = 16, // in every task, after a fraction of it
    };
    enum Placement : uint8_t { OneTag, EveryTag, InPlace }; // InPlace: it doesn't follow its tag
    enum EndMode : uint8_t { Stop, Keep };                  // Keep: it may outlive the effect

    struct Slot {
        GraphicEffect& Effect;
        enum Tags Tags = OwnTags;
        int When = Seen; // one or more Moments
        Placement Place = OneTag;
        EndMode End = Stop;
        const float* Mark = nullptr; // the fraction of the task
        bool IsMarkPassed = false;
    };
    using Slots = std::vector<Slot>;
    virtual Slots GetSlots() { return {}; }

    bool IsVisible() const;
    /// Does nothing if the character isn't visible.
    void PlayAll(Moments moment);
    void Play(const Slot& slot) const;
    /// Does nothing if there is no weapon.
    static void AddTagsOf(const engine::Handle<WeaponRenderer>& weapon, GraphicEffect& effect);
    /// Like AddTagsOf, but logs an error if the character doesn't have the weapon.
    void AddWeaponTags(const engine::Handle<WeaponRenderer>& weapon, GraphicEffect& effect) const;

    Slots m_slots;
    ViewSubscriptions m_subscriptions; // to the effect and its character

private:
    void OnRenderVisibleChanged(Character& character);
    void AddTags(const Slot& slot) const;
};
