#pragma once

#include "screens/queue/ArenaSelector.h"
#include "screens/queue/BattleSettingsViews.h"
#include "screens/shared/MainScreen.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/screens/ZRPanel.h"
#include "ui/toggles/TabBehaviour.h"

/// Designers' settings for a battle mode. Not used by any template yet.
class BattleTypeDummy {
public:
    BattleMode Type() const noexcept { return _type; }
    const engine::Handle<engine::SceneObject>& Dummy() const noexcept { return _dummy; }
    bool CanPlayerChoose() const noexcept { return _isCanPlayerChoose; }
    RECORD(BattleTypeDummy)

private:
    BattleMode _type{};
    engine::Handle<engine::SceneObject> _dummy;
    bool _isCanPlayerChoose = true;
};

/// Starts gamepad navigation at the first visible arena that is available.
class BattleSettingsGamepad final : public GamepadPanelBehaviour {
public:
    Selectable GetStartSelectableItem() override;
    RECORD(BattleSettingsGamepad)

private:
    engine::Handle<ArenaSelector> m_arenas;
};

/// Lets the player choose the battle mode and the arena and start the search. In a group, the leader chooses for all
/// members. The selection is saved in the profile.
class BattleSettingsPanel final : public ZRPanel, public IBattleSettingsPanel {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Show() override;
    void ShowFinish() override;
    void Hide() override;
    void OnTick() override { _weeklySettingsView->CheckForNewDay(); }

    void ForceSelectBattleMode(BattleMode mode) override;
    void ForceSelectRaid() { _raidTab->Toggle(true); }

    void OnBattleButtonClick() override; // the raid tab's button; switches to a tab with arenas
    void OnCloseButtonClick();
    void OnServerSelectButtonClick();
    RECORD(BattleSettingsPanel)

private:
    using Tab = engine::Handle<BX::Core::Engine::UI::TabBehaviour>;
    using Part = engine::Handle<engine::SceneObject>;

    BXList<Tab> Tabs() const { return {_normalTab, _raidTab, _weeklyTab, _ratedTab, _trainingTab}; }
    void SubscribeToSettings();
    void SubscribeToGroup();
    void OnBattleModeToggled(const BX::Core::Engine::UI::TabBehaviour& tab);
    /// Shows what the player has to do to unlock the mode.
    void OnLockedTabClicked(const BX::Core::Engine::UI::TabBehaviour& tab);
    void ChangeGroupMode();
    void OnGroupSettingsChanged();

    /// With `focus`, the list scrolls to the group's arena.
    void UpdateBattleGroup(bool focus);
    void UpdateTabLocks();
    void SelectGroupArena(bool focus);
    void UpdateLock();           // of the arenas
    void UpdateFindBattleView(); // shows or hides the warnings

    void OnArenaSelectionConfirmed(const BXList<ArenaType>& arenas);
    void StartBattle();

    Tab _normalTab, _raidTab, _weeklyTab, _ratedTab, _trainingTab;
    engine::Handle<RaidSettingsView> _raidSettingsView;
    engine::Handle<WeeklySettingsView> _weeklySettingsView;
    engine::Handle<ArenaSelector> _arenaSelector;
    Part _battleCommonElements;       // on all tabs except raids
    Part _ratingBattleWarningDummy;   // for new players
    Part _trainingBattleWarningDummy; // on the training tab, for players in a group
    Part _lockReasonDummy;            // shown until the player touches anything else
    engine::Handle<ZRText> _lockReason;
    Part _serverSelectionDummy; // opens the region selection
    BXList<std::pair<BattleMode, Tab>> _battleModeTabs;
    bool m_hasRaids = false;
    Subscriptions m_shownSubscriptions; // cleared when the panel is hidden
};
