#pragma once

#include "screens/hall/CharacterTabs.h"

/// Describes a character that is shown in the other half of the screen: its abilities and its story.
class GreatHallCharacterSubpanel final : public VillageBuildingSubpanel, public IGreatHallCharacterSubpanel {
public:
    engine::Handle<VillageBuildingSubpanel> PreviousSubpanel() const override { return m_previousSubpanel; }
    void SetPreviousSubpanel(engine::Handle<VillageBuildingSubpanel> previous) override;
    void SetCharacter(const ZR_Core::ICharacterInfo& character, CharacterSource source) override;
    void ReplaceCharacter(const ZR_Core::StoreCharacterInfo& character) override;
    /// Shows a character of another player, without its story.
    void SetOtherCharacter(const ZR_Core::CharacterDesc& character, const base::Ref<PlayerHeroes>& heroes) override;
    void SetComicsBundleInfo(ComicsBundleType bundle) override;
    void SetCharacterForComicsBundle(const ZR_Core::StoreCharacterInfo& character) override;

    void SelectStartItem(ZR_Client::UI::Common::GamepadBase& gamepad) override {
        gamepad.SelectItem(m_characterAbilitiesSelectable);
    }
    RECORD(GreatHallCharacterSubpanel)

private:
    void ShowTab(bool isStory, bool hasStory);
    void ShowCharacter(const ZR_Core::ICharacterInfo& character, bool prefersStory);

    engine::Handle<CharacterInfoTab> _characterInfoTab; // the story
    engine::Handle<GreatHallCharacterAbilitiesTab> _characterAbilitiesTab;
    engine::Handle<SelectableItem> m_characterAbilitiesSelectable;

    engine::Handle<VillageBuildingSubpanel> m_previousSubpanel; // replaced by this one
};
