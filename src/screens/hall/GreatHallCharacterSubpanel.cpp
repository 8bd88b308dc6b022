/*
 * Fills a story tab and an abilities tab from several kinds of character data and decides which of
 * them is open. Most entry points choose the tab through ShowTab and then pass the character on to
 * the tabs. SetCharacterForComicsBundle is the exception: it replaces the abilities and leaves the
 * open tab alone.
 */
#include "screens/hall/GreatHallCharacterSubpanel.h"

#include "base/Describe.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"

DESCRIBE(GreatHallCharacterSubpanel, Base<VillageBuildingSubpanel>, _characterInfoTab, _characterAbilitiesTab,
         m_characterAbilitiesSelectable)

/// Ignores itself, because this half can be opened for another character while it is shown.
void GreatHallCharacterSubpanel::SetPreviousSubpanel(engine::Handle<VillageBuildingSubpanel> previous) {
    if (previous.Get() != this) m_previousSubpanel = std::move(previous);
}

// Callers pass isStory only together with hasStory, because otherwise the open tab would be a
// hidden one.
void GreatHallCharacterSubpanel::ShowTab(bool isStory, bool hasStory) {
    _characterInfoTab->GetObject().SetActive(hasStory);
    _characterInfoTab->SetToggled(isStory);
    _characterAbilitiesTab->SetToggled(!isStory);
}

void GreatHallCharacterSubpanel::ShowCharacter(const ZR_Core::ICharacterInfo& character, bool prefersStory) {
    const bool isPremium = IsPremium(character.CharacterType());
    // Only premium types have a counterpart to convert to. For others the story tab keeps its old
    // content, but ShowTab hides it.
    if (isPremium) _characterInfoTab->SetCharacterType(ToPremiumCharacterType(character.CharacterType()));
    ShowTab(isPremium && prefersStory, isPremium);
    _characterAbilitiesTab->SetCharacter(character);
}

/// Opens the story first, unless the character is the player's own.
void GreatHallCharacterSubpanel::SetCharacter(const ZR_Core::ICharacterInfo& character, CharacterSource source) {
    ShowCharacter(character, source != CharacterSource::Player);
}

// Keeps the tab that is open. After a character without a story this is the abilities tab, and it
// stays so for a premium character that follows.
void GreatHallCharacterSubpanel::ReplaceCharacter(const ZR_Core::StoreCharacterInfo& character) {
    ShowCharacter(character, _characterInfoTab->Toggled());
}

void GreatHallCharacterSubpanel::SetOtherCharacter(const ZR_Core::CharacterDesc& character,
                                                   const base::Ref<PlayerHeroes>& heroes) {
    ShowTab(/*isStory*/ false, /*hasStory*/ false);
    _characterAbilitiesTab->SetCharacter(character, heroes.Get());
}

void GreatHallCharacterSubpanel::SetComicsBundleInfo(ComicsBundleType bundle) {
    ShowTab(/*isStory*/ true, /*hasStory*/ true);
    // Leaves the abilities as they are, since this bundle has no single character;
    // SetCharacterForComicsBundle can supply one.
    if (bundle == ComicsBundleType::AllCharacters) return _characterInfoTab->SetAllCharacters();
    const PremiumCharacterType type = ToPremiumCharacterType(bundle);
    _characterInfoTab->SetCharacterType(type);
    SetCharacterForComicsBundle(StoreCharacterInfoUtils::CreateDefault(ToCharacterType(type)));
}

void GreatHallCharacterSubpanel::SetCharacterForComicsBundle(const ZR_Core::StoreCharacterInfo& character) {
    _characterAbilitiesTab->SetCharacter(character);
}
