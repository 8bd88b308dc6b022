#include "app/profile/Profile.h"
#include "app/texts/StringUtils.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "game/data/kinds/PlayerLooks.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/smithy/SmithEquipmentSubpanel.h"
#include "screens/trader/CardsBoard.h"
#include "screens/trader/KnorrAmmunition.h"
#include "screens/trader/KnorrExchange.h"
#include "screens/trader/KnorrPanel.h"
#include "screens/trader/KnorrStores.h"
#include "screens/trader/KnorrSupplies.h"
#include "screens/trader/StoreAdverts.h"
#include "ui/navigation/GamepadWidgets.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Knorr.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/GameTime.h"
#include "village/session/TutorialController.h"
#include "village/trade/AdsController.h"

namespace {

using namespace ZR_MultiplayerCore;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using ZR_Client::UI::Village::EquipmentScrollItem;
using ZR_Client::UI::Village::SmithEquipmentSubpanel;
using ZR_Client::Utils::StringUtils;

struct TraderTest : VillageScreensTest {
    TraderTest() {
        Village().ChangeResourceCount(ResourceType::Silver, 1'000'000, ResourceChangeReason::Tutorial);
        Village().ChangeResourceCount(ResourceType::Premium, 10'000, ResourceChangeReason::Tutorial);
        EnterBuilding<KnorrPanel>(PanelType::KnorrPanel, VillageBuildingType::Knorr);
    }
    ~TraderTest() override { HideAll(); }

    void Open(KnorrPanelState store) {
        GetHalves().ShowStartKnorr(store);
        WaitForScreens();
        Host->PopMessages();
    }
    template <class T> T& Half(PanelSide side) {
        return dynamic_cast<T&>(*VillageSubpanels::Current()->GetCurrentSubpanel(side));
    }
    void Press(const engine::SceneObject& button) {
        const auto control = button.Get<Control>();
        control->Down();
        control->ClickAndRelease();
        WaitForBoard();
    }
    void Press(const Panel& screen, std::string_view button) { Press(*screen.GetObject().Find(button)); }
    /// Button 0 agrees, and button 1 declines.
    void ClickBoardButton(int32_t button) {
        BoardTest::Tap(button);
        WaitForBoard();
    }
    bool IsVisibleOnBoard(std::string_view path) { return Board().GetObject().Find(path)->IsActiveInHierarchy(); }
    void PressOnBoard(const char* button) { Press(Board(), std::string("window/buttons/") + button); }

    /// Adds cards that contain materials.
    void AddMaterialCards(int32_t count) {
        for (int32_t id = 1; id <= count; ++id)
            PlayerCardList().AddCardToPlayer(CardsHelper::CreateCard(id, MaterialCard().ID, CardQuality::Ordinary));
        RunFrames(3);
    }
    static const ZR_Core::CardSettingsDesc& MaterialCard() {
        return **Balance().CardsSettings.Find([](const auto& card) { return card->Type() == CardType::Material; });
    }
    void SendCardContents(int32_t card) {
        Host->SendToClient<CmdApplyCardAnswerDesc>([&](auto& answer) {
            answer.CardID = card;
            answer.SetCardType(CardType::Material);
            dynamic_cast<ZR_Core::MaterialCardBonusData&>(*answer.BonusData).Count = 7;
        });
        RunFrames(3);
    }
};

TEST_F(TraderTest, SacksArriveBeforeTheHostAnswers) {
    Open(KnorrPanelState::Materials);
    const int32_t sacks = Village().Knorr().MaterialsSackCount(), silver = Village().Silver(), gold = Village().Gold();
    auto& store = Half<KnorrStoreSubpanel>(PanelSide::Right);
    const std::string price = GetText(store, "content/ready/pack_2/buy/price/amount");
    Press(store, "content/ready/pack_2/buy");
    EXPECT_EQ(GetShownType(), UIMessageBoardType::BuyMaterialsSacks);
    ClickBoardButton(0);
    EXPECT_GT(Village().Knorr().MaterialsSackCount(), sacks);
    const int32_t paid = silver - Village().Silver() + gold - Village().Gold();
    EXPECT_EQ(price, StringUtils::FormatNumberByDigitNumber(paid, 3));
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdBuyResourcesDesc")));
}

TEST_F(TraderTest, RunesCanBeSelectedAndShowTheirCount) {
    Open(KnorrPanelState::Runes);
    auto& supplies = Half<KnorrSuppliesSubpanel>(PanelSide::Left);
    const auto runes = supplies.GetObject().GetAllInChildren<RuneScrollItem>();
    ASSERT_EQ(runes.Count(), 3);
    Press(runes[1]->GetObject());
    EXPECT_TRUE(runes[1]->IsFirstSelected());
    Press(runes[0]->GetObject());
    EXPECT_FALSE(runes[1]->IsFirstSelected());
    supplies.SetSecondSelected(); // marks all runes
    EXPECT_TRUE(runes[2]->IsSecondSelected());
    Village().InventoryJunk->AddRunes(RuneType::Special, 900);
    EXPECT_THAT(runes[1]->GetObject().Get<ItemView>()->Look().Count, HasSubstr("×90")); // 900 and the few from before
    const auto& runesTab = *supplies.GetObject().GetInChildren<KnorrRunesBehaviour>();
    runesTab.SetDesaturated(int32_t(RuneType::Ordinary)); // all other runes become grey
    runes[1]->ReplaceTo(nullptr);                         // dropped where there is no slot: nothing happens
    EXPECT_EQ(runes[1]->GetReplaceState(nullptr), RuneScrollItem::ReplaceState::Neutral);
}

TEST_F(TraderTest, ARingIsEarnedBoughtWornAndTakenOff) {
    Open(KnorrPanelState::Rings);
    auto& store = Half<KnorrRingsStoreSubpanel>(PanelSide::Right);
    const auto row = [](const Panel& half, int32_t i) {
        return half.GetObject().GetAllInChildren<WearableItem>(engine::Inactive::Included)[i];
    };
    EXPECT_THAT(Village().Knorr().OwnedRings(), IsEmpty());
    EXPECT_TRUE(row(store, 1)->GetObject().Find("too_early")->IsActive());
    Village().AddVIPPoints(Balance().GetVIPStatusByStatus(ZR_Core::VIPStatus::Stiresman)->VIPPointsCount);
    EXPECT_THAT(Village().Knorr().OwnedRings(), IsEmpty())
        << "the ring is claimed a frame later, when the host knows about the payment for the points";
    RunFrames(2);
    EXPECT_EQ(Village().Knorr().OwnedRings().Count(), 1) << "the title's free ring is added automatically";
    Press(row(store, 1)->GetObject());
    Press(row(store, 1)->GetObject()); // the second click buys the ring, like the row's button
    ClickBoardButton(0);
    ASSERT_EQ(Village().Knorr().OwnedRings().Count(), 2);
    EXPECT_EQ(Village().Knorr().CurrentRingType(), VIPRingType::StiresmanFirst);
    Host->PopMessages();

    auto& supplies = Half<KnorrSuppliesSubpanel>(PanelSide::Left);
    Press(row(supplies, 1)->GetObject());
    Press(*row(supplies, 1)->GetObject().Find("take_off"));
    EXPECT_EQ(Village().Knorr().CurrentRingType(), VIPRingType::Default);
    Environment->Clock.Advance(std::chrono::seconds(1));
    for (const char* button : {"put_on", "take_off"}) // a double click on their common place: only the first counts
        Press(*row(supplies, 1)->GetObject().Find(button));
    EXPECT_EQ(Village().Knorr().CurrentRingType(), VIPRingType::StiresmanFirst);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdSetupRingDesc"), HasSubstr("CmdSetupRingDesc")));
}

TEST_F(TraderTest, CardsAreUsedOneAfterTheOther) {
    AddMaterialCards(2);
    Open(KnorrPanelState::Cards);
    auto& supplies = Half<KnorrSuppliesSubpanel>(PanelSide::Left);
    const auto cards = [&] { return supplies.GetObject().GetAllInChildren<CardItem>(engine::Inactive::Included); };
    ASSERT_EQ(cards().Count(), 1);
    EXPECT_EQ(cards()[0]->Count(), 2);
    Press(cards()[0]->GetObject());
    const auto useCard = [&](int32_t card) {
        PressOnBoard("use");
        EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdApplyCardDesc")));
        EXPECT_FALSE(IsInputFree());
        SendCardContents(card);
        EXPECT_TRUE(IsInputFree());
        EXPECT_TRUE(IsVisibleOnBoard("window/content/card/brought"));
        BoardTest::Press(engine::Key::Return); // presses "take"
    };
    useCard(1);
    EXPECT_TRUE(IsVisibleOnBoard("window/buttons/use")) << "the board shows the next card";
    useCard(2);
    EXPECT_FALSE(IsVisibleOnBoard("window/buttons/use"));
    PressOnBoard("close");
    EXPECT_FALSE(Boards().CurrentMessage());
    EXPECT_THAT(cards(), IsEmpty());
}

TEST_F(TraderTest, ACardIsBoughtForTheMoneyThatThePlayerChooses) {
    Host->SendToClient<CmdUpdateCardsStoreDesc>([](auto& store) {
        store.StoreCards.Add({.SettingsID = MaterialCard().ID, .Quality = CardQuality::Ordinary, .Count = 1});
        store.NextUpdateCardsStoreTime = GameTime().AddHours(5);
    });
    Open(KnorrPanelState::Cards);
    const auto& row =
        Half<KnorrCardsStoreSubpanel>(PanelSide::Right).GetObject().GetInChildren<KnorrCardOffer>()->GetObject();
    const auto price = [&](const char* money) { return row.Find(money)->Get<ZRText>()->Text(); };
    const std::string inSilver = price("prices/silver/amount"), inGold = price("prices/gold/amount");
    Press(row);
    const auto currencies = Board().GetObject().Find("window/buttons/choose")->Get<ContextMenuOpener>()->Provider();
    ASSERT_EQ(currencies.Count(), 2);
    EXPECT_EQ(currencies[0].Cost, inSilver);
    EXPECT_EQ(currencies[1].Cost, inGold);
    currencies[0].Callback.SafeInvoke();
    const auto offer = PlayerCardList().StoreCards().Values()[0];
    BuyStoreCard(offer->ID(), ZR_Core::CardCostType::Silver); // pressed twice
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdBuyCardDesc")).Times(1)) << "the trader has only one card";
    const int32_t silver = Village().Silver();
    Host->SendToClient<CmdBuyCardAnswerDesc>([&](auto& answer) {
        answer.StoreCardID = offer->ID();
        answer.CostMode = ZR_Core::CardCostType::Silver;
        answer.CardDesc = CardsHelper::CreateCard(9, offer->SettingsID(), offer->Quality());
    });
    WaitForBoard();
    EXPECT_TRUE(IsInputFree());
    EXPECT_EQ(StringUtils::FormatNumberByDigitNumber(silver - Village().Silver(), 3), inSilver);
    EXPECT_EQ(Half<KnorrSuppliesSubpanel>(PanelSide::Left).GetObject().GetAllInChildren<CardItem>().Count(), 1);
}

TEST_F(TraderTest, ADoubleClickReplacesTheCardsOnlyOnce) {
    Open(KnorrPanelState::Cards);
    const auto press = [&] { Press(Half<KnorrCardsStoreSubpanel>(PanelSide::Right), "content/ready/others"); };
    press();
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdRefreshKnorrCardsDesc")));
    Host->SendToClient<CmdRefreshKnorrCardsAnswerDesc>();
    WaitForScreens();
    press();
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
}

/// The board stays open. After the last card, it shows the time until the next ones arrive.
TEST_F(TraderTest, ACardWithOnePriceIsBoughtOnItsBoard) {
    Environment->ChangeBalance(&ZR_Core::Managers::BalanceManager::CardsSettings, [](auto& kinds) {
        kinds = {ZR_Core::MakeRecord(base::FromJson<ZR_Core::CardSettingsDesc>(R"({ "ID": 1, "Type": "Material",
            "Qualities": { "Ordinary": { "Cost": { "SilverCost": 300, "PremiumCost": 10, "Mode": "Silver" } } } })"))};
    });
    Host->SendToClient<CmdUpdateCardsStoreDesc>([](auto& store) {
        store.StoreCards.Add({.SettingsID = 1, .Quality = CardQuality::Ordinary, .Count = 2});
        store.NextUpdateCardsStoreTime = GameTime().AddHours(5);
    });
    Open(KnorrPanelState::Cards);
    const auto openCard = [this] {
        Press(Half<KnorrCardsStoreSubpanel>(PanelSide::Right).GetObject().GetInChildren<KnorrCardOffer>()->GetObject());
    };
    const int32_t silver = Village().Silver();
    const auto addSilver = [this](int32_t change) {
        Village().ChangeResourceCount(ResourceType::Silver, change, ResourceChangeReason::Tutorial);
    };
    addSilver(-silver);
    openCard();
    PressOnBoard("buy");
    EXPECT_EQ(GetShownType(), UIMessageBoardType::NotEnoughSilver);
    Hide();
    addSilver(silver);
    openCard();
    for (const int32_t id : {1, 2}) {
        PressOnBoard("buy");
        Host->SendToClient<CmdBuyCardAnswerDesc>([&](auto& answer) {
            answer.StoreCardID = PlayerCardList().StoreCards().Keys()[0];
            answer.CostMode = ZR_Core::CardCostType::Silver;
            answer.CardDesc = CardsHelper::CreateCard(id, 1, CardQuality::Ordinary);
        });
        WaitForBoard();
        EXPECT_EQ(IsVisibleOnBoard("window/buttons/buy"), id == 1);
    }
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdBuyCardDesc")).Times(2));
    Environment->Clock.Advance(base::TimeSpan::FromHours(6)); // the host hasn't sent new cards yet
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ShowCards);
}

/// The trader gets new cards while the board of an old one is opening.
TEST_F(TraderTest, ACardThatHasExpiredIsSoldOut) {
    const auto offer = [&](const auto& card) {
        Host->SendToClient<CmdUpdateCardsStoreDesc>([&](auto& store) {
            store.StoreCards.Add({.SettingsID = card->ID, .Quality = CardQuality::Ordinary, .Count = 1});
            store.NextUpdateCardsStoreTime = GameTime().AddHours(5);
        });
    };
    offer(Balance().CardsSettings[0]);
    Open(KnorrPanelState::Cards);
    const auto card = Half<KnorrCardsStoreSubpanel>(PanelSide::Right)
                          .GetObject()
                          .GetInChildren<KnorrCardOffer>()
                          ->GetObject()
                          .Get<Control>();
    card->Down();
    card->ClickAndRelease();
    offer(Balance().CardsSettings[1]);
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ShowCards);
    for (const char* button : {"buy", "choose"})
        EXPECT_FALSE(IsVisibleOnBoard(std::string("window/buttons/") + button)) << button;
}

TEST_F(TraderTest, NewCardsAreUnpacked) {
    AddMaterialCards(3);
    int32_t takenCard = 0;
    const CardAction take = [&](int32_t card) { takenCard = card; };
    const BXList<ZR_Core::CardDesc> cards = PlayerCardList().PlayerCards().Values();
    Boards().ShowMessage(UIMessageBoardType::ShowCards, {.Args = {take, CardPanelState::CardsUnpack, cards}});
    WaitForBoard();
    EXPECT_TRUE(IsVisibleOnBoard("window/content/pack"));
    RunFrames(80);
    EXPECT_TRUE(IsVisibleOnBoard("window/content/received"));
    PressOnBoard("receive");
    EXPECT_NE(takenCard, 0);
}

TEST_F(TraderTest, ASecondCardWaitsForTheEndOfTheFirst) {
    const auto& kind =
        **Balance().CardsSettings.Find([](const auto& card) { return card->Type() == CardType::FastExpirience; });
    const int32_t hero = Village().Arsenal().Characters().begin()->Key;
    const auto data = base::Make<ZR_Core::FastExpirienceCardDataForApply>();
    data->CharacterDBID = hero;
    for (const int32_t id : {1, 2})
        PlayerCardList().AddCardToPlayer(CardsHelper::CreateCard(id, kind.ID, CardQuality::Ordinary));
    PlayerCardList().ApplyCard(PlayerCardList().GetPlayerCardByID(1), nullptr, data.Get());
    Boards().ShowMessage(UIMessageBoardType::ShowCards,
                         {.Args = {CardAction(), CardPanelState::CardInventoryInfo,
                                   PlayerCardList().GetPlayerCardByID(2), /*isOpenFromKnorr*/ false, hero}});
    WaitForBoard();
    EXPECT_FALSE(IsVisibleOnBoard("window/buttons/use"));
    Environment->Clock.Advance(base::TimeSpan::FromHours(3));
    WaitForBoard();
    EXPECT_TRUE(IsVisibleOnBoard("window/buttons/use"));
}

TEST_F(TraderTest, CardsForValorAreNotWastedOnAHeroWhoCannotGrow) {
    const auto hero = Village().Arsenal().Characters().begin()->Value;
    for (const CardType type : {CardType::FastExpirience, CardType::AddValor}) {
        const auto& kind = **Balance().CardsSettings.Find([=](const auto& card) { return card->Type() == type; });
        const int32_t id = int32_t(type);
        PlayerCardList().AddCardToPlayer(CardsHelper::CreateCard(id, kind.ID, CardQuality::Ordinary));
        for (const bool canGrow : {true, false}) {
            hero->Valor = canGrow ? 0 : Balance().CharacterLevels.Values().Last()->NeededValor;
            Boards().ShowMessage(
                UIMessageBoardType::ShowCards,
                {.Args = {CardAction(), CardPanelState::CardInventoryInfo, PlayerCardList().GetPlayerCardByID(id),
                          /*isOpenFromKnorr*/ false, hero->DBID}});
            WaitForBoard();
            EXPECT_EQ(IsVisibleOnBoard("window/buttons/use"), canGrow) << base::EnumText(type);
            Boards().HidePanel();
            WaitForBoard();
        }
    }
}

TEST_F(TraderTest, GoodsAreExchangedOnlyIfThePlayerAgrees) {
    const auto wood = [] { return PlayerSession().GetCraftingCurrency(ZR_Core::CraftingCurrencyType::WoodCommon); };
    const int32_t initialCount = wood();
    ASSERT_GT(initialCount, 5);
    auto& exchange = ShowSubpanel<KnorrExchangePanel>(PanelType::KnorrExchangePanel);
    const auto choose = [&](const char* list, ZR_Core::CraftingCurrencyType type) {
        for (const auto& item : exchange.GetObject()
                                    .Find(std::string("window/content/ready/") + list)
                                    ->GetAllInChildren<KnorrExchangeScrollItem>(engine::Inactive::Included))
            if (item->CurrencyType() == type) Press(item->GetObject());
    };
    const auto isExchangeShown = [&] { return exchange.GetObject().Find("window/content/ready/choice")->IsActive(); };
    EXPECT_FALSE(isExchangeShown());
    choose("sources", ZR_Core::CraftingCurrencyType::WoodCommon);
    choose("targets", ZR_Core::CraftingCurrencyType::WoodCommon);
    EXPECT_FALSE(isExchangeShown()) << "goods can't be exchanged for themselves";
    choose("targets", ZR_Core::CraftingCurrencyType::WoodRare);
    EXPECT_TRUE(isExchangeShown());
    Press(exchange, "window/content/ready/exchange");
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ConfirmKnorrExchange);
    ClickBoardButton(1);
    EXPECT_TRUE(IsInputFree());
    EXPECT_EQ(wood(), initialCount);
}

