#pragma once

#include "game/data/records/BattleRecords.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/texts/ZRText.h"

// Menus that tell more about something in place of offering options, and what opens them.

namespace ZR_Client::UI::ContextMenu {

/// How a battle went, and what the player did in it.
class ContextMenuBattleReward final : public ContextMenu {
public:
    void Init(ContextMenuOpenerBase& opener, const ZR_Core::PlayerBattleRewardDesc& reward);
    RECORD(ContextMenuBattleReward)

private:
    engine::Handle<ZRText> _result, _drakkarScore, _valorScore;
    engine::Handle<ZRText> _playerDrakkarScore, _playerKillScore, _playerDeathScore, _playerDamageDealt,
        _playerDamageReceived;
    BXList<engine::Handle<engine::SceneObject>> _drakkarDummies; // where drakkars can be burnt
};

/// How many warriors a raid has left.
class ContextMenuRaidReward final : public ContextMenu {
public:
    void Init(ContextMenuOpenerBase& opener, const ZR_Core::RaidRewardDesc& reward);
    RECORD(ContextMenuRaidReward)

private:
    engine::Handle<ZRText> _result, _yourWarriorsLeft, _enemyWarriorsLeft;
};

/// One text, and as large as that.
class ContextElasticText final : public ContextMenuBase {
public:
    void Init(ContextMenuOpenerBase& opener, const std::string& text);
    RECORD(ContextElasticText)

private:
    engine::Handle<ZRText> _text;
};

/// A character of the list below.
class ContentCharacter final : public engine::Component {
public:
    void SetCharacter(CharacterViewType character);
    RECORD(ContentCharacter)

private:
    engine::Handle<engine::Label> _name;
    engine::Handle<engine::Image> _image;
};

class ContentMenuCharacters final : public ContextMenuBase {
public:
    void Init(ContextMenuOpenerBase& opener, const BXList<CharacterViewType>& characters);
    RECORD(ContentMenuCharacters)

private:
    engine::Handle<engine::Rectangle> _holder;
    base::Ref<ContentCharacter> _contentCharacter; // the template
    BXList<engine::Handle<ContentCharacter>> _contentCharacters;
};

/// Opens a menu of the class with these data, which the screen sets.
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
/// No template has one yet.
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
/// Its template says it all.
class ContextMenuUpgradeDrakkar final : public ContextMenuOpenerBase {
    RECORD(ContextMenuUpgradeDrakkar)
};

}
