#pragma once

#include "base/Object.h"
#include "game/battle/BattleKinds.h"
#include "game/data/balance/Bots.h"
#include "game/data/kinds/EffectGroups.h"

#include <set>

/// Restrictions for the bots of a battle that make it easier for new players to win.
class BotManager : public base::Object {
public:
    void Init() {}
    void Tick() {}
    void DeInit();

    void DisableInteractiveTargeting(InteractiveType type) { m_disabledInteractiveTypes.insert(type); }
    bool IsInteractionAllowed(InteractiveType type) const { return !m_disabledInteractiveTypes.contains(type); }

    /// Applies the rules for one of a player's first battles.
    void ModifyNurserySettings(base::Ref<const ZR_Core::BotNurseryBattleDesc> desc);
    /// If this is one of a player's first battles, applies its rules and returns the characters that each bot gets.
    /// Otherwise, returns an empty list.
    BXList<CharacterViewType> BeginNurseryBattle(int64_t battlesBefore);
    bool IsGlyphUsageAllowed() const { return !m_currentNurseryDesc; }
    bool IsAbilityUsageAllowed(CharacterViewType character, CharacterEffectType ability) const {
        return !m_disabledCharacterAbilities.contains({character, ability});
    }

private:
    std::set<InteractiveType> m_disabledInteractiveTypes;
    std::set<std::pair<CharacterViewType, CharacterEffectType>> m_disabledCharacterAbilities;
    base::Ref<const ZR_Core::BotNurseryBattleDesc> m_currentNurseryDesc;
};
