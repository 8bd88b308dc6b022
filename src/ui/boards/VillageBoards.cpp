// Boards about money and offers. They lead on into the village.

#include "app/texts/StringExt.h"
#include "app/utils/Assert.h"
#include "core/utils/Singleton.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/VillageRecords.h"
#include "game/data/util/TypeNames.h"
#include "ui/boards/IVillageForBoards.h"
#include "ui/boards/UIMessageBoard.h"

namespace ZR_Client::UI {

// Looks the village up at each call instead of keeping it, so a callback that runs later works
// with the instance registered then. One must be registered by that time.
static IVillageForBoards& Home() { return *BX::Core::SingletonManual<IVillageForBoards>::Instance(); }

// Premium gets a plain board without arguments. For Silver, the board offers to convert gold into
// the missing amount. Other types end in the assertion.
void UIMessageBoard::ShowNotEnoughResourceMessage(ResourceType resourceType, int32_t resourceAmount,
                                                  const std::string& sourceID, Handler<> initialAction) {
    if (resourceType == ResourceType::Premium) return ShowMessage(UIMessageBoardType::NotEnoughGold);
    if (resourceType != ResourceType::Silver)
        return BX::Core::Engine::Assert::Throw("Unknown resource type: " + base::EnumText(resourceType));
    const int32_t price = ZR_Core::Managers::BalanceManager::Instance().GetConvertedSourceResourceCount(
        ResourceConversionPair::SilverForGold, resourceAmount);
    // Captures copies, because it runs at the click, when the caller's sourceID may be gone.
    const auto convert = [=, this] {
        HidePanel();
        // The gold is counted at the click, not when the board appeared. With a price of 50 and 30
        // in stock, 20 are missing and the gold board follows; with 50 or more in stock, the
        // conversion starts.
        const int32_t missing = price - Home().GetResourceCount(ResourceType::Premium);
        if (missing > 0) return ShowNotEnoughResourceMessage(ResourceType::Premium, missing, sourceID, nullptr);
        Home().ConvertResource(ResourceConversionPair::SilverForGold, resourceAmount, sourceID,
                               [=] { initialAction.SafeInvoke(); });
    };
    ShowMessage(UIMessageBoardType::NotEnoughSilver,
                {.FirstButtonCallback = convert, .Args = {ResourceType::Premium, price, resourceAmount}});
}

// Only the first offer is shown, so the list must not be empty.
void UIMessageBoard::ShowOfferMessage(const BXList<base::Ref<ZR_Core::PersonalOfferProgressDesc>>& offers,
                                      Handler<> onHide) {
    const auto offer = offers[0];
    const std::string type = base::EnumText(offer->OfferType);
    ZR_Core::GetCategory(offer->OfferType); // throws for one that no board knows
    const auto desc = ZR_Core::Managers::BalanceManager::Instance().PersonalOffers[offer->OfferType];
    // Both buttons close the board and run onHide, but only this one leads on to the hero and logs
    // the move.
    const auto show = [=, this] {
        HidePanel();
        Home().ShowHeroOfOffer(offer->OfferType);
        onHide.SafeInvoke();
        Home().SendLogEventToHost("move_to_personal_offer", "offer_type", type);
    };
    const auto leave = [=, this] {
        onHide.SafeInvoke();
        HidePanel();
    };
    const std::string name =
        StringExt::Translate("PersonalOfferType" + ZR_Core::Utils::ToLowerInvariantWithUnderscores(type));
    // The arguments are for the texts of the board; an OfferCostPercent of 40 is passed as "40%".
    ShowMessage(UIMessageBoardType::PersonalOfferCreated,
                {.FirstButtonCallback = show,
                 .SecondButtonCallback = leave,
                 .Args = {offer, desc->Duration, TaggedText{name}, base::ToText(desc->OfferCostPercent) + "%"}});
}

}
