/*
 * Declares the rows that the hero panels put into their scroll lists, one class per kind of
 * content. A list creates a row from a template and then calls its setter once to fill it. The
 * rows for active and passive abilities derive from a common base, which owns the name and
 * description, so that both are filled in the same way.
 */
#pragma once

#include "engine/ui/Image.h"
#include "game/battle/world/Drakar.h"
#include "game/data/balance/Characters.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/texts/ZRText.h"

// Rows of the lists about a hero.

class BattleCharacterNameScrollItem final : public ZRScrollListItem {
public:
    // Reads the hero's name, type and level once; a later change of level isn't followed.
    void SetCharacter(const DrakarCharacter& character);
    RECORD(BattleCharacterNameScrollItem)

private:
    // m_level gets the same colour as m_levelIcon.
    engine::Handle<ZRText> m_name, m_level, m_type;
    engine::Handle<engine::Image> m_levelIcon;
};

class BattleCharacterStatScrollItem final : public ZRScrollListItem {
public:
    // Takes finished texts: translating, rounding and adding units are the caller's work.
    void SetStat(const std::string& name, const std::string& value);
    RECORD(BattleCharacterStatScrollItem)

private:
    engine::Handle<ZRText> m_statName, m_statValue;
};

class BattleCharacterGlyphScrollItem final : public ZRScrollListItem {
public:
    void SetGlyph(CharacterEffectType type, int32_t level);
    RECORD(BattleCharacterGlyphScrollItem)

private:
    // The first shows the glyph itself, the second the stone for its kind of activity.
    engine::Handle<engine::Image> m_icon, m_typeIcon;
    engine::Handle<ZRText> m_name, m_description;
};

/// An ability of a hero.
class BattleCharacterAbilityBaseBehaviour : public ZRScrollListItem {
public:
    // For cases where only the type is known: the description then lacks the effect's values.
    void SetCharacterEffectType(CharacterEffectType type);
    RECORD(BattleCharacterAbilityBaseBehaviour)

protected:
    /// Also fills in the effect's values in the description.
    void SetEffect(const ZR_Core::EffectBalanceDesc& effect, CharacterEffectType type);

private:
    // Private, so derived rows change them only through the two setters above, which keep name and
    // description in step.
    engine::Handle<ZRText> m_name, m_description;
};

class BattleCharacterAbilityScrollItem final : public BattleCharacterAbilityBaseBehaviour {
public:
    // The type, the texts and the icon all come from the ability; isSecond affects only the
    // additional sprite.
    void SetAbility(const ZR_Core::AbilityDesc& ability, bool isSecond = false);
    RECORD(BattleCharacterAbilityScrollItem)

private:
    engine::Handle<engine::Image> m_icon;
    engine::Handle<engine::SceneObject> m_secondAbilitySprite; // may be null
};

class BattleCharacterPassiveAbilityScrollItem final : public BattleCharacterAbilityBaseBehaviour {
public:
    // The type is taken from the effect itself, so the name and the values can't belong to
    // different effects. EffectDesc must not be null.
    void SetDesc(const ZR_Core::PassiveAbilityDesc& ability) {
        SetEffect(*ability.EffectDesc, ability.EffectDesc->CharacterEffectType);
    }
    RECORD(BattleCharacterPassiveAbilityScrollItem)
};
