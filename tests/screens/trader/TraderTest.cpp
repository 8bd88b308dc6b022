#include "app/profile/Profile.h"
#include "app/texts/StringUtils.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "game/data/kinds/PlayerLooks.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/trader/CardsBoard.h"
#include "screens/trader/KnorrAmmunition.h"
#include "screens/trader/KnorrExchange.h"
#include "screens/trader/KnorrPanel.h"
#include "screens/trader/KnorrStores.h"
#include "screens/trader/KnorrSupplies.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Knorr.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryJunk.h"
#include "village/session/GameTime.h"
#include "village/session/TutorialController.h"

namespace {

using namespace ZR_MultiplayerCore;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using ZR_Client::Utils::StringUtils;

struct TraderTest : VillageScreensTest {
    TraderTest() {
        Village().ChangeResourceCount(ResourceType::Silver, 1'000'000, ResourceChangeReason::Tutorial);
        Village().ChangeResourceCount(ResourceType::Premium, 10'000, ResourceChangeReason::Tutorial);
        Enter<KnorrPanel>(PanelType::KnorrPanel, VillageBuildingType::Knorr);
    }
    ~TraderTest() override { HideAll(); }

    void Open(KnorrPanelState store) {
        Halves().ShowStartKnorr(store);
        WaitForScreens();
        Host->Told();
    }
    template <class T> T& Half(PanelSide side) {
        return dynamic_cast<T&>(*VillageSubpanels::Current()->GetCurrentSubpanel(side));
    }
    void Press(const engine::SceneObject& button) {
        const auto control = button.Get<Control>();
        control->Down();
        control->Lift();
        Wait();
    }
    void Press(const Panel& screen, std::string_view button) { Press(*screen.GetObject().Find(button)); }
    void Answer(int32_t button) {
        BoardTest::Tap(button);
        Wait();
    }
    bool IsSeen(std::string_view path) { return Board().GetObject().Find(path)->IsActiveInHierarchy(); }
    void PressOnBoard(const char* button) { Press(Board(), std::string("window/buttons/") + button); }

    /// Adds cards with materials of the first type.
    void GetCards(int32_t count) {
        for (int32_t id = 1; id <= count; ++id)
            PlayersCards().AddCardToPlayer(CardsHelper::CreateCard(id, MaterialCard().ID, CardQuality::Ordinary));
        Frames(3);
    }
    static const ZR_Core::CardSettingsDesc& MaterialCard() {
        return **Balance().CardsSettings.Find([](const auto& card) { return card->Type() == CardType::Material; });
    }
    void SayWhatWasInIt(int32_t card) {
        Host->Say<CmdApplyCardAnswerDesc>([&](auto& answer) {
            answer.CardID = card;
            answer.SetCardType(CardType::Material);
            dynamic_cast<ZR_Core::MaterialCardBonusData&>(*answer.BonusData).Count = 7;
        });
        Frames(3);
    }
};

TEST_F(TraderTest, SacksAreBoughtAtOnce) {
    Open(KnorrPanelState::Materials);
    const int32_t sacks = Village().Knorr().MaterialsSackCount(), silver = Village().Silver(), gold = Village().Gold();
    auto& store = Half<KnorrStoreSubpanel>(PanelSide::Right);
    const std::string price = Text(store, "content/ready/pack_2/buy/price/amount");
    Press(store, "content/ready/pack_2/buy");
    EXPECT_EQ(Shown(), UIMessageBoardType::BuyMaterialsSacks);
    Answer(0);
    EXPECT_GT(Village().Knorr().MaterialsSackCount(), sacks);
    const int32_t paid = silver - Village().Silver() + gold - Village().Gold();
    EXPECT_EQ(price, StringUtils::FormatNumberByDigitNumber(paid, 3));
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdBuyResourcesDesc")));
}

TEST_F(TraderTest, RunesAreChosenAndFollowTheirCount) {
    Open(KnorrPanelState::Runes);
    auto& own = Half<KnorrSuppliesSubpanel>(PanelSide::Left);
    const auto runes = own.GetObject().GetAllBelow<RuneScrollItem>();
    ASSERT_EQ(runes.Count(), 3);
    Press(runes[1]->GetObject());
    EXPECT_TRUE(runes[1]->IsFirstSelected());
    Press(runes[0]->GetObject());
    EXPECT_FALSE(runes[1]->IsFirstSelected());
    own.SetSecondSelected();
    EXPECT_TRUE(runes[2]->IsSecondSelected());
    Village().InventoryJunk->AddRunes(RuneType::Special, 900);
    EXPECT_THAT(runes[1]->GetObject().Get<ItemView>()->Look().Count, HasSubstr("×90"));
    const auto& runesTab = *own.GetObject().GetBelow<KnorrRunesBehaviour>();
    runesTab.SetDesaturated(int32_t(RuneType::Ordinary));
    runes[1]->ReplaceTo(nullptr);
    EXPECT_EQ(runes[1]->GetReplaceState(nullptr), RuneScrollItem::ReplaceState::Neutral);
}

TEST_F(TraderTest, ARingIsEarnedBoughtWornAndTakenOff) {
    Open(KnorrPanelState::Rings);
    auto& store = Half<KnorrRingsStoreSubpanel>(PanelSide::Right);
    const auto row = [](const Panel& half, int32_t i) {
        return half.GetObject().GetAllBelow<WearableItem>(engine::Inactive::Included)[i];
    };
    EXPECT_THAT(Village().Knorr().OwnedRings(), IsEmpty());
    EXPECT_TRUE(row(store, 1)->GetObject().Find("too_early")->IsActive());
    Village().AddVIPPoints(Balance().GetVIPStatusByStatus(ZR_Core::VIPStatus::Stiresman)->VIPPointsCount);
    EXPECT_THAT(Village().Knorr().OwnedRings(), IsEmpty()) << "the host hears first what the player has paid";
    Frames(2);
    EXPECT_EQ(Village().Knorr().OwnedRings().Count(), 1) << "the first one of a status comes by itself";
    Press(row(store, 1)->GetObject());
    Press(row(store, 1)->GetObject()); // as the row's button does
    Answer(0);
    ASSERT_EQ(Village().Knorr().OwnedRings().Count(), 2);
    EXPECT_EQ(Village().Knorr().CurrentRingType(), VIPRingType::StiresmanFirst);
    Host->Told();

    auto& own = Half<KnorrSuppliesSubpanel>(PanelSide::Left);
    Press(row(own, 1)->GetObject());
    Press(*row(own, 1)->GetObject().Find("take_off"));
    EXPECT_EQ(Village().Knorr().CurrentRingType(), VIPRingType::Default);
    Press(*row(own, 1)->GetObject().Find("put_on"));
    EXPECT_EQ(Village().Knorr().CurrentRingType(), VIPRingType::StiresmanFirst);
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdSetupRingDesc"), HasSubstr("CmdSetupRingDesc")));
}

TEST_F(TraderTest, CardsAreUsedOneAfterTheOther) {
    GetCards(2);
    Open(KnorrPanelState::Cards);
    auto& own = Half<KnorrSuppliesSubpanel>(PanelSide::Left);
    const auto cards = [&] { return own.GetObject().GetAllBelow<CardItem>(engine::Inactive::Included); };
    ASSERT_EQ(cards().Count(), 1);
    EXPECT_EQ(cards()[0]->Count(), 2);
    Press(cards()[0]->GetObject());
    const auto used = [&](int32_t card) {
        PressOnBoard("use");
        EXPECT_THAT(Host->Told(), Contains(HasSubstr("CmdApplyCardDesc")));
        EXPECT_FALSE(IsInputFree());
        SayWhatWasInIt(card);
        EXPECT_TRUE(IsInputFree());
        EXPECT_TRUE(IsSeen("window/content/card/brought"));
        PressOnBoard("take");
    };
    used(1);
    EXPECT_TRUE(IsSeen("window/buttons/use")) << "the next one follows";
    used(2);
    EXPECT_FALSE(IsSeen("window/buttons/use"));
    PressOnBoard("close");
    EXPECT_FALSE(Boards().CurrentMessage());
    EXPECT_THAT(cards(), IsEmpty());
}

TEST_F(TraderTest, ACardIsBoughtForTheMoneyThatThePlayerChooses) {
    Host->Say<CmdUpdateCardsStoreDesc>([](auto& store) {
        store.StoreCards.Add({.SettingsID = MaterialCard().ID, .Quality = CardQuality::Ordinary, .Count = 1});
        store.NextUpdateCardsStoreTime = GameTime().AddHours(5);
    });
    Open(KnorrPanelState::Cards);
    const auto& row =
        Half<KnorrCardsStoreSubpanel>(PanelSide::Right).GetObject().GetBelow<KnorrCardOffer>()->GetObject();
    const auto price = [&](const char* money) { return row.Find(money)->Get<ZRText>()->Text(); };
    const std::string inSilver = price("prices/silver/amount"), inGold = price("prices/gold/amount");
    Press(row);
    const auto currencies = Board().GetObject().Find("window/buttons/choose")->Get<ContextMenuOpener>()->Provider();
    ASSERT_EQ(currencies.Count(), 2);
    EXPECT_EQ(currencies[0].Cost, inSilver);
    EXPECT_EQ(currencies[1].Cost, inGold);
    currencies[0].Callback.SafeInvoke();
    const auto offer = PlayersCards().StoreCards().Values()[0];
    BuyStoreCard(offer->ID(), ZR_Core::CardCostType::Silver); // pressed twice
    EXPECT_THAT(Host->Told(), Contains(HasSubstr("CmdBuyCardDesc")).Times(1)) << "there is only one";
    const int32_t silver = Village().Silver();
    Host->Say<CmdBuyCardAnswerDesc>([&](auto& answer) {
        answer.StoreCardID = offer->ID();
        answer.CostMode = ZR_Core::CardCostType::Silver;
        answer.CardDesc = CardsHelper::CreateCard(9, offer->SettingsID(), offer->Quality());
    });
    Wait();
    EXPECT_TRUE(IsInputFree());
    EXPECT_EQ(StringUtils::FormatNumberByDigitNumber(silver - Village().Silver(), 3), inSilver);
    EXPECT_EQ(Half<KnorrSuppliesSubpanel>(PanelSide::Left).GetObject().GetAllBelow<CardItem>().Count(), 1);
}

/// The board stays open. After the last card, it shows the time until the next ones arrive.
TEST_F(TraderTest, ACardWithOnePriceIsBoughtOnItsBoard) {
    World->Adjust(&ZR_Core::Managers::BalanceManager::CardsSettings, [](auto& kinds) {
        kinds = {ZR_Core::Share(base::FromJson<ZR_Core::CardSettingsDesc>(R"({ "ID": 1, "Type": "Material",
            "Qualities": { "Ordinary": { "Cost": { "SilverCost": 300, "PremiumCost": 10, "Mode": "Silver" } } } })"))};
    });
    Host->Say<CmdUpdateCardsStoreDesc>([](auto& store) {
        store.StoreCards.Add({.SettingsID = 1, .Quality = CardQuality::Ordinary, .Count = 2});
        store.NextUpdateCardsStoreTime = GameTime().AddHours(5);
    });
    Open(KnorrPanelState::Cards);
    Press(Half<KnorrCardsStoreSubpanel>(PanelSide::Right).GetObject().GetBelow<KnorrCardOffer>()->GetObject());
    for (const int32_t id : {1, 2}) {
        PressOnBoard("buy");
        Host->Say<CmdBuyCardAnswerDesc>([&](auto& answer) {
            answer.StoreCardID = PlayersCards().StoreCards().Keys()[0];
            answer.CostMode = ZR_Core::CardCostType::Silver;
            answer.CardDesc = CardsHelper::CreateCard(id, 1, CardQuality::Ordinary);
        });
        Wait();
        EXPECT_EQ(IsSeen("window/buttons/buy"), id == 1);
    }
    EXPECT_THAT(Host->Told(), Contains(HasSubstr("CmdBuyCardDesc")).Times(2));
    World->Clock.Advance(base::TimeSpan::FromHours(6)); // the host hasn't sent new cards yet
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::ShowCards);
}

/// The trader gets new cards while the board of an old one is opening.
TEST_F(TraderTest, ACardThatHasGoneMeanwhileIsSoldOut) {
    const auto offer = [&](const auto& card) {
        Host->Say<CmdUpdateCardsStoreDesc>([&](auto& store) {
            store.StoreCards.Add({.SettingsID = card->ID, .Quality = CardQuality::Ordinary, .Count = 1});
            store.NextUpdateCardsStoreTime = GameTime().AddHours(5);
        });
    };
    offer(Balance().CardsSettings[0]);
    Open(KnorrPanelState::Cards);
    const auto card = Half<KnorrCardsStoreSubpanel>(PanelSide::Right)
                          .GetObject()
                          .GetBelow<KnorrCardOffer>()
                          ->GetObject()
                          .Get<Control>();
    card->Down();
    card->Lift();
    offer(Balance().CardsSettings[1]);
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::ShowCards);
    EXPECT_FALSE(IsSeen("window/buttons/buy"));
}

TEST_F(TraderTest, CardsThatHaveJustComeAreUnpacked) {
    GetCards(3);
    int32_t taken = 0;
    const CardAction take = [&](int32_t card) { taken = card; };
    const BXList<ZR_Core::CardDesc> cards = PlayersCards().PlayerCards().Values();
    Boards().ShowMessage(UIMessageBoardType::ShowCards, {.Args = {take, CardPanelState::CardsUnpack, cards}});
    Wait();
    EXPECT_TRUE(IsSeen("window/content/pack"));
    Frames(80);
    EXPECT_TRUE(IsSeen("window/content/received"));
    PressOnBoard("receive");
    EXPECT_NE(taken, 0);
}

TEST_F(TraderTest, ACardThatIsOverCanBeFollowedByAnother) {
    const auto& kind =
        **Balance().CardsSettings.Find([](const auto& card) { return card->Type() == CardType::FastExpirience; });
    const int32_t hero = Village().Arsenal().Characters().begin()->Key;
    const auto data = base::Make<ZR_Core::FastExpirienceCardDataForApply>();
    data->CharacterDBID = hero;
    for (const int32_t id : {1, 2})
        PlayersCards().AddCardToPlayer(CardsHelper::CreateCard(id, kind.ID, CardQuality::Ordinary));
    PlayersCards().ApplyCard(PlayersCards().GetPlayerCardByID(1), nullptr, data.Get());
    Boards().ShowMessage(UIMessageBoardType::ShowCards, {.Args = {CardAction(), CardPanelState::CardInventoryInfo,
                                                                  PlayersCards().GetPlayerCardByID(2), false, hero}});
    Wait();
    EXPECT_FALSE(IsSeen("window/buttons/use"));
    World->Clock.Advance(base::TimeSpan::FromHours(3));
    Wait();
    EXPECT_TRUE(IsSeen("window/buttons/use"));
}

TEST_F(TraderTest, NothingForValorIsWastedOnAHeroWhoCannotGrow) {
    const auto hero = Village().Arsenal().Characters().begin()->Value;
    for (const CardType type : {CardType::FastExpirience, CardType::AddValor}) {
        const auto& kind = **Balance().CardsSettings.Find([=](const auto& card) { return card->Type() == type; });
        const int32_t id = int32_t(type);
        PlayersCards().AddCardToPlayer(CardsHelper::CreateCard(id, kind.ID, CardQuality::Ordinary));
        for (const bool canGrow : {true, false}) {
            hero->Valor = canGrow ? 0 : Balance().CharacterLevels.Values().Last()->NeededValor;
            Boards().ShowMessage(UIMessageBoardType::ShowCards,
                                 {.Args = {CardAction(), CardPanelState::CardInventoryInfo,
                                           PlayersCards().GetPlayerCardByID(id), false, hero->DBID}});
            Wait();
            EXPECT_EQ(IsSeen("window/buttons/use"), canGrow) << base::EnumText(type);
            Boards().HidePanel();
            Wait();
        }
    }
}

TEST_F(TraderTest, GoodsAreExchangedOnceThePlayerAgrees) {
    const auto wood = [] { return PlayersSession().GetCraftingCurrency(ZR_Core::CraftingCurrencyType::WoodCommon); };
    const int32_t before = wood();
    ASSERT_GT(before, 5);
    auto& exchange = ShowSubpanel<KnorrExchangePanel>(PanelType::KnorrExchangePanel);
    const auto choose = [&](const char* list, ZR_Core::CraftingCurrencyType type) {
        for (const auto& item : exchange.GetObject()
                                    .Find(std::string("window/content/ready/") + list)
                                    ->GetAllBelow<KnorrExchangeScrollItem>(engine::Inactive::Included))
            if (item->CurrencyType() == type) Press(item->GetObject());
    };
    const auto isChoice = [&] { return exchange.GetObject().Find("window/content/ready/choice")->IsActive(); };
    EXPECT_FALSE(isChoice());
    choose("sources", ZR_Core::CraftingCurrencyType::WoodCommon);
    choose("targets", ZR_Core::CraftingCurrencyType::WoodCommon);
    EXPECT_FALSE(isChoice()) << "nobody gives the same for it";
    choose("targets", ZR_Core::CraftingCurrencyType::WoodRare);
    EXPECT_TRUE(isChoice());
    Press(exchange, "window/content/ready/exchange");
    EXPECT_EQ(Shown(), UIMessageBoardType::ConfirmKnorrExchange);
    Answer(1);
    EXPECT_TRUE(IsInputFree());
    EXPECT_EQ(wood(), before);
}

TEST_F(TraderTest, AGamepadGoesFromWhatHeGivesToWhatHeGets) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    const auto& exchange = ShowSubpanel<KnorrExchangePanel>(PanelType::KnorrExchangePanel);
    const auto isIn = [&](const char* list) {
        const auto& chosen = UIManager::Instance().Processors()->Joystick->CurrentItem();
        return dynamic_cast<const UIBehaviourBase&>(*chosen).GetObject().IsBelow(
            *exchange.GetObject().Find(std::string("window/content/ready/") + list));
    };
    EXPECT_TRUE(isIn("sources"));
    engine::Input::Current().Report(engine::PadChange{engine::PadPart::LeftStickX, 1});
    Frames(3);
    EXPECT_TRUE(isIn("targets")) << "and not to silver for gold";
}

