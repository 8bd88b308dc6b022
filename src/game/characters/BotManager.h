#pragma once

#include "base/Object.h"
#include "game/battle/BattleKinds.h"
#include "game/data/balance/Bots.h"
#include "game/data/kinds/EffectGroups.h"

#include <set>

/// What the bots of one battle must leave alone, so that new players can win.
class BotManager : public base::Object {
public:
    void Init() {}
    void Tick() {}
    void DeInit();

    void DisableInteractiveTargeting(InteractiveType type) { m_disabledInteractiveTypes.insert(type); }
    bool IsInteractionAllowed(InteractiveType type) const { return !m_disabledInteractiveTypes.contains(type); }

    /// The rules for the bots of one of a player's first battles.
    void ModifyNurserySettings(base::Ref<const ZR_Core::BotNurseryBattleDesc> desc);
    /// Takes those that fit who has fought so many. Gives the heroes of each bot, or none when these are past.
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
