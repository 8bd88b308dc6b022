#pragma once

#include "app/effects/EffectInfo.h"

/// An effect that an object plays at its tags (points such as a foot), and a list of the instances that are playing.
/// Used as a field of the component that displays the object:
///
///     GraphicEffect m_dust; // "m_dust": { "m_effectName": "dust", "m_effectTags": ["@left_foot", "@right_foot"] }
///     m_dust.TryInit();
///     m_dust.TryPlayEffect(); // at either foot
///     m_dust.TryDeInit();
class GraphicEffect : public base::Object {
public:
    using Tag = engine::Handle<engine::SceneObject>;
    using Selector = std::function<Tag(const BXList<Tag>& tags)>;

    /// Pooled: reused after its effect has ended and the last reference was released.
    class Reference final : public EffectInfo::Reference {
    public:
        static base::Ref<Reference> Acquire(::GraphicEffect& graphicEffect);
        explicit Reference(::GraphicEffect& graphicEffect) : m_graphicEffect(graphicEffect) {}
        /// Null after the GraphicEffect was destroyed.
        const engine::Handle<::GraphicEffect>& GraphicEffect() const noexcept { return m_graphicEffect; }

    private:
        void TargetObjectBuildLink() override;
        void TargetObjectDestroyLink() override;
        void SourceObjectDestroyLink() override;
        void OnUnreferenced() const noexcept override;
        void RemoveFromOwner();
        engine::Handle<::GraphicEffect> m_graphicEffect;
    };
    using PlayedEffect = base::Ref<EffectInfo::Reference>;

    GraphicEffect() = default;
    explicit GraphicEffect(std::string effectName) : m_effectName(std::move(effectName)) {}

    /// Replaces the effect name, unless `overrideEffectName` is empty.
    void Init(const std::string& overrideEffectName = "");
    /// If `stopEffects` is false, active effects play to their end.
    void DeInit(bool stopEffects = true);
    /// Does nothing if the effect has no name. The other functions that begin with Try do nothing unless it
    /// is initialised.
    void TryInit();
    void TryDeInit();

    /// Plays the effect at a tag. The effect follows the tag. The selector chooses the tag; without a selector it is
    /// random. Returns null if there is no tag, and an invalid reference if nothing was played.
    PlayedEffect PlayEffect(const Selector& selector = {});
    void TryPlayEffect(const Selector& selector = {});
    /// Plays the effect at the current position of a tag, without following it.
    PlayedEffect PlayEffectInPos(const Selector& selector = {});
    void TryPlayEffectInPos(const Selector& selector = {});
    PlayedEffect PlayEffectInPos(Vector3f pos, Quaternion rot);
    /// Plays the effect at every tag.
    void PlayAllEffects();
    void StopEffects();

    bool IsPlaying() const;
    bool IsAllEffectsValid() const;
    bool IsValidEffectName() const noexcept { return !m_effectName.empty(); }
    BXList<Tag>& EffectTags() noexcept { return m_effectTags; }
    Tag RandomSelector(const BXList<Tag>& tags) const;
    /// If a tag is required and there is none, uses the object itself.
    void OnValidate(engine::SceneObject& object, bool requareTags);
    RECORD(GraphicEffect)

private:
    Tag Select(const Selector& selector) const {
        return selector ? selector(m_effectTags) : RandomSelector(m_effectTags);
    }
    PlayedEffect Play(const EffectPlacement& placement);

    std::string m_effectName;
    BXList<Tag> m_effectTags;
    int32_t m_effectID = -1;
    BXList<base::Ref<Reference>> m_effects; // for the effects that are playing
};
