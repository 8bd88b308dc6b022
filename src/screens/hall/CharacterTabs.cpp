/*
 * Fills the scroll lists of the hero screens: one tab lists a hero's abilities with their stats,
 * the others show comics episodes and the text that goes with them. The abilities tab rebuilds its
 * whole list in SetCharacter, and calls it again when the shown hero of the player changes. The
 * information tab takes either one premium character or all missing ones, and both ways meet in
 * ShowBundle. The history tab fills its list once its panel has appeared and empties it when the
 * panel starts to hide.
 */
#include "screens/hall/CharacterTabs.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/LocalizedMembers.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/hud/heroes/CharacterRows.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/resources/Resources.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/ComicsEpisode.h"
#include "screens/shared/Labels.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"

DESCRIBE(HeroIntroduction, Base<ZRScrollListItem>, m_picture, m_description)
DESCRIBE(GreatHallCharacterAbilitiesTab, Base<UITabBehaviour>, m_scrollList, _introductionPrototype, _statItemPrototype,
         _passiveAbilityItemPrototype, _abilityItemPrototype, _abilitiesSeparatorItemPrototype,
         _statsSeparatorItemPrototype)
DESCRIBE(CharacterInfoTab, Base<UITabBehaviour>, _title, _header, _scrollList, _descriptionScrollItemTemplate)
DESCRIBE(CharactersHistoryTab, Base<UIBehaviourBase>, m_numberOfEpisodes, m_scrollList)

// ---- Abilities

std::string HeroIntroduction::GetDescription(CharacterType type) {
    // The text key is the type's enum name in lower case with a suffix, so a type named Abc would
    // use "abc_desc". Renaming an enumerator therefore also means renaming its text.
    return StringExt::Translate(base::ToLower(base::EnumText(type)) + "_desc");
}

void HeroIntroduction::SetHero(CharacterType type) {
    SetSprite(m_picture, AssetPathProvider::CharacterBigIcon(type));
    m_description->SetText(GetDescription(type));
}

void GreatHallCharacterAbilitiesTab::OnInit() {
    UITabBehaviour::OnInit();
    SubscribeToPanel();
}

void GreatHallCharacterAbilitiesTab::OnAppearStart() {
    auto& arsenal = Village().Arsenal();
    const auto refresh = [this, &arsenal](int32_t changedHero) {
        // Other heroes may change while this one is shown, so their events are ignored. The hero
        // is looked up again by its ID, which gives the redraw its current state.
        if (changedHero == m_ownHeroId) SetCharacter(*arsenal.Characters()[changedHero]);
    };
    m_shownSubscriptions.Add(arsenal.EventCharacterLevelIncreased,
                             [=](const auto& hero, const auto&) { refresh(hero.DBID); });
    m_shownSubscriptions.Add(arsenal.EventCharacterResetProgress,
                             [=](const auto& hero, int32_t) { refresh(hero.DBID); });
    m_shownSubscriptions.Add(arsenal.EventCharacterLevelRethrowDice,
                             [=](const auto& result) { refresh(result.RethrowLevelUp.CharacterID); });
}

void GreatHallCharacterAbilitiesTab::SetCharacter(const ZR_Core::ICharacterInfo& hero,
                                                  const PlayerHeroes* otherPlayer) {
    // Zero marks a hero that the player doesn't own or that belongs to another player, so that
    // arsenal events don't replace it with one of the player's own.
    m_ownHeroId = hero.Character && !otherPlayer ? hero.Character->DBID : 0;
    // Must come before the abilities are added, because AddAbility reads its main stat and
    // cooldown from these figures.
    m_heroStats.Refresh(hero, otherPlayer, /*usesLocalFigurehead*/ true);
    const auto balance = Balance().GetCharacterBalance(ToCharacterViewType(hero.CharacterType()));
    const auto abilityAt = [&](CharacterEffectType type, int32_t ZR_Core::CharacterDesc::*level) {
        // A hero without a character record is shown with abilities of level 1.
        return Balance().GetAbility(type, hero.Character ? hero.Character->*level : 1);
    };
    m_scrollList->Clear();
    m_scrollList->AddItems<HeroIntroduction>(*_introductionPrototype, 1,
                                             [type = hero.CharacterType()](auto& row) { row.SetHero(type); });
    // Each passive brings its own separator, and one more stands between the two abilities. Two
    // passives give: passive, separator, passive, separator, first ability, separator, second
    // ability.
    for (const auto& passive : balance->Passives) {
        AddPassive(passive);
        AddSeparator(_abilitiesSeparatorItemPrototype);
    }
    AddAbility(*abilityAt(balance->Ability1, &ZR_Core::CharacterDesc::Ability1Level), /*isSecond*/ false);
    AddSeparator(_abilitiesSeparatorItemPrototype);
    AddAbility(*abilityAt(balance->Ability2, &ZR_Core::CharacterDesc::Ability2Level), /*isSecond*/ true);
}

