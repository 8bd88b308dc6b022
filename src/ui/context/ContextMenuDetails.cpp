#include "ui/context/ContextMenuDetails.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/Numbers.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "base/Format.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"
#include "engine/ui/Canvas.h"
#include "game/balance/BalanceManager.h"
#include "ui/measures/RectUtils.h"

namespace ZR_Client::UI::ContextMenu {

using BX::Core::Engine::StringExt;

DESCRIBE(ContextMenuBattleReward, Base<ContextMenu>, _result, _drakkarScore, _valorScore, _playerDrakkarScore,
         _playerKillScore, _playerDeathScore, _playerDamageDealt, _playerDamageReceived, _drakkarDummies)
DESCRIBE(ContextMenuRaidReward, Base<ContextMenu>, _result, _yourWarriorsLeft, _enemyWarriorsLeft)
DESCRIBE(ContextElasticText, Base<ContextMenuBase>, _text)
DESCRIBE(ContentCharacter, Base<engine::Component>, _name, _image)
DESCRIBE(ContentMenuCharacters, Base<ContextMenuBase>, _holder, _contentCharacter)
DESCRIBE(ContextMenuOpenerBattleReward, Base<ContextMenuOpenerBase>)
DESCRIBE(ContextMenuOpenerRaidReward, Base<ContextMenuOpenerBase>)
DESCRIBE(ContentMenuOpenerCharacters, Base<ContextMenuOpenerBase>)
DESCRIBE(ContextMenuElasticTextOpener, Base<ContextMenuOpenerBase>)
DESCRIBE(ContextMenuUpgradeDrakkar, Base<ContextMenuOpenerBase>)

static std::string ResultText(bool isWon) {
    return StringExt::Translate(isWon ? "lbl_your_team_won" : "lbl_your_team_lose");
}

void ContextMenuBattleReward::Init(ContextMenuOpenerBase& opener, const ZR_Core::PlayerBattleRewardDesc& reward) {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    const bool hasDrakkars =
        HasAnyFlag(balance.BattleSettings[reward.ArenaType]->WinCondition, ZR_Core::WinCondition::AllDrakkarsDead);
    for (const auto& dummy : _drakkarDummies) dummy->SetActive(hasDrakkars);
    _result->SetText(reward.BattleEndReason == BattleEndReason::Parity ? StringExt::Translate("lbl_draw")
                                                                       : ResultText(reward.IsWon));
    const ZR_Core::ShortBattleInfoDesc& battle = reward.ShortBattleInfoDesc; // Team1 is the player's
    _valorScore->SetText(
        base::Format("{0}:{1}", Numbers::FormatGrouped(battle.Team1Score), Numbers::FormatGrouped(battle.Team2Score)));
    _drakkarScore->SetText(base::Format("{0}:{1}", battle.Team1DrakkarBurnedCount, battle.Team2DrakkarBurnedCount));

    const ZR_Core::BattleStatisticsDesc& player = reward.BattleStatistics;
    _playerDrakkarScore->SetText(base::ToText(player.DrakkarsBurnt));
    _playerKillScore->SetText(base::ToText(player.Kills));
    _playerDeathScore->SetText(base::ToText(player.Deaths));
    _playerDamageDealt->SetText(Numbers::FormatGrouped(int64_t(std::round(player.DamageDealt))));
    _playerDamageReceived->SetText(Numbers::FormatGrouped(int64_t(std::round(player.DamageReceived))));
    SetOpener(opener);
}

void ContextMenuRaidReward::Init(ContextMenuOpenerBase& opener, const ZR_Core::RaidRewardDesc& reward) {
    _result->SetText(ResultText(reward.IsWon));
    const auto formatWarriors = [&](bool isWinner, int32_t count) {
        return base::Format("{0}\\{1}", isWinner ? reward.CharactersLeft : 0, count); // the backslash is intended
    };
    _yourWarriorsLeft->SetText(formatWarriors(reward.IsWon, reward.PlayerCharacterCount));
    _enemyWarriorsLeft->SetText(formatWarriors(!reward.IsWon, reward.EnemyCharactersCount));
    SetOpener(opener);
}

/// The box contains the text, and adapts to it when the canvas is updated.
static void KeepBoxOnScreen(const engine::Component& text) {
    engine::Canvas::UpdateAll();
    RectUtils::KeepOnCanvas(text.GetObject().Parent()->Get<engine::Rectangle>());
}

void ContextElasticText::Init(ContextMenuOpenerBase& opener, const std::string& text) {
    if (!text.empty()) _text->SetText(text);
    SetOpener(opener);
    KeepBoxOnScreen(*_text);
}

void ContentCharacter::SetCharacter(CharacterViewType character) {
    _name->SetText(TextProvider::GetCharacterName(character));
    _image->Sprite = engine::Resources::Load<engine::Sprite>(AssetPathProvider::CharacterIcon(character));
}

void ContentMenuCharacters::Init(ContextMenuOpenerBase& opener, const BXList<CharacterViewType>& characters) {
    for (const auto& old : std::exchange(_contentCharacters, {})) engine::Destroy(old->GetObject());
    for (const CharacterViewType character : characters) {
        ContentCharacter& added = engine::Instantiate(*_contentCharacter, {.Parent = _holder->GetObject()});
        added.SetCharacter(character);
        _contentCharacters.Add(added);
    }
    SetOpener(opener);
}

}
