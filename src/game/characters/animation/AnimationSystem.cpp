/*
 * Answers lookups on one character type's animation system and fills its task descriptions. A task
 * is found by name, the relation of two tasks by their pair of IDs, with a default for pairs that
 * have no entry. The loaders set the character type first, since paths, tags and the placeholder
 * animation depend on it, then fill the task list, and add transits last, because a transit's ID
 * is computed from the final number of tasks. Unknown names are logged and yield a fallback value
 * instead of an exception.
 */
#include "game/characters/animation/AnimationSystem.h"

#include "base/Json.h"
#include "core/diagnostics/Assert.h"
#include "game/battle/IMainManager.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "game/characters/animation/DataFiles.h"
#include "game/characters/locomotion/CharacterLocomotion.h"
#include "game/data/util/TypeNames.h"
#include "logging/Logger.h"

using BX::Core::Assert, BX::Core::Logger;
using BX::Core::SingletonManual;

// ---- Tasks

std::string CharacterTaskDesc::ToString() const {
    return base::Json(base::Json::Object{{"m_id", m_id},
                                         {"m_canBreak", m_canBreak},
                                         {"m_loadingPolicy", base::EnumText(m_loadingPolicy)},
                                         {"m_name", m_name},
                                         {"m_tag", m_tag},
                                         {"m_type", base::EnumText(m_type)}})
        .ToString();
}

namespace {
// E::Number marks "none", so a text that parses to it is treated as unknown too. Assert::Throw
// only logs, so the return after it is reached.
template <class E> E ParseEnumName(std::string_view name, const char* enumName) {
    const std::optional<E> value = base::TryParseEnum<E>(name);
    if (value && *value != E::Number) return *value;
    Assert::Throw(base::Format("Unknown {0} name '{1}'!", enumName, name));
    return E::Number;
}
}
CharacterTaskDesc::Type CharacterTaskDesc::GetTaskTypeByName(std::string_view name) {
    return ParseEnumName<Type>(name, "CharacterTaskType");
}
CharacterTaskDesc::LoadingPolicy CharacterTaskDesc::GetLoadingPolicyByName(std::string_view name) {
    return ParseEnumName<LoadingPolicy>(name, "LoadingPolicy");
}

// ---- Relations

const TaskRelation& MatrixRelation::GetRelation(int32_t from, int32_t to) const {
    // The reference may be to the default relation shared by all pairs without an entry, so a
    // caller can't tell from it whether the pair has one of its own.
    const auto entry = m_relations.find(Key(from, to));
    return entry == m_relations.end() ? m_defaultRelation : entry->second;
}

// A new entry starts as a blend with the default damper, and an existing one is left as it is.
// References stay valid when further pairs are added, because unordered_map doesn't move its
// elements.
TaskRelation& MatrixRelation::GetOrAddRelation(int32_t from, int32_t to) {
    return m_relations.try_emplace(Key(from, to), GetDefaultDamper()).first->second;
}

TaskRelation& MatrixRelation::AddRelation(int32_t from, int32_t to) {
    const auto [entry, isNew] = m_relations.try_emplace(Key(from, to), GetDefaultDamper());
    if (!isNew) throw base::ArgumentException(base::Format("Tasks {0} and {1} already have a relation.", from, to));
    return entry->second;
}

float MatrixRelation::GetDamper(int32_t from, int32_t to) const {
    // The ID of a transit is the number of tasks plus the IDs of the two tasks that it connects.
    const bool isLeaving = from > m_numTasks, isEntering = !isLeaving && to > m_numTasks;
    // Undoes the sum made in AddTransit. With 10 tasks, the transit from 3 to 5 has ID 18:
    // GetDamper(18, 5) gets from = 18 - (5 + 10) = 3, and GetDamper(3, 18) gets to = 18 - (3 + 10)
    // = 5. This holds only if the plain ID is an end of that same transit.
    if (isLeaving) from -= to + m_numTasks;
    if (isEntering) to -= from + m_numTasks;
    const TaskRelation& relation = GetRelation(from, to);
    if (!relation.IsTransit()) return relation.GetBlend().m_damper;
    if (isLeaving) return relation.GetTransitSet().m_damperEnd;
    // Two plain tasks that are connected by a transit have no blend time of their own, so they get
    // the default.
    return isEntering ? relation.GetTransitSet().m_damperBegin : GetDefaultDamper();
}

