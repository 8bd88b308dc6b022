/*
 * Chooses colours that depend on more than a single key. For an item, uniqueness comes before the
 * quality of its material; for a character's level, the BalanceManager is asked whether it can
 * rise.
 */
#include "app/texts/ColorSettings.h"

#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/EquipmentRecords.h"

namespace ZR_Client::UI::Common {

DESCRIBE(ColorSettings, m_taskColors, m_runeColors, m_materialColors, m_cardColors, m_replaceStateColors,
         m_blinkingColorFrom, m_blinkingColorTo, m_healthIncreased, m_healthDecreased, m_enoughMoney, m_noEnoughMoney,
         m_errorField, m_canIncreaseCharacterLevel, m_cannotIncreaseCharacterLevel, m_activeGlyph, m_passiveGlyph,
         m_characterEffect, m_characterEffectTrigger, m_blockedEffect, m_absorbedEffect, m_offerCostRealColor,
         m_offerCostDecreasedColor, m_contextMenuButtonActive, m_contextMenuButtonInactive,
         m_battleAbilityPulsationColor, m_canJoinToChallengeDescriptionColor, m_cannotJoinToChallengeDescriptionColor,
         _premiumProgressValorColor, _progressValorColor, _characterValorProgressCapColor, _levelUpColor,
         _chatModeratorColor, _uniqueItemColor, _notUniqueItemColor, _inactiveRewardColor, _activeRewardColor)

engine::Color ColorSettings::GetMaterialColor(const ZR_Core::EquipmentItemDesc& item) const {
    // The material of a unique item is ignored. Other items get the colour of their main material,
    // or black if it has none.
    return item.IsUnique ? _uniqueItemColor : GetMaterialColor(item.MainMaterial);
}
engine::Color ColorSettings::GetBackgroundEquipmentColor(const ZR_Core::EquipmentItemDesc& item) const {
    return item.IsUnique ? _uniqueItemColor : _notUniqueItemColor;
}

engine::Color ColorSettings::GetCharacterLevel(int32_t characterLevel, int32_t drakkarLevel) const {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    // The maximum level counts as good: a character who can't rise any further gets the same
    // colour as one who can rise now. The other colour is for characters held back below the
    // maximum.
    return balance.IsCharacterMaxLevel(characterLevel, drakkarLevel) ||
                   balance.CanCharacterIncreaseLevel(characterLevel, drakkarLevel)
               ? m_canIncreaseCharacterLevel
               : m_cannotIncreaseCharacterLevel;
}

}
