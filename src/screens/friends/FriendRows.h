#pragma once

#include "screens/shared/players/PlayerCard.h"
#include "ui/lists/ZRScrollListItem.h"

/// A friend, or a player found by a search.
class FriendsPlayerScrollItem final : public ZRScrollListItem {
public:
    ActionNative<> EventShowStatistics; ///< the player's statistics will open, and closing them leads back here

    void OnInit() override;
    void OnDeInit() override;
    void SetInfo(const BXList<ContextItemType>& options, const ZR_Core::ExtendedPlayerInfo& player);
    void ShowContextMenu();
    int32_t FriendID() const noexcept { return m_player.AccountId; }
    RECORD(FriendsPlayerScrollItem)

private:
    engine::Handle<ZR_Client::UI::Village::UIPlayerInfo> _playerInfo;
    engine::Handle<ZRText> m_onlineLabel, m_offlineLabel;
    engine::Handle<BX::Core::Engine::UILegacy::Control> _infoButton;
    engine::Handle<ContextMenuOpener> m_contextMenuOpener;

    BXList<ContextItemType> m_options;
    ZR_Core::ExtendedPlayerInfo m_player;
};

/// A friend request.
class FriendsInviteScrollItem final : public ZRScrollListItem {
public:
    void OnInit() override;
    void OnDeInit() override;
    void SetInfo(const ZR_Core::ExtendedPlayerInfo& player);
    /// Shows the separator below the last request.
    void SetEndingSeparator(bool isShown) { _endingSeparatorDummy->SetActive(isShown); }
    void Accept();
    void Decline();
    RECORD(FriendsInviteScrollItem)

private:
    engine::Handle<ZR_Client::UI::Village::UIPlayerInfo> _playerInfo;
    engine::Handle<BX::Core::Engine::UILegacy::Control> _acceptButton, _declineButton;
    engine::Handle<engine::SceneObject> _endingSeparatorDummy;

    int32_t m_friendId = 0;
};

/// A slot in a battle group, which may be empty. Not used by any template yet.
class FriendGroupItem final : public UIBehaviourBase {
public:
    INNER_ENUM(ViewType, int32_t, Empty, Disabled, Player)

    ActionNative<> EventShowInfo; ///< the player's statistics will open

    void OnInit() override;
    void OnDeInit() override;
    void SetEmpty() { SetView(ViewType::Empty); }
    /// Disables the slot until the group has `minPlayerCount` players.
    void SetDisabled(int32_t minPlayerCount);
    void SetInfo(const BXList<ContextItemType>& options, const ZR_Core::ExtendedPlayerInfo& player);
    void SetReady(bool isReady) { m_readyIndicator->SetActive(isReady); }
    int32_t FriendID() const noexcept { return m_player.AccountId; }
    ViewType CurrentViewType() const noexcept { return m_view; }
    RECORD(FriendGroupItem)

private:
    void SetView(ViewType view);
    void UpdateAdminIcon();
    void ShowContextMenu();

    engine::Handle<engine::SceneObject> m_player_dummy, m_empty_dummy, _disabledDummy;
    engine::Handle<ZRText> _disabledText;
    engine::Handle<ZR_Client::UI::Village::UIPlayerInfo> _playerInfo;
    engine::Handle<engine::SceneObject> m_readyIndicator, m_partyCreatorLabel;
    engine::Handle<BX::Core::Engine::UILegacy::Control> _infoButton;
    engine::Handle<ContextMenuOpener> m_contextMenuOpener;

    ViewType m_view = ViewType::Empty;
    BXList<ContextItemType> m_options;
    ZR_Core::ExtendedPlayerInfo m_player{.AccountId = std::numeric_limits<int32_t>::min()}; // an unused ID
};
