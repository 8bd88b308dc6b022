#pragma once

#include "core/collections/BXList.h"
#include "core/utils/IBalanceDesc.h"
#include "game/data/kinds/CardTypes.h"
#include "game/data/records/SharedRecord.h"

// The rewards of tasks, leagues, chests and so on. The reward type determines the class of the contents, see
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
    /// The class of `balanceDesc` has to match the type.
    RewardDesc(RewardType type, base::Ref<RewardBalanceDesc> balanceDesc)
        : BalanceDesc(std::move(balanceDesc)), m_type(type) {}

    int32_t ID = 0;
    /// Shared by copies. Changing the type creates a new, empty object.
    base::Ref<RewardBalanceDesc> BalanceDesc;

    RewardType Type() const { return m_type; }
    /// Throws Exception if rewards of this type have no contents.
    void SetType(RewardType type);
    int32_t RewardCount() const { return BalanceDesc->RewardCount(); }
    RECORD(RewardDesc)

private:
    RewardType m_type = MoneyReward;
};

base::Ref<RewardBalanceDesc> CreateRewardBalanceDesc(RewardType type);

/// A RewardDesc or a BonusTransmitterDesc, for the message board that displays it.
struct IBonusTransmitterOrRewardDesc {
    template <class T>
    IBonusTransmitterOrRewardDesc(const T& desc)
        : BalanceDesc(desc.BalanceDesc), Type(desc.Type()), RewardCount(desc.RewardCount()) {}

    base::Ref<RewardBalanceDesc> BalanceDesc;
    RewardType Type;
    int32_t RewardCount;
};

/// One of the options from which the rewards of a task are drawn.
struct WeightRewardDesc {
    int32_t Weight = 0; // the higher, the more likely
    BXList<RewardDesc> Rewards;
    RECORD(WeightRewardDesc)
};

}