TEST_F(TraderTest, AGamepadMovesFromOfferedToReceivedGoods) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    const auto& exchange = ShowSubpanel<KnorrExchangePanel>(PanelType::KnorrExchangePanel);
    const auto isSelectionIn = [&](const char* list) {
        const auto& chosen = UIManager::Instance().Processors()->Joystick->CurrentItem();
        return dynamic_cast<const UIBehaviourBase&>(*chosen).GetObject().IsPartOf(
            *exchange.GetObject().Find(std::string("window/content/ready/") + list));
    };
    EXPECT_TRUE(isSelectionIn("sources"));
    engine::Input::Current().Report(engine::PadChange{engine::PadPart::LeftStickX, 1});
    RunFrames(3);
    EXPECT_TRUE(isSelectionIn("targets")) << "the button that buys silver with gold must not be selected instead";
}

TEST_F(TraderTest, AGamepadChoosesHowMuchToExchange) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    const auto& exchange = ShowSubpanel<KnorrExchangePanel>(PanelType::KnorrExchangePanel);
    for (const auto& [list, type] : {std::pair("sources", ZR_Core::CraftingCurrencyType::WoodCommon),
                                     {"targets", ZR_Core::CraftingCurrencyType::WoodRare}})
        for (const auto& item : exchange.GetObject()
                                    .Find(std::string("window/content/ready/") + list)
                                    ->GetAllInChildren<KnorrExchangeScrollItem>(engine::Inactive::Included))
            if (item->CurrencyType() == type) Press(item->GetObject());
    const auto slider = exchange.GetObject().GetInChildren<SliderAdapter>();
    slider->SetValue(0.5f);
    exchange.GetObject().Get<GamepadPanelBehaviour>()->SelectItem(slider);
    const auto move = [this](float direction) {
        for (const float position : {direction, 0.0f}) {
            engine::Input::Current().Report(engine::PadChange{engine::PadPart::LeftStickX, position});
            RunFrames(3);
        }
    };
    for (int step = 0; step < 3; ++step) move(1);
    EXPECT_NEAR(slider->Value(), 0.8f, 0.01f);
    move(-1);
    EXPECT_NEAR(slider->Value(), 0.7f, 0.01f);
}

