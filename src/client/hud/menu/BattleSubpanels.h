#pragma once

#include "client/hud/counters/BattleCounters.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/ui/Image.h"
#include "game/battle/BattleKinds.h"
#include "game/battle/world/Drakar.h"
#include "ui/navigation/GamepadFrames.h"
#include "ui/screens/SubpanelContainer.h"
#include "ui/toggles/UIButtonTwoState.h"
#include "ui/toggles/UIToggleBehaviour.h"

/// The tab of the menu where the player looks at their heroes and selects one.
struct IBattleCharactersSubpanel {
    virtual ~IBattleCharactersSubpanel() = default;
    ActionNative<DrakarCharacter&> EventCharacterSelected;
};

/// The menu of a battle, over the player's controls: the statistics, the heroes and the map, and the buttons that lead
/// back into the fight or out of the battle. Opens by itself when the player has nothing left to control.
class BattleSubpanels final : public SubpanelContainer {
public:
    static constexpr int32_t StatisticsTabIndex = 0, CharactersTabIndex = 1, MapTabIndex = 2;

    // Raised by the shoulder buttons of a gamepad.
    ActionNative<GamepadPanelBehaviour&> EventLBClick, EventRBClick;

    void OnTick() override;
    void Show() override;
    void Hide() override;

    void ShowStatisticsSubpanel() { SelectTab(StatisticsTabIndex, m_statisticsSelectable); }
    void ShowBattleCharactersSubpanel() { SelectTab(CharactersTabIndex, m_charactersSelectable); }
    void ShowMiniMapSubpanel() { SelectTab(MapTabIndex, m_minimapSelectable); }
    bool IsMapShown() const { return m_toggleGroup->SelectedIndex() == MapTabIndex; }
    void SpawnCharacterFromGamepad() { OnToBattleButtonClick(); }
    const engine::Handle<GamepadPanelBehaviour>& Gamepad() const noexcept { return m_gamepad; }
    /// Images that are greyed out while the player can't surrender.
    const BXList<engine::Handle<engine::Image>>& SurrenderButtonRenderers() const noexcept {
        return m_surrenderButtonRenderers;
    }

    void OnToBattleButtonClick();
    void OnSurrenderButtonClick();
    void OnLeaveButtonClick();           // before the end of the battle
    void OnReturnToVillageButtonClick(); // after it
    void OnLBClick() { EventLBClick.SafeInvoke(*m_gamepad); }
    void OnRBClick() { EventRBClick.SafeInvoke(*m_gamepad); }
    RECORD(BattleSubpanels)

protected:
    void CreateShowAsyncWaiters() override;
    void InitSubpanel(Subpanel& subpanel) override;
    void DeInitSubpanel(Subpanel& subpanel) override;

private:
    void SelectTab(int32_t index, const engine::Handle<SelectableItem>& focus);
    void OnTabSelected(int32_t index);
    void SubscribeToBattle();
    void SelectOwnHero();

    void RefreshAll();
    void RefreshControlStates(bool showInfo);
    engine::Handle<engine::SceneObject> GamepadStartItem() const;
    void RefreshSurrenderButtonState();
    void RefreshToBattleButtonState();
    bool CanGoToBattle() const;
    void RefreshInfoAreaState();
    void RefreshRespawn();

    void OnSessionStateChanged(BattleSessionState state);
    void OnCharacterSelected(DrakarCharacter& character);
    void OnCharacterDead(Character& character, const PunchInfo& punch);

    // Set by designers:
    engine::Handle<GamepadPanelBehaviour> m_gamepad;
    engine::Handle<engine::SceneObject> m_toggleButtonsDummy; // hidden, since other buttons open the tabs
    engine::Handle<UIToggleGroupBehaviour> m_toggleGroup;
    engine::Handle<engine::SceneObject> m_holder; // the parent of the current tab
    engine::Handle<Subpanel> m_battleCharactersSubpanel, m_statisticsSubpanel, m_miniMapSubpanel; // may be null
    engine::Handle<SelectableItem> m_charactersSelectable, m_statisticsSelectable, m_minimapSelectable;
    engine::Handle<InfoAreaBehaviour> m_infoArea;
    engine::Handle<engine::SceneObject> m_surrenderButton;
    engine::Handle<BX::Core::Engine::UILegacy::Control> _surrenderButtonControl;
    engine::Handle<ZRText> m_surrenderLabel; // says what the button does
    engine::Handle<ZRText> _surrenderLabel;  // its colour shows whether the player can surrender
    engine::Handle<engine::SceneObject> _timeToSurrenderDummy;
    engine::Handle<ZRText> _timerToSurrender;
    engine::Handle<engine::SceneObject> m_leaveButton, m_returnToVillageButton;
    engine::Handle<engine::SceneObject> m_charactersButton;                         // opens the heroes tab
    engine::Handle<engine::SceneObject> m_fightAgainButton, m_keyboardLayoutButton; // always hidden
    engine::Handle<UIButtonTwoState> m_toBattleButton;
    float m_appearDelayOnBattleEnd = 2, m_appearDelayOnAllCharactersDead = 2; // seconds

    double m_minReturnTime = 0; // when the player can return to the village, in seconds since the program started
    GamepadFrames m_frames{m_gamepad};
    base::Ptr<DrakarCharacter> m_selectedCharacter;
    BXList<engine::Handle<engine::Image>> m_surrenderButtonRenderers;
    ViewSubscriptions m_battleSubscriptions, m_selectionSubscriptions;
};
