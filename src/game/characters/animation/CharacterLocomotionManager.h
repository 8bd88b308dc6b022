/*
 * Declares the shared store of animation data per character type, whose getters load on demand and
 * return references to cached objects, so callers don't own what they get.
 */
#pragma once

#include "game/battle/combat/ComboData.h"
#include "game/characters/animation/AnimationSystem.h"
#include "game/characters/animation/HitReactions.h"

/// The animation data of all character types, loaded on first use.
class CharacterLocomotionManager : public BX::Core::Singleton<CharacterLocomotionManager> {
public:
    const CharacterLocomotionDesc& GetLocomotionDesc(CharacterViewType charType);
    CharacterComboControllerDesc& GetComboControllerDesc(CharacterViewType charType);
    const AttacksInfo& GetAttacksInfo(CharacterViewType charType);
    PunchToHitInfo& GetPunchToHitInfo(CharacterViewType charType);
    static std::string GetAssetArchiveName(CharacterViewType charType);

private:
    // The values refer to separately created objects, so what a getter has returned keeps its
    // address when further types are added.
    template <class T> using Cache = BXDictionary<CharacterViewType, base::Ref<T>>;
    Cache<CharacterLocomotionDesc> m_locomotions;
    Cache<CharacterComboControllerDesc> m_comboControllers;
    Cache<AttacksInfo> m_attacksInfos;
    Cache<PunchToHitInfo> m_punchToHitInfos;
};
