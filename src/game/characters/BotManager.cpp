#include "game/characters/BotManager.h"

#include "game/balance/BalanceManager.h"

void BotManager::DeInit() {
    m_disabledInteractiveTypes.clear();
    m_disabledCharacterAbilities.clear();
    m_currentNurseryDesc = nullptr;
}

void BotManager::ModifyNurserySettings(base::Ref<const ZR_Core::BotNurseryBattleDesc> desc) {
    m_disabledCharacterAbilities.clear();
    m_currentNurseryDesc = std::move(desc);
    for (const auto& character : m_currentNurseryDesc->Characters) {
        const auto balance = ZR_Core::Managers::BalanceManager::Instance().GetCharacterBalance(character.CharacterType);
        if (!character.Ability1Enable) m_disabledCharacterAbilities.insert({balance->CharacterType, balance->Ability1});
        if (!character.Ability2Enable) m_disabledCharacterAbilities.insert({balance->CharacterType, balance->Ability2});
    }
}

BXList<CharacterViewType> BotManager::NurseryHeroes() const {
    BXList<CharacterViewType> heroes;
    if (!m_currentNurseryDesc) return heroes;
    for (const auto& character : m_currentNurseryDesc->Characters)
        for (int32_t i = 0; i < character.CharactersCount; i++) heroes.Add(character.CharacterType);
    return heroes;
}
