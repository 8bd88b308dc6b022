#pragma once

#include "screens/shared/rewards/UIRewardItem.h"

namespace ZR_Core {
struct BattlePassSeasonBalanceDesc;
}

/// What a season has that no other one has: a ring, an emote, a hero. A season may lack any of them.
class BattlePassUniqueRewardBehaviour final : public LoadableUIBehaviour {
public:
    void SetInfo(const ZR_Core::BattlePassSeasonBalanceDesc& season);
    RECORD(BattlePassUniqueRewardBehaviour)

private:
    engine::Handle<UIRewardItem> _ringReward, _smileyReward;
    engine::Handle<engine::Image> _characterReward;
    engine::Handle<ZRText> _ringText, _smileyText, _characterText; // each is there or not
};
