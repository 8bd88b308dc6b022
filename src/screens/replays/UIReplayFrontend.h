#pragma once

#include "core/events/ViewSubscriptions.h"
#include "game/battle/session/SessionController.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/ZRPanelContainer.h"

class ReplaySubpanels;

/// What fills the screen while a recorded battle plays: the player's controls of it, or its menu. When the battle ends,
/// the menu opens by itself with the result.
class UIReplayFrontend final : public ZRPanelContainer<UIReplayFrontend> {
public:
    /// At the end of each switch. The panel may be none.
    ActionNative<engine::Handle<Panel>> EventPanelShown;

    void Init(engine::Handle<engine::Camera> camera) override;
    void DeInit() override;

    bool IsMenuShown() const;
    /// Leaves the menu, if it is shown.
    void ShowMainPanel();
    // Open the menu there. With `force` also during a switch, after which it comes.
    void ShowStatistics(bool force) { ShowTab(&UIReplayFrontend::OpenStatistics, force); }
    void ShowMinimap(bool force) { ShowTab(&UIReplayFrontend::OpenMinimap, force); }
    RECORD(UIReplayFrontend)

protected:
    void ShowStartPanel() override;
    void OnFinishShowPanelAsync(bool isAborted) override;

private:
    using Tab = void (UIReplayFrontend::*)(ReplaySubpanels&) const;
    void OpenStatistics(ReplaySubpanels& menu) const;
    void OpenMinimap(ReplaySubpanels& menu) const;
    void ShowTab(Tab tab, bool force);
    bool TryOpenTab();
    void OnSessionStateChanged(BattleSessionState state);

    Tab m_tab = nullptr; // the last one that somebody wanted
    bool _fightFinished = false;
    ViewSubscriptions m_battleEvents;
};

/// The one on the screen. None outside of replays.
inline UIReplayFrontend* ReplayFrontend() { return UIManager::UIReplayFrontend.As<UIReplayFrontend>(); }
