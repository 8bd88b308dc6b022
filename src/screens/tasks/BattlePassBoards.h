#pragma once

#include "screens/shared/prices/Prices.h"
#include "ui/boards/ZRMessageBoardPanel.h"

/// Asks whether to buy the next level. Its arguments are the price and its ResourceType.
class BattlePassSkipMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(BattlePassSkipMessageBoard)

private:
    engine::Handle<PriceBehaviour> _price;
};

/// Shows the rewards left over from the previous season.
class BattlePassStashRewardMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(BattlePassStashRewardMessageBoard)

private:
    engine::Handle<ZRText> _resourcesInStashCount;
};
