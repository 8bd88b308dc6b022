/*
 * Lists the members of a clan, with a context menu for each. The list view makes a controller for
 * each member and hands it to a row, which disposes of it when it gets another or is
 * deinitialized. A change reported by a controller reloads the member list. The menu needs answers
 * from the server before it opens, so the row checks afterwards that it still shows the same
 * member. The chosen clan actions go through Send.
 */
#include "screens/clans/ClanMemberListView.h"

#include "base/Describe.h"
#include "client/clans/ClanController.h"
#include "client/clans/ClanUtils.h"
#include "client/connection/MetagameRequestController.h"
#include "client/village/PlayersVillage.h"
#include "screens/shared/ListRows.h"

using Duskel::Async::Task;
using ZR_Client::Clans::ClanExtensions;
using ZR_Client::UI::Village::PlayerMenu;

DESCRIBE(UIClanMemberInfo, Base<ZR_Client::UI::Village::UIPlayerInfo>, _connectionStatus)
DESCRIBE(ClanMemberScrollItem, Base<SelectableRow>, _leaderboardPlace, _playerInfo, _rank, _localPlayerMark,
         _contextMenuOpener, _contextItemType)
DESCRIBE(ClanMemberListView, Base<ClanBaseView>, _memberList, _toggleGroup, _prototype)

// ---- List

void ClanMemberListView::Show(IShownClan& clan) {
    ClanBaseView::Show();
    // Set before Bind, because ShowMembers reads m_clan whenever it is called.
    m_clan = base::Ref(&clan);
    Bind(clan.Model(), {{"Members", Method<&ClanMemberListView::ShowMembers>(this)}});
}

void ClanMemberListView::ShowMembers() {
    // Captures the view instead of the clan, so it refreshes the clan that the view shows at the
    // time of the call.
    const auto reload = [this] {
        ClanPanelUtils::Load(*Panel(), [this](auto token) { return m_clan->RefreshMemberList(token); });
    };
    const auto show = [=, this](ClanMemberScrollItem& row, int32_t index) {
        const auto& model = m_clan->Model();
        // The last argument is the place counted from one: the row with index 0 gets 1.
        const auto member = ZR_Client::Clans::ClanFactory::CreateClanMemberController(
            model.PlayerClanData, PlayerClans().ConfigurationData, (*model.Members)[index], index + 1);
        member->AddOnMembersInfoChangedCallback(reload);
        row.Bind(member, _toggleGroup);
    };
    ShowRows<ClanMemberScrollItem>(*_memberList, *_prototype, m_clan->Model().Members->Count(), show);
}

// ---- Member

void UIClanMemberInfo::SetInfo(const ZR_Core::IPlayerInfo& member) {
    _connectionStatus->SetText(StringExt::Translate(member.IsOnline ? "cm_cs_online" : "cm_cs_offline"));
    UIPlayerInfo::SetInfo(member);
}

void ClanMemberScrollItem::OnInit() {
    SelectableRow::OnInit();
    _leaderboardPlace->Init();
    _playerInfo->Init();
}

void ClanMemberScrollItem::OnDeInit() {
    // The row may be deinitialized without ever having been bound, so there may be no member.
    if (m_member) m_member->Dispose();
    _playerInfo->DeInit();
    _leaderboardPlace->DeInit();
}

void ClanMemberScrollItem::Bind(const base::Ref<ClanMemberController>& member,
                                const engine::Handle<engine::ToggleGroup>& group) {
    // The row owns its controller, so the old one is disposed of before it is replaced. Binding
    // the same controller twice would dispose of the one in use; ShowMembers avoids this by making
    // a new one for each row.
    if (m_member) m_member->Dispose();
    m_member = member;
    const auto& model = member->Model();
    SetGroup(group);
    _leaderboardPlace->SetInfo(model.PositionInClan, model.ClanMemberInfo.SignPosition);
    _playerInfo->SetInfo(model.ClanMemberInfo);
    _localPlayerMark->GetObject().SetActive(model.IsLocalPlayer);
    _rank->SetText(TranslateUtils::Translate(*model.Rank));
    // A row that is bound again must not keep the selection of its previous member.
    Unselect();
}

// ---- Context menu

void ClanMemberScrollItem::OnInfoClick() {
    ClanPanelUtils::Load(*Panel(), [this](auto token) { return OpenMenuAsync(std::move(token)); });
}

