#include "screens/clans/ClanMemberListView.h"

#include "base/Describe.h"
#include "client/clans/ClanController.h"
#include "client/clans/ClanUtils.h"
#include "client/connection/MetagameRequestController.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionClient.h"
#include "screens/shared/ListRows.h"

using Duskel::Async::Task;
using ZR_Client::Clans::ClanExtensions;
using ZR_Client::UI::Village::PlayerMenu;

DESCRIBE(UIClanMemberInfo, Base<ZR_Client::UI::Village::UIPlayerInfo>, _connectionStatus)
DESCRIBE(ClanMemberScrollItem, Base<UIBehaviourBase>, _leaderboardPlace, _playerInfo, _rank, _localPlayerMark,
         _infoButton, _selectToggle, _selectionDummy, _figures, _contextMenuOpener, _contextItemType)
DESCRIBE(ClanMemberListView, Base<ClanBaseView>, _memberList, _toggleGroup, _prototype)

// ---- The list

void ClanMemberListView::Show(IShownClan& clan) {
    ClanBaseView::Show();
    m_clan = base::Ref(&clan);
    Follow(clan.Model(), {{"Members", Method<&ClanMemberListView::ShowMembers>(this)}});
}

void ClanMemberListView::ShowMembers() {
    const auto reload = [this] {
        ClanPanelUtils::Load(*Panel(), [this](auto token) { return m_clan->RefreshMemberList(token); });
    };
    const auto show = [=, this](ClanMemberScrollItem& row, int32_t index) {
        const auto& model = m_clan->Model();
        const auto member = ZR_Client::Clans::ClanFactory::CreateClanMemberController(
            model.PlayerClanData, PlayersVillage().ClanController->ConfigurationData, (*model.Members)[index],
            index + 1);
        member->AddOnMembersInfoChangedCallback(reload);
        row.Bind(member, _toggleGroup);
    };
    ShowRows<ClanMemberScrollItem>(*_memberList, *_prototype, m_clan->Model().Members->Count(), show);
}

// ---- A member

void UIClanMemberInfo::SetInfo(const ZR_Core::IPlayerInfo& member) {
    _connectionStatus->SetText(StringExt::Translate(member.IsOnline ? "cm_cs_online" : "cm_cs_offline"));
    UIPlayerInfo::SetInfo(member);
}

void ClanMemberScrollItem::OnInit() {
    m_subscriptions.Add(_selectToggle->EventChanged, Method<&ClanMemberScrollItem::OnSelect>(this));
    m_subscriptions.Add(Control()->EventClick, [this] { _selectToggle->SetChecked(!_selectToggle->IsChecked()); });
    m_subscriptions.Add(_infoButton->EventClick, Method<&ClanMemberScrollItem::OpenMenu>(this));
    _leaderboardPlace->Init();
    _playerInfo->Init();
}

void ClanMemberScrollItem::OnDeInit() {
    if (m_member) m_member->Dispose();
    _playerInfo->DeInit();
    _leaderboardPlace->DeInit();
}

void ClanMemberScrollItem::Bind(const base::Ref<ClanMemberController>& member,
                                const engine::Handle<engine::ToggleGroup>& group) {
    if (m_member) m_member->Dispose();
    m_member = member;
    const auto& model = member->Model();
    _selectToggle->SetGroup(group);
    _selectToggle->SetCheckedWithoutEvent(false);
    _leaderboardPlace->SetInfo(model.PositionInClan, model.ClanMemberInfo.SignPosition);
    _playerInfo->SetInfo(model.ClanMemberInfo);
    _localPlayerMark->GetObject().SetActive(model.IsLocalPlayer);
    _rank->SetText(TranslateUtils::Translate(*model.Rank));
    OnSelect(false);
}

void ClanMemberScrollItem::OnSelect(bool isSelected) {
    _infoButton->GetObject().SetActive(isSelected);
    _selectionDummy->SetActive(isSelected);
    _figures->SetActive(!isSelected);
}

