/*
 * Prepares characters for the great hall and hires them, singly or as a bundle. TryBuy opens a
 * board whose answer goes to Hire; Hire compares prices, asks the hall for a refusal, and then
 * sends the command, asks for the missing money or shows a message. TryBuyBundle goes through
 * Purchase to HireBundle instead. Both ways wait for the host's answer in CallWhenHired, which has
 * a single set of subscriptions, so a new request replaces the wait for the previous one.
 */
#include "screens/shared/prices/StoreCharacterInfoUtils.h"

#include "app/sound/SoundManager.h"
#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "client/village/MissingMoney.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/HeroActions.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/CharacterCommands.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/items/HeroBoards.h"
#include "screens/shared/prices/Purchase.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"

StoreCharacterInfo StoreCharacterInfoUtils::CreateDefault(CharacterType type) {
    StoreCharacterInfo info{.CharacterType = type,
                            .Name = Buildings().GreatHall().PickName(type),
                            .ResourceType = IsPremium(type) ? ResourceType::Premium : ResourceType::Silver,
                            .Level = 1,
                            .OnDrakkar = !Buildings().Arsenal().DrakkarIsFull()};
    // The price depends on the type and the level, so both must be filled in first.
    UpdatePrice(info);
    return info;
}

void StoreCharacterInfoUtils::UpdatePrice(StoreCharacterInfo& info) {
    info.Price = Buildings().GreatHall().GetPrice(info.CharacterType, info.Level, /*withDiscount*/ true,
                                                  /*withPersonalOffer*/ true);
}

void StoreCharacterInfoUtils::NextLevel(StoreCharacterInfo& info) {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    // The lower of the two limits counts: the general one and the one for the ship's level. With
    // limits of 10 and 7, level 6 becomes 7 and level 7 becomes 1.
    const int32_t highest = std::min(balance.GeneralSettings->IncreaseTavernCharacterMaxLevel,
                                     balance.GetCharacterMaxLevelByDrakar(Village().Drakkar().Level()));
    info.Level = info.Level < highest ? info.Level + 1 : 1;
    UpdatePrice(info);
}

// ---- Hiring

using Refusal = GreatHall::NotAllowedToBuyCharacterReason;

/// Returns Undefined if the player can hire the character now.
static Refusal GetRefusal(const StoreCharacterInfo& hero) {
    Refusal reason{};
    Buildings().GreatHall().IsBuyCharacterAllowed(hero, reason);
    return reason;
}

/// Calls `onHired` when the host sends a character of this type, or any character if there is no type.
static void CallWhenHired(std::optional<CharacterType> type, const std::function<void()>& onHired) {
    // Static because the answer arrives after this function has returned. With no_destroy, its
    // destructor doesn't run when the program exits.
    [[clang::no_destroy]] static Subscriptions subscriptions;
    subscriptions.Clear(); // the previous answer may never arrive
    subscriptions.Add(ZR_MultiplayerCore::CmdBuyCharacterAnswer::EventExecute, [type, onHired](const auto& answer) {
        // An answer for another type leaves the subscription in place, so the wait goes on.
        if (type && ToCharacterViewType(*type) != answer->CharacterInfo.Character.Type) return;
        subscriptions.Clear();
        auto& sounds = SoundManager::Instance();
        sounds.PlayAudioClip(SoundLevel::InterfaceLevel, "gh_hire_character", /*parentTransform*/ nullptr,
                             /*followTransform*/ false,
                             /*item*/ nullptr);
        sounds.PlayBuySound();
        onHired();
    });
}

/// Shows a message about the story that comes with a premium character, if any.
static void ShowNewStory(CharacterType type) {
    if (!IsPremium(type)) return;
    const PremiumCharacterType hero = ToPremiumCharacterType(type);
    if (Balance().GetComicsEpisodesByCharacter(hero).empty()) return;
    const std::string story = TextProvider::GetComicsBundleName(ToComicsBundleType(hero));
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ComicsBundleBought,
                                           {.Args = {story, TextProvider::GetCharacterName(type)}});
}

static void Hire(const StoreCharacterInfo& hero) {
    auto& boards = UIMessageBoard::Instance();
    StoreCharacterInfo updatedHero = hero;
    StoreCharacterInfoUtils::UpdatePrice(updatedHero);
    // The player has confirmed the old price, so a new one needs a new answer. If they agreed to
    // 300 and the price is now 240, the board opens again with 240.
    if (updatedHero.Price != hero.Price)
        return StoreCharacterInfoUtils::TryBuy(updatedHero); // a discount has started or ended
    switch (GetRefusal(hero)) {
    case Refusal::Undefined:
        // Subscribes before the command goes out, so that the answer can't arrive unheard.
        CallWhenHired(hero.CharacterType, [type = hero.CharacterType] { ShowNewStory(type); });
        PlayerActions::BuyCharacter(hero);
        // Doesn't wait for the host: the characters are shown at once, and the message about the
        // story follows with the answer.
        return VillageSubpanels::Open([](VillageSubpanels& subpanels) {
            subpanels.ShowStartArsenal();
            if (auto* const screens = SubpanelsContainer::Current())
                screens->TryForceUnload(PanelType::CharactersPanel); // so that Back leads to the hall
        });
    case Refusal::NotEnoughMoney:
        // The price is known to be current here, as the comparison above has passed. After an
        // exchange, Hire starts from the beginning, so the price and the refusal are checked anew.
        return ShowNotEnoughResourceMessage(hero.ResourceType,
                                            hero.Price - Village().GetResourceCount(hero.ResourceType),
                                            base::EnumText(hero.CharacterType), [hero] { Hire(hero); });
    default: return boards.ShowMessage(UIMessageBoardType::Default);
    }
}