TEST_F(TraderTest, SilverIsThereForGold) {
    auto& exchange = ShowSubpanel<KnorrExchangePanel>(PanelType::KnorrExchangePanel);
    const auto& offer =
        Balance().ResourceConversionRates[ResourceConversionPair::SilverForGold]->DiscreteConversionDesc[1];
    const int32_t silver = Village().Silver(), gold = Village().Gold();
    TakePicture("SilverForGold");
    Host->Told();
    Press(exchange, "window/content/ready/silver/some");
    EXPECT_EQ(Shown(), UIMessageBoardType::ConfirmBuy);
    Answer(0);
    EXPECT_THAT(Host->Told(), Contains(HasSubstr("CmdDiscreteConvertResourceDesc")));
    Host->Say<CmdDiscreteConvertResourceAnswerDesc>([&](auto& answer) { answer.SourceResourceAmount = offer.Source; });
    Wait();
    GoOn();
    EXPECT_EQ(Village().Silver(), silver + offer.Target);
    EXPECT_EQ(Village().Gold(), gold - offer.Source);
}

/// A village before the lesson about the shrine.
struct EarlyAtTheTraderTest : VillageScreensTest {
    static constexpr int32_t ShrinePackage = 5;
    static VillageSessionDesc BeforeTheShrine() {
        VillageSessionDesc village = TestVillage::Stored();
        for (ZR_Core::TutorialDataDesc& data : village.TutorialData)
            if (data.PackageID == ShrinePackage) data.CurrentScreenID = 1;
        return village;
    }
    EarlyAtTheTraderTest() : VillageScreensTest(BeforeTheShrine()) {}
    ~EarlyAtTheTraderTest() override { HideAll(); }
};

