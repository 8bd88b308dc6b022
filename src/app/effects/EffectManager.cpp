/*
 * Serves each play request from a fixed row of reusable copies per effect, created from the
 * effect's template when first needed or preloaded. A row has the same index as the effect's
 * properties, and that index is the ID that callers pass. PlayEffect turns the priority type into
 * two flags, and PlayWithPriority uses them to pick a free copy or a busy one to replace.
 * InitAsync has to run first, because without rows every ID is out of range and nothing plays.
 */
#include "app/effects/EffectManager.h"

#include "app/assets/AssetProvider.h"
#include "app/launch/ZRApplication.h"
#include "app/loading/LoadingScreen.h"
#include "base/Describe.h"
#include "core/utils/Singleton.h"
#include "logging/AotLog.h"

using BX::Core::SingletonManual;
using Duskel::Async::Task;

DESCRIBE(EffectManager::EffectsProperties, m_effectName, m_priorityType, m_countEffects, m_loadingPolicy)
DESCRIBE(EffectManager, Base<engine::Component>, m_path, m_effectProperties)

Task<> EffectManager::InitAsync() {
    if (!ZRApplication::IsRendererEnabled())
        throw base::Exception("EffectManager can only be used with IsRendererEnabled");
    CreateContainers();
    m_registered.emplace(*this);
    return {};
}
Task<> EffectManager::DisposeAsync() {
    m_registered.reset();
    ClearAllEffects();
    return SingletonSceneObjectManual::DisposeAsync();
}

// ---- Copies

size_t EffectManager::SlotCount(const EffectsProperties& properties) {
    // Without quality settings, each effect keeps its configured count. A disabled effect gets
    // zero slots, so PlayWithPriority finds no copy and returns the reference unchanged.
    const auto quality = SingletonManual<IEffectQuality>::Instance();
    return quality && quality->IsEffectDisabled(properties.EffectName()) ? 0 : properties.CountEffects();
}
void EffectManager::CreateContainers() {
    m_effectContainers.clear();
    for (const EffectsProperties& properties : m_effectProperties)
        m_effectContainers.emplace_back().EffectInfos.resize(SlotCount(properties));
}

// Loads the template once and keeps it. After a failed load the field stays null, so the next call
// tries again and logs the error again.
bool EffectManager::CreatePrototype(size_t id) {
    base::Ref<EffectInfo>& prototype = m_effectContainers[id].Prototype;
    if (prototype) return true;
    const std::string path = m_path + m_effectProperties[id].EffectName();
    prototype = AssetProvider::Instance().LoadAsset<EffectInfo>(path, {.FailActionType = FailActionType::Callback});
    if (!prototype) Aldermoor::Logging::AotLog::Error("The effect {Path} is missing.", path);
    return bool(prototype);
}
engine::Handle<EffectInfo> EffectManager::CreateEffect(size_t id) {
    if (!CreatePrototype(id)) return {};
    EffectInfo& effect = engine::Instantiate(*m_effectContainers[id].Prototype);
    effect.Init(m_activeEffects);
    return effect;
}

// Empties the slots but keeps their number, so later calls can fill them again. Effects are
// stopped first, while their copies still exist.
void EffectManager::ClearAllEffects() {
    StopAllEffects();
    for (EffectContainer& container : m_effectContainers) {
        container.Prototype = nullptr;
        for (engine::Handle<EffectInfo>& effect : container.EffectInfos) {
            if (!effect) continue;
            effect->DeInit();
            engine::DestroyNow(effect->GetObject());
            effect = nullptr;
        }
    }
}
// One changed count rebuilds all rows: for an effect with three copies that is now disabled, 3
// differs from 0. The loop must end there, because CreateContainers replaces the rows it walks
// through.
void EffectManager::UpdateDisabledEffects() {
    for (size_t i = 0; i < m_effectContainers.size(); ++i) {
        if (m_effectContainers[i].EffectInfos.size() == SlotCount(m_effectProperties[i])) continue;
        ClearAllEffects();
        return CreateContainers();
    }
}
void EffectManager::PreloadEffects() {
    if (LoadingScreen::Inited() && LoadingScreen::Instance().IsVillageView()) return;
    for (size_t i = 0; i < m_effectContainers.size(); ++i) {
        const EffectManager::LoadingPolicy policy = m_effectProperties[i].LoadingPolicy();
        if (policy == LoadingPolicy::Nothing || !CreatePrototype(i) || policy == LoadingPolicy::Prototype) continue;
        for (engine::Handle<EffectInfo>& effect : m_effectContainers[i].EffectInfos)
            if (!effect) effect = CreateEffect(i);
    }
}

