#pragma once

#include "client/clans/OtherClans.h"
#include "engine/ui/Toggle.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SeenBefore.h"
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

/// The player's clan, and others. Who is in none can found one, or look for one.
class ClanInfoPanel final : public VillagePanel, public IClanInfoPanel {
public:
    INNER_ENUM(Mode, int32_t, Creating, Editing, Viewing, Loading)

    ClanInfoPanel();
    void OnInit() override;
    void OnDeInit() override;
    void Show() override;
    void Hide() override;

    // ---- Its pages

    void ShowCurrentClan();
    void ShowCreating();
    void ShowEditing();
    void ShowTreasury();
    void ShowSearch();
    /// Somebody has led the player to it, in place of the first page.
    void ShowSomeClan(int32_t clanId) override;
    void ShowSomeClan(int32_t clanId, Handler<> onBack);
    /// Shows the player's clan, if he has one.
    void Refresh();
    /// From the editing back to the clan, or out.
    void OnCloseClick();
    Mode CurrentMode() const noexcept { return m_mode; }
    RECORD(ClanInfoPanel)

private:
    using Tab = engine::Handle<engine::Toggle>;
    using Load = std::function<Duskel::Async::Task<>(base::CancellationToken)>;

    void ShowToggles(Mode mode);
    void Follow(const Tab& tab, Handler<> show);
    void SwitchOn(const Tab& tab);
    /// A page takes the place of another when it has been loaded, unless the player has gone on meanwhile. He can try
    /// again where the first one is refused, or follows `instead`.
    void OpenPage(const Load& load, Handler<> show, Handler<> instead = nullptr);
    void HideAllViews();
    void ShowAboutClan();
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
    Tab _clanWarToggle;                  // or none
    engine::Handle<PieceStates> _states; // in the place of pages, until there is one

    const base::Ref<CurrentClanController> m_clan;
    base::Ref<ClanSearchController> m_search;
    Mode m_mode = Mode::Creating;
    /// One that isn't the player's own.
    struct SomeClan {
        int32_t Id = 0;
        base::Ref<ClanSearchController> Search; ///< has found it; or none
    };
    std::optional<SomeClan> m_someClan; // that is shown
    static inline SeenBefore<SomeClan> s_seenClan;
    bool m_isSwitching = false;      // a tab, to the page that is opened anyway
    base::CancellationSource m_page; // that is being loaded
    Subscriptions m_existence;
};
