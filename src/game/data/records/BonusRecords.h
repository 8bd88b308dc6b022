#pragma once

#include "base/Clock.h"
#include "base/Json.h"
#include "game/data/records/Rewards.h"
#include "game/data/records/StatefulObject.h"

namespace ZR_Core {

/// A reward that the servers grant, for one account or for all that were created in a time.
class BonusTransmitterDesc : public StatefulObject<BonusTransmitterDesc> {
public:
    int32_t ID = -1;
    base::Ref<RewardBalanceDesc> BalanceDesc = CreateRewardBalanceDesc(MoneyReward);
    base::DateTime DateCreate = base::Clock::Device().UtcNow();
    base::DateTime DateBegin;
    base::DateTime DateEnd = base::DateTime::MaxValue;
    ReasonType Reason = ReasonType::Other;
    std::string Comment;
    int32_t Count = 1; // times the reward
    std::optional<int32_t> InternalAccountID;
    base::DateTime DateBeginAccountCreate;
    base::DateTime DateEndAccountCreate = base::DateTime::MaxValue;

    RewardType Type() const { return m_type; }
    /// Another type makes a new, empty reward.
    void SetType(RewardType type);
    /// 0 for a bonus that isn't for one account.
    int32_t AccountID() const { return InternalAccountID.value_or(0); }
    void SetAccountID(int32_t id) { InternalAccountID = id != 0 ? std::optional(id) : std::nullopt; }
    int32_t RewardCount() const { return BalanceDesc->RewardCount() * Count; }
    WIRE_RECORD(BonusTransmitterDesc)

private:
    RewardType m_type = MoneyReward;
};

/// A bonus in the servers' log.
struct UsedBonusDesc {
    int32_t ID = 0;
    int32_t BonusID = 0;
    int32_t AccountID = 0;
    base::Json BalanceDesc; // of the type
    base::DateTime Date;
    ReasonType Reason{};
    std::string Comment;
    RewardType Type{};
    int32_t Count = 0;
    RECORD(UsedBonusDesc)
};

/// A bonus as a number alone. Other programs of the game read it.
struct BonusDesc {
    int32_t Value = 0;
    bool Primary = false;
    WIRE_RECORD(BonusDesc)
};

}
