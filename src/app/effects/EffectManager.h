#pragma once

#include "app/effects/EffectInfo.h"
#include "app/loading/IEffectManager.h"
#include "app/singletons/SingletonSceneObjectManual.h"
#include "core/utils/ITickable.h"
#include "core/utils/Singleton.h"

/// Where a battle is seen from. Its cameras register themselves as SingletonManual<IEffectCamera>.
struct IEffectCamera {
    virtual ~IEffectCamera() = default;
    /// None while no camera shows the battle.
    virtual std::optional<Vector3f> MainCameraPosition() const = 0;
};

/// What the player's quality settings allow. They register themselves as SingletonManual<IEffectQuality>.
struct IEffectQuality {
    virtual ~IEffectQuality() = default;
    virtual bool IsEffectDisabled(std::string_view effectName) const = 0;
};

/// Plays all effects of the game, by their places in its list. Each has a few copies, which are used again and again;
/// when all are busy, its priority type decides who goes without.
///
///     const int32_t fire = EffectManager::Instance().GetEffectId("fire");
///     const auto reference = EffectManager::Instance().PlayEffect(fire, torch, nullptr);
///     if (reference && reference->IsValid()) reference->Unlink(); // stops it
class EffectManager final : public BX::Core::Engine::SingletonSceneObjectManual<EffectManager>,
                            public BX::Core::ITickable,
                            public IEffectManager {
public:
    /// Which of the busy copies a new play may cut off: none; the farthest from the camera, if it is farther than the
    /// new place; one of the lowest priority, if that is below the new one; or one by priority first, then distance.
    INNER_ENUM(PriorityType, int32_t, Time, Distance, Priority, PriorAndDist)
    /// What is made before a level starts: nothing, the template, or all copies.
    INNER_ENUM(LoadingPolicy, int32_t, Nothing, Prototype, PreloadAll)

    class EffectsProperties {
    public:
        EffectsProperties() = default;
        EffectsProperties(std::string effectName, EffectManager::PriorityType priorityType, int32_t countEffects)
            : m_effectName(std::move(effectName)), m_priorityType(priorityType), m_countEffects(countEffects) {}
        const std::string& EffectName() const noexcept { return m_effectName; }
        EffectManager::PriorityType PriorityType() const noexcept { return m_priorityType; }
        int32_t CountEffects() const noexcept { return m_countEffects; }
        EffectManager::LoadingPolicy LoadingPolicy() const noexcept { return m_loadingPolicy; }
        RECORD(EffectsProperties)

    private:
        std::string m_effectName;
        EffectManager::PriorityType m_priorityType = EffectManager::PriorityType::Time;
        int32_t m_countEffects = 3;
        EffectManager::LoadingPolicy m_loadingPolicy = EffectManager::LoadingPolicy::Nothing;
    };

    struct EffectContainer {
        base::Ref<EffectInfo> Prototype;                     // none until it is loaded
        std::vector<engine::Handle<EffectInfo>> EffectInfos; // none where no copy was made yet, or it was destroyed
    };

    using Reference = base::Ref<EffectInfo::Reference>;

    /// -1 when there is none; playing that does nothing.
    int32_t GetEffectId(std::string_view effectName) const;
    /// Plays an effect at the origin of `parent`.
    Reference PlayEffect(int32_t id, engine::Handle<engine::SceneObject> parent, Reference reference);
    /// `reference`, or a new one without it; when nothing was played, `reference` as it was.
    Reference PlayEffect(int32_t id, const EffectPlace& place, int32_t priority, Reference reference);
    /// Plays an effect by these rules in place of its own.
    Reference PlayWithPriority(int32_t id, const EffectPlace& place, int32_t priority, bool distanceEnable,
                               bool priorityEnable, Reference reference);

    void StopAllEffects() { m_activeEffects.StopAll(); }
    void StopAllEffectBeforeLoading() { StopAllEffects(); }
    /// Whoever destroys an object calls this first, so that the effects below it aren't lost.
    void StopAllChildEffects(const engine::SceneObject& parent) { m_activeEffects.StopAllChildren(parent); }
    void ClearAllEffects() override;
    void UpdateDisabledEffects() override;
    void PreloadEffects() override;

    const BXList<EffectsProperties>& EffectProperties() const noexcept { return m_effectProperties; }
    const std::vector<EffectContainer>& EffectContainers() const noexcept { return m_effectContainers; }
    const EffectReferenceManager& ActiveEffects() const noexcept { return m_activeEffects; }
    RECORD(EffectManager)

private:
    Duskel::Async::Task<> InitAsync() override;
    Duskel::Async::Task<> DisposeAsync() override;
    void Tick() override { m_activeEffects.Tick(); }

    void CreateContainers();
    static size_t SlotCount(const EffectsProperties& properties);
    /// Whether it is there now.
    bool CreatePrototype(size_t id);
    engine::Handle<EffectInfo> CreateEffect(size_t id);

    std::string m_path = "templates/effects/";
    BXList<EffectsProperties> m_effectProperties;
    std::vector<EffectContainer> m_effectContainers; // one for each of them
    EffectReferenceManager m_activeEffects;
    std::optional<BX::Core::Registered<IEffectManager>> m_registered;
};
