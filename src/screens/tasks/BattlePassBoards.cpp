/*
 * Fills in the two message boards of the battle pass: one takes its price from the caller's
 * arguments, the other reads its amount from the battle pass controller.
 */
#include "screens/tasks/BattlePassBoards.h"

#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "screens/tasks/BattlePassWidget.h"

using ZR_Client::Utils::StringUtils;

DESCRIBE(BattlePassSkipMessageBoard, Base<ZRMessageBoardPanel>, _price)
DESCRIBE(BattlePassStashRewardMessageBoard, Base<ZRMessageBoardPanel>, _resourcesInStashCount)

void BattlePassSkipMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                             const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    // Arguments are read by position and type, so callers must pass the int32_t amount first and
    // the ResourceType second.
    _price->SetInfo(arguments.At<int32_t>(0), arguments.At<ResourceType>(1), /*useEnoughResourceColor*/ false);
}

void BattlePassStashRewardMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                                    const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    _resourcesInStashCount->SetText(
        StringUtils::FormatNumberByDigitNumber3(BattlePassWidget::BattlePassController().PrevSeasonCache));
}
