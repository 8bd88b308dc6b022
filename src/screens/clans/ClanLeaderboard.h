#pragma once

#include "client/clans/OtherClans.h"
#include "engine/ui/Toggle.h"
#include "screens/shared/ReturnState.h"
#include "screens/shared/players/Leaderboard.h"

class ClanInfoView;
class ClanInteractionView;
class ClanMainInfoView;
class ClanMemberListView;
class ClanSearchView;

/// The best clans of the previous season.
class ClanLeadersBehaviour final : public LeadersBehaviour {
public:
    RECORD(ClanLeadersBehaviour)

protected:
    Duskel::Async::Task<Leaders> GetLeaders(bool isGlobal, base::CancellationToken token) override;
};

/// The clan ranking. The player can view each clan and search for others.
class ClanLeaderboardBehaviour final : public LeaderboardBehaviour {
public:
    void OnInit() override;
    void OnPanelShown() override;
    void OnPanelHidden() override;
    RECORD(ClanLeaderboardBehaviour)

protected:
    Task<int32_t> GetLeaderboardAsync(bool isGlobal, base::CancellationToken token) override;
    void Bind(ILeaderboardItem& row, int32_t index) override;
    int32_t GetRank(int32_t index) const override { return m_clans[index].Position; }
    bool IsLocalItem(const ILeaderboardItem& row) const override;
    Task<> RefreshAsync(base::CancellationToken token) override;

private:
    void ShowLeaderboardView();
    void ShowSearchView();
    void ShowClanInfo(int32_t clanId, Handler<> onBack);
    void HideClanInfo();

    engine::Handle<engine::Toggle> _searchToggle;           // if on, the search replaces the ranking
    engine::Handle<engine::SceneObject> _leaderboardDummy;  // contains the ranking
    engine::Handle<ClanLeadersBehaviour> _leadersBehaviour; // optional
    engine::Handle<ClanSearchView> _clanSearchView;
    engine::Handle<ClanMainInfoView> _clanMainInfoView;
    engine::Handle<ClanInfoView> _clanInfoView;
    engine::Handle<ClanInteractionView> _clanInteractionView;
    engine::Handle<ClanMemberListView> _clanMemberListView;
    BXList<engine::Handle<engine::SceneObject>> _disablingObjects; // hidden while a clan is shown

    LeaderboardControllerClient::Clans m_clans;
    std::optional<int32_t> m_shownClan; // shown instead of the ranking
    static inline ReturnState<int32_t> s_lastClan;
    base::Ref<ClanSearchController> m_search;
};
