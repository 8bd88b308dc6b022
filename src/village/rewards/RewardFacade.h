#pragma once

#include "game/data/balance/Leagues.h"
#include "game/data/records/BonusRecords.h"
#include "game/data/records/RewardGrants.h"
#include "village/Forward.h"

/// How rewards of all kinds are given. First it is settled what exactly the player gets: with his choice, by his
/// village and by chance. Then he gets it. Where a host settles it, the client applies what the host has sent.
struct RewardFacade {
    // ---- Both at once. False when he can't have it; then nothing happens.

    static bool ApplyReward(VillageSessionBase& session, const RewardDesc& reward, ResourceChangeReason reason,
                            const std::string& sourceID = {}, const std::string& sourceDetails = {}) {
        return ApplyReward(session, reward.Type(), *reward.BalanceDesc, reason, sourceID, sourceDetails);
    }
    static bool ApplyReward(VillageSessionBase& session, const BonusTransmitterDesc& bonus, ResourceChangeReason reason,
                            const std::string& sourceID = {}, const std::string& sourceDetails = {}) {
        return ApplyReward(session, bonus.Type(), *bonus.BalanceDesc, reason, sourceID, sourceDetails);
    }
    /// By its number in the balance. Throws KeyNotFoundException for one that there isn't.
    static bool ApplyReward(VillageSessionBase& session, int32_t rewardID, ResourceChangeReason reason,
                            const std::string& sourceID = {}, const std::string& sourceDetails = {});
    static bool ApplyReward(VillageSessionBase& session, RewardType type, const RewardBalanceDesc& balanceDesc,
                            ResourceChangeReason reason, const std::string& sourceID = {},
                            const std::string& sourceDetails = {});

    /// Gives one of several, by the reward or its number. One that can't be given any more, like valor for a hero who
    /// has gone, is logged and doesn't hold up the others.
    template <class Reward>
    static bool TryApplyReward(VillageSessionBase& session, const Reward& reward, ResourceChangeReason reason,
                               const std::string& sourceID = {}) {
        try {
            return ApplyReward(session, reward, reason, sourceID);
        } catch (const base::Exception&) {
            return LogLostReward(reason, sourceID), false;
        }
    }

    // ---- What he gets

    static RewardApplyDesc CreateApplyDesc(const VillageSessionBase& session, const RewardBalanceDesc& balanceDesc,
                                           const RewardActivateDesc& choice, ResourceChangeReason reason,
                                           const std::string& sourceID = {}, const std::string& sourceDetails = {});
    /// Why he gets a hero, and what he pays.
    static RewardApplyDesc CreateApplyDesc(const VillageSessionBase& session, const RewardBalanceDesc& balanceDesc,
                                           const RewardActivateDesc& choice, Analytics::AddCharacterReason reason,
                                           std::optional<Analytics::Currency> currency, std::optional<float> cost);
    /// Throws Exception for a type without a reward, std::bad_cast for records of another type.
    static base::Ref<RewardBaseApplyDesc> CreateApplyDesc(const VillageSessionBase& session,
                                                          const RewardBalanceDesc& balanceDesc, RewardType type,
                                                          const RewardBaseActivateDesc& choice);

    // ---- He gets it, as often as this is called

    static bool ApplyReward(VillageSessionBase& session, const RewardApplyDesc& applyDesc) {
        return ApplyReward(session, applyDesc.Type(), *applyDesc.ApplyDesc);
    }
    static bool ApplyReward(VillageSessionBase& session, RewardType type, const RewardBaseApplyDesc& applyDesc);

    // ---- Whether he can have it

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
    /// Empty when he can.
    static std::string GetApplyError(const VillageSessionBase& session, RewardType type,
                                     const RewardBaseApplyDesc& applyDesc);

    /// A league gives nothing for a victory. What adverts add doesn't count.
    static bool IsEmpty(const LeagueReward& reward) {
        return reward.Silver == 0 && reward.MaterialRewards.empty() && reward.RunesRewards.empty();
    }

private:
    static void LogLostReward(ResourceChangeReason reason, const std::string& sourceID);
};
