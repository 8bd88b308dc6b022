/*
 * Looks up neighboring levels in the balance for three progress chains, and decides whether
 * trophies can still change. The base class calls GetNext whenever it sets the current level and
 * GetPrev when it steps down, and treats a null record as the end of the chain.
 */
#include "screens/results/ProgressChains.h"

#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/SmallBuildings.h"

// ---- Trophies

bool PlayerTrophiesProgress::CanUpgrade() const {
    // Without this, a loss from the maximum would end the loop in ProcessProgressAnimation before
    // the value moved.
    if (m_isFalling) return true;
    const float maxTrophies = Balance().GeneralSettings->TrophiesCalculator.T3;
    // Without a next league, the value can still rise until it reaches MaxValue.
    return float(CurrentValue()) != maxTrophies && (Next() || CurrentValue() < MaxValue());
}
PlayerTrophiesProgress::Level PlayerTrophiesProgress::GetNext(const ZR_Core::ILeagueSettings& league) const {
    return Balance().GetNextLeagueSettings(league);
}
PlayerTrophiesProgress::Level PlayerTrophiesProgress::GetPrev(const ZR_Core::ILeagueSettings& league) const {
    return Balance().GetPrevLeagueSettings(league);
}

// ---- Player's fame

PlayerValorProgress::Level PlayerValorProgress::GetNext(const ZR_Core::PlayerLevelDesc& level) const {
    return Balance().GetPlayerLevelDesc(level.Level + 1);
}
PlayerValorProgress::Level PlayerValorProgress::GetPrev(const ZR_Core::PlayerLevelDesc& level) const {
    return Balance().GetPlayerLevelDesc(level.Level - 1);
}

// ---- Character's valor

int32_t CharacterValorProgress::MaxLevel() {
    // Read on each call, so a new ship level counts from the next CanUpgrade on.
    return Balance().GetCharacterMaxLevelByDrakar(Village().Drakkar().Level());
}
CharacterValorProgress::Level CharacterValorProgress::GetNext(const ZR_Core::CharacterLevelDesc& level) const {
    return Balance().GetCharacterLevelDescOrDefault(level.Level + 1);
}
CharacterValorProgress::Level CharacterValorProgress::GetPrev(const ZR_Core::CharacterLevelDesc& level) const {
    return Balance().GetCharacterLevelDescOrDefault(level.Level - 1);
}