TEST_F(EarlyAtTheTraderTest, RunesAndCardsComeWithTheShrine) {
    const auto& room = Enter<KnorrPanel>(PanelType::KnorrPanel, VillageBuildingType::Knorr);
    const auto isSeen = [](const Panel& screen, const char* path) {
        return screen.GetObject().Find(path)->IsActiveInHierarchy();
    };
    EXPECT_FALSE(isSeen(ShowSubpanel(PanelType::KnorrPackagesSubpanel), "window/tabs/runes"));
    HideAll();
    EXPECT_TRUE(isSeen(room, "ways/materials/badge")) << "he has nowhere else to begin";
    Tap(room, "ways/materials");
    WaitForScreens();
    EXPECT_FALSE(isSeen(Halves(), "gamepad/knorr_tabs/cards"));
    for (const char* way : {"ways/runes", "ways/cards"}) EXPECT_FALSE(room.GetObject().Find(way)->IsActive());
    PlayersTutorial().PlayTutorialPackage(ShrinePackage);
    EXPECT_TRUE(isSeen(Halves(), "gamepad/knorr_tabs/cards"));
    for (const char* way : {"ways/runes", "ways/cards"}) EXPECT_TRUE(room.GetObject().Find(way)->IsActive());
}

struct ArmsAtTheTraderTest : TraderTest {
    ArmsAtTheTraderTest() { Open(KnorrPanelState::Ammunition); }

