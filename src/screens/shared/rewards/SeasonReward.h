#pragma once

#include "screens/shared/rewards/UIRewardItem.h"

namespace ZR_Core {
struct BattlePassSeasonBalanceDesc;
}

/// The unique rewards of a season: a ring, an emote and a character. Some seasons don't have all three.
class BattlePassUniqueRewardBehaviour final : public LoadableUIBehaviour {
public:
    void SetInfo(const ZR_Core::BattlePassSeasonBalanceDesc& season);
    RECORD(BattlePassUniqueRewardBehaviour)

private:
    engine::Handle<UIRewardItem> _ringReward, _smileyReward;
    engine::Handle<engine::Image> _characterReward;
    engine::Handle<ZRText> _ringText, _smileyText, _characterText; // null if the template only shows pictures
};
