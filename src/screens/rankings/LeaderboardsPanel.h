/*
 * Declares a toggle that carries a ranking type and its tab, and a panel that finds toggles by
 * that type. The toggle listens to its own change event only while it is enabled.
 */
#pragma once

#include "engine/ui/Toggle.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/ReturnState.h"
#include "screens/shared/VillagePanel.h"
#include "screens/shared/players/Leaderboard.h"

class LeaderboardToggle final : public engine::Toggle {
public:
    LeaderboardType Type() const noexcept { return _type; }
    LeaderboardTab& Tab() const { return *_tab; }
    RECORD(LeaderboardToggle)

private:
    void OnEnabled() override;
    // Without this, enabling the toggle again would add a second handler.
    void OnDisabled() override { m_subscriptions.Clear(); }

    LeaderboardType _type{};
    engine::Handle<LeaderboardTab> _tab;
    Subscriptions m_subscriptions;
};

/// Leagues and rankings.
class LeaderboardsPanel final : public VillagePanel, public ILeaderboardsPanel {
public:
    void Show() override;
    void Hide() override;
    void ForceShow(LeaderboardType type) override;
    void OnCloseClick();
    RECORD(LeaderboardsPanel)

private:
    BXList<engine::Handle<LeaderboardToggle>> _toggles;
    // Static, so the choice outlives the panel object.
    static inline ReturnState<LeaderboardType> s_lastTab;
};
