#pragma once

#include "app/effects/GraphicEffect.h"
#include "core/events/ViewSubscriptions.h"
#include "game/effects/CharacterEffect.h"

class CharacterRendererHuman;
class WeaponRenderer;

/// Shows an effect that somebody has on him: an ability, a glyph, a card. The template of the effect's kind has one of
/// the classes in this folder at its root; each effect gets a copy of it, below the renderer of who has it, until it
/// ends.
///
/// Most classes only say which graphic effects they play, when and where:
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
    base::Ptr<::CharacterEffect> CharacterEffect;             ///< none before Init and after DeInit
    engine::Handle<CharacterRendererHuman> CharacterRenderer; ///< of who has it
    bool Finished = false;                                    ///< what it shows is over; for whoever asks

    virtual void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer);
    virtual void DeInit();
    virtual void Tick() {}
    virtual void LateTick() {}
    /// The fighter comes into sight, or is in sight when the effect begins. Nothing needs to end when he leaves it.
    virtual void ProccessRenderVisibleTrue() { PlayAll(Seen); }
    /// All looks end with their effects so far.
    virtual bool ContinueAfterEffectRemoved() const { return false; }
    /// Called after Init.
    void PostInit();
    /// None when the effect is of another class.
    template <class T> base::Ptr<T> GetCharacterEffect() const { return dynamic_cast<T*>(CharacterEffect.Get()); }
    RECORD(CharacterEffectRenderer)

protected:
    /// The places that a graphic effect gets beside those of the template, until the end. Added: GetSlots gives them.
    enum Tags : uint8_t { OwnTags, Added, Body, HeadEffect, HandsAndFeet, StrikingHands, RightWeapon, LeftWeapon };
    enum Moments : uint8_t {
        Never, // the class plays it itself
        Seen = 1,
        Start = 2, // of the effect
        TaskStart = 4,
        TaskMark = 8,      // once, when a part of a task is over
        EachTaskMark = 16, // the same in every task
    };
    enum Places : uint8_t { OneTag, EveryTag, InPlace }; // in place: it doesn't follow its tag
    enum Ends : uint8_t { Stop, Keep };                  // kept: it may outlive the effect

    struct Slot {
        GraphicEffect& Effect;
        enum Tags Tags = OwnTags;
        int When = Seen; // one or more Moments
        Places Place = OneTag;
        Ends End = Stop;
        const float* Mark = nullptr; // the part of the task
        bool IsMarkPassed = false;
    };
    using Slots = std::vector<Slot>;
    virtual Slots GetSlots() { return {}; }

    bool IsVisible() const;
    /// Nothing when nobody sees him.
    void PlayAll(Moments moment);
    void Play(const Slot& slot) const;
    /// Nothing when there is no weapon.
    static void AddTagsOf(const engine::Handle<WeaponRenderer>& weapon, GraphicEffect& effect);
    /// The same, and an error when he doesn't have it.
    void AddWeaponTags(const engine::Handle<WeaponRenderer>& weapon, GraphicEffect& effect) const;

    Slots m_slots;
    ViewSubscriptions m_subscriptions; // to the effect and who has it

private:
    void OnRenderVisibleChanged(Character& character);
    void AddTags(const Slot& slot) const;
};
