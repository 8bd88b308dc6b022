#include "village/session/SeasonControllers.h"

#include "game/balance/BalanceManager.h"

using ZR_Core::Managers::BalanceManager;

int32_t LeagueControllerBase::LeagueNumber() const {
    return BalanceManager::Instance().GetLeagueNumber(TotalBattles(), Trophies());
}
void LeagueControllerBase::AddTrophies(int32_t count) { SetTrophies(Trophies() + count); }

bool SeasonControllerBase::IsSeasonWithCharacter(CharacterType characterType) const {
    return BalanceManager::Instance().GetCharacterBattlePassSeasonIndex(characterType) + 1 == SeasonNumber();
}
bool SeasonControllerBase::IsCharacterInNextSeasons(CharacterType characterType) const {
    return BalanceManager::Instance().GetCharacterBattlePassSeasonIndex(characterType) + 1 > SeasonNumber();
}
