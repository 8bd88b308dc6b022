#pragma once

#include "base/Clock.h"
#include "base/Json.h"
#include "game/data/records/Rewards.h"
#include "game/data/records/StatefulObject.h"

namespace ZR_Core {

/// A reward granted by the servers, either to one account or to all accounts created in a period.
class BonusTransmitterDesc : public StatefulObject<BonusTransmitterDesc> {
public:
    int32_t ID = -1;
    base::Ref<RewardBalanceDesc> BalanceDesc = CreateRewardBalanceDesc(MoneyReward);
    base::DateTime DateCreate = base::Clock::Device().UtcNow();
    base::DateTime DateBegin;
    base::DateTime DateEnd = base::DateTime::MaxValue;
    ReasonType Reason = ReasonType::Other;
    std::string Comment;
    int32_t Count = 1; // how many times the reward is given
    std::optional<int32_t> InternalAccountID;
    base::DateTime DateBeginAccountCreate;
    base::DateTime DateEndAccountCreate = base::DateTime::MaxValue;

    RewardType Type() const { return m_type; }
    /// Changing the type creates a new, empty reward.
    void SetType(RewardType type);
    /// Returns 0 if the bonus isn't for a single account.
    int32_t AccountID() const { return InternalAccountID.value_or(0); }
    void SetAccountID(int32_t id) { InternalAccountID = id != 0 ? std::optional(id) : std::nullopt; }
    int32_t RewardCount() const { return BalanceDesc->RewardCount() * Count; }
    WIRE_RECORD(BonusTransmitterDesc)

private:
    RewardType m_type = MoneyReward;
};

/// An entry about a bonus in the servers' log.
struct UsedBonusDesc {
    int32_t ID = 0;
    int32_t BonusID = 0;
    int32_t AccountID = 0;
    base::Json BalanceDesc; // depends on the type
    base::DateTime Date;
    ReasonType Reason{};
    std::string Comment;
    RewardType Type{};
    int32_t Count = 0;
    RECORD(UsedBonusDesc)
};

/// A bonus represented by a single number. Only for other programs of the game: nothing here uses it.
struct BonusDesc {
    int32_t Value = 0;
    bool Primary = false;
    WIRE_RECORD(BonusDesc)
};

}
