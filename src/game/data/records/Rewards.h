#pragma once

#include "core/collections/BXList.h"
#include "core/utils/IBalanceDesc.h"
#include "game/data/kinds/CardTypes.h"
#include "game/data/records/SharedRecord.h"

// What tasks, leagues, chests and so on give. The type of a reward decides the class of what it holds: those stand in
// RewardContents.h.

namespace ZR_Core {

struct RewardBalanceDesc : SharedRecord {
    virtual int32_t RewardCount() const = 0;
};

class RewardDesc : public BX::Core::IBalanceDesc {
public:
    static constexpr const char* FileBaseName = "rewards";

    RewardDesc() : RewardDesc(0, MoneyReward) {}
    RewardDesc(int32_t id, RewardType type) : ID(id) { SetType(type); }
    /// The caller vouches that both match.
    RewardDesc(RewardType type, base::Ref<RewardBalanceDesc> balanceDesc)
        : BalanceDesc(std::move(balanceDesc)), m_type(type) {}

    int32_t ID = 0;
    /// Shared by copies. Another type makes a new, empty one.
    base::Ref<RewardBalanceDesc> BalanceDesc;

    RewardType Type() const { return m_type; }
    /// Throws Exception for a type that holds nothing.
    void SetType(RewardType type);
    int32_t RewardCount() const { return BalanceDesc->RewardCount(); }
    RECORD(RewardDesc)

private:
    RewardType m_type = MoneyReward;
};

base::Ref<RewardBalanceDesc> CreateRewardBalanceDesc(RewardType type);

/// A RewardDesc or a BonusTransmitterDesc, as the board that tells of it needs it.
struct IBonusTransmitterOrRewardDesc {
    template <class T>
    IBonusTransmitterOrRewardDesc(const T& desc)
        : BalanceDesc(desc.BalanceDesc), Type(desc.Type()), RewardCount(desc.RewardCount()) {}

    base::Ref<RewardBalanceDesc> BalanceDesc;
    RewardType Type;
    int32_t RewardCount;
};

struct WeightRewardDesc {
    int32_t Weight = 0;
    BXList<RewardDesc> Rewards;
    RECORD(WeightRewardDesc)
};

}