// ---- His menu

void ClanMemberScrollItem::OpenMenu() {
    ClanPanelUtils::Load(*Panel(), [this](auto token) { return OpenMenuAsync(std::move(token)); });
}

Task<> ClanMemberScrollItem::OpenMenuAsync(base::CancellationToken token) {
    const auto member = m_member; // the row may be somebody else's before there is an answer
    const auto& model = member->Model();
    const auto& info = model.ClanMemberInfo;
    const auto clans = PlayersVillage().ClanController;
    bool isInClan = false; // of the player
    if (clans->InClan()) {
        const auto members = co_await clans->GetClanMembers(clans->ClanID(), token);
        isInClan = members.Exists([&](const auto& other) { return other.AccountId == info.AccountId; });
    }
    const bool isOnline = co_await PlayersVillage().MetagameRequestController->AccountIsOnline(info.AccountId, token);
    token.ThrowIfCancellationRequested();
    if (m_member != member) co_return;
    const auto isForClan = [](ContextItemType kind) {
        return kind == ContextItemType::AddInBattleGroup || kind == ContextItemType::SendMail ||
               (kind >= ContextItemType::IncreaseClanMemberRank && kind <= ContextItemType::TransferClanLeader);
    };
    auto kinds = _contextItemType;
    if (!isInClan) kinds = kinds.FindAll([&](ContextItemType kind) { return !isForClan(kind); });
    co_await PlayerMenu::ShowAsync(
        _contextMenuOpener, kinds,
        {.AccountId = info.AccountId, .Name = info.Name, .IsOnline = isOnline, .CanBeInvited = !model.IsLocalPlayer},
        StatisticsOpenerType::Leaderboard, token, MenuRules());
}

/// What a clan does with its members.
ClanMemberScrollItem::Rules ClanMemberScrollItem::MenuRules() const {
    using enum ContextItemType;
    using Option = std::optional<ContextButtonSettings>;
    const auto rule = [](ContextItemType kind, bool isPossible, std::string text, Handler<> act) {
        return PlayerMenu::Rule{kind, [=](const auto&) { return isPossible ? Option({text, act}) : std::nullopt; }};
    };
    const auto& model = m_member->Model();
    const auto change = [this](ContextItemType kind, bool isPossible, ClanRankType rank) {
        const auto text = StringExt::SetMessageArgs(GetContentItemName(kind), TranslateUtils::Translate(rank));
        const auto act = [this, rank] { Send(m_member->ChangeClanMemberRank(rank, Panel()->Token())); };
        return PlayerMenu::Rule{kind, [=](const auto&) { return isPossible ? Option({text, act}) : std::nullopt; }};
    };
    const auto transfer = [this] {
        UIMessageBoard::Instance().ShowMessage(
            UIMessageBoardType::ConfirmTransferClanLeader, [row = engine::Handle(*this)] {
                UIMessageBoard::Instance().HidePanel();
                if (row) row->Send(row->m_member->TransferClanLeader(row->Panel()->Token()));
            });
    };
    return {change(IncreaseClanMemberRank, model.CanIncreaseMemberRank, ClanExtensions::NextRank(model.Rank)),
            change(DecreaseClanMemberRank, model.CanDecreaseMemberRank, ClanExtensions::PreviousRank(model.Rank)),
            rule(RemovePlayerFromClan, model.CanRemovePlayerFromClan, GetContentItemName(RemovePlayerFromClan),
                 [this] { Send(m_member->RemovePlayerFromClan(Panel()->Token())); }),
            rule(TransferClanLeader, model.CanTransferClanLeader, GetContentItemName(TransferClanLeader), transfer)};
}

void ClanMemberScrollItem::Send(Task<> request) const {
    ClanPanelUtils::HandleClanRequest(*Panel(), std::move(request));
}
