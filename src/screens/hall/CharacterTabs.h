#pragma once

#include "screens/shared/halves/Halves.h"
#include "screens/shared/items/HeroFigures.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/toggles/UITabBehaviour.h"

// Lists that tell of heroes and their stories.

/// Who a hero is, in a picture and a sentence.
class HeroIntroduction final : public ZRScrollListItem {
public:
    void SetHero(CharacterType type);
    static std::string SentenceOn(CharacterType type);
    RECORD(HeroIntroduction)

private:
    engine::Handle<engine::Image> m_picture;
    engine::Handle<ZRText> m_description;
};

/// Who a hero is, what he can do, and how well.
class GreatHallCharacterAbilitiesTab final : public UITabBehaviour {
public:
    void OnInit() override;
    /// `others` has what another player's heroes wear.
    void SetCharacter(const ZR_Core::ICharacterInfo& hero, const HeroesOfPlayer* others = nullptr);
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

    ZR_Client::UI::Village::HeroFigures m_figures;
    int32_t m_ownHero = 0; // whose levels it follows; 0 for others
};

/// The story that a premium hero brings, or who he is when he has none. Or the stories of all whom the player lacks.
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

/// All episodes, and first what all heroes bring together, once the player knows what a story is.
class CharactersHistoryTab final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(CharactersHistoryTab)

private:
    void FillScrollList();

    int32_t m_numberOfEpisodes = 30; // at most
    engine::Handle<ZRScrollList> m_scrollList;
};
