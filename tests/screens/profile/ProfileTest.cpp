#include "client/village/VillageSessionClient.h"
#include "game/data/kinds/PlayerLooks.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/SmileyCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/profile/ChangeAvatarSubpanel.h"
#include "screens/profile/PlayerStatisticsSubpanel.h"
#include "screens/profile/ProfileCollection.h"
#include "screens/profile/ProfilePlayerSubpanel.h"
#include "screens/shared/items/HeroBoards.h"

namespace {

using namespace ZR_MultiplayerCore;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using ZR_Client::UI::Village::ChangeAvatarSubpanel;
using Row = ZR_Client::UI::Village::VillageStatisticScrollItem;

struct ProfileTest : VillageScreensTest {
    using enum UIMessageBoardType;
    ~ProfileTest() override { HideAll(); }
    /// Returns a text of the half by its path.
    static std::string TextOf(const Panel& half, std::string_view path) {
        return half.GetObject().Find(path)->Get<ZRText>()->Text();
    }
    static bool IsSeen(const Panel& half, std::string_view path) {
        return half.GetObject().Find(path)->IsActiveInHierarchy();
    }
    Panel& Half(PanelSide side) { return *Halves().GetCurrentSubpanel(side); }
    void Press(PanelSide side, std::string_view path) {
        Tap(Half(side), path);
        Wait();
        WaitForScreens();
    }
};

struct RenameTest : ProfileTest {
    static constexpr const char* Button = "content/ready/buttons/rename";

    RenameTest() {
        Village().SetFreeRenameCount(1);
        Halves().ShowProfileFull(false);
        WaitForScreens();
        Host->Told();
    }
    void Write(const std::string& name) {
        Press(PanelSide::Left, Button);
        Answer(name);
    }
    void Answer(const std::string& name) {
        dynamic_cast<ZRRenameCharacterMessageBoard&>(Board()).GetObject().GetBelow<InputFieldAdapter>()->SetText(name);
        Frames(2);
        BoardTest::Tap(0);
        Wait();
    }
    void Say(TextMessage result, const std::string& name) {
        Host->Say<CmdChangeNameAnswerDesc>([&](auto& answer) {
            answer.Answer = result;
            answer.NewName = name;
        });
        Wait();
    }
};

TEST_F(RenameTest, APlayerGetsAnotherNameOrHearsWhyNot) {
    const auto& half = Half(PanelSide::Left);
    EXPECT_EQ(TextOf(half, std::string(Button) + "/price/amount"), "free");
    EXPECT_FALSE(IsSeen(half, std::string(Button) + "/price/gold"));
    const int32_t level =
        ZR_Core::Managers::BalanceManager::Instance().GetPlayerLevelByPoints(Village().BattlePoints());
    EXPECT_EQ(TextOf(half, "content/ready/player/level/number"), std::to_string(level));
    EXPECT_EQ(TextOf(half, "content/ready/player/next"), std::to_string(level + 1));

    Write("Player");
    EXPECT_EQ(Shown(), CannotSetDefaultName);
    Hide();
    EXPECT_THAT(Host->Told(), IsEmpty());

    Write("Sigrun!");
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("Sigrun!")));
    EXPECT_FALSE(IsInputFree());
    Say(TextMessage::WrongPlayerName, "Sigrun!");
    EXPECT_EQ(Shown(), WrongPlayerName);
    BoardTest::Tap(0);
    Wait();
    EXPECT_EQ(dynamic_cast<ZRRenameCharacterMessageBoard&>(Board()).Text(), "Sigrun!")
        << "what he wrote is still there";
    Answer("Sigrun");
    Say(TextMessage::None, "Sigrun");
    EXPECT_TRUE(IsInputFree());
    EXPECT_EQ(TextOf(half, "content/ready/player/name"), "Sigrun");
    EXPECT_NE(TextOf(half, std::string(Button) + "/price/amount"), "free");
    EXPECT_TRUE(IsSeen(half, std::string(Button) + "/price/gold"));
}

