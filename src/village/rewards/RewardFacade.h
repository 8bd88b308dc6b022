#pragma once

#include "game/data/balance/Leagues.h"
#include "game/data/records/BonusRecords.h"
#include "game/data/records/RewardGrants.h"
#include "village/Forward.h"

/// Gives rewards of all types in two steps. The first one settles what exactly the player gets, which depends on their
/// choice, their village and chance. The second one gives it. If a host has settled it, the client only applies the
/// result.
struct RewardFacade {
    // ---- Both steps at once. Return false and change nothing if the player can't have the reward.

    static bool ApplyReward(VillageSessionBase& session, const RewardDesc& reward, ResourceChangeReason reason,
                            const std::string& sourceID = {}, const std::string& sourceDetails = {}) {
        return ApplyReward(session, reward.Type(), *reward.BalanceDesc, reason, sourceID, sourceDetails);
    }
    static bool ApplyReward(VillageSessionBase& session, const BonusTransmitterDesc& bonus, ResourceChangeReason reason,
                            const std::string& sourceID = {}, const std::string& sourceDetails = {}) {
        return ApplyReward(session, bonus.Type(), *bonus.BalanceDesc, reason, sourceID, sourceDetails);
    }
    /// By ID in the balance. Throws KeyNotFoundException for an unknown one. If the player already has it, they get the
    /// money that ReplaceIfOwned returns.
    static bool ApplyReward(VillageSessionBase& session, int32_t rewardID, ResourceChangeReason reason,
                            const std::string& sourceID = {}, const std::string& sourceDetails = {});
    static bool ApplyReward(VillageSessionBase& session, RewardType type, const RewardBalanceDesc& balanceDesc,
                            ResourceChangeReason reason, const std::string& sourceID = {},
                            const std::string& sourceDetails = {});

    /// `reward` is a reward or its ID. Logs exceptions, such as for the valor of a hero that has left, and returns
    /// false, so that the caller can continue with other rewards.
    template <class Reward>
    static bool TryApplyReward(VillageSessionBase& session, const Reward& reward, ResourceChangeReason reason,
                               const std::string& sourceID = {}) {
        try {
            return ApplyReward(session, reward, reason, sourceID);
        } catch (const base::Exception&) {
            return LogLostReward(reason, sourceID), false;
        }
    }

    // ---- The first step: what the player gets

    static RewardApplyDesc CreateApplyDesc(const VillageSessionBase& session, const RewardBalanceDesc& balanceDesc,
                                           const RewardActivateDesc& choice, ResourceChangeReason reason,
                                           const std::string& sourceID = {}, const std::string& sourceDetails = {});
    /// `reason`, `currency` and `cost` are only used if the reward is a hero.
    static RewardApplyDesc CreateApplyDesc(const VillageSessionBase& session, const RewardBalanceDesc& balanceDesc,
                                           const RewardActivateDesc& choice, Analytics::AddCharacterReason reason,
                                           std::optional<Analytics::Currency> currency, std::optional<float> cost);
    /// Throws Exception for an unsupported type, and std::bad_cast for records of another type.
    static base::Ref<RewardBaseApplyDesc> CreateApplyDesc(const VillageSessionBase& session,
                                                          const RewardBalanceDesc& balanceDesc, RewardType type,
                                                          const RewardBaseActivateDesc& choice);

    // ---- The second step: gives the reward. Returns false if the player can't have it

    static bool ApplyReward(VillageSessionBase& session, const RewardApplyDesc& applyDesc) {
        return ApplyReward(session, applyDesc.Type(), *applyDesc.ApplyDesc);
    }
    static bool ApplyReward(VillageSessionBase& session, RewardType type, const RewardBaseApplyDesc& applyDesc);

    // ---- Whether the player can have it

    static bool IsCanApply(const VillageSessionBase& session, const RewardDesc& reward) {
        return IsCanApply(session, reward.Type(), *reward.BalanceDesc);
    }
    static bool IsCanApply(const VillageSessionBase& session, const BonusTransmitterDesc& bonus) {
        return IsCanApply(session, bonus.Type(), *bonus.BalanceDesc);
    }
    static bool IsCanApply(const VillageSessionBase& session, RewardType type, const RewardBalanceDesc& balanceDesc);
    static bool IsCanApply(const VillageSessionBase& session, RewardType type, const RewardBaseApplyDesc& applyDesc) {
        return GetApplyError(session, type, applyDesc).empty();
    }
    /// Returns an empty text if the player can have it.
    static std::string GetApplyError(const VillageSessionBase& session, RewardType type,
                                     const RewardBaseApplyDesc& applyDesc);

    /// Returns the reward, or money for an emote or a ring that the player already has: seasons and contests repeat
    /// each year, with the same rewards.
    static RewardDesc ReplaceIfOwned(const VillageSessionBase& session, const RewardDesc& reward);

    /// True if a league gives nothing for a victory. Ignores what adverts add.
    static bool IsEmpty(const LeagueReward& reward) {
        return reward.Silver == 0 && reward.MaterialRewards.empty() && reward.RunesRewards.empty();
    }

private:
    static void LogLostReward(ResourceChangeReason reason, const std::string& sourceID);
};