void StoreCharacterInfoUtils::TryBuy(const StoreCharacterInfo& info) {
    auto& boards = UIMessageBoard::Instance();
    // Only a lack of space stops the player here. A lack of money doesn't, because they can still
    // choose another level on the board, and Hire deals with the money afterwards.
    if (GetRefusal(info) == Refusal::NotEnoughCharacterSlots)
        return boards.ShowMessage(UIMessageBoardType::NotEnoughCharacterSlots);
    const auto yes = [&boards] {
        // The character is read from the board instead of being captured, since the player can
        // change its level there. It must be copied before HidePanel, while the board is still the
        // current message.
        const auto chosen = dynamic_cast<ZRHireCharacterMessageBoard&>(*boards.CurrentMessage()).StoreCharacterInfo();
        boards.HidePanel();
        Hire(chosen);
    };
    boards.ShowMessage(UIMessageBoardType::ConfirmHireCharacter, {.FirstButtonCallback = yes, .Args = {info}});
}

// ---- Bundle of all characters

std::string StoreCharacterInfoUtils::MissingHeroNames(bool marksVisitors) {
    BXList<std::string> names;
    for (const PremiumCharacterType type : Buildings().GreatHall().GetMissingPremiumCharacters()) {
        const std::string name = TextProvider::GetPremiumCharacterName(type);
        const bool isVisitor = marksVisitors && Buildings().Arsenal().GetTrialPremiumCharacterTry(type);
        names.Add(isVisitor ? StringExt::SetMessageArgs(StringExt::Translate("lbl_visitor"), name) : name);
    }
    return base::Join(", ", names);
}

/// Returns nullopt if the player already has all characters.
static std::optional<Cost> BundleCost() {
    const GreatHall& hall = Buildings().GreatHall();
    // This also covers a player who gets the last missing character while the board is open:
    // Purchase then receives no cost and buys nothing.
    if (hall.IsAllPremiumCharactersBought()) return {};
    return Cost{Balance().GeneralSettings->PremiumCharacterCostResourceType, hall.GetAllCharactersBundlePrice()};
}

static void HireBundle(const std::string& name) {
    // The player may have got another character in a battle.
    if (!Buildings().Arsenal().HasEnoughSlotsForMissingPremiumCharacters())
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::NotEnoughCharacterSlots);
    // The names are collected before the purchase, because the new characters may no longer count
    // as missing when the answer arrives.
    const auto showHired = [name, heroes = StoreCharacterInfoUtils::MissingHeroNames(/*marksVisitors*/ false)] {
        const auto closeScreen = [] {
            UIMessageBoard::Instance().HidePanel();
            if (auto* const subpanels = VillageSubpanels::Current()) subpanels->ExternalHide();
        };
        UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::AllCharactersComicsBundleBought,
                                               {.FirstButtonCallback = closeScreen, .Args = {name, heroes}});
    };
    // No type is given, so the first character that the host sends counts as the answer for the
    // bundle.
    CallWhenHired({}, showHired);
    PlayerActions::BuyAllCharactersBundle();
}

void StoreCharacterInfoUtils::TryBuyBundle(CharacterType hero) {
    Refusal reason{};
    Buildings().GreatHall().IsBuyAllCharactersAllowed(reason);
    if (reason == Refusal::NotEnoughCharacterSlots)
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::NotEnoughCharacterSlots);
    const auto cost = BundleCost();
    if (!cost) return;
    const std::string name = TextProvider::GetComicsBundleName(ComicsBundleType::AllCharacters);
    const auto buy = [=] {
        const auto currentCost = BundleCost(); // not null, as Purchase has checked; a discount may have ended
        // If the price has gone from 900 to 1200 since the board was opened, the process starts
        // again and shows 1200, so that the player can decide anew.
        currentCost->Count != cost->Count ? TryBuyBundle(hero) : HireBundle(name);
    };
    const Purchase purchase{.Board = UIMessageBoardType::ConfirmPurchaseComicsBundle,
                            .Args = {cost->Type, cost->Count, name},
                            .Cost = &BundleCost,
                            .SourceID = base::EnumText(hero),
                            .Buy = buy,
                            .ResumesAfterExchange = false};
    reason == Refusal::NotEnoughMoney ? purchase.Pay() : purchase.Confirm(); // Pay shows what is missing
}
