/*
 * Fills the panels that describe one hero: a model that can be turned by swiping, a list of stats,
 * and a list of abilities. SetCharacter is the entry point of all three. The lists clear
 * themselves and build their rows again from the hero and the balance, so they show the values of
 * that moment. The model panel instead keeps the hero and listens to its state, and its Tick
 * aligns and turns the model through a camera that exists from OnInit to OnDeInit.
 */
#include "client/hud/heroes/CharacterInfoPanels.h"

#include "app/texts/LocalizedMembers.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/hud/heroes/CharacterRows.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "game/effects/formulas/CharacterDescCalculators.h"
#include "ui/touch/Control.h"

using ZR_Core::Managers::BalanceManager;

// The camera instance, the swipe state and the current hero are not listed, because OnInit, Tick
// and SetCharacter set them while the panel runs.
DESCRIBE(BattleCharacter3dViewSubpanel, Base<UIBehaviourBase>, m_characterCamera, m_deadCharacterBackground)
DESCRIBE(CharacterListSubpanel, Base<UIBehaviourBase>, m_scrollList, m_statItem)
DESCRIBE(BattleCharacterStatsSubpanel, Base<CharacterListSubpanel>, m_nameItem, m_glyphItem, m_separatorItem)
DESCRIBE(BattleCharacterAbilitiesSubpanel, Base<CharacterListSubpanel>, m_abilityItem, m_abilitiesSeparatorItem,
         m_statsSeparatorItem)

// ---- The hero's model

void BattleCharacter3dViewSubpanel::OnInit() {
    // The template itself stays untouched: the panel works with its own instance, which OnDeInit
    // has to destroy. SetCharacter and Hide use the instance without a check, so they need OnInit
    // to have run.
    m_characterCameraComponent = engine::Instantiate(*m_characterCamera).Get<CameraVillageCharacter>();
    m_characterCameraComponent->GetObject().SetActive(false);
    // Storing the start position here makes the first delta of a swipe count from the press and
    // not from the end of the previous swipe, which would make the model jump.
    m_subscriptions.Add(Control()->EventDown, [this] {
        m_isSwipeActive = true;
        m_lastSwipePositionX = Control()->Touch.ScreenPosition.X;
    });
    m_subscriptions.Add(Control()->EventRelease, [this] { m_isSwipeActive = false; });
}

// The events go first, so that ShowDeathState can't run once the hero is null. The null hero also
// makes Tick return before it touches the camera.
void BattleCharacter3dViewSubpanel::OnDeInit() {
    m_characterEvents.Clear();
    m_character = nullptr;
    // The exchange empties the handle before the camera is destroyed, so a second call finds null
    // and skips this block.
    if (const auto camera = std::exchange(m_characterCameraComponent, nullptr)) {
        camera->RemoveCharacter(PanelSide::Right);
        engine::Destroy(camera->GetObject());
    }
}

void BattleCharacter3dViewSubpanel::Tick() {
    // Without a hero there is no model to align or turn, and a hidden panel leaves the camera
    // alone.
    if (!m_character || !GetObject().IsActiveInHierarchy()) return;
    m_characterCameraComponent->AlignWith(*this, PanelSide::Right);
    if (m_isSwipeActive) {
        const float x = Control()->Touch.ScreenPosition.X;
        // The exchange returns the old position while storing the new one, so the delta covers
        // just the movement since the last frame: from 100 to 130 it is 30, and it is 0 if the
        // finger rests.
        RotateCharacter(x - std::exchange(m_lastSwipePositionX, x));
    } else if (m_characterCameraComponent->IsInertiaRemaining(PanelSide::Right)) {
        // Inertia is applied only after the release; during a swipe the model follows the finger
        // alone.
        m_characterCameraComponent->RotateCharacterInertially(PanelSide::Right);
    }
}

void BattleCharacter3dViewSubpanel::RotateCharacter(float delta) {
    m_characterCameraComponent->RotateCharacter(delta, PanelSide::Right);
}

void BattleCharacter3dViewSubpanel::SetCharacter(DrakarCharacter& character) {
    // Drops the subscription to the previous hero, whose death would otherwise still call
    // ShowDeathState for the new one.
    m_characterEvents.Clear();
    m_character = &character;
    m_characterEvents.Add(character.EventStateChanged, [this](DrakarCharacterState) { ShowDeathState(); });
    m_characterCameraComponent->PlaceCharacter(ToCharacterType(character.Type()), PanelSide::Right,
                                               WeaponLooks::ForItems(&character.RightWeapon, &character.LeftWeapon));
    // The event reports changes only, so a hero that is already dead needs this direct call.
    ShowDeathState();
}

void BattleCharacter3dViewSubpanel::ShowDeathState() {
    // Needs a hero: it is called from SetCharacter after the assignment, and from the subscription
    // that is cleared before the hero is.
    m_deadCharacterBackground->SetActive(m_character->State() == DrakarCharacterState::Dead);
}

void BattleCharacter3dViewSubpanel::Show() { GetObject().SetActive(true); }
void BattleCharacter3dViewSubpanel::Hide() {
    // The camera is an object of its own, so it and its models are switched off separately from
    // the panel.
    m_characterCameraComponent->DeactivateAllCharacterModel();
    m_characterCameraComponent->GetObject().SetActive(false);
    GetObject().SetActive(false);
}

// ---- Lists

