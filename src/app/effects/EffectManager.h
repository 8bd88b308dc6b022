#pragma once

#include "app/effects/EffectInfo.h"
#include "app/loading/IEffectManager.h"
#include "app/singletons/SingletonSceneObjectManual.h"
#include "core/utils/ITickable.h"
#include "core/utils/Singleton.h"

/// Provides the camera position of a battle. Registered as SingletonManual<IEffectCamera> during battles.
struct IEffectCamera {
    virtual ~IEffectCamera() = default;
    /// Returns nullopt if no camera shows the battle.
    virtual std::optional<Vector3f> MainCameraPosition() const = 0;
};

/// The player's quality settings for effects, registered as SingletonManual<IEffectQuality>.
struct IEffectQuality {
    virtual ~IEffectQuality() = default;
    virtual bool IsEffectDisabled(std::string_view effectName) const = 0;
};

/// Plays graphic effects, such as fire. The ID of an effect is its index in EffectProperties. Each effect has a few
/// copies, which are reused. If all of them are busy, the priority type of the effect determines which one is replaced,
/// if any.
///
///     const int32_t fire = EffectManager::Instance().GetEffectId("fire");
///     const auto reference = EffectManager::Instance().PlayEffect(fire, torch, nullptr);
///     if (reference && reference->IsValid()) reference->Unlink(); // stops it
class EffectManager final : public BX::Core::Engine::SingletonSceneObjectManual<EffectManager>,
                            public BX::Core::ITickable,
                            public IEffectManager {
public:
    /// The busy copy that a new Play call may replace:
    /// - Time: none
    /// - Distance: the copy farthest from the camera, if it is farther than the new position
    /// - Priority: a copy with the lowest priority, if that is lower than the new priority
    /// - PriorAndDist: a copy chosen by priority first, then by distance
    INNER_ENUM(PriorityType, int32_t, Time, Distance, Priority, PriorAndDist)
    /// The parts of an effect that are created before a battle starts: nothing, the template, or all copies.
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
        base::Ref<EffectInfo> Prototype;                     // null until it is loaded
        std::vector<engine::Handle<EffectInfo>> EffectInfos; // null if the copy wasn't created yet or was destroyed
    };

    using Reference = base::Ref<EffectInfo::Reference>;

    /// Returns -1 if there is no such effect. Playing -1 does nothing.
    int32_t GetEffectId(std::string_view effectName) const;
    /// Plays an effect at the origin of `parent`.
    Reference PlayEffect(int32_t id, engine::Handle<engine::SceneObject> parent, Reference reference);
    /// Returns `reference`, or a new one if it is null. If nothing was played, returns `reference` unchanged.
    Reference PlayEffect(int32_t id, const EffectPlacement& placement, int32_t priority, Reference reference);
    /// Plays an effect with these priority rules instead of its own.
    Reference PlayWithPriority(int32_t id, const EffectPlacement& placement, int32_t priority, bool distanceEnable,
                               bool priorityEnable, Reference reference);

    void StopAllEffects() { m_activeEffects.StopAll(); }
    void StopAllEffectBeforeLoading() { StopAllEffects(); }
    /// Must be called before an object is destroyed, so that the effects attached to it and its children can be reused.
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
    /// Returns false if the template doesn't exist.
    bool CreatePrototype(size_t id);
    engine::Handle<EffectInfo> CreateEffect(size_t id);

    std::string m_path = "templates/effects/";
    BXList<EffectsProperties> m_effectProperties;
    std::vector<EffectContainer> m_effectContainers; // one for each entry of m_effectProperties
    EffectReferenceManager m_activeEffects;
    std::optional<BX::Core::Registered<IEffectManager>> m_registered;
};
