#pragma once

#include "client/clans/OtherClans.h"
#include "engine/ui/Toggle.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/ReturnState.h"
#include "screens/shared/VillagePanel.h"
#include "ui/kit/PieceStates.h"

class ClanCreateView;
class ClanEditView;
class ClanInfoView;
class ClanInteractionView;
class ClanMainInfoView;
class ClanMemberListView;
class ClanSearchView;
class ClanTreasuryView;
class CurrentClanInteractionView;

/// Shows the player's clan and other clans. Players without a clan can create one or search for one.
class ClanInfoPanel final : public VillagePanel, public IClanInfoPanel {
public:
    INNER_ENUM(Mode, int32_t, Creating, Editing, Viewing, Loading)

    ClanInfoPanel();
    void OnInit() override;
    void OnDeInit() override;
    void Show() override;
    void Hide() override;

    // ---- Pages

    void ShowCurrentClan();
    void ShowCreating();
    void ShowEditing();
    void ShowTreasury();
    void ShowSearch() override;
    /// Shows any clan.
    void ShowSomeClan(int32_t clanId) override;
    /// Also shows a back button that calls `onBack`, unless `onBack` is null.
    void ShowSomeClan(int32_t clanId, Handler<> onBack);
    /// Shows the player's clan, or the page that creates one.
    void Refresh();
    /// Returns from editing to the clan, or closes the panel.
    void OnCloseClick();
    Mode CurrentMode() const noexcept { return m_mode; }
    RECORD(ClanInfoPanel)

private:
    using Tab = engine::Handle<engine::Toggle>;
    using Load = std::function<Duskel::Async::Task<>(base::CancellationToken)>;

    void ShowToggles(Mode mode);
    void SubscribeToTab(const Tab& tab, Handler<> show);
    void SelectTab(const Tab& tab);
    /// Loads a page, then replaces the current one, unless the player has opened another page in the meantime. If the
    /// page can't be loaded, the current one stays. If there is none yet, calls `fallback` or lets the player retry.
    void OpenPage(const Load& load, Handler<> show, Handler<> fallback = nullptr);
    void HideAllViews();
    void ShowOwnClanViews();
    void ShowSearchView();
    void ShowFoundClan(int32_t clanId);

    engine::Handle<ClanMainInfoView> _clanMainInfoView;
    engine::Handle<ClanInfoView> _clanInfoView;
    engine::Handle<CurrentClanInteractionView> _currentClanInteractionView;
    engine::Handle<ClanInteractionView> _clanInteractionView;
    engine::Handle<ClanMemberListView> _clanMemberListView;
    engine::Handle<ClanTreasuryView> _clanTreasuryView;
    engine::Handle<ClanEditView> _clanEditView;
    engine::Handle<ClanCreateView> _clanCreateView;
    engine::Handle<ClanSearchView> _clanSearchView;
    Tab _clanToggle, _clanEditToggle, _clanCreateToggle, _clanTreasuryToggle, _searchToggle;
    Tab _clanWarToggle;                  // optional
    engine::Handle<PieceStates> _states; // replaces the pages until one is loaded

    const base::Ref<CurrentClanController> m_clan;
    base::Ref<ClanSearchController> m_search;
    Mode m_mode = Mode::Creating;
    /// A clan that isn't the player's own.
    struct OtherClan {
        int32_t Id = 0;
        base::Ref<ClanSearchController> Search; ///< the search that found it, if any
    };
    std::optional<OtherClan> m_otherClan; // currently shown
    static inline ReturnState<OtherClan> s_lastClan;
    bool m_isSelectingTab = false;       // selecting a tab without opening its page
    base::CancellationSource m_pageLoad; // cancels the page that is loading
    Subscriptions m_clanSubscriptions;
};