void CharacterListSubpanel::AddStat(const std::string& name, const std::string& value) {
    // Captures copies of both strings, so the row's setup doesn't depend on the caller's
    // temporaries.
    m_scrollList->AddItems<BattleCharacterStatScrollItem>(
        *m_statItem, 1, [=](BattleCharacterStatScrollItem& row) { row.SetStat(name, value); });
}
void CharacterListSubpanel::AddSeparator(const base::Ref<engine::SceneObject>& separator) {
    m_scrollList->AddItems<ZRScrollListItem>(*separator, 1, {});
}

void BattleCharacterStatsSubpanel::SetCharacter(DrakarCharacter& character) {
    // The same list serves hero after hero, so the old rows must go before new ones are added.
    m_scrollList->Clear();
    m_scrollList->AddItems<BattleCharacterNameScrollItem>(
        *m_nameItem, 1, [&character](BattleCharacterNameScrollItem& row) { row.SetCharacter(character); });
    AddSeparator(m_separatorItem);
    // Puts the formatted number into the translated format and closes the row with a separator, so
    // each stat added this way ends with a line.
    const auto add = [this](const std::string& name, std::string_view format, float value) {
        const std::string number = ZR_Client::Utils::StringUtils::FormatNumberByDigitNumber3(value, 1);
        AddStat(name, StringExt::SetMessageArgs(StringExt::Translate(format), number));
        AddSeparator(m_separatorItem);
    };
    // Truncation drops the fraction instead of rounding: 1234.9 becomes 1234, so the panel never
    // shows more health than the hero has.
    add(StringExt::Translate("lbl_health"), "unit_points", std::trunc(character.HealthCalculator->TotalHealth()));
    add(StringExt::Translate("lbl_damage"), "unit_points", std::trunc(character.DamageCalculator->TotalDamage()));
    const IAbilitiesCalculator& abilities = *character.AbilitiesCalculator;
    // The super ability comes before the ordinary one. A null stat means there is no main
    // attribute to show, and its row and separator are both left out.
    for (const auto& [stat, value] :
         {std::pair(abilities.SuperAbilityLocalizableInfoMember(), abilities.SuperAbilityMainAttributeWithBonus()),
          std::pair(abilities.AbilityLocalizableInfoMember(), abilities.AbilityMainAttributeWithBonus())})
        if (stat) add(LocalizeMember(*stat).LocalizedName, stat->Attribute.ValueLocalizationString, value);
    AddGlyph(character);
}

/// Adds the first glyph that the hero has.
void BattleCharacterStatsSubpanel::AddGlyph(const DrakarCharacter& character) {
    // A weapon in a slot that this type of hero doesn't have is passed as null below, so its
    // glyphs are not considered.
    const auto hasSlot = [&](CharacterSlotType slot) {
        return BalanceManager::Instance().IsCharacterHasWeaponSlot(character.Type(), slot);
    };
    // The order decides which glyph wins: left weapon, right weapon, chest, helmet. If the left
    // weapon has only NoEffect slots and both chest and helmet have a glyph, the chest's one is
    // shown.
    for (const auto* item : {hasSlot(CharacterSlotType::LeftWeapon) ? &character.LeftWeapon : nullptr,
                             hasSlot(CharacterSlotType::RightWeapon) ? &character.RightWeapon : nullptr,
                             &character.Chest, &character.Helmet}) {
        const auto* slot =
            item ? item->GlyphSlots.Find([](const auto& slot) { return slot->GlyphType != NoEffect; }) : nullptr;
        if (!slot) continue;
        m_scrollList->AddItems<BattleCharacterGlyphScrollItem>(
            *m_glyphItem, 1,
            [glyph = *slot](BattleCharacterGlyphScrollItem& row) { row.SetGlyph(glyph->GlyphType, glyph->Level); });
        // Returning here limits the list to one glyph. A hero without glyphs gets neither the row
        // nor the separator.
        return AddSeparator(m_separatorItem);
    }
}

void BattleCharacterAbilitiesSubpanel::SetCharacter(DrakarCharacter& character) {
    m_scrollList->Clear();
    const auto balance = BalanceManager::Instance().GetCharacterBalance(character.Type());
    // Each ability has its own level in the hero's description, so the two levels must not be
    // swapped.
    AddAbility(balance->Ability1, character.Desc.Ability1Level);
    AddSeparator(m_abilitiesSeparatorItem);
    AddAbility(balance->Ability2, character.Desc.Ability2Level);
}

// Adds the ability's row, its stats with a separator after each, and the cooldown last. The
// cooldown has no separator, since SetCharacter puts the larger division between the abilities
// there.
void BattleCharacterAbilitiesSubpanel::AddAbility(CharacterEffectType type, int32_t level) {
    const auto ability = BalanceManager::Instance().GetAbility(type, level);
    m_scrollList->AddItems<BattleCharacterAbilityScrollItem>(
        *m_abilityItem, 1, [ability](BattleCharacterAbilityScrollItem& row) { row.SetAbility(*ability); });
    auto stats = GetLocalizedMembers(ability->Effect->AsRecord());
    for (const auto& stat : CleanupList(stats)) { // CleanupList removes stats with the value 0
        AddStat(stat.LocalizedName, stat.LocalizedValue);
        AddSeparator(m_statsSeparatorItem);
    }
    // The cooldown belongs to the ability and not to its effect, so it isn't among the members
    // listed above and is added by hand.
    AddStat(
        StringExt::Translate("ab_stat_Cooldown"),
        StringExt::SetMessageArgs(StringExt::Translate("unit_seconds"),
                                  ZR_Client::Utils::StringUtils::FormatNumberByDigitNumber(ability->Cooldown, 3, 1)));
}
