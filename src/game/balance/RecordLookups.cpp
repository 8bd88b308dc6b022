/*
 * Answers questions about player records by looking up the matching balance records through the
 * balance manager. The player records store IDs and amounts, while levels, modifiers and challenge
 * settings are worked out from the current balance on each call. A changed balance can therefore
 * change the answers for an unchanged player record.
 */
#include "game/balance/BalanceManager.h"
#include "game/data/records/ChallengeRecords.h"
#include "game/data/records/SocialRecords.h"

// Functions of player records that need the balance.

namespace ZR_Core {

using Managers::BalanceManager;

int32_t CharacterDesc::Level() const { return BalanceManager::Instance().GetCharacterLevelByValor(Valor); }

void CharacterDesc::AddValor(int32_t valor) {
    // Must be read before Valor changes, since Level() is computed from it. Going from level 4 to
    // 6 adds 2 to CanIncreaseParamsCount and raises the event once, with 2. If the level doesn't
    // rise, only Valor changes.
    const int32_t level = Level();
    Valor += valor;
    const int32_t gained = Level() - level;
    if (gained <= 0) return;
    CanIncreaseParamsCount += gained;
    EventLevelIncreased.SafeInvoke(gained);
}

int32_t EquipmentItemDesc::GetStatModifier() const {
    return BalanceManager::Instance().AllRecipes[BalanceID]->GetStatModifier(MainMaterial);
}

int32_t BattleGroupDesc::MaxPlayers() const {
    int32_t maximum = 0;
    if (ReadyForBattle)
        for (const auto& settings : BalanceManager::Instance().GetBattleSettingsDescs(ArenaTypes))
            maximum = std::max(maximum, settings->MaxPlayersPerTeam);
    // 3 is the fallback for a group that isn't ready or whose arenas yield no positive maximum.
    return maximum > 0 ? maximum : 3;
}

// ---- Challenges

ChallengeDesc ChallengeDesc::Create(const ChallengeBalanceDesc& balance, ChallengeStatus status, base::DateTime start,
                                    base::DateTime finish) {
    ChallengeDesc desc;
    desc.BalanceID = balance.ID;
    desc.OwnerType = balance.OwnerType();
    desc.RegularityType = balance.RegularityType();
    desc.Status = status;
    desc.StartDate = start;
    desc.FinishDate = finish;
    return desc;
}

// The plain reference doesn't share ownership as a BalanceRecord does, so it's meant for immediate
// use.
const ChallengeBalanceDesc& ChallengeDesc::BalanceDesc() const {
    return *BalanceManager::Instance().GetChallengeBalanceDesc(BalanceID);
}
const TokensSettingsDesc& ChallengeDesc::TokensSettings() const {
    return BalanceManager::Instance().ChallengesSettings->TokensSettingsDescs[BalanceDesc().TokensSettingsID];
}

/// Null for a challenge of the other regularity type.
template <class Settings> static const Settings* SettingsOf(const ChallengeDesc& challenge) {
    // The cast picks the settings by their actual class, so the getters below return Default for a
    // challenge of the other kind.
    return dynamic_cast<const Settings*>(challenge.BalanceDesc().RegularitySettings.Get());
}
RegularChallengePeriodType ChallengeDesc::RegularChallengePeriodType() const {
    const auto* settings = SettingsOf<ChallengeRegularSettings>(*this);
    // The enumeration needs its namespace here, because inside the class its name means this
    // method.
    return settings ? settings->PeriodType : ZR_Core::RegularChallengePeriodType::Default;
}
RegularChallengeType ChallengeDesc::RegularChallengeType() const {
    const auto* settings = SettingsOf<ChallengeRegularSettings>(*this);
    return settings ? settings->ChallengeType : ZR_Core::RegularChallengeType::Default;
}
SpecificChallengeType ChallengeDesc::SpecificChallengeType() const {
    const auto* settings = SettingsOf<ChallengeSpecificSettings>(*this);
    return settings ? settings->ChallengeType : ZR_Core::SpecificChallengeType::Default;
}

}