    /// Sends one offer with a discount, and one for free.
    void SayWhatThereIs(base::DateTime nextRefresh) {
        Host->Say<CmdGetKnorrEquipmentAnswerDesc>([&](auto& answer) {
            answer.NextRefreshTime = nextRefresh;
            answer.StoreSectionDesc.RefreshCost = 50;
            for (const int32_t price : {300, 0}) {
                auto& offer = answer.StoreSectionDesc.Assortment.Add({});
                offer.ID = 7 + price;
                offer.Price = 400;
                offer.DiscountPrice = price;
                offer.Element.BalanceID = Balance().CraftingRecipes.Keys()[0];
            }
        });
        WaitForScreens();
    }
    engine::SceneObject& Offer(int32_t i) {
        return Half<KnorrAmmunitionSubpanel>(PanelSide::Right)
            .GetObject()
            .GetAllBelow<KnorrEquipmentScrollItem>(engine::Inactive::Included)[i]
            ->GetObject();
    }
    bool IsOn(int32_t offer, std::string_view part) { return Offer(offer).Find(part)->IsActive(); }
};

TEST_F(ArmsAtTheTraderTest, EachIsBoughtOnce) {
    SayWhatThereIs(GameTime().AddHours(5));
    EXPECT_EQ(Profile::Instance().MiscSettings.KnorrEquipmentAssortmentLastRefresh, GameTime().AddHours(5));
    EXPECT_TRUE(IsOn(0, "before"));
    EXPECT_EQ(Offer(0).Find("before/amount")->Get<ZRText>()->Text(), "400");
    EXPECT_EQ(Offer(0).Find("buy/price/amount")->Get<ZRText>()->Text(), "300");
    EXPECT_TRUE(IsOn(1, "free"));
    const int32_t silver = Village().Silver();
    Press(*Offer(0).Find("buy"));
    EXPECT_EQ(Shown(), UIMessageBoardType::ConfirmBuy);
    Answer(0);
    EXPECT_THAT(Host->Told(), Contains(HasSubstr(R"(CmdBuyEquipmentDesc {"ID":307)")));
    Host->Say<CmdBuyEquipmentAnswerDesc>([](auto& answer) {
        answer.EquipmentItemDesc->DBID = 4711;
        answer.EquipmentItemDesc->BalanceID = Balance().CraftingRecipes.Keys()[0];
    });
    WaitForScreens();
    EXPECT_EQ(Village().Silver(), silver - 300);
    EXPECT_TRUE(IsOn(0, "bought"));
    EXPECT_FALSE(IsOn(0, "buy"));
    Press(*Offer(1).Find("buy"));
    EXPECT_EQ(Shown(), UIMessageBoardType::ConfirmTakeInKnorr);
    Answer(1);

    Press(Offer(1));
    Press(Offer(1));
    WaitForScreens();
    EXPECT_EQ(Half<VillageBuildingSubpanel>(PanelSide::Right).SubpanelType(), SubpanelType::SmithEquipmentInfo);
}

