#pragma once

#include "client/hud/counters/BattleCounters.h"
#include "engine/ui/Toggle.h"
#include "game/battle/BattleKinds.h"
#include "game/battle/world/Drakar.h"
#include "ui/screens/SubpanelContainer.h"

/// The tab of the menu where the player looks at his heroes and chooses one.
struct IBattleCharactersSubpanel {
    virtual ~IBattleCharactersSubpanel() = default;
    ActionNative<DrakarCharacter&> EventCharacterSelected;
};

/// The menu of a battle, over the player's controls: the statistics, his heroes and the map, and the buttons that lead
/// back into the fight or out of it. It opens by itself when there is nothing left to control.
class BattleSubpanels final : public SubpanelContainer {
public:
    static constexpr int32_t StatisticsTabIndex = 0, CharactersTabIndex = 1, MapTabIndex = 2;

    void Tick() override;
    void Show() override;
    void Hide() override;

    void ShowStatisticsSubpanel() { SelectTab(StatisticsTabIndex); }
    void ShowBattleCharactersSubpanel() { SelectTab(CharactersTabIndex); }
    void ShowMiniMapSubpanel() { SelectTab(MapTabIndex); }
    void SpawnCharacterFromGamepad() { OnToBattleButtonClick(); }

    void OnToBattleButtonClick();
    void OnSurrenderButtonClick();
    void OnLeaveButtonClick();
    void OnReturnToVillageButtonClick();
    RECORD(BattleSubpanels)

protected:
    void CreateShowAsyncWaiters() override;

private:
    void SelectTab(int32_t index);
    void OnTabSelected(int32_t index);
    void FollowBattle();

    void RefreshAll();
    void RefreshControlStates(bool showInfo);
    void RefreshSurrenderButtonState();
    void RefreshToBattleButtonState();
    bool CanGoToBattle() const;
    void RefreshInfoAreaState();
    void RefreshRespawn();

    void OnSessionStateChanged(BattleSessionState state);
    void OnCharacterSelected(DrakarCharacter& character);
    void OnCharacterDead(Character& character, const PunchInfo& punch);
    static void ReturnToVillage();

    // By designers:
    engine::Handle<engine::SceneObject> m_toggleButtonsDummy;
    BXList<engine::Handle<engine::Toggle>> m_toggles; // by the index of their tab
    engine::Handle<engine::SceneObject> m_holder;     // of the tab that is shown
    engine::Handle<Subpanel> m_battleCharactersSubpanel, m_statisticsSubpanel, m_miniMapSubpanel; // some may be missing
    engine::Handle<InfoAreaBehaviour> m_infoArea;
    engine::Handle<engine::SceneObject> m_surrenderButton;
    engine::Handle<engine::Button> _surrenderButtonControl;
    engine::Handle<ZRText> m_surrenderLabel;
    engine::Handle<engine::SceneObject> _timeToSurrenderDummy;
    engine::Handle<ZRText> _timerToSurrender;
    engine::Handle<engine::SceneObject> m_leaveButton, m_returnToVillageButton;
    engine::Handle<engine::Button> m_toBattleButton;
    float m_appearDelayOnBattleEnd = 2, m_appearDelayOnAllCharactersDead = 2; // seconds

    int32_t m_tab = -1;
    base::Ptr<DrakarCharacter> m_selectedCharacter;
    Subscriptions m_battleSubscriptions, m_selectionSubscriptions;
};
