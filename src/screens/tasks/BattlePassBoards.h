#pragma once

#include "screens/shared/prices/Prices.h"
#include "ui/boards/ZRMessageBoardPanel.h"

/// The next level at once, for a price. It is asked with that, and its ResourceType.
class BattlePassSkipMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(BattlePassSkipMessageBoard)

private:
    engine::Handle<PriceBehaviour> _price;
};

/// What the last season has left for the player.
class BattlePassStashRewardMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(BattlePassStashRewardMessageBoard)

private:
    engine::Handle<ZRText> _resourcesInStashCount;
};