Task<> ClanMemberScrollItem::OpenMenuAsync(base::CancellationToken token) {
    // By the time the answers arrive, the row may show another member, or no longer exist.
    const engine::Handle row(*this);
    // Keeps the controller alive during the waits below, even if Bind replaces m_member. `model`
    // and `info` refer to its data.
    const auto member = m_member;
    const auto& model = member->Model();
    const auto& info = model.ClanMemberInfo;
    const base::Ref clans(&PlayerClans());
    bool isInOwnClan = false; // whether the row's member belongs to the local player's clan
    // Without a clan there are no members to ask for, and the row's member counts as an outsider.
    if (clans->InClan()) {
        const auto members = co_await clans->GetClanMembers(clans->ClanID(), token);
        isInOwnClan = members.Exists([&](const auto& other) { return other.AccountId == info.AccountId; });
    }
    const bool isOnline = co_await MetagameService().AccountIsOnline(info.AccountId, token);
    token.ThrowIfCancellationRequested();
    // `row` must be tested first, because reading m_member is only valid while the row exists.
    if (!row || m_member != member) co_return;
    // The range depends on the order of the enum: a type inserted between IncreaseClanMemberRank
    // and TransferClanLeader would also be limited to the player's own clan.
    const auto isOnlyForOwnClan = [](ContextItemType type) {
        return type == ContextItemType::AddInBattleGroup || type == ContextItemType::SendMail ||
               (type >= ContextItemType::IncreaseClanMemberRank && type <= ContextItemType::TransferClanLeader);
    };
    // The filter works on a local list, so _contextItemType stays complete for the next time the
    // menu opens.
    auto itemTypes = _contextItemType;
    if (!isInOwnClan) itemTypes = itemTypes.FindAll([&](ContextItemType type) { return !isOnlyForOwnClan(type); });
    co_await PlayerMenu::ShowAsync(
        _contextMenuOpener, itemTypes,
        {.AccountId = info.AccountId, .Name = info.Name, .IsOnline = isOnline, .CanBeInvited = !model.IsLocalPlayer},
        StatisticsOpenerType::Other, token, GetClanOptions());
}

/// Options for members of the player's own clan.
ClanMemberScrollItem::CustomOptions ClanMemberScrollItem::GetClanOptions() const {
    using enum ContextItemType;
    const auto member = m_member; // the row may show another member by the time the player chooses
    const auto& model = member->Model();
    // Makes the option for one change of rank. The target rank is used twice: in the request and
    // in the label.
    const auto change = [=, this](ContextItemType type, bool isPossible, ClanRankType rank) {
        return PlayerMenu::MakeOption(
            type, isPossible, [=, this] { Send(member->ChangeClanMemberRank(rank, Panel()->Token())); },
            StringExt::SetMessageArgs(GetContentItemName(type), TranslateUtils::Translate(rank)));
    };
    const auto expel = [=, this] { Send(member->RemovePlayerFromClan(Panel()->Token())); };
    const auto transfer = [=, this] {
        // The row may disappear while the player is deciding, so the answer is handled with a
        // handle to the row and a reference to the member. If the row is gone, the message closes
        // and nothing is sent.
        UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ConfirmTransferClanLeader,
                                               [member, row = engine::Handle(*this)] {
                                                   UIMessageBoard::Instance().HidePanel();
                                                   if (row)
                                                       row->Send(member->TransferClanLeader(row->Panel()->Token()));
                                               });
    };
    // All four options are returned in any case; the flags from the member's model say which of
    // them are possible.
    return {change(IncreaseClanMemberRank, model.CanIncreaseMemberRank, ClanExtensions::NextRank(model.Rank)),
            change(DecreaseClanMemberRank, model.CanDecreaseMemberRank, ClanExtensions::PreviousRank(model.Rank)),
            PlayerMenu::MakeOption(RemovePlayerFromClan, model.CanRemovePlayerFromClan, expel),
            PlayerMenu::MakeOption(TransferClanLeader, model.CanTransferClanLeader, transfer)};
}

void ClanMemberScrollItem::Send(Task<> request) const {
    // No follow-up handlers are given. The list is reloaded by the callback that ShowMembers adds
    // to each member's controller.
    ClanPanelUtils::HandleClanRequest(*Panel(), std::move(request));
}