TEST_F(TraderTest, SilverIsBoughtWithGold) {
    auto& exchange = ShowSubpanel<KnorrExchangePanel>(PanelType::KnorrExchangePanel);
    const auto& offer =
        Balance().ResourceConversionRates[ResourceConversionPair::SilverForGold]->DiscreteConversionDesc[1];
    const int32_t silver = Village().Silver(), gold = Village().Gold();
    SavePicture("SilverForGold");
    Host->PopMessages();
    Press(exchange, "window/content/ready/silver/some");
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ConfirmBuy);
    ClickBoardButton(0);
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdDiscreteConvertResourceDesc")));
    Host->SendToClient<CmdDiscreteConvertResourceAnswerDesc>(
        [&](auto& answer) { answer.SourceResourceAmount = offer.Source; });
    WaitForBoard();
    RunPendingWork();
    EXPECT_EQ(Village().Silver(), silver + offer.Target);
    EXPECT_EQ(Village().Gold(), gold - offer.Source);
}

/// The closed screen still exists until the end of the frame.
TEST_F(TraderTest, AdvertsStopListeningWhenTheirScreenCloses) {
    const auto& event = PlayerSession().AdsController->EventOnAdIapUpdated;
    std::optional<bool> hasListeners;
    for (const auto& advert :
         Frontend().CurrentPanel()->GetObject().GetAllInChildren<AdIapBehaviour>(engine::Inactive::Included))
        advert->EventDeInited += [&](UIBehaviourBase&) { hasListeners = bool(event); };
    EXPECT_TRUE(event);
    Frontend().HideAllPanels();
    WaitForScreens();
    EXPECT_EQ(hasListeners, false);
}

