#pragma once

#include "core/events/Event.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

/// The player's raids: whom he meets in each, and how likely he wins.
class RaidController : public base::Object {
public:
    RaidProgressListDesc ProgressDesc;
    ActionNative<> EventProgressChanged; ///< another day has other raids

    void Init(VillageSessionBase& villageSession, const RaidProgressListDesc& progressDesc);
    void DeInit();

    /// What the host has sent.
    void SetProgress(const RaidProgressListDesc& progressDesc);
    /// False for a raid that doesn't exist. 0 or less stands for none.
    static bool CanSetCurrentRaidProgress(int32_t raidBalanceID);
    void SetCurrentRaidProgress(int32_t raidBalanceID) { ProgressDesc.CurrentRaidProgressDescID = raidBalanceID; }
    /// Throws NullReferenceException for an unknown raid.
    const RaidProgressDesc& GetProgressByDescID(int32_t raidProgressDescID) const;

    /// From 0 to 1, for the heroes of his raid squad.
    float GetPlayerChanceToWin(int32_t raidProgressDescID) const;
    /// Everybody has a strength. Both sides fight in pairs, in their order, and who wins a duel has lost nothing of it.
    /// Of each side the first MaxFighters count.
    static float GetPlayerChanceToWin(const BXList<float>& playerCharacters, const BXList<float>& raidCharacters);
    static constexpr int32_t MaxFighters = 12; ///< each one more takes four times as long

private:
    base::Ptr<VillageSessionBase> m_session;
};
