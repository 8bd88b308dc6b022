#pragma once

#include "game/data/records/BattleRecords.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/texts/ZRText.h"

// Context menus that show details instead of options, and the widgets that open them.

namespace ZR_Client::UI::ContextMenu {

/// The result of a battle and the player's statistics.
class ContextMenuBattleReward final : public ContextMenu {
public:
    void Init(ContextMenuOpenerBase& opener, const ZR_Core::PlayerBattleRewardDesc& reward);
    RECORD(ContextMenuBattleReward)

private:
    engine::Handle<ZRText> _result, _drakkarScore, _valorScore;
    engine::Handle<ZRText> _playerDrakkarScore, _playerKillScore, _playerDeathScore, _playerDamageDealt,
        _playerDamageReceived;
    BXList<engine::Handle<engine::SceneObject>> _drakkarDummies; // shown if the battle has ships
};

/// The number of warriors who survived a raid.
class ContextMenuRaidReward final : public ContextMenu {
public:
    void Init(ContextMenuOpenerBase& opener, const ZR_Core::RaidRewardDesc& reward);
    RECORD(ContextMenuRaidReward)

private:
    engine::Handle<ZRText> _result, _yourWarriorsLeft, _enemyWarriorsLeft;
};

/// A box that adapts to its text.
class ContextElasticText final : public ContextMenuBase {
public:
    void Init(ContextMenuOpenerBase& opener, const std::string& text);
    RECORD(ContextElasticText)

private:
    engine::Handle<ZRText> _text;
};

/// An entry of ContentMenuCharacters.
class ContentCharacter final : public engine::Component {
public:
    void SetCharacter(CharacterViewType character);
    RECORD(ContentCharacter)

private:
    engine::Handle<engine::Label> _name;
    engine::Handle<engine::Image> _image;
};

/// A context menu that lists characters.
class ContentMenuCharacters final : public ContextMenuBase {
public:
    void Init(ContextMenuOpenerBase& opener, const BXList<CharacterViewType>& characters);
    RECORD(ContentMenuCharacters)

private:
    engine::Handle<engine::Rectangle> _holder;
    base::Ref<ContentCharacter> _contentCharacter; // the prototype
    BXList<engine::Handle<ContentCharacter>> _contentCharacters;
};

/// Opens a context menu of the class `Menu`, which shows data that the screen provides.
template <class Menu, class Data> class DetailsOpener : public ContextMenuOpenerBase {
public:
    bool CreateContextMenu() override {
        return Create([this](ContextMenuBase& menu) { dynamic_cast<Menu&>(menu).Init(*this, m_data); });
    }

protected:
    Data m_data;
};

class ContextMenuOpenerBattleReward final
    : public DetailsOpener<ContextMenuBattleReward, ZR_Core::PlayerBattleRewardDesc> {
public:
    ZR_Core::PlayerBattleRewardDesc& BattleReward() noexcept { return m_data; }
    RECORD(ContextMenuOpenerBattleReward)
};
class ContextMenuOpenerRaidReward final : public DetailsOpener<ContextMenuRaidReward, ZR_Core::RaidRewardDesc> {
public:
    ZR_Core::RaidRewardDesc& RaidReward() noexcept { return m_data; }
    RECORD(ContextMenuOpenerRaidReward)
};
/// Not used by any template yet.
class ContentMenuOpenerCharacters final : public DetailsOpener<ContentMenuCharacters, BXList<CharacterViewType>> {
public:
    BXList<CharacterViewType>& Characters() noexcept { return m_data; }
    RECORD(ContentMenuOpenerCharacters)
};
class ContextMenuElasticTextOpener final : public DetailsOpener<ContextElasticText, std::string> {
public:
    std::string& Text() noexcept { return m_data; }
    RECORD(ContextMenuElasticTextOpener)
};
/// An opener, in spite of its name. It needs no data: the template of its menu contains the whole text.
class ContextMenuUpgradeDrakkar final : public ContextMenuOpenerBase {
    RECORD(ContextMenuUpgradeDrakkar)
};

}