/// A village before the lesson about the shrine.
struct EarlyAtTheTraderTest : VillageScreensTest {
    static constexpr int32_t ShrinePackage = 5;
    static VillageSessionDesc VillageBeforeShrine() {
        VillageSessionDesc village = TestVillage::LoadStored();
        for (ZR_Core::TutorialDataDesc& data : village.TutorialData)
            if (data.PackageID == ShrinePackage) data.CurrentScreenID = 1;
        return village;
    }
    EarlyAtTheTraderTest() : VillageScreensTest(VillageBeforeShrine()) {}
    ~EarlyAtTheTraderTest() override { HideAll(); }
};

TEST_F(EarlyAtTheTraderTest, RunesAndCardsComeWithTheShrine) {
    const auto& room = EnterBuilding<KnorrPanel>(PanelType::KnorrPanel, VillageBuildingType::Knorr);
    const auto isShown = [](const Panel& screen, const char* path) {
        return screen.GetObject().Find(path)->IsActiveInHierarchy();
    };
    EXPECT_FALSE(isShown(ShowSubpanel(PanelType::KnorrPackagesSubpanel), "window/tabs/runes"));
    HideAll();
    EXPECT_TRUE(isShown(room, "ways/materials/badge")) << "the player hasn't opened this store yet";
    Tap(room, "ways/materials");
    WaitForScreens();
    EXPECT_FALSE(isShown(GetHalves(), "gamepad/knorr_tabs/cards"));
    for (const char* widget : {"ways/runes", "ways/cards"}) EXPECT_FALSE(room.GetObject().Find(widget)->IsActive());
    PlayerTutorial().PlayTutorialPackage(ShrinePackage);
    EXPECT_TRUE(isShown(GetHalves(), "gamepad/knorr_tabs/cards"));
    for (const char* widget : {"ways/runes", "ways/cards"}) EXPECT_TRUE(room.GetObject().Find(widget)->IsActive());
}