TEST_F(RenameTest, AFaceIsChosenAndTakenOnce) {
    Press(PanelSide::Left, "content/ready/player/avatar");
    auto& faces = dynamic_cast<ChangeAvatarSubpanel&>(Half(PanelSide::Left));
    EXPECT_FALSE(IsSeen(faces, "content/ready/apply"));
    EXPECT_FALSE(faces.GetAvatarItemByType(AvatarType::Facebook)) << "there is no such service here";
    faces.OnAvatarClick(*faces.GetAvatarItemByType(AvatarType::Default2));
    faces.OnAvatarClick(*faces.GetAvatarItemByType(AvatarType::Default7));
    EXPECT_FALSE(faces.GetAvatarItemByType(AvatarType::Default2)->IsFirstSelected());
    Host->Told();
    Press(PanelSide::Left, "content/ready/apply");
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("Default7")));
    EXPECT_TRUE(dynamic_cast<ZR_Client::UI::Village::ProfilePlayerSubpanel*>(&Half(PanelSide::Left)));
}

struct EmotesTest : ProfileTest {
    EmotesTest() {
        Halves().ShowSubPanel(PanelSide::Right, SubpanelType::ProfileCollection);
        Frames(5);
    }
    void Load() {
        Host->Say<CmdGetSmileysAnswerDesc>([](auto& answer) {
            answer.AllPlayerSmileys = {SmileyType::Laugh, SmileyType::Cry, SmileyType::Cool};
            answer.UsedPlayerSmileys = {SmileyType::Laugh, SmileyType::Cry};
            answer.BuyableSmileys = {SmileyType::Cool, SmileyType::Crazy};
        });
        StepUntil([this] { return IsSeen(Half(PanelSide::Right), "content/ready"); });
        Frames(3);
        Host->Told();
    }
    engine::SceneObject& Cell(const char* list, int32_t index) {
        return Half(PanelSide::Right).GetObject().Find(list)->Child(index);
    }
    engine::SceneObject& Emote(int32_t index) { return Cell("content/ready/all/emotes", index); }
    void Click(const engine::SceneObject& cell, std::string_view button) {
        const auto control = (button.empty() ? cell : *cell.Find(button)).Get<BX::Core::Engine::UILegacy::Control>();
        control->Down();
        control->Lift();
        Frames(10);
    }
};

TEST_F(EmotesTest, OneIsBoughtAndAnotherTakenIntoBattles) {
    Load();
    EXPECT_EQ(TextOf(Half(PanelSide::Right), "content/ready/count"), "All emotes: you have 3 of 4");
    EXPECT_TRUE(Emote(0).Find("worn")->IsActive());
    EXPECT_TRUE(Emote(2).Find("use")->IsActive());
    EXPECT_TRUE(Emote(3).Find("buy")->IsActive());

    Click(Emote(3), "buy");
    EXPECT_THAT(Host->Told(), IsEmpty()) << "he is asked before";
    Wait();
    BoardTest::Tap(0);
    Frames(5);
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdBuySmileyDesc")));
    Host->Say<CmdBuySmileyAnswerDesc>([](auto& answer) { answer.Smiley = SmileyType::Crazy; });
    StepUntil([this] { return IsInputFree() && !Emote(3).Find("buy")->IsActive(); });

    Click(Emote(2), "use");
    EXPECT_TRUE(IsSeen(Half(PanelSide::Right), "content/ready/replace"));
    Click(*Half(PanelSide::Right).GetObject().Find("content/ready/replace/cancel"), "");
    Click(Cell("content/ready/worn", 0), "");
    EXPECT_THAT(Host->Told(), IsEmpty()) << "he has thought better of it";
    Click(Emote(2), "use");
    Click(Emote(3), "use"); // the last one is used
    Click(Cell("content/ready/worn", 1), "");
    EXPECT_THAT(Host->Told(), ElementsAre(testing::AllOf(HasSubstr("Crazy"), HasSubstr("Cry"))));
    EXPECT_FALSE(IsInputFree()) << "or he could choose again, and the host would refuse it";
    Host->Say<CmdAddToSmileysUsedInBattleAnswerDesc>();
    StepUntil([this] { return Emote(3).Find("worn")->IsActive(); });
    EXPECT_FALSE(IsSeen(Half(PanelSide::Right), "content/ready/replace"));
    EXPECT_TRUE(Emote(1).Find("use")->IsActive());
}