// ---- Animation system

std::string CharacterLocomotionDesc::GetAnimationSystemBinPath() const {
    return DataFiles::PathOf(m_type, "animation_system.bytes");
}
std::string CharacterLocomotionDesc::GetAnimationSystemXmlPath() const {
    return DataFiles::XmlPathOf(m_type, "animation_system.xml");
}
std::string CharacterLocomotionDesc::NotUsedAnimation() const {
    // The result ends in "not_used", so a placeholder name that was saved to a file is recognised
    // by SetAnimations and mapped to the placeholder again.
    return ZR_Core::Utils::ToLowerInvariantWithUnderscores(base::EnumText(m_type)) + "_not_used";
}
void CharacterLocomotionDesc::Log(const std::string& message) { Logger::Log(message); }

base::Ptr<const CharacterTaskDesc> CharacterLocomotionDesc::GetTaskByName(std::string_view name) const {
    // If two tasks share a name, the one with the lower index is found.
    for (const base::Ref<CharacterTaskDesc>& task : m_tasks)
        if (task->m_name == name) return task;
    // An old text: there is no search by hash code.
    Assert::Throw(base::Format("Unknown task name '{0}' in animation system '{1}'. Try by HashCode", name, m_type));
    return nullptr;
}
int32_t CharacterLocomotionDesc::GetTaskIDByName(std::string_view name) const {
    const base::Ptr<const CharacterTaskDesc> task = GetTaskByName(name);
    return task ? task->m_id : -1;
}

int32_t CharacterLocomotionDesc::GetTagByName(std::string_view tagName) const {
    if (IsPlayerAI(m_type) || IsNPC(m_type)) return CharacterLocomotionHuman::GetTagByName(tagName);
    Assert::Throw(base::Format("Unknown CharacterType '{0}'!", m_type));
    return 0;
}

void CharacterLocomotionDesc::InitAssetArchive() {
    const auto manager = SingletonManual<IMainManager>::Instance();
    const auto streaming = SingletonManual<ZR_Core::IStreaminManager>::Instance(); // null if nothing is displayed
    // In all other cases m_assetArchive keeps its value, so GetAssetArchive can return null.
    if (manager && !manager->IsHost() && streaming)
        m_assetArchive =
            streaming->GetAssetArchive(CharacterLocomotionManager::GetAssetArchiveName(m_type), /*autoCreate*/ true);
}

/// An animation's arrow is its movement.
void CharacterLocomotionDesc::SetAnimations(CharacterTaskDesc& desc, BXList<std::string> paths) const {
    // The loop variable is a reference, so a replaced placeholder is also what the markers are
    // initialised with below.
    for (std::string& path : paths) {
        if (path.ends_with("not_used")) path = NotUsedAnimation(); // each character type has its own placeholder
        // The arrow is looked up by the bare animation name: "a/b/run" gives "run_Arrow". Without
        // a slash, rfind returns npos, and npos + 1 wraps to 0, which keeps the whole name.
        desc.m_arrows.Add(SingletonManual<ICharacterArrowManager>::Instance()->GetCharArrow(
            path.substr(path.rfind('/') + 1) + CharArrowSuffix));
    }
    if (!paths.empty()) desc.m_markers.Init(paths[0]);
}

base::Ref<CharacterTaskTransitDesc> CharacterLocomotionDesc::AddTransit(int32_t from, int32_t to, int32_t zone,
                                                                        BXList<std::string> paths) {
    const auto desc = base::Make<CharacterTaskTransitDesc>();
    desc->m_fromId = from;
    desc->m_toId = to;
    // The sum is the same for each transit between these two tasks, in either direction, so it
    // doesn't identify a single transit. TransitCached therefore refers to one by its index in
    // m_transitTasks.
    desc->m_id = m_tasks.Count() + from + to;
    desc->m_type = CharacterTaskDesc::Type::Transit;
    desc->m_name = base::Format("Transit {0}: \"{1}\"->\"{2}\"", zone, m_tasks[from]->m_name, m_tasks[to]->m_name);
    SetAnimations(*desc, std::move(paths));
    return m_transitTasks.Add(desc);
}
