#pragma once

#include "client/avatars/UIAvatar.h"
#include "engine/ui/Toggle.h"
#include "game/data/records/PlayerRecords.h"
#include "game/data/records/SocialRecords.h"
#include "screens/shared/halves/Halves.h"
#include "ui/context/ContextButton.h"
#include "ui/context/ContextItemType.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/texts/FontReplacementSettings.h"
#include "ui/texts/ZRText.h"

// Players in lists: who is the best, who belongs to a clan, who is a friend.

namespace ZR_Client::UI::Village {

/// A player with his figures.
class UIPlayerInfo : public BX::Core::Engine::UIBehaviour {
public:
    void SetInfo(const ZR_Core::IPlayerInfo& player);
    RECORD(UIPlayerInfo)

private:
    engine::Handle<UIAvatar> _playerAvatar;
    engine::Handle<engine::Image> _ringIcon;
    engine::Handle<ZRText> _playerLevel, _playerName;
    engine::Handle<ZRText> _playerClanName;                                                      // or none
    BXList<engine::Handle<ZRText>> _trophiesPlayers, _metascorePlayers, _charactersCountPlayers; // all say the same
    base::Ref<FontReplacementSettings> _premiumFontReplacementSettings;
};

/// The place of somebody in a ranking, and whether he has come up or down.
class UILeaderboardPlace final : public BX::Core::Engine::UIBehaviour {
public:
    /// `change` tells by how many places he is better than before.
    void SetInfo(int32_t place, int32_t change);
    RECORD(UILeaderboardPlace)

private:
    engine::Handle<engine::SceneObject> _addtionBack; // for who has none; may be missing
    engine::Handle<engine::Image> _cupIcon;
    engine::Handle<ZRText> _placeNumber;
    engine::Handle<engine::Image> _positionChangeArrow;
};

/// What players can do with another one. Each screen lists its kinds of options, in their order; those that aren't
/// possible now are left out.
struct PlayerMenu {
    using Options = ContextMenuOpener::Options;
    using Kinds = BXList<ContextItemType>;
    using Player = ZR_Core::ExtendedPlayerInfo;

    /// What a screen offers under a kind, in place of the usual option or of none.
    struct Rule {
        ContextItemType Kind{};
        std::function<std::optional<ZR_Client::UI::ContextMenu::ContextButtonSettings>(const Player&)> Make;
    };
    using Rules = std::vector<Rule>;
    /// The option of a kind, if it is possible now. Without a text it has the usual one.
    static Rule Option(ContextItemType kind, bool isPossible, Handler<> act, std::string text = "");

    /// `opener` tells where the player comes back to from statistics.
    static Duskel::Async::Task<> ShowAsync(engine::Handle<ContextMenuOpener> menu, Kinds kinds, Player player,
                                           StatisticsOpenerType opener, base::CancellationToken token,
                                           Rules rules = {});
};

}

/// What a ranking needs of a row.
struct ILeaderboardItem {
    virtual ~ILeaderboardItem() = default;
    virtual engine::SceneObject& Root() const = 0;
    virtual void SetToggleGroup(const engine::Handle<engine::ToggleGroup>& group) = 0;
    virtual void DisplayUnderline(bool isShown) = 0;
};

/// A row that the player selects, one in a list. It has a button then, in place of its figures.
class SelectableRow : public UIBehaviourBase {
public:
    void OnInit() override;
    virtual void OnInfoClick() = 0;
    RECORD(SelectableRow)

protected:
    void SetGroup(const engine::Handle<engine::ToggleGroup>& group) { _selectToggle->SetGroup(group); }
    /// Something else is in it now.
    void Unselect();

private:
    void OnClick();
    void OnSelect(bool isSelected);

    engine::Handle<engine::Toggle> _selectToggle;
    engine::Handle<BX::Core::Engine::UILegacy::Control> _infoButton;
    engine::Handle<engine::SceneObject> _selectionDummy, _figures; // while it is selected, and while it isn't
};

/// A player in a ranking. Who selects him has a button for his menu.
class LeaderboardPlayerScrollItem final : public SelectableRow, public ILeaderboardItem {
public:
    void OnInit() override;
    void OnDeInit() override;

    engine::SceneObject& Root() const override { return GetObject(); }
    void SetToggleGroup(const engine::Handle<engine::ToggleGroup>& group) override { SetGroup(group); }
    void DisplayUnderline(bool isShown) override { _separationLine->SetActive(isShown); }

    /// Nobody has selected him then.
    void SetPlayerInfo(const ZR_Core::LeaderboardPlayerInfo& player, bool isTrophy);
    bool IsLocalPlayer() const;
    void OnInfoClick() override;
    RECORD(LeaderboardPlayerScrollItem)

private:
    engine::Handle<ZR_Client::UI::Village::UILeaderboardPlace> _leaderboardPlace;
    engine::Handle<ZR_Client::UI::Village::UIPlayerInfo> _playerInfo;
    engine::Handle<engine::Image> _localPlayerMark;
    engine::Handle<engine::SceneObject> _trophiesDummy, _metascoreDummy; // what he is ranked by
    engine::Handle<engine::SceneObject> _separationLine;
    engine::Handle<ContextMenuOpener> _contextMenuOpener;
    BXList<ContextItemType> _contextItemType;

    ZR_Core::ExtendedPlayerInfo m_player;
};
