#pragma once

#include "client/clans/ClanMemberController.h"
#include "client/clans/CurrentClanController.h"
#include "screens/clans/ClanBaseView.h"
#include "screens/shared/players/PlayerCard.h"
#include "ui/lists/ZRScrollList.h"

/// A clan member with stats and online status.
class UIClanMemberInfo final : public ZR_Client::UI::Village::UIPlayerInfo {
public:
    void SetInfo(const ZR_Core::IPlayerInfo& member);
    RECORD(UIClanMemberInfo)

private:
    engine::Handle<ZRText> _connectionStatus;
};

/// A row in the member list. Its menu depends on the local player's rank.
class ClanMemberScrollItem final : public SelectableRow {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Bind(const base::Ref<ClanMemberController>& member, const engine::Handle<engine::ToggleGroup>& group);
    void OnInfoClick() override;
    RECORD(ClanMemberScrollItem)

private:
    using CustomOptions = ZR_Client::UI::Village::PlayerMenu::CustomOptions;

    Duskel::Async::Task<> OpenMenuAsync(base::CancellationToken token);
    CustomOptions GetClanOptions() const;
    void Send(Duskel::Async::Task<> request) const;

    engine::Handle<ZR_Client::UI::Village::UILeaderboardPlace> _leaderboardPlace;
    engine::Handle<UIClanMemberInfo> _playerInfo;
    engine::Handle<ZRText> _rank;
    engine::Handle<engine::Image> _localPlayerMark;
    engine::Handle<ContextMenuOpener> _contextMenuOpener;
    BXList<ContextItemType> _contextItemType;

    base::Ref<ClanMemberController> m_member;
};

/// The members of a clan, in the order that the clan service returns.
class ClanMemberListView final : public ClanBaseView {
public:
    void Show(IShownClan& clan);
    RECORD(ClanMemberListView)

private:
    void ShowMembers();

    engine::Handle<ZRScrollList> _memberList;
    engine::Handle<engine::ToggleGroup> _toggleGroup;
    base::Ref<engine::SceneObject> _prototype;

    base::Ref<IShownClan> m_clan;
};