void GreatHallCharacterAbilitiesTab::AddPassive(const ZR_Core::PassiveAbilityDesc& passive) {
    m_scrollList->AddItems<BattleCharacterPassiveAbilityScrollItem>(*_passiveAbilityItemPrototype, 1,
                                                                    [&passive](auto& row) { row.SetDesc(passive); });
    // The rows come from the members of the effect's record, so passives with different effects
    // can have different stats.
    for (const auto& stat : GetLocalizedMembers(passive.EffectDesc->AsRecord()))
        AddStat(stat.LocalizedName, stat.LocalizedValue);
}

/// If several stats are equal, keeps only the last one.
static void RemoveDuplicates(BXList<LocalizedInfoMember>& stats) {
    for (int32_t i = 0; i < stats.Count();) {
        const bool hasDuplicate = std::any_of(stats.begin() + i + 1, stats.end(), [&](const auto& other) {
            return other.LocalizedName == stats[i].LocalizedName && other.LocalizedValue == stats[i].LocalizedValue;
        });
        // Removing an element moves the next one to index i, so i only advances if nothing was
        // removed. For A, B, A, the first A goes and B, A remains.
        hasDuplicate ? stats.RemoveAt(i) : void(++i);
    }
}

/// Shows the main stat first. The character's equipment can change this stat and the cooldown.
void GreatHallCharacterAbilitiesTab::AddAbility(const ZR_Core::AbilityDesc& ability, bool isSecond) {
    const IAbilitiesCalculator& calculator = m_heroStats.Abilities(); // it calls the first ability "SuperAbility"
    // The calculator's names are easy to mix up: "SuperAbility" is the first ability, and plain
    // "Ability" is the second.
    const float main =
        isSecond ? calculator.AbilityMainAttributeWithBonus() : calculator.SuperAbilityMainAttributeWithBonus();
    const float cooldown =
        isSecond ? calculator.AbilityCooldownWithBonus() : calculator.SuperAbilityCooldownWithBonus();
    m_scrollList->AddItems<BattleCharacterAbilityScrollItem>(
        *_abilityItemPrototype, 1, [&ability, isSecond](auto& row) { row.SetAbility(ability, isSecond); });
    auto stats = GetLocalizedMembers(ability.Effect->AsRecord());
    // The cleanup has to happen before the main value is written, because whichever stat is then
    // at index 0 is taken as the main one.
    RemoveDuplicates(CleanupList(stats)); // CleanupList removes stats with the value 0
    // An effect may have no stats left after the cleanup. Then the main value isn't shown, and
    // only the cooldown follows.
    if (!stats.empty()) {
        // The first stat keeps its own format, but its number is replaced by the one that includes
        // the equipment. Without a format, "{0}" stands for the bare number.
        const std::string_view format = stats[0].Attribute.ValueLocalizationString;
        stats[0].LocalizedValue =
            StringExt::SetMessageArgs(StringExt::Translate(format.empty() ? "{0}" : format),
                                      ZR_Client::Utils::StringUtils::FormatNumberByDigitNumber(main, 3, 1));
    }
    for (const auto& stat : stats) {
        AddStat(stat.LocalizedName, stat.LocalizedValue);
        AddSeparator(_statsSeparatorItemPrototype);
    }
    // The cooldown closes the block without a separator, since the loop has already put one after
    // each stat. Two stats give: stat, separator, stat, separator, cooldown.
    AddStat(StringExt::Translate("ab_stat_Cooldown"),
            StringExt::SetMessageArgs(StringExt::Translate("unit_seconds"),
                                      ZR_Client::Utils::StringUtils::FormatNumberByDigitNumber(cooldown, 3, 1)));
}

void GreatHallCharacterAbilitiesTab::AddStat(const std::string& name, const std::string& value) {
    // The row function captures copies of both texts, so it doesn't depend on the caller's
    // strings, some of which are temporary.
    m_scrollList->AddItems<BattleCharacterStatScrollItem>(*_statItemPrototype, 1,
                                                          [=](auto& row) { row.SetStat(name, value); });
}
void GreatHallCharacterAbilitiesTab::AddSeparator(const Template& separator) {
    m_scrollList->AddItems<ZRScrollListItem>(*separator, 1, {});
}

// ---- Stories

static void AddEpisodes(ZRScrollList& list, int32_t count, const Handler<IComicsEpisode&>& show) {
    // If the template can't be loaded, no rows are added and the rest of the list stays as it is.
    if (const auto entry = engine::Resources::Load<engine::SceneObject>(IComicsEpisode::Template))
        list.AddItems<IComicsEpisode>(*entry, count, show);
}

