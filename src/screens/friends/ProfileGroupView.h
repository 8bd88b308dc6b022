#pragma once

#include "client/avatars/UIAvatar.h"
#include "screens/friends/PlayerCardRequests.h"
#include "screens/shared/players/PlayerCard.h"
#include "screens/shared/players/PlayerInfoBehaviour.h"

/// Another member of the player's group, or an invited player.
class ProfileGroupMemberView final : public UIBehaviourBase {
public:
    using Card = ZR_Core::ExtendedPlayerInfo;

    void OnInit() override;
    void UpdateInfo(const BXList<ContextItemType>& options, const Card* card);
    void ShowContextMenu();
    RECORD(ProfileGroupMemberView)

private:
    using Task = Duskel::Async::Task<>;
    using Request = Task (*)(int32_t account, base::CancellationToken token);

    void UpdateIndicators();
    bool ShowsPlayer(int32_t account) const { return m_card && m_card->AccountId == account; }
    ZR_Client::UI::Village::PlayerMenu::CustomOptions GetAdminOptions() const;
    void SendRequest(int32_t account, Request request) const;

    engine::Handle<ContextMenuOpener> _contextMenuOpener;
    engine::Handle<ZRText> _name, _level;
    engine::Handle<UIAvatar> _avatar;
    engine::Handle<engine::SceneObject> _offlineIndicator, _readyIndicator, _adminIndicator;
    engine::Handle<engine::SceneObject> _activeDummy, _emptyDummy;
    engine::Handle<engine::SceneObject> _activeGroupDummy, _activeInviteDummy; // for members, and for invited players
    engine::Handle<engine::CanvasGroup> _avatarCanvasGroup;

    BXList<ContextItemType> m_options;
    std::optional<Card> m_card;
};

/// The player's battle group in the village's header: the other members, then invited players.
class ProfileGroupView final : public UIBehaviourBase, public IBattleGroupView {
public:
    void OnInit() override;
    void OnDeInit() override { m_cards.Stop(); }
    void Tick() override;
    void UpdateBattleGroup();
    /// Only updates the view, after the search for a battle has been cancelled.
    void CancelFindBattle() { UpdateBattleGroup(); }
    RECORD(ProfileGroupView)

private:
    void OnCards(BXList<ProfileGroupMemberView::Card> cards);

    engine::Handle<ZRText> _ownName; // shown in a group, where the header's own label is hidden
    BXList<engine::Handle<ProfileGroupMemberView>> _memberViews;
    BXList<ContextItemType> _memberContextMenuItems;

    PlayerCardRequests m_cards{PlayerCardRequests::List::BattleGroup, [this](const auto& cards) { OnCards(cards); }};
    BXList<int32_t> m_shownIds;
};
