/*
 * Keeps the handicaps of the bots in a battle and fills them from the settings for a new player's
 * first battles. BeginNurseryBattle picks the settings by the number of battles played and hands
 * them to ModifyNurserySettings, which turns them into a set of forbidden pairs of character and
 * ability. The stored description also bans glyphs for as long as it is set, so DeInit has to
 * clear it.
 */
#include "game/characters/BotManager.h"

#include "game/balance/BalanceManager.h"

void BotManager::DeInit() {
    m_disabledInteractiveTypes.clear();
    m_disabledCharacterAbilities.clear();
    m_currentNurseryDesc = nullptr;
}

// ---- Nursery battles: the first battles of a new player, with easier bots

void BotManager::ModifyNurserySettings(base::Ref<const ZR_Core::BotNurseryBattleDesc> desc) {
    // Ability bans are replaced as a whole here, while disabled interactive types stay until
    // DeInit.
    m_disabledCharacterAbilities.clear();
    m_currentNurseryDesc = std::move(desc);
    for (const auto& character : m_currentNurseryDesc->Characters) {
        const auto balance = ZR_Core::Managers::BalanceManager::Instance().GetCharacterBalance(character.CharacterType);
        if (!character.Ability1Enable) m_disabledCharacterAbilities.insert({balance->CharacterType, balance->Ability1});
        if (!character.Ability2Enable) m_disabledCharacterAbilities.insert({balance->CharacterType, balance->Ability2});
    }
}

BXList<CharacterViewType> BotManager::BeginNurseryBattle(int64_t battlesBefore) {
    const auto& battles = ZR_Core::Managers::BalanceManager::Instance().NurseryBattleSettings;
    BXList<CharacterViewType> heroes;
    // The count is a zero-based index: with 3 configured battles, 0 to 2 can match, and 3 gives an
    // empty list.
    if (battlesBefore < 0 || battlesBefore >= battles.Count() || !battles[int32_t(battlesBefore)]) return heroes;
    ModifyNurserySettings(battles[int32_t(battlesBefore)]);
    for (const auto& character : m_currentNurseryDesc->Characters)
        for (int32_t i = 0; i < character.CharactersCount; i++) heroes.Add(character.CharacterType);
    return heroes;
}
