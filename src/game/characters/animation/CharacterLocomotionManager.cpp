/*
 * Loads animation data once per character type and hands out references to the cached objects. The
 * getters first map the requested type to the one whose data it shares, then FindOrLoad looks that
 * type up or loads it. GetAssetArchiveName just builds a path and touches no cache.
 */
#include "game/characters/animation/CharacterLocomotionManager.h"

#include "base/Text.h"

namespace {
/// Failed loads aren't cached, so the next request tries again.
template <class T, class Load>
T& FindOrLoad(BXDictionary<CharacterViewType, base::Ref<T>>& cache, CharacterViewType type, Load load) {
    if (const base::Ref<T>* cached = cache.Find(type)) return **cached;
    const auto loaded = base::Make<T>();
    // Runs before the object enters the cache, so a load that throws leaves no half-filled entry.
    load(*loaded);
    return *cache.Add(type, loaded);
}
}

const CharacterLocomotionDesc& CharacterLocomotionManager::GetLocomotionDesc(CharacterViewType charType) {
    const CharacterViewType type = BaseType(charType);
    return FindOrLoad(m_locomotions, type, [type](CharacterLocomotionDesc& desc) { desc.InitFromBin(type); });
}

// Characters with the same base type share this object, so a change through the reference affects
// them all.
CharacterComboControllerDesc& CharacterLocomotionManager::GetComboControllerDesc(CharacterViewType charType) {
    const CharacterViewType type = BaseType(charType);
    return FindOrLoad(m_comboControllers, type, [type](CharacterComboControllerDesc& desc) { desc.Init(type); });
}

const AttacksInfo& CharacterLocomotionManager::GetAttacksInfo(CharacterViewType charType) {
    // Guardians and the priest share the swordsman's attacks, whatever BaseType would return for
    // them.
    const bool isLikeSwordsman = IsGuardian(charType) || charType == CharacterViewType::Priest;
    const CharacterViewType type = isLikeSwordsman ? CharacterViewType::Swordsman : BaseType(charType);
    return FindOrLoad(m_attacksInfos, type, [type](AttacksInfo& info) { info.InitFromBin(type); });
}

PunchToHitInfo& CharacterLocomotionManager::GetPunchToHitInfo(CharacterViewType charType) {
    // All heroes and NPCs react to hits like the swordsman.
    const CharacterViewType type = IsPlayerAI(charType) || IsNPC(charType) ? CharacterViewType::Swordsman : charType;
    // BaseType isn't applied here, so the remaining types are cached under their own value.
    return FindOrLoad(m_punchToHitInfos, type, [type](PunchToHitInfo& info) { info.Init(type); });
}

std::string CharacterLocomotionManager::GetAssetArchiveName(CharacterViewType charType) {
    const bool isLikeSwordsman = charType == CharacterViewType::Weylin || charType == CharacterViewType::Fergus;
    return "/animation/imported/in-game/main_characters/" +
           base::ToLower(base::EnumText(isLikeSwordsman ? CharacterViewType::Swordsman : charType));
}
