#pragma once

#include "client/avatars/UIAvatar.h"
#include "engine/ui/Toggle.h"
#include "game/data/records/PlayerRecords.h"
#include "game/data/records/SocialRecords.h"
#include "screens/shared/subpanels/Subpanels.h"
#include "ui/context/ContextButton.h"
#include "ui/context/ContextItemType.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/texts/FontReplacementSettings.h"
#include "ui/texts/ZRText.h"

// Widgets for lists of players, such as rankings, clan members and friends.

namespace ZR_Client::UI::Village {

/// A player with stats.
class UIPlayerInfo : public BX::Core::Engine::UIBehaviour {
public:
    void SetInfo(const ZR_Core::IPlayerInfo& player);
    RECORD(UIPlayerInfo)

private:
    engine::Handle<UIAvatar> _playerAvatar;
    engine::Handle<engine::Image> _ringIcon;
    engine::Handle<ZRText> _playerLevel, _playerName;
    engine::Handle<ZRText> _playerClanName; // optional
    // Each of these values can have several labels.
    BXList<engine::Handle<ZRText>> _trophiesPlayers, _metascorePlayers, _charactersCountPlayers;
    base::Ref<FontReplacementSettings> _premiumFontReplacementSettings;
};

/// A rank and its recent change.
class UILeaderboardPlace final : public BX::Core::Engine::UIBehaviour {
public:
    /// `change` is positive if the player has moved up.
    void SetInfo(int32_t place, int32_t change);
    RECORD(UILeaderboardPlace)

private:
    engine::Handle<engine::SceneObject> _addtionBack; // for players without a rank; optional
    engine::Handle<engine::Image> _cupIcon;
    engine::Handle<ZRText> _placeNumber;
    engine::Handle<engine::Image> _positionChangeArrow;
};

/// The context menu for another player. Each screen sets the types and order of the options. Options that aren't
/// available are hidden.
struct PlayerMenu {
    using Options = ContextMenuOpener::Options;
    using ItemTypes = BXList<ContextItemType>;
    using Player = ZR_Core::ExtendedPlayerInfo;

    /// The option for a type. Replaces the default option if the type has one.
    struct CustomOption {
        ContextItemType Kind{};
        std::function<std::optional<ZR_Client::UI::ContextMenu::ContextButtonSettings>(const Player&)> Make;
    };
    using CustomOptions = std::vector<CustomOption>;
    /// Creates an option that is only shown if `isPossible` is true. Without `text`, it uses the default text.
    static CustomOption MakeOption(ContextItemType type, bool isPossible, Handler<> action, std::string text = "");

    /// `opener` decides where closing the player's statistics leads.
    static Duskel::Async::Task<> ShowAsync(engine::Handle<ContextMenuOpener> menu, ItemTypes types, Player player,
                                           StatisticsOpenerType opener, base::CancellationToken token,
                                           CustomOptions customOptions = {});
};

}

/// A row in a ranking.
struct ILeaderboardItem {
    virtual ~ILeaderboardItem() = default;
    virtual engine::SceneObject& Root() const = 0;
    virtual void SetToggleGroup(const engine::Handle<engine::ToggleGroup>& group) = 0;
    virtual void DisplayUnderline(bool isShown) = 0;
};

/// A row in a list where the player can select one row. The selected row shows a button instead of its stats.
class SelectableRow : public UIBehaviourBase {
public:
    void OnInit() override;
    virtual void OnInfoClick() = 0;
    RECORD(SelectableRow)

protected:
    void SetGroup(const engine::Handle<engine::ToggleGroup>& group) { _selectToggle->SetGroup(group); }
    /// Called when the row gets new content.
    void Unselect();

private:
    void OnClick();
    void OnSelect(bool isSelected);

    engine::Handle<engine::Toggle> _selectToggle;
    engine::Handle<BX::Core::Engine::UILegacy::Control> _infoButton;
    engine::Handle<engine::SceneObject> _selectionDummy; // shown if the row is selected
    engine::Handle<engine::SceneObject> _figures;        // shown if it isn't
};

/// A player in a ranking. When selected, the row shows a button for the player's context menu.
class LeaderboardPlayerScrollItem final : public SelectableRow, public ILeaderboardItem {
public:
    void OnInit() override;
    void OnDeInit() override;

    engine::SceneObject& Root() const override { return GetObject(); }
    void SetToggleGroup(const engine::Handle<engine::ToggleGroup>& group) override { SetGroup(group); }
    void DisplayUnderline(bool isShown) override { _separationLine->SetActive(isShown); }

    /// Also clears the selection. The row shows either the player's trophies or their metascore.
    void SetPlayerInfo(const ZR_Core::LeaderboardPlayerInfo& player, bool showsTrophies);
    bool IsLocalPlayer() const;
    void OnInfoClick() override;
    RECORD(LeaderboardPlayerScrollItem)

private:
    engine::Handle<ZR_Client::UI::Village::UILeaderboardPlace> _leaderboardPlace;
    engine::Handle<ZR_Client::UI::Village::UIPlayerInfo> _playerInfo;
    engine::Handle<engine::Image> _localPlayerMark;
    engine::Handle<engine::SceneObject> _trophiesDummy, _metascoreDummy; // the value that the ranking is sorted by
    engine::Handle<engine::SceneObject> _separationLine;
    engine::Handle<ContextMenuOpener> _contextMenuOpener;
    BXList<ContextItemType> _contextItemType;

    ZR_Core::ExtendedPlayerInfo m_player;
};
