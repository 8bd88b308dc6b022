#include "app/web/IErrorReports.h"
#include "engine/device/Device.h"
#include "engine/resources/Resources.h"
#include "game/balance/TestBalance.h"
#include "game/data/records/NewsRecords.h"
#include "screens/popups/InformationBoards.h"
#include "screens/popups/OfferBoards.h"
#include "screens/popups/ShowMoreMessageBoard.h"
#include "screens/shared/ContactBoard.h"
#include "ui/boards/BoardTest.h"
#include "ui/boards/IVillageForBoards.h"

namespace {

using BX::Core::SingletonManual;
using engine::Diary;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct BoardsTest : BoardTest, IErrorReports {
    using enum UIMessageBoardType;
    BoardsTest() { SingletonManual<IErrorReports>::SetInstance(this); }
    ~BoardsTest() override {
        EXPECT_THAT(Errors, IsEmpty());
        SingletonManual<IErrorReports>::SetInstance(nullptr);
    }
    void SendErrorData(const std::string& type, const std::string&, const std::string& fullMessage) override {
        Reports.push_back(type + ": " + fullMessage.substr(0, 9));
    }
    static engine::SceneObject& At(const char* name) { return *Board().GetObject().FindBelow(name); }
    static bool IsShown(const char* name) { return At(name).IsActiveInHierarchy(); }

    std::vector<std::string> Reports;
};

TEST_F(BoardsTest, AnErrorShowsItsDetails) {
    const std::string shortText(127, 'x'), longText(128, 'x');
    Ask(FailedConnect, {shortText});
    EXPECT_FALSE(IsShown("cancel"));
    Tap(1);
    EXPECT_EQ(Board().Message(), shortText);
    EXPECT_TRUE(IsShown("title"));
    Tap(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("yes"));
    Hide();

    Ask(FailedConnect, {longText + "\n" + longText + "<b>"});
    Tap(1);
    TakePicture("FailedConnectMore");
    EXPECT_TRUE(IsShown("large"));
    EXPECT_FALSE(IsShown("title"));
    EXPECT_FALSE(IsShown("no"));
    Board().GetObject().Call("OnAdditionalFirstButtonClick");
    EXPECT_THAT(Diary::Take(), ElementsAre("yes"));
    Hide();

    Ask(Kicked);
    EXPECT_FALSE(IsShown("no")) << "nothing more is known";
    EXPECT_THAT(Reports, ElementsAre("FailedConnect: xxxxxxxxx", "FailedConnect: xxxxxxxxx", "Kicked: "));
}

struct OfflineDevice final : engine::Device {
    OfflineDevice() { SetCurrent(this); }
    ~OfflineDevice() override { SetCurrent(nullptr); }
    int64_t FreeMemory() const override { return 0; }
    int64_t UsedMemory() const override { return 0; }
    void ReturnMemory() override {}
    int64_t FreeStorage() const override { return 0; }
    engine::NetworkKind Network() const override { return engine::NetworkKind::None; }
    bool AskPermission(std::string_view) override { return true; }
    void Vibrate() override {}
};

TEST_F(BoardsTest, WithoutANetworkThePlayerIsToldSo) {
    const OfflineDevice device;
    Boards().ShowDisconnectMessage(nullptr);
    Wait();
    EXPECT_EQ(Shown(), NoInternetConnection);
}

struct Village : ZR_Client::UI::IVillageForBoards {
    Village() { SingletonManual<IVillageForBoards>::SetInstance(this); }
    ~Village() override { SingletonManual<IVillageForBoards>::SetInstance(nullptr); }
    std::string PlayerName() const override { return "Sigrun"; }
    int32_t GetResourceCount(ResourceType) const override { return Gold; }
    bool HasEnoughtResourceOrEquivalentPremium(ResourceType, int32_t count) const override { return count <= Gold; }
    void ConvertResource(ResourceConversionPair pair, int32_t amount, const std::string& sourceID,
                         Handler<> onAnswer) override {
        Diary::Add(base::EnumText(pair) + " " + std::to_string(amount) + " " + sourceID);
        onAnswer.SafeInvoke();
    }
    void SendPersonalOfferViewed(ZR_Core::PersonalOfferType) override { Diary::Add("seen"); }
    void ShowHeroOfOffer(ZR_Core::PersonalOfferType offer) override { Diary::Add("shows " + base::EnumText(offer)); }
    void SendLogEventToHost(const std::string& name, const std::string&, const std::string& value) override {
        Diary::Add(name + " " + value);
    }
    int32_t Gold = 1000;
};

TEST_F(BoardsTest, AQuestionHasItsPrice) {
    const Village village;
    Ask(BuySmith, {ResourceType::Silver, 1234567});
    EXPECT_EQ(At("amount").Get<ZRText>()->Text(), "1 234 567");
    const engine::Color red = At("amount").Get<ZRText>()->Style().Color;
    EXPECT_TRUE(IsShown("silver"));
    Hide();
    Ask(BuySmith, {ResourceType::Premium, 250});
    EXPECT_TRUE(IsShown("gold"));
    EXPECT_FALSE(At("amount").Get<ZRText>()->Style().Color == red);
}

TEST_F(BoardsTest, MissingSilverCanBeBought) {
    ZR_Core::Managers::TestBalance files;
    files.Load({{"resource_conversion_rates", R"([{ "ResourceConversionPair": "SilverForGold",
        "PiecewiseLinearDesc": { "Points": [ { "X": 0, "Y": 0 }, { "X": 1000, "Y": 20 } ] } }])"}});
    Village village;
    const auto ask = [&](int32_t gold) {
        village.Gold = gold;
        Boards().ShowNotEnoughResourceMessage(ResourceType::Silver, 500, "smith", Note("go on"));
        Wait();
        EXPECT_EQ(At("amount").Get<ZRText>()->Text(), "10");
        EXPECT_THAT(Board().Message(), HasSubstr("500"));
        Tap(0);
        Wait();
    };
    ask(10);
    EXPECT_FALSE(Boards().CurrentMessage());
    EXPECT_THAT(Diary::Take(), ElementsAre("SilverForGold 500 smith", "go on"));
    ask(9);
    EXPECT_EQ(Shown(), NotEnoughGold);
    EXPECT_THAT(Diary::Take(), IsEmpty());
}

TEST_F(BoardsTest, AnOfferLeadsToIt) {
    ZR_Core::Managers::TestBalance files;
    files.Load(
        {{"personal_offers", R"([{ "OfferType": "PremiumCharacterRurik", "OfferCostPercent": 20, "Duration": 60 }])"}});
    const Village village;
    const auto offer = base::Make<ZR_Core::PersonalOfferProgressDesc>();
    offer->OfferType = ZR_Core::PersonalOfferType::PremiumCharacterRurik;
    for (const int32_t button : {1, 0}) {
        Boards().ShowOfferMessage({offer}, Note("hidden"));
        Wait();
        TakePicture("PersonalOfferCreated");
        EXPECT_EQ(At("player").Get<ZRText>()->Text(), "Sigrun");
        EXPECT_TRUE(Board().GetObject().FindBelow("premium_character_rurik(Clone)"));
        Tap(button);
        Wait();
        EXPECT_FALSE(Boards().CurrentMessage());
    }
    EXPECT_THAT(Diary::Take(), ElementsAre("seen", "hidden", "seen", "shows PremiumCharacterRurik", "hidden",
                                           "move_to_personal_offer PremiumCharacterRurik"));
}

TEST_F(BoardsTest, OthersTellWhatTheyAreAskedWith) {
    ZR_Core::NewsLocalizedDesc news;
    news.SetNewsType(ZR_Core::NewsType::MessageBoard);
    auto& content = dynamic_cast<ZR_Core::NewsContentMessageBoard&>(*news.NewsContent);
    content.Header = "Snow in Trollheim";
    content.Body = "Warm clothes are on sale.";
    Ask(NewsShow, {news});
    EXPECT_EQ(Board().Title() + ": " + Board().Message(), "Snow in Trollheim: Warm clothes are on sale.");
    Hide();

    Ask(BuildingUnavailable, {VillageBuildingType::Smithy, true, "Win a battle"});
    EXPECT_EQ(Board().Title(), "Smithy");
    EXPECT_EQ(Board().Message(), "Smithy opens when this is done: Win a battle");
    EXPECT_TRUE(At("icon").Get<engine::Image>()->Sprite);
    Hide();

    Ask(CannotUpgradeCharacter, {engine::Resources::Load<engine::Sprite>("gui/icons/helmet"), "Ulf"});
    EXPECT_TRUE(At("icon").Get<engine::Image>()->Sprite);
    Hide();
    for (const UIMessageBoardType type :
         {ServerMaintenance, RateUs, LocalNews, KeyboardLayout, ApplyBenchmarkSettings}) {
        Ask(type);
        Hide();
    }
}

TEST_F(BoardsTest, ALetterToTheSupportHasWords) {
    for (int i = 0; i < 2; ++i) {
        const auto& board = Ask<ZRContactWithUsMessageBoard>(ContactWithUs);
        Tap(0);
        EXPECT_THAT(Diary::Take(), IsEmpty());
        Tap(At("field"));
        engine::Input::Current().Report(engine::TypedText{"Help!"});
        Wait();
        EXPECT_EQ(board.Text(), "Help!");
        Tap(0);
        EXPECT_THAT(Diary::Take(), ElementsAre("yes"));
        Hide();
    }
}

}
