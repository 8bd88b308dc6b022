#pragma once

#include "screens/shared/MainScreen.h"
#include "screens/shared/players/PlayerCard.h"
#include "ui/lists/ZRScrollList.h"

/// A blocked player, who can't write to the local player or invite them.
class BlackListPlayerScrollItem final : public SelectableRow {
public:
    void OnInit() override;
    void OnDeInit() override { _playerInfo->DeInit(); }
    void SetPlayerInfo(const ZR_Core::ExtendedPlayerInfo& player, const engine::Handle<engine::ToggleGroup>& group,
                       bool hasLine);
    void OnInfoClick() override;
    RECORD(BlackListPlayerScrollItem)

private:
    engine::Handle<ZR_Client::UI::Village::UIPlayerInfo> _playerInfo;
    engine::Handle<engine::SceneObject> _separationLine;
    engine::Handle<ContextMenuOpener> _contextMenuOpener;
    BXList<ContextItemType> _contextItemType;

    ZR_Core::ExtendedPlayerInfo m_player;
};

/// The list of blocked players, shown as a channel of the chat. It is loaded from the host each time the player opens
/// it.
class BlackListPlayersTab final : public UIBehaviourBase, public IChatChannelContent {
public:
    void OnInit() override;
    void OnChannelSelected() override;
    void RefreshScrollList(const BXList<ZR_Core::ExtendedPlayerInfo>& players);
    /// The maximum number of blocked players.
    static int32_t ItemCount();
    RECORD(BlackListPlayersTab)

private:
    Duskel::Async::Task<> RefreshAsync(base::CancellationToken token);

    engine::Handle<ZRScrollList> _scrollList;
    base::Ref<engine::SceneObject> _scrollItemPrototype;
    engine::Handle<engine::ToggleGroup> _scrollToggleGroup;
    engine::Handle<BX::Core::Engine::UILegacy::Control> _backToTopButton;
};
