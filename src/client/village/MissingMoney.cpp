/*
 * Picks the message for a player who can't pay. Missing gold just gets a message, while missing
 * silver gets an offer to convert gold, whose button either converts or leads back here for the
 * missing gold.
 */
#include "client/village/MissingMoney.h"

#include "app/utils/Assert.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/TradeActions.h"
#include "game/balance/BalanceManager.h"
#include "ui/boards/UIMessageBoard.h"

void ShowNotEnoughResourceMessage(ResourceType resourceType, int32_t resourceAmount, const std::string& sourceID,
                                  Handler<> initialAction) {
    auto& boards = UIMessageBoard::Instance();
    if (resourceType == ResourceType::Premium) return boards.ShowMessage(UIMessageBoardType::NotEnoughGold);
    if (resourceType != ResourceType::Silver)
        return BX::Core::Engine::Assert::Throw("Unknown resource type: " + base::EnumText(resourceType));
    const int32_t price = ZR_Core::Managers::BalanceManager::Instance().GetConvertedSourceResourceCount(
        ResourceConversionPair::SilverForGold, resourceAmount);
    // Runs when the button is pressed, after this function has returned, so it captures copies,
    // including the text of `sourceID`.
    const auto convert = [=] {
        UIMessageBoard::Instance().HidePanel();
        // The gold is read now, not when the message was opened. With a price of 50 and 30 gold,
        // 20 are reported as missing and nothing is converted.
        const int32_t missing = price - Village().Gold();
        if (missing > 0) return ShowNotEnoughResourceMessage(ResourceType::Premium, missing, sourceID, nullptr);
        PlayerActions::ConvertResource(ResourceConversionPair::SilverForGold, resourceAmount, sourceID,
                                       [=] { initialAction.SafeInvoke(); });
    };
    boards.ShowMessage(UIMessageBoardType::NotEnoughSilver,
                       {.FirstButtonCallback = convert, .Args = {ResourceType::Premium, price, resourceAmount}});
}