// ---- Playing

int32_t EffectManager::GetEffectId(std::string_view effectName) const {
    const auto found = std::ranges::find(m_effectProperties, effectName, &EffectsProperties::EffectName);
    return found == m_effectProperties.end() ? -1 : static_cast<int32_t>(found - m_effectProperties.begin());
}

EffectManager::Reference EffectManager::PlayEffect(int32_t id, engine::Handle<engine::SceneObject> parent,
                                                   Reference reference) {
    return PlayEffect(id, {.Parent = std::move(parent)}, /*priority*/ 0, std::move(reference));
}

EffectManager::Reference EffectManager::PlayEffect(int32_t id, const EffectPlacement& placement, int32_t priority,
                                                   Reference reference) {
    if (id < 0 || id >= std::ssize(m_effectContainers)) return reference;
    // A copy under an inactive parent would be inactive in the hierarchy too, which
    // PlayWithPriority takes for a free slot.
    if (placement.Parent && !placement.Parent->IsActiveInHierarchy()) return reference;
    const auto play = [&](int32_t usedPriority, bool distanceEnable, bool priorityEnable) {
        return PlayWithPriority(id, placement, usedPriority, distanceEnable, priorityEnable, std::move(reference));
    };
    switch (const EffectManager::PriorityType type = m_effectProperties[id].PriorityType()) {
    case PriorityType::Time: return play(0, false, false);
    case PriorityType::Distance: return play(0, true, false);
    case PriorityType::Priority: return play(priority, false, true);
    case PriorityType::PriorAndDist: return play(priority, true, true);
    default: throw base::Exception("Unknown priority type : " + base::EnumText(type));
    }
}

EffectManager::Reference EffectManager::PlayWithPriority(int32_t id, const EffectPlacement& placement, int32_t priority,
                                                         bool distanceEnable, bool priorityEnable,
                                                         Reference reference) {
    Vector3f camera;
    float farthest = 0;
    if (distanceEnable) {
        const auto cameras = SingletonManual<IEffectCamera>::Instance(); // exists only in battles
        const std::optional<Vector3f> position = cameras ? cameras->MainCameraPosition() : std::nullopt;
        // Without a camera position nothing can be ranked by distance, so nothing is played, even
        // if a slot is free.
        if (!position) return reference;
        camera = *position;
        // A relative position is rotated and then shifted by the parent, without its scale: with
        // an unrotated parent at (10, 0, 0), Pos (0, 2, 0) becomes (10, 2, 0).
        const bool isGlobal = !placement.Parent || placement.PosGlobal;
        farthest = Vector3f::Distance(camera, isGlobal ? placement.Pos
                                                       : placement.Parent->Rotation() * placement.Pos +
                                                             placement.Parent->Position());
    }

    engine::Handle<EffectInfo> chosen;
    // The search starts from the new effect's own priority and distance, so a busy copy that only
    // equals them isn't replaced.
    int32_t lowest = priority;
    for (engine::Handle<EffectInfo>& effect : m_effectContainers[id].EffectInfos) {
        if (!effect) effect = CreateEffect(id);
        if (!effect) return reference;
        if (!effect->GetObject().IsActiveInHierarchy()) {
            chosen = effect;
            break;
        }
        if (priorityEnable && effect->Priority() != lowest) {
            // With a new priority of 5 and busy copies of 5, 3 and 4, the first doesn't qualify by
            // priority, 3 is chosen and lowers the bar, and 4 is then skipped.
            if (effect->Priority() > lowest) continue;
            lowest = effect->Priority();
            chosen = effect;
        } else if (distanceEnable) {
            const float distance = Vector3f::Distance(camera, effect->GetObject().Position());
            // When only distance counts and the new effect is 10 units away, copies at 8, 15 and
            // 12 lead to the one at 15 being replaced.
            if (distance <= farthest) continue;
            farthest = distance;
            chosen = effect;
        }
    }
    return chosen ? chosen->Play(placement, priority, std::move(reference)) : reference;
}