TEST_F(EarlyAtTheTraderTest, TheCardsInTheHeaderLeadToAnUnlockedStore) {
    UIManager::VillageHeader.Create(UIManager::Instance().HeaderCamera());
    EnterBuilding<KnorrPanel>(PanelType::KnorrPanel, VillageBuildingType::Knorr);
    Tap(*UIManager::VillageHeader.Instance()->CurrentPanel(), "canvas/header/money/cards/touch");
    WaitForScreens();
    EXPECT_TRUE(GetHalves().GetObject().Find("gamepad/knorr_tabs/materials")->Get<UIToggleBehaviour>()->Toggled());
    HideAll();
    UIManager::VillageHeader.Free();
}

struct ArmsAtTheTraderTest : TraderTest {
    ArmsAtTheTraderTest() { Open(KnorrPanelState::Ammunition); }

    /// Sends one offer with a discount, and one for free.
    void SendOffers(base::DateTime nextRefresh) {
        Host->SendToClient<CmdGetKnorrEquipmentAnswerDesc>([&](auto& answer) {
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
    engine::SceneObject& GetOffer(int32_t i) {
        return Half<KnorrAmmunitionSubpanel>(PanelSide::Right)
            .GetObject()
            .GetAllInChildren<KnorrEquipmentScrollItem>(engine::Inactive::Included)[i]
            ->GetObject();
    }
    bool IsOn(int32_t offer, std::string_view part) { return GetOffer(offer).Find(part)->IsActive(); }
};

TEST_F(ArmsAtTheTraderTest, EachItemIsBoughtOnce) {
    SendOffers(GameTime().AddHours(5));
    // Despite its name, the setting is the time of the next refresh.
    EXPECT_EQ(Profile::Instance().MiscSettings.KnorrEquipmentAssortmentLastRefresh, GameTime().AddHours(5));
    EXPECT_TRUE(IsOn(0, "before"));
    EXPECT_EQ(GetOffer(0).Find("before/amount")->Get<ZRText>()->Text(), "400");
    EXPECT_EQ(GetOffer(0).Find("buy/price/amount")->Get<ZRText>()->Text(), "300");
    EXPECT_TRUE(IsOn(1, "free"));
    EXPECT_EQ(GetOffer(0).Find("note")->Get<ZRText>()->Text(), "Shield bearer") << "no other hero can use this sword";
    const int32_t silver = Village().Silver();
    Press(*GetOffer(0).Find("buy"));
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ConfirmBuy);
    ClickBoardButton(0);
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr(R"(CmdBuyEquipmentDesc {"ID":307)"))); // from SendOffers
    Host->SendToClient<CmdBuyEquipmentAnswerDesc>([](auto& answer) {
        answer.EquipmentItemDesc->DBID = 4711;
        answer.EquipmentItemDesc->BalanceID = Balance().CraftingRecipes.Keys()[0];
    });
    WaitForScreens();
    EXPECT_EQ(Village().Silver(), silver - 300);
    EXPECT_TRUE(IsOn(0, "bought"));
    EXPECT_FALSE(IsOn(0, "buy"));
    Press(*GetOffer(1).Find("buy"));
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ConfirmTakeInKnorr);
    ClickBoardButton(1);

    Press(GetOffer(1));
    Press(GetOffer(1)); // a selected item shows its details
    WaitForScreens();
    EXPECT_EQ(Half<VillageBuildingSubpanel>(PanelSide::Right).SubpanelType(), SubpanelType::SmithEquipmentInfo);
}

