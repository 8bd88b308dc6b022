#pragma once

#include "screens/shared/items/HeroStats.h"
#include "screens/shared/subpanels/Subpanels.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/toggles/UITabBehaviour.h"

// Tabs about characters and their stories.

/// A character's picture with a short description.
class HeroIntroduction final : public ZRScrollListItem {
public:
    void SetHero(CharacterType type);
    static std::string GetDescription(CharacterType type);
    RECORD(HeroIntroduction)

private:
    engine::Handle<engine::Image> m_picture;
    engine::Handle<ZRText> m_description;
};

/// A character's abilities and stats.
class GreatHallCharacterAbilitiesTab final : public UITabBehaviour {
public:
    void OnInit() override;
    /// `otherPlayer` contains the equipment if the character belongs to another player.
    void SetCharacter(const ZR_Core::ICharacterInfo& hero, const PlayerHeroes* otherPlayer = nullptr);
    RECORD(GreatHallCharacterAbilitiesTab)

private:
    using Template = base::Ref<engine::SceneObject>;

    void OnAppearStart() override;
    void AddPassive(const ZR_Core::PassiveAbilityDesc& passive);
    void AddAbility(const ZR_Core::AbilityDesc& ability, bool isSecond);
    void AddStat(const std::string& name, const std::string& value);
    void AddSeparator(const Template& separator);

    engine::Handle<ZRScrollList> m_scrollList;
    Template _introductionPrototype, _statItemPrototype, _passiveAbilityItemPrototype, _abilityItemPrototype;
    Template _abilitiesSeparatorItemPrototype, _statsSeparatorItemPrototype;

    ZR_Client::UI::Village::HeroStats m_heroStats;
    int32_t m_ownHeroId = 0; // the player's character whose level changes are shown; 0 if there is none
};

/// The story that comes with a premium character, or a description if there is none. Can also show the stories of all
/// characters that the player doesn't have.
class CharacterInfoTab final : public UITabBehaviour {
public:
    void SetCharacterType(PremiumCharacterType type);
    void SetAllCharacters();
    RECORD(CharacterInfoTab)

private:
    void Show(const std::string& title, const std::string& header, const std::string& description);
    void ShowBundle(ComicsBundleType bundle, const std::string& description, const BXList<int32_t>& episodes);

    engine::Handle<ZRText> _title, _header;
    engine::Handle<ZRScrollList> _scrollList;
    base::Ref<engine::SceneObject> _descriptionScrollItemTemplate;
};

/// All story episodes. Once the player has unlocked one, the first entry plays all that are unlocked.
class CharactersHistoryTab final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(CharactersHistoryTab)

private:
    void FillScrollList();

    int32_t m_numberOfEpisodes = 30; // the maximum to list
    engine::Handle<ZRScrollList> m_scrollList;
};
