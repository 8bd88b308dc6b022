#pragma once

#include "app/effects/EffectInfo.h"

/// One effect that an object shows at some of its points, and all that it has started of it. A field of the component
/// that shows the object:
///
///     GraphicEffect m_dust; // "m_dust": { "m_effectName": "dust", "m_effectTags": ["@left_foot", "@right_foot"] }
///     m_dust.TryInit();
///     m_dust.TryPlayEffect(); // at either foot
///     m_dust.TryDeInit();
class GraphicEffect : public base::Object {
public:
    using Tag = engine::Handle<engine::SceneObject>;
    using Selector = std::function<Tag(const BXList<Tag>& tags)>;

    /// Pooled: one that has ended, and that nobody holds any longer, serves again.
    class Reference final : public EffectInfo::Reference {
    public:
        static base::Ref<Reference> Take(::GraphicEffect& graphicEffect);
        explicit Reference(::GraphicEffect& graphicEffect) : m_graphicEffect(graphicEffect) {}
        /// None once it has gone.
        const engine::Handle<::GraphicEffect>& GraphicEffect() const noexcept { return m_graphicEffect; }

    private:
        void TargetObjectBuildLink() override;
        void TargetObjectDestroyLink() override;
        void SourceObjectDestroyLink() override;
        void OnUnreferenced() const noexcept override;
        void LeaveOwner();
        engine::Handle<::GraphicEffect> m_graphicEffect;
    };
    using Played = base::Ref<EffectInfo::Reference>;

    GraphicEffect() = default;
    explicit GraphicEffect(std::string effectName) : m_effectName(std::move(effectName)) {}

    /// `overrideEffectName` replaces the name, unless it is empty.
    void Init(const std::string& overrideEffectName = "");
    /// Without `stopEffects`, those that play go on to their ends.
    void DeInit(bool stopEffects = true);
    /// These do nothing without a name, or when it isn't initialised.
    void TryInit();
    void TryDeInit();

    /// At the tag that the selector picks, and with it from then on. Without a selector chance decides. None when there
    /// is no tag; the reference isn't valid when nothing was played.
    Played PlayEffect(const Selector& selector = {});
    void TryPlayEffect(const Selector& selector = {});
    /// Where the tag is now. The effect stays there.
    Played PlayEffectInPos(const Selector& selector = {});
    void TryPlayEffectInPos(const Selector& selector = {});
    Played PlayEffectInPos(Vector3f pos, Quaternion rot);
    /// Plays it once at each tag.
    void PlayAllEffects();
    void StopEffects();

    bool IsPlaying() const;
    bool IsAllEffectsValid() const;
    bool IsValidEffectName() const noexcept { return !m_effectName.empty(); }
    BXList<Tag>& EffectTags() noexcept { return m_effectTags; }
    Tag RandomSelector(const BXList<Tag>& tags) const;
    /// Makes an object its own that needs a tag and has none. Tools call it.
    void OnValidate(engine::SceneObject& object, bool requareTags);
    RECORD(GraphicEffect)

private:
    Tag Select(const Selector& selector) const {
        return selector ? selector(m_effectTags) : RandomSelector(m_effectTags);
    }
    Played Play(const EffectPlace& place);

    std::string m_effectName;
    BXList<Tag> m_effectTags;
    int32_t m_effectID = -1;
    BXList<base::Ref<Reference>> m_effects; // those that play
};
