#pragma once

#include "screens/queue/ArenaSelector.h"
#include "screens/queue/BattleSettingsViews.h"
#include "screens/shared/MainScreen.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/screens/ZRPanel.h"
#include "ui/toggles/TabBehaviour.h"

/// What designers may set for a way to fight.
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

/// Gamepads begin at the first arena that the player sees and can fight at.
class BattleSettingsGamepad final : public GamepadPanelBehaviour {
public:
    Selectable GetStartSelectableItem() override;
    RECORD(BattleSettingsGamepad)

private:
    engine::Handle<ArenaSelector> m_arenas;
};

/// The player chooses how and where he wants to fight, and sets out. In a battle group its leader chooses for all, and
/// the others see his choice. It is remembered from one start of the game to the next.
class BattleSettingsPanel final : public ZRPanel, public IBattleSettingsPanel {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Show() override;
    void ShowFinish() override;
    void Hide() override;
    void OnTick() override { _weeklySettingsView->FollowDay(); }

    void ForceSelectBattleMode(BattleMode mode) override;
    void ForceSelectRaid() { _raidTab->Toggle(true); }

    /// From the page of raids on to the arenas.
    void OnBattleButtonClick();
    void OnCloseButtonClick();
    void OnServerSelectButtonClick();
    RECORD(BattleSettingsPanel)

private:
    using Tab = engine::Handle<BX::Core::Engine::UI::TabBehaviour>;
    using Part = engine::Handle<engine::SceneObject>;

    BXList<Tab> Tabs() const { return {_normalTab, _raidTab, _weeklyTab, _ratedTab, _trainingTab}; }
    void Follow();
    void FollowGroup();
    void OnBattleModeToggled(const BX::Core::Engine::UI::TabBehaviour& tab);
    /// Tells the player what he has to do for a mode that is locked.
    void OnLockedTabClicked(const BX::Core::Engine::UI::TabBehaviour& tab);
    void ChangeGroupMode();
    void OnGroupSettingsChanged();

    void UpdateBattleGroup(bool focus);
    void UpdateTabLocks();
    void SelectAsGroup(bool focus);
    void UpdateLock();
    void UpdateFindBattleView();

    void OnArenaSelectionConfirmed(const BXList<ArenaType>& arenas);
    void StartBattle();

    Tab _normalTab, _raidTab, _weeklyTab, _ratedTab, _trainingTab;
    engine::Handle<RaidSettingsView> _raidSettingsView;
    engine::Handle<WeeklySettingsView> _weeklySettingsView;
    engine::Handle<ArenaSelector> _arenaSelector;
    Part _battleCommonElements;       // on all tabs but that of raids
    Part _ratingBattleWarningDummy;   // for new players
    Part _trainingBattleWarningDummy; // for who has a group, and wants to fight without it
    Part _lockReasonDummy;            // until he presses anything else
    engine::Handle<ZRText> _lockReason;
    Part _serverSelectionDummy; // leads to the regions
    BXList<std::pair<BattleMode, Tab>> _battleModeTabs;
    bool m_hasRaids = false;
    Subscriptions m_shown; // while it is to be seen
};