TEST_F(ArmsAtTheTraderTest, AnOfferReplacesTheSelectionInTheInventory) {
    SendOffers(GameTime().AddHours(5));
    const auto addItem = [this](int32_t id) {
        ZR_Core::EquipmentItemDesc item;
        item.DBID = id;
        item.BalanceID = Balance().CraftingRecipes.Keys()[0];
        Village().InventoryEquip->AddUnequippedItemToInventory(item, /*usesReservedSlot*/ false);
    };
    addItem(4711);
    const auto& inventory = Half<SmithEquipmentSubpanel>(PanelSide::Left).GetObject();
    const auto canDestroy = [&] { return inventory.Find("content/ready/buttons/destroy")->IsActive(); };
    Press(inventory.GetInChildren<EquipmentScrollItem>()->GetObject());
    EXPECT_TRUE(canDestroy());
    Press(GetOffer(0));
    EXPECT_FALSE(canDestroy());
    addItem(4712);
    EXPECT_FALSE(canDestroy()) << "a new item doesn't restore the selection";
}

TEST_F(ArmsAtTheTraderTest, AClockChangeSendsAtMostOneRequest) {
    SendOffers(GameTime().AddMinutes(30));
    for (const int32_t hours : {1, 30 * 24, -1, -30 * 24}) {
        Host->PopMessages();
        Environment->Clock.Advance(base::TimeSpan::FromHours(hours));
        RunFrames(60);
        EXPECT_EQ(Host->PopMessages().size(), hours > 0 ? 1u : 0u) << hours;
        if (hours > 0) SendOffers(GameTime().AddMinutes(30));
        EXPECT_TRUE(IsInputFree());
    }
}

TEST_F(ArmsAtTheTraderTest, NewItemsArriveOverTimeOrForMoney) {
    SendOffers(GameTime().AddHours(5));
    Environment->Clock.Advance(base::TimeSpan::FromHours(30 * 24));
    RunFrames(5);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdGetKnorrEquipmentDesc")));
    SendOffers(GameTime().AddHours(-1));
    EXPECT_THAT(Host->PopMessages(), IsEmpty()) << "a host whose clock is wrong isn't asked again and again";

    const int32_t silver = Village().Silver();
    Press(Half<KnorrAmmunitionSubpanel>(PanelSide::Right), "content/ready/others");
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdRefreshKnorrEquipmentDesc")));
    Host->SendToClient<CmdRefreshKnorrEquipmentAnswerDesc>([](auto& answer) { answer.UsedResourceCount = 50; });
    WaitForScreens();
    EXPECT_EQ(Village().Silver(), silver - 50);
    EXPECT_TRUE(IsInputFree());
    Host->PopMessages();
    Press(Half<KnorrAmmunitionSubpanel>(PanelSide::Right), "content/ready/others");
    EXPECT_THAT(Host->PopMessages(), IsEmpty()) << "a double click pays only once";
}

}
