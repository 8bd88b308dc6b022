#pragma once

#include "client/battle/ViewRegistrySubscriber.h"
#include "client/hud/heroes/CharacterInfoPanels.h"
#include "client/hud/lineup/BattleCharacterScrollItem.h"
#include "client/hud/menu/BattleSubpanels.h"
#include "game/battle/session/ObjectManager.h"
#include "ui/navigation/GamepadSubpanelBehaviour.h"

/// All heroes in the player's ship.
class BattleCharactersListSubpanel final : public UIBehaviourBase, public IBattleCharacterPanel {
public:
    ActionNative<DrakarCharacter&> EventCharacterSelected;
    /// Selected when the list appears, if the player hasn't controlled a hero yet.
    base::Ptr<DrakarCharacter> LastSelectedCharacter;

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;
    void ItemSelected(BattleCharacterScrollItem& item) override;
    void SpawnByGamepad(BattleCharacterScrollItem& item) override;
    RECORD(BattleCharactersListSubpanel)

private:
    void OnAppearStart() override;
    void OnHideStart() override { ClearList(); }
    void Refill();
    void ClearList();
    void UpdateCounters();
    void RememberLocalHero(const Character& character);

    engine::Handle<ZRText> m_charactersCount, m_metascore;
    engine::Handle<ZR_Client::UI::Common::GamepadBattleCharacterSelectedSubpanel> m_gamepad;
    engine::Handle<ZRScrollList> m_scrollList;
    std::string m_itemPath;

    base::Ref<engine::SceneObject> m_itemPrototype;
    BXList<engine::Handle<BattleCharacterScrollItem>> m_items;
    engine::Handle<BattleCharacterScrollItem> m_lastSelectedItem;
    // The hero that the player controlled last; the minimum if there was none.
    int32_t m_lastLocalPlayerCharacterDBID = std::numeric_limits<int32_t>::min();
    ViewRegistrySubscriber<CharacterHuman> m_characters;
};

/// The heroes tab of the battle's menu: all heroes on the left, and the selected one on the right.
class BattleCharactersSubpanel final : public Subpanel, public IBattleCharactersSubpanel {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Show() override;
    void Hide() override;
    void HideFinish() override;
    base::Ptr<DrakarCharacter> SelectedCharacter() const noexcept { return m_selectedCharacter; }
    RECORD(BattleCharactersSubpanel)

private:
    IBattleCharacterInfoPanel* ViewAt(int32_t index) const;
    void OnCharacterSelected(DrakarCharacter& character);
    void OnViewChosen(int32_t index);
    /// Lets gamepads control the selected view.
    void FocusView();

    engine::Handle<BattleCharactersListSubpanel> m_charactersListView;
    engine::Handle<UIToggleGroupBehaviour> m_toggleGroup;
    engine::Handle<BattleCharacter3dViewSubpanel> m_character3dView;
    engine::Handle<BattleCharacterStatsSubpanel> m_characterStatsView;
    engine::Handle<BattleCharacterAbilitiesSubpanel> m_abilitiesInfoView;
    engine::Handle<SelectableItem> m_character3dSelectable, m_characterStatsSelectable, m_abilitiesSelectable,
        m_charactersListSelectable;

    engine::Handle<GamepadPanelBehaviour> m_gamepad; // that of the menu
    base::Ptr<DrakarCharacter> m_selectedCharacter;
    IBattleCharacterInfoPanel* m_selectedView = nullptr;
    Subscriptions m_shownEvents;
};
