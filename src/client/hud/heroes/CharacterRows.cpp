/*
 * Fills the rows of the hero lists from game data: texts come from the text providers, sprites
 * from asset paths. Each setter writes its row's fields directly and keeps no reference to its
 * source, so a row changes only when its setter is called again. The ability rows share one path,
 * in which the base sets the name and description and the derived row adds its pictures.
 */
#include "client/hud/heroes/CharacterRows.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "ui/manager/UIManager.h"

DESCRIBE(BattleCharacterNameScrollItem, Base<ZRScrollListItem>, m_name, m_level, m_type, m_levelIcon)
DESCRIBE(BattleCharacterStatScrollItem, Base<ZRScrollListItem>, m_statName, m_statValue)
DESCRIBE(BattleCharacterGlyphScrollItem, Base<ZRScrollListItem>, m_icon, m_typeIcon, m_name, m_description)
DESCRIBE(BattleCharacterAbilityBaseBehaviour, Base<ZRScrollListItem>, m_name, m_description)
DESCRIBE(BattleCharacterAbilityScrollItem, Base<BattleCharacterAbilityBaseBehaviour>, m_icon, m_secondAbilitySprite)
DESCRIBE(BattleCharacterPassiveAbilityScrollItem, Base<BattleCharacterAbilityBaseBehaviour>)

void BattleCharacterNameScrollItem::SetCharacter(const DrakarCharacter& character) {
    m_name->SetText(TextProvider::GetCharacterName(character.Desc));
    m_type->SetText(TextProvider::Get(character.Type()));
    m_level->SetText(base::ToText(character.Level()));
    // The colour depends on two levels, the hero's and the local player's, so the same hero can
    // look different to two players. This needs a running session.
    const engine::Color color = UIManager::Instance().ColorSettings().GetCharacterLevel(
        character.Level(), GameProgram().Session()->LocalPlayerGameplayInfo().DrakarLevel);
    m_level->SetStyleColor(color);
    // The icon takes the colour of the number, so the two must be set together.
    m_levelIcon->Color = color;
}

void BattleCharacterStatScrollItem::SetStat(const std::string& name, const std::string& value) {
    m_statName->SetText(name);
    m_statValue->SetText(value);
}

void BattleCharacterGlyphScrollItem::SetGlyph(CharacterEffectType type, int32_t level) {
    // The asset path takes a plain number, hence the cast; the stone below depends on the glyph's
    // activity and not on its exact type.
    SetSprite(m_icon, AssetPathProvider::GlyphIcon(int32_t(type)));
    SetSprite(m_typeIcon, AssetPathProvider::GlyphStone(ToGlyphActivity(type)));
    const std::string name = TextProvider::Get(ProductType::Glyph, type);
    m_name->SetText(name);
    // The name is used twice: as the row's title and as the first argument of the description,
    // before the text for the level.
    m_description->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_glyph_description_in_battle"), name,
                                                     TextProvider::GetGlyphLevelDescription(type, level)));
}

void BattleCharacterAbilityBaseBehaviour::SetCharacterEffectType(CharacterEffectType type) {
    m_name->SetText(TextProvider::Get(type));
    // This is the raw description, without the values of a concrete effect; SetEffect replaces it
    // when the values are known.
    m_description->SetText(TextProvider::GetDescription(type));
}

void BattleCharacterAbilityBaseBehaviour::SetEffect(const ZR_Core::EffectBalanceDesc& effect,
                                                    CharacterEffectType type) {
    // Sets the name, and a description that the next line overwrites, so this call has to come
    // first.
    SetCharacterEffectType(type);
    m_description->SetText(TextProvider::ProcessCharacterEffectDesc(TextProvider::GetDescription(type), effect));
}

void BattleCharacterAbilityScrollItem::SetAbility(const ZR_Core::AbilityDesc& ability, bool isSecond) {
    SetEffect(*ability.Effect, ability.AbilityType());
    SetSprite(m_icon, AssetPathProvider::CharacterEffect(ability.AbilityType()));
    // Called with false too, so a sprite that is visible in the template gets hidden for a first
    // ability.
    if (m_secondAbilitySprite) m_secondAbilitySprite->SetActive(isSecond);
}
