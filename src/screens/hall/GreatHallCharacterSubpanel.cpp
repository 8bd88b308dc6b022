#include "screens/hall/GreatHallCharacterSubpanel.h"

#include "base/Describe.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"

DESCRIBE(GreatHallCharacterSubpanel, Base<VillageBuildingSubpanel>, _characterInfoTab, _characterAbilitiesTab,
         m_characterAbilitiesSelectable)

/// This half may be asked for another hero while it is shown.
void GreatHallCharacterSubpanel::SetPreviousSubpanel(engine::Handle<VillageBuildingSubpanel> previous) {
    if (previous.Get() != this) m_previousSubpanel = std::move(previous);
}

void GreatHallCharacterSubpanel::ShowTab(bool isStory, bool hasStory) {
    _characterInfoTab->GetObject().SetActive(hasStory);
    _characterInfoTab->SetToggled(isStory);
    _characterAbilitiesTab->SetToggled(!isStory);
}

/// The player has read the stories of his own heroes.
void GreatHallCharacterSubpanel::SetCharacter(const ZR_Core::ICharacterInfo& character, CharacterSource source) {
    const bool isPremium = IsPremium(character.CharacterType());
    if (isPremium) _characterInfoTab->SetCharacterType(ToPremiumCharacterType(character.CharacterType()));
    ShowTab(isPremium && source != CharacterSource::Player, isPremium);
    _characterAbilitiesTab->SetCharacter(character);
}

void GreatHallCharacterSubpanel::SetOtherCharacter(const ZR_Core::CharacterDesc& character,
                                                   const base::Ref<HeroesOfPlayer>& heroes) {
    ShowTab(false, false);
    _characterAbilitiesTab->SetCharacter(character, heroes.Get());
}

void GreatHallCharacterSubpanel::SetComicsBundleInfo(ComicsBundleType bundle) {
    ShowTab(true, true);
    if (bundle == ComicsBundleType::AllCharacters) return _characterInfoTab->SetAllCharacters();
    const PremiumCharacterType type = ToPremiumCharacterType(bundle);
    _characterInfoTab->SetCharacterType(type);
    SetCharacterForComicsBundle(StoreCharacterInfoUtils::CreateDefault(ToCharacterType(type)));
}

void GreatHallCharacterSubpanel::SetCharacterForComicsBundle(const ZR_Core::StoreCharacterInfo& character) {
    _characterAbilitiesTab->SetCharacter(character);
}
