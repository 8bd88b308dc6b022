#pragma once

#include "core/events/Event.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

/// The player's raids: the opponents in each one, and the chance to win. A raid's DescID is its ID in the balance.
class RaidController : public base::Object {
public:
    RaidProgressListDesc ProgressDesc;
    ActionNative<> EventProgressChanged; ///< raids change every day

    void Init(VillageSessionBase& villageSession, const RaidProgressListDesc& progressDesc);
    void DeInit();

    /// Replaces the raids with those that the host has sent.
    void SetProgress(const RaidProgressListDesc& progressDesc);
    /// False for an unknown raid. True for 0 or less, which stands for no raid.
    static bool CanSetCurrentRaidProgress(int32_t raidBalanceID);
    void SetCurrentRaidProgress(int32_t raidBalanceID) { ProgressDesc.CurrentRaidProgressDescID = raidBalanceID; }
    /// Throws NullReferenceException for an unknown raid.
    const RaidProgressDesc& GetProgressByDescID(int32_t raidProgressDescID) const;

    /// From 0 to 1, for the heroes of the player's raid squad.
    float GetPlayerChanceToWin(int32_t raidProgressDescID) const;
    /// Each fighter has a strength. Both sides fight in pairs, in the given order, and the winners keep their full
    /// strength. Only the first MaxFighters of each side count.
    static float GetPlayerChanceToWin(const BXList<float>& playerCharacters, const BXList<float>& raidCharacters);
    static constexpr int32_t MaxFighters = 12; ///< each additional fighter quadruples the calculation time

private:
    base::Ptr<VillageSessionBase> m_session;
};
