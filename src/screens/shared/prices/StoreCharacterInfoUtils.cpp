#include "screens/shared/prices/StoreCharacterInfoUtils.h"

#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "screens/shared/items/HeroBoards.h"
#include "ui/boards/UIMessageBoard.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"

StoreCharacterInfo StoreCharacterInfoUtils::CreateDefault(CharacterType type) {
    StoreCharacterInfo info{.CharacterType = type,
                            .Name = ZR_Core::Managers::BalanceManager::Instance().GetCharacterName(type),
                            .ResourceType = IsPremium(type) ? ResourceType::Premium : ResourceType::Silver,
                            .Level = 1,
                            .OnDrakkar = !Buildings().Arsenal().DrakkarIsFull()};
    UpdatePrice(info);
    return info;
}

void StoreCharacterInfoUtils::UpdatePrice(StoreCharacterInfo& info) {
    info.Price = Buildings().GreatHall().GetPrice(info.CharacterType, info.Level, true, true);
}

void StoreCharacterInfoUtils::NextLevel(StoreCharacterInfo& info) {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    const int32_t highest = std::min(balance.GeneralSettings->IncreaseTavernCharacterMaxLevel,
                                     balance.GetCharacterMaxLevelByDrakar(Village().Drakkar().Level()));
    info.Level = info.Level < highest ? info.Level + 1 : 1;
    UpdatePrice(info);
}

// ---- Hiring

using Refusal = GreatHall::NotAllowedToBuyCharacterReason;

/// Undefined when he can have the hero now.
static Refusal WhyNot(const StoreCharacterInfo& hero) {
    Refusal reason{};
    Buildings().GreatHall().IsBuyCharacterAllowed(hero, reason);
    return reason;
}

static void Hire(const StoreCharacterInfo& hero) {
    auto& boards = UIMessageBoard::Instance();
    StoreCharacterInfo now = hero;
    StoreCharacterInfoUtils::UpdatePrice(now);
    if (now.Price != hero.Price) return StoreCharacterInfoUtils::TryBuy(now); // an offer has come, or ended
    switch (WhyNot(hero)) {
    case Refusal::Undefined:
        PlayersVillage().BuyCharacter(hero);
        return VillageSubpanels::Open([](VillageSubpanels& halves) { halves.ShowStartArsenal(); });
    case Refusal::NotEnoughMoney:
        return boards.ShowNotEnoughResourceMessage(hero.ResourceType,
                                                   hero.Price - Village().GetResourceCount(hero.ResourceType),
                                                   base::EnumText(hero.CharacterType), [hero] { Hire(hero); });
    default: return boards.ShowMessage(UIMessageBoardType::Default);
    }
}

void StoreCharacterInfoUtils::TryBuy(const StoreCharacterInfo& info) {
    auto& boards = UIMessageBoard::Instance();
    if (WhyNot(info) == Refusal::NotEnoughCharacterSlots)
        return boards.ShowMessage(UIMessageBoardType::NotEnoughCharacterSlots);
    const auto yes = [&boards] {
        const auto chosen = dynamic_cast<ZRHireCharacterMessageBoard&>(*boards.CurrentMessage()).StoreCharacterInfo();
        boards.HidePanel();
        Hire(chosen);
    };
    boards.ShowMessage(UIMessageBoardType::ConfirmHireCharacter, {.FirstButtonCallback = yes, .Args = {info}});
}
