/*
 * Switches a replay between the playback controls and the menu, and opens the menu when the battle
 * has finished. ShowTab stores the requested tab in m_tab, and TryOpenTab applies it, either at
 * once if the menu is already there or in the callback once the menu has been shown.
 */
#include "screens/replays/UIReplayFrontend.h"

#include "base/Describe.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "screens/replays/ReplaySubpanels.h"
#include "ui/screens/PanelType.h"

DESCRIBE(UIReplayFrontend, Base<PanelContainer>)

static const bool isRegistered = UIManager::UIReplayFrontend.RegisterClass<UIReplayFrontend>();

void UIReplayFrontend::Init(engine::Handle<engine::Camera> camera) {
    ZRPanelContainer::Init(camera);
    m_battleSubscriptions.Add(Session().EventSessionStateChanged,
                              Method<&UIReplayFrontend::OnSessionStateChanged>(this));
}

void UIReplayFrontend::DeInit() {
    // Goes first, so that no change of the session's state reaches a container that is being taken
    // down.
    m_battleSubscriptions.Clear();
    ZRPanelContainer::DeInit();
}

void UIReplayFrontend::ShowStartPanel() {
    SetStartPanel(PanelTypeExt::GetPanelPath(PanelType::ReplayMainPanel, ClassName()));
    ZRPanelContainer::ShowStartPanel();
}

void UIReplayFrontend::OnFinishShowPanelAsync(bool isAborted) {
    ZRPanelContainer::OnFinishShowPanelAsync(isAborted);
    EventPanelShown.SafeInvoke(CurrentPanel());
}

// ---- Menu

bool UIReplayFrontend::IsMenuShown() const { return dynamic_cast<ReplaySubpanels*>(CurrentPanel().Get()); }

void UIReplayFrontend::ShowMainPanel() {
    if (IsMenuShown()) BackToFirstPanel();
}

// The flag is read when the tab opens, so a menu requested just before the end of the battle still
// gets the village button.
void UIReplayFrontend::OpenStatistics(ReplaySubpanels& menu) const { menu.ShowStatisticsSubpanel(_fightFinished); }
void UIReplayFrontend::OpenMinimap(ReplaySubpanels& menu) const { menu.ShowMinimapSubpanel(); }

/// Does nothing during a switch between panels. With `force`, waits until the switch has ended, and then opens only the
/// last requested tab.
void UIReplayFrontend::ShowTab(Tab tab, bool force) {
    if (!force && IsNextPanelLoading()) return;
    m_tab = tab;
    if (TryOpenTab() || IsShownOrLoading(PanelType::ReplaySubpanels)) return; // a loading menu opens m_tab later
    // Captures no tab. If the map was requested and the battle ends while the menu is loading,
    // m_tab has changed by now and the statistics open.
    const auto open = [this](engine::Handle<Panel>) { TryOpenTab(); };
    if (force)
        ForceShowPanel(PanelType::ReplaySubpanels, open);
    else
        ShowPanel(PanelType::ReplaySubpanels, open);
}

bool UIReplayFrontend::TryOpenTab() {
    auto* const menu = dynamic_cast<ReplaySubpanels*>(CurrentPanel().Get());
    // False means that the menu can't take a tab yet, and ShowTab then goes on to request the
    // panel unless it is already on its way.
    if (!menu || !IsAppeared(menu->State()) || PanelShowingAborted()) return false;
    (this->*m_tab)(*menu);
    return true;
}

// ---- End of the battle

void UIReplayFrontend::OnSessionStateChanged(BattleSessionState state) {
    switch (state) {
    case BattleSessionState::WaitPlayers:
    case BattleSessionState::WaitStartBattle:
    case BattleSessionState::Battle:
    case BattleSessionState::BattleFinishing:
    case BattleSessionState::BattlePaused: return;
    case BattleSessionState::BattleFinished:
        // Has to precede ShowStatistics, which may open the tab at once and pass this flag on.
        _fightFinished = true;
        Battle().SetSpeed(ReplaySpeed::X1);
        // Forced, because an unforced request is dropped during a switch between panels, and the
        // result would then not appear.
        return ShowStatistics(/*force*/ true);
    }
    throw base::Exception("unknown sessionState " + base::EnumText(state));
}
