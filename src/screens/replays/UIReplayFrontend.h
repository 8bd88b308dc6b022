#pragma once

#include "core/events/ViewSubscriptions.h"
#include "game/battle/session/SessionController.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/ZRPanelContainer.h"

class ReplaySubpanels;

/// The screens of a replay: either the playback controls or the menu. When the battle ends, the menu opens with the
/// result.
class UIReplayFrontend final : public ZRPanelContainer<UIReplayFrontend> {
public:
    /// Invoked at the end of each switch between panels. The panel may be null.
    ActionNative<engine::Handle<Panel>> EventPanelShown;

    void Init(engine::Handle<engine::Camera> camera) override;
    void DeInit() override;

    bool IsMenuShown() const;
    /// Closes the menu if it is open.
    void ShowMainPanel();
    // Open the menu with this tab. With `force`, this also works during a switch and takes effect afterwards.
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

    Tab m_tab = nullptr; // the last one that was requested
    bool _fightFinished = false;
    ViewSubscriptions m_battleSubscriptions;
};

/// Returns null if no replay is running.
inline UIReplayFrontend* ReplayFrontend() { return UIManager::UIReplayFrontend.As<UIReplayFrontend>(); }