TEST_F(ArmsAtTheTraderTest, AClockThatJumpsAsksOnce) {
    SayWhatThereIs(GameTime().AddMinutes(30));
    for (const int32_t hours : {1, 30 * 24, -1, -30 * 24}) {
        Host->Told();
        World->Clock.Advance(base::TimeSpan::FromHours(hours));
        Frames(60);
        EXPECT_EQ(Host->Told().size(), hours > 0 ? 1u : 0u) << hours;
        if (hours > 0) SayWhatThereIs(GameTime().AddMinutes(30));
        EXPECT_TRUE(IsInputFree());
    }
}

TEST_F(ArmsAtTheTraderTest, OthersComeWithTimeOrForMoney) {
    SayWhatThereIs(GameTime().AddHours(5));
    World->Clock.Advance(base::TimeSpan::FromHours(30 * 24));
    Frames(5);
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdGetKnorrEquipmentDesc")));
    SayWhatThereIs(GameTime().AddHours(-1));
    EXPECT_THAT(Host->Told(), IsEmpty()) << "a host whose clock is wrong isn't asked again and again";

    const int32_t silver = Village().Silver();
    Press(Half<KnorrAmmunitionSubpanel>(PanelSide::Right), "content/ready/others");
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdRefreshKnorrEquipmentDesc")));
    Host->Say<CmdRefreshKnorrEquipmentAnswerDesc>([](auto& answer) { answer.UsedResourceCount = 50; });
    WaitForScreens();
    EXPECT_EQ(Village().Silver(), silver - 50);
    EXPECT_TRUE(IsInputFree());
}

}