struct StatisticsTest : ProfileTest {
    std::string Value(const char* name) {
        for (const auto& row : Half(PanelSide::Left).GetObject().GetAllBelow<Row>(engine::Inactive::Included))
            if (row->GetObject().Find("name")->Get<ZRText>()->Text() == name)
                return row->GetObject().Find("count")->Get<ZRText>()->Text();
        return "missing";
    }
    void ShowSomebody(int32_t account, const PlayerVillageStatisticDesc& village) {
        const auto answer = BX::Network::CmdDesc::Get<CmdGetPlayerStatisticInfoAnswerDesc>();
        answer->StatisticInfo.AccountID = account;
        answer->StatisticInfo.Name = "Bjorn";
        answer->VillageStatisticDesc = village;
        answer->StatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalBattles, 123'456);
        Halves().ShowStatistics(StatisticsOpenerType::Other, *answer);
        WaitForScreens();
    }
};

TEST_F(StatisticsTest, NumbersAreShort) {
    const std::pair<int64_t, const char*> values[] = {{-1, "–"},
                                                      {999, "999"},
                                                      {1'000, "1 000"},
                                                      {99'999, "99 999"},
                                                      {123'456, "123K"},
                                                      {99'999'999, "99 999K"},
                                                      {100'000'000, "100M"},
                                                      {5'000'000'000, "5 000M"},
                                                      {100'000'000'000, "100B"}};
    for (const auto& [value, text] : values) EXPECT_EQ(Row::StatisticValueDefaultFormat(value), text);
    EXPECT_EQ(Row::BattleStatisticValueFormat(StatisticsActionType::TotalPercentOfWins, 57), "57%");
    EXPECT_EQ(Row::BattleStatisticValueFormat(StatisticsActionType::TotalPercentOfWinsNemeton, 57), "57");
    EXPECT_EQ(Row::BattleStatisticValueFormat(StatisticsActionType::TotalMetersMoved, 1'234'567), "1 234.57");
}

TEST_F(StatisticsTest, EachPlayerHasHisOwn) {
    ShowSomebody(77, {.TotalFests = 3});
    EXPECT_EQ(Value("Battles"), "123K");
    EXPECT_EQ(Value("Place among all players"), "–") << "nobody knows it";
    Session->LastPlayerStatisticAnswer = BX::Network::CmdDesc::Get<CmdUpdatePlayerStatisticAnswerDesc>();
    Session->LastPlayerStatisticAnswer->GlobalPlayerLeaderboardPosition = {77, 9, 12};
    ShowSomebody(77, {.TotalFests = 3});
    EXPECT_EQ(Value("Place among all players"), "9");
    Session->LastPlayerStatisticAnswer->GlobalPlayerLeaderboardPosition = {78, 5, 4};
    ShowSomebody(78, {.TotalFests = 3});
    EXPECT_EQ(Value("Place among all players"), "4") << "not that of the one before";

    const auto hold = [this] {
        Host->Say<CmdVillageStatisticChangedDesc>([](auto& change) {
            change.Type = VillageStatisticsActionType::TotalFests;
            change.Value = 8;
        });
    };
    hold();
    EXPECT_EQ(Value("Feasts"), "3") << "that was the player's own feast";
    Halves().ShowPlayerStatistics(ClosedPanelType::None);
    WaitForScreens();
    hold();
    EXPECT_EQ(Value("Feasts"), "8");
}

}
