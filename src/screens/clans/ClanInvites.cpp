/*
 * Shows the player's clan invitations, the latest first, and lets the player join a clan or look
 * at it. The tab loads them when it appears, and again after an invite command or a refused join.
 * Each row keeps its own invitation, from which its two buttons take the ids they need. Both
 * buttons lead to the clan hall, which is entered after the overlays are cleared.
 */
#include "screens/clans/ClanInvites.h"

#include "base/Describe.h"
#include "client/clans/ClanController.h"
#include "client/village/PlayersVillage.h"
#include "logging/AotLog.h"
#include "protocol/metagame/SocialHandlers.h"
#include "screens/clans/ClanBaseView.h"
#include "screens/clans/ClanHallPanel.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "ui/panels/PanelExtentions.h"

using Duskel::Async::Task;

DESCRIBE(ClanInviteScrollItem, Base<ZRScrollListItem>, _timer, _infoText, _joinButton, _showButton)
DESCRIBE(ClanInviteTab, Base<UITabBehaviour>, _states, _list, _prototype)

void ClanInviteTab::OnInit() {
    UITabBehaviour::OnInit();
    SubscribeToPanel();
}

/// Errors aren't shown, because the invitations load whenever the screen opens, even if the player only wants to use
/// another tab.
static Task<> LoadInvites(std::function<void(BXList<ClanInviteScrollItem::Invite>)> show,
                          base::CancellationToken token) {
    // Declared outside the try block, so a failed load continues with an empty list and shows the
    // text for no invitations.
    BXList<ClanInviteScrollItem::Invite> invites;
    try {
        invites = co_await PlayerClans().GetClanInvites(token);
    } catch (const base::Exception&) {
        Aldermoor::Logging::AotLog::Warning(std::current_exception(), "Failed to load the clan invitations.");
    }
    // `show` uses the tab through a captured pointer, so a cancelled load must end before it is
    // called.
    token.ThrowIfCancellationRequested();
    // Invitations with equal timestamps keep the order in which they came.
    std::ranges::stable_sort(invites, std::greater(), &ClanInviteScrollItem::Invite::Timestamp);
    show(std::move(invites));
}

void ClanInviteTab::OnAppearStart() {
    // Subscribed before the first load starts, so a command executed in the meantime causes a
    // reload.
    m_shownSubscriptions.Add(ZR_MultiplayerCore::CmdInviteToClan::EventExecute, [this](const auto&) { Reload(); });
    PanelExtentions::ProcessTaskAsync(*Panel(), [this](auto token) { return Load(std::move(token)); });
}
void ClanInviteTab::Reload() {
    PanelExtentions::ProcessBackgroundTaskAsync(*Panel(), [this](auto token) { return Load(std::move(token)); });
}

Task<> ClanInviteTab::Load(base::CancellationToken token) {
    const auto show = [this](BXList<ClanInviteScrollItem::Invite> invites) {
        _states->Show(invites.empty() ? PieceState::Empty : PieceState::Ready,
                      StringExt::Translate("lbl_no_clan_invites"));
        _list->Clear();
        // The callback holds its own copy of the list and counts in `i`: the first call takes
        // invites[0], the second invites[1]. It relies on being called once for each row, in
        // order.
        _list->AddItems<ClanInviteScrollItem>(*_prototype, invites.Count(),
                                              [=, this, i = 0](ClanInviteScrollItem& row) mutable {
                                                  row.SetData(invites[i++], Method<&ClanInviteTab::Reload>(this));
                                              });
    };
    // The coroutine keeps its own copy of `show`, because this function returns before the
    // invitations arrive.
    return LoadInvites(show, std::move(token));
}

void ClanInviteScrollItem::OnInit() {
    ZRScrollListItem::OnInit();
    m_subscriptions.Add(_joinButton->EventClick, Method<&ClanInviteScrollItem::JoinClan>(this));
    m_subscriptions.Add(_showButton->EventClick, Method<&ClanInviteScrollItem::ShowInfo>(this));
}

void ClanInviteScrollItem::SetData(const Invite& invite, Handler<> onRefused) {
    m_invite = invite;
    m_onRefused = std::move(onRefused);
    _timer->StartIncreasingTimer(invite.Timestamp);
    _infoText->SetText(
        StringExt::SetMessageArgs(StringExt::Translate("mail_clan_invite_info"), invite.InviterName, invite.Clan.Name));
}

/// Takes the player to the clan hall from any screen.
static void GoToClanHall(std::function<void()> then) {
    // The nested callbacks keep the order: clear the overlays, enter the hall, then call `then`.
    // Each one holds a copy, because this function may have returned by that time.
    VillageOverlayUpperContainer::Clear(
        [=] { BuildingPanel::Enter(VillageBuildingType::ClanHall, [then](const auto&) { then(); }); });
}

void ClanInviteScrollItem::JoinClan() {
    ClanPanelUtils::HandleClanRequest(
        *Panel(), PlayerClans().JoinClan({.ClanId = m_invite.Clan.Id, .InviteId = m_invite.Id}, Panel()->Token()),
        [] { GoToClanHall([] { ClanHallPanel::ShowClan(); }); }, m_onRefused);
}
void ClanInviteScrollItem::ShowInfo() {
    // Captures the id instead of the row, because hiding the tab clears its list while the hall is
    // still opening.
    GoToClanHall([id = m_invite.Clan.Id] { ClanHallPanel::ShowClan(id); });
}