void CharacterInfoTab::Show(const std::string& title, const std::string& header, const std::string& description) {
    _title->SetText(title);
    _header->SetText(header);
    // Clears earlier episodes too, which is why ShowBundle calls Show before it adds its own.
    _scrollList->Clear();
    _scrollList->AddItems<TextLabelsScrollItem>(*_descriptionScrollItemTemplate, 1,
                                                [=](auto& row) { row.SetLabels({description}); });
}

void CharacterInfoTab::ShowBundle(ComicsBundleType bundle, const std::string& description,
                                  const BXList<int32_t>& episodes) {
    const std::string name = TextProvider::GetComicsBundleName(bundle);
    Show(StringExt::Translate("lbl_comics_bundle_content"),
         StringExt::SetMessageArgs(StringExt::Translate("lbl_comics_bundle_tab_header"), name), description);
    // Adds the rows one at a time, so that each row function captures its own episode number.
    for (const int32_t episode : episodes)
        AddEpisodes(*_scrollList, 1, [episode](IComicsEpisode& entry) {
            // The hero is taken from the episode and not from the bundle, because the bundle of
            // all characters mixes episodes of several heroes.
            const PremiumCharacterType hero = Balance().CharacterEpisodes[episode]->CharacterType;
            entry.SetAsCharacterEpisodeInBundle(ToComicsBundleType(hero), episode);
        });
}

void CharacterInfoTab::SetCharacterType(PremiumCharacterType type) {
    const std::string name = TextProvider::GetPremiumCharacterName(type);
    const auto episodes = Balance().GetComicsEpisodesByCharacter(type);
    // A character without episodes has no bundle to describe, so the tab shows a text about the
    // character instead.
    if (episodes.empty()) {
        // The arguments complete the key here, before it is translated, and not the translated
        // text.
        const std::string key = StringExt::SetMessageArgs("lbl_character_desc_full_{0}", base::EnumText(type));
        return Show(StringExt::Translate("lbl_about_character"), name, StringExt::Translate(key));
    }
    const ComicsBundleType bundle = ToComicsBundleType(type);
    // A bought character gets the hint for its bundle. Otherwise the text names the bundle and the
    // character and gives the number of episodes.
    const std::string description =
        Village().GreatHall().IsPremiumCharacterBought(type)
            ? StringExt::Translate("lbl_comics_bundle_hint_" + base::EnumText(bundle))
            : StringExt::SetMessageArgs(StringExt::Translate("lbl_comics_bundle_tab_description_one_character"),
                                        TextProvider::GetComicsBundleName(bundle), name, episodes.Count());
    ShowBundle(bundle, description, episodes);
}

void CharacterInfoTab::SetAllCharacters() {
    constexpr auto All = ComicsBundleType::AllCharacters;
    BXList<int32_t> episodes;
    // Gathers the episodes of all missing characters in one list, whose length is also the number
    // in the description: heroes with 3 and 4 episodes make 7.
    for (const PremiumCharacterType type : Village().GreatHall().GetMissingPremiumCharacters())
        episodes.AddRange(Balance().GetComicsEpisodesByCharacter(type));
    const std::string text = StringExt::Translate("lbl_comics_bundle_tab_description_multiple_characters");
    const std::string name = TextProvider::GetComicsBundleName(All),
                      heroes = StoreCharacterInfoUtils::MissingHeroNames(/*marksVisitors*/ true);
    ShowBundle(All, StringExt::SetMessageArgs(text, name, heroes, episodes.Count()), episodes);
}

void CharactersHistoryTab::OnInit() {
    // Filling and clearing are paired, so that each appearance starts with an empty list and
    // doesn't add the same rows again.
    m_subscriptions.Add(Panel()->EventAppearFinish, Method<&CharactersHistoryTab::FillScrollList>(this));
    m_subscriptions.Add(Panel()->EventHideStart, [this] { m_scrollList->Clear(); });
}

void CharactersHistoryTab::FillScrollList() {
    // The entry for the whole bundle comes first, and only if at least one episode has been
    // opened.
    if (Village().OpenedComicEpisodesCount() > 0)
        AddEpisodes(*m_scrollList, 1, [](IComicsEpisode& entry) { entry.SetAsAllCharactersBundle(); });
    const auto numbers = Balance().CharacterEpisodes.Keys();
    // The smaller number keeps the index within the list: if 10 episodes are wanted and 6 exist, 6
    // rows are added. The counter moves on with each call, so the row function has to run once per
    // row, in order.
    AddEpisodes(*m_scrollList, std::min(m_numberOfEpisodes, numbers.Count()),
                [numbers, i = 0](IComicsEpisode& entry) mutable { entry.SetEpisodeNumber(numbers[i++]); });
    // Comes last, when the list already has its rows to select from. A panel without gamepad
    // support skips it.
    if (const auto gamepad = Panel()->GetObject().Get<ZR_Client::UI::Common::GamepadBase>())
        gamepad->SelectIn(m_scrollList->GetObject());
}
