/*
 * Presses the buttons of the profile screens as a player would, then compares the texts, the
 * visible parts and the commands sent to the host. The left half holds the player's own profile,
 * the choice of an avatar or the statistics, the right half the emotes or another player's heroes.
 * Changes to names and emotes run through the host: a press sends a command, input is blocked, and
 * the answer, which the test sends itself, brings the new state to the screen.
 */
#include "client/clans/ClanController.h"
#include "client/village/VillageSessionClient.h"
#include "game/data/kinds/PlayerLooks.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/RatingCommands.h"
#include "protocol/metagame/SmileyCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/arsenal/ArsenalCharacterScrollItem.h"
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
    static bool IsVisible(const Panel& half, std::string_view path) {
        return half.GetObject().Find(path)->IsActiveInHierarchy();
    }
    // Looks up the half at every call, because a press can replace it: the avatar button, for
    // example, puts ChangeAvatarSubpanel in place of the profile.
    Panel& Half(PanelSide side) { return *GetHalves().GetCurrentSubpanel(side); }
    void Press(PanelSide side, std::string_view path) {
        Tap(Half(side), path);
        WaitForBoard();
        WaitForScreens();
    }
};

struct OwnProfileTest : ProfileTest {
    static constexpr const char* RenameButton = "content/ready/buttons/rename";

    OwnProfileTest() {
        // One free name is set before the profile opens, so the price first reads "free". The
        // first successful renaming uses it up.
        Village().SetFreeRenameCount(1);
        GetHalves().ShowProfileFull(/*showWithNameArrow*/ false);
        WaitForScreens();
        Host->PopMessages();
    }
    void TryRename(const std::string& name) {
        Press(PanelSide::Left, RenameButton);
        EnterName(name);
    }
    // Expects the rename board to be open already; otherwise the cast throws std::bad_cast.
    // TryRename opens it first. After a refused name the board comes back by itself, and EnterName
    // is called alone.
    void EnterName(const std::string& name) {
        dynamic_cast<ZRRenameCharacterMessageBoard&>(Board()).GetObject().GetInChildren<InputFieldAdapter>()->SetText(
            name);
        RunFrames(2);
        BoardTest::Tap(0);
        WaitForBoard();
    }
    void SendAnswer(TextMessage result, const std::string& name) {
        Host->SendToClient<CmdChangeNameAnswerDesc>([&](auto& answer) {
            answer.Answer = result;
            answer.NewName = name;
        });
        WaitForBoard();
    }
};

TEST_F(OwnProfileTest, ThePlayerIsRenamedOrToldWhyNot) {
    const auto& half = Half(PanelSide::Left);
    EXPECT_EQ(TextOf(half, std::string(RenameButton) + "/price/amount"), "free");
    EXPECT_FALSE(IsVisible(half, std::string(RenameButton) + "/price/gold"));
    const int32_t level =
        ZR_Core::Managers::BalanceManager::Instance().GetPlayerLevelByPoints(Village().BattlePoints());
    EXPECT_EQ(TextOf(half, "content/ready/player/level/number"), std::to_string(level));
    EXPECT_EQ(TextOf(half, "content/ready/player/next"), std::to_string(level + 1));

    TryRename("Player");
    EXPECT_EQ(GetShownType(), CannotSetDefaultName);
    Hide();
    // The client refuses the default name itself, without asking the host.
    EXPECT_THAT(Host->PopMessages(), IsEmpty());

    TryRename("Sigrun!");
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("Sigrun!")));
    EXPECT_FALSE(IsInputFree());
    SendAnswer(TextMessage::WrongPlayerName, "Sigrun!");
    // Two different enums have this name: above it's the host's reason, here the type of the
    // board.
    EXPECT_EQ(GetShownType(), WrongPlayerName);
    BoardTest::Tap(0);
    WaitForBoard();
    EXPECT_EQ(dynamic_cast<ZRRenameCharacterMessageBoard&>(Board()).Text(), "Sigrun!")
        << "the typed name is still there";
    EnterName("Sigrun");
    SendAnswer(TextMessage::None, "Sigrun");
    EXPECT_TRUE(IsInputFree());
    EXPECT_EQ(TextOf(half, "content/ready/player/name"), "Sigrun");
    EXPECT_NE(TextOf(half, std::string(RenameButton) + "/price/amount"), "free");
    EXPECT_TRUE(IsVisible(half, std::string(RenameButton) + "/price/gold"));
}

TEST_F(OwnProfileTest, ThePriceOfANameShowsWhetherThePlayerHasEnough) {
    TryRename("Sigrun");
    SendAnswer(TextMessage::None, "Sigrun"); // the next name isn't free
    // Sets the gold to count by adding the difference: with 30 gold, setGold(100) adds 70, and
    // with 150 it takes 50 away.
    const auto setGold = [this](int32_t count) {
        Village().ChangeResourceCount(ResourceType::Premium, count - Village().Gold(), ResourceChangeReason::Tutorial);
    };
    const auto color = [this] {
        return Half(PanelSide::Left)
            .GetObject()
            .Find(std::string(RenameButton) + "/price/amount")
            ->Get<ZRText>()
            ->Color;
    };
    const auto& colors = UIManager::Instance().ColorSettings();
    // Exactly the price is still enough; one gold less, below, isn't.
    setGold(PlayerSession().RenameCost());
    EXPECT_EQ(color(), colors.GetEnoughMoney());
    // The gold changes while the avatars cover the profile, so the profile must choose the color
    // again when the player comes back.
    Press(PanelSide::Left, "content/ready/player/avatar");
    setGold(PlayerSession().RenameCost() - 1); // as if the player had bought an emote on the other half
    Press(PanelSide::Left, "content/ready/back");
    EXPECT_EQ(color(), colors.GetNoEnoughMoney());
}

TEST_F(OwnProfileTest, ANewClanAndANewLikeAreShownAtOnce) {
    const auto& half = Half(PanelSide::Left);
    PlayerClans().CurrentClan.emplace().Name = "Wolves";
    // The profile learns of the clan through this event, so the name must be set before it's
    // raised.
    PlayerClans().EventOnClanRefresh.SafeInvoke();
    EXPECT_EQ(TextOf(half, "content/ready/facts/clan/text"), "Wolves");
    const std::string initialLikes = TextOf(half, "content/ready/player/honor");
    Host->SendToClient<CmdRateInfoDesc>(
        [](auto& message) { message.Info.Add({.Type = ZR_Core::RateAccountType::Like, .IsViewed = true}); });
    EXPECT_NE(TextOf(half, "content/ready/player/honor"), initialLikes);
}

TEST_F(OwnProfileTest, AnAvatarIsChosenAndSentOnce) {
    Press(PanelSide::Left, "content/ready/player/avatar");
    auto& faces = dynamic_cast<ChangeAvatarSubpanel&>(Half(PanelSide::Left));
    EXPECT_FALSE(IsVisible(faces, "content/ready/apply"));
    EXPECT_FALSE(faces.GetAvatarItemByType(AvatarType::Facebook)) << "this service isn't available here";
    // Two choices in a row: the second must deselect the first, and only the second is sent.
    faces.OnAvatarClick(*faces.GetAvatarItemByType(AvatarType::Default2));
    faces.OnAvatarClick(*faces.GetAvatarItemByType(AvatarType::Default7));
    EXPECT_FALSE(faces.GetAvatarItemByType(AvatarType::Default2)->IsFirstSelected());
    Host->PopMessages();
    Press(PanelSide::Left, "content/ready/apply");
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("Default7")));
    // Applying brings the profile back, so faces must not be used from here on.
    EXPECT_TRUE(dynamic_cast<ZR_Client::UI::Village::ProfilePlayerSubpanel*>(&Half(PanelSide::Left)));
}

struct EmotesTest : ProfileTest {
    EmotesTest() {
        GetHalves().ShowSubPanel(PanelSide::Right, SubpanelType::ProfileCollection);
        RunFrames(5);
    }
    // Three owned emotes and two on sale, with Cool in both lists, make four different ones. Their
    // cells are 0 Laugh, 1 Cry, 2 Cool and 3 Crazy; the first two are worn. This gives "3 of 4"
    // and the buttons that the test expects.
    void LoadEmotes() {
        Host->SendToClient<CmdGetSmileysAnswerDesc>([](auto& answer) {
            answer.AllPlayerSmileys = {SmileyType::Laugh, SmileyType::Cry, SmileyType::Cool};
            answer.UsedPlayerSmileys = {SmileyType::Laugh, SmileyType::Cry};
            answer.BuyableSmileys = {SmileyType::Cool, SmileyType::Crazy};
        });
        StepUntil([this] { return IsVisible(Half(PanelSide::Right), "content/ready"); });
        RunFrames(3);
        Host->PopMessages();
    }
    engine::SceneObject& FindCell(const char* list, int32_t index) {
        return Half(PanelSide::Right).GetObject().Find(list)->Child(index);
    }
    engine::SceneObject& FindEmote(int32_t index) { return FindCell("content/ready/all/emotes", index); }
    // Presses the control directly, without the helpers for tapping. An empty button means the
    // cell itself. Down and ClickAndRelease together make one whole press.
    void Click(const engine::SceneObject& cell, std::string_view button) {
        const auto control = (button.empty() ? cell : *cell.Find(button)).Get<BX::Core::Engine::UILegacy::Control>();
        control->Down();
        control->ClickAndRelease();
        RunFrames(10);
    }
};

TEST_F(EmotesTest, ABoughtEmoteReplacesAnother) {
    LoadEmotes();
    EXPECT_EQ(TextOf(Half(PanelSide::Right), "content/ready/count"), "All emotes: you have 3 of 4");
    EXPECT_TRUE(FindEmote(0).Find("worn")->IsActive());
    EXPECT_TRUE(FindEmote(2).Find("use")->IsActive());
    EXPECT_TRUE(FindEmote(3).Find("buy")->IsActive());

    Click(FindEmote(3), "buy");
    EXPECT_THAT(Host->PopMessages(), IsEmpty()) << "the player must confirm it first";
    WaitForBoard();
    BoardTest::Tap(0);
    RunFrames(5);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdBuySmileyDesc")));
    Host->SendToClient<CmdBuySmileyAnswerDesc>([](auto& answer) { answer.Smiley = SmileyType::Crazy; });
    StepUntil([this] { return IsInputFree() && !FindEmote(3).Find("buy")->IsActive(); });

    Click(FindEmote(2), "use");
    EXPECT_TRUE(IsVisible(Half(PanelSide::Right), "content/ready/replace"));
    Click(*Half(PanelSide::Right).GetObject().Find("content/ready/replace/cancel"), "");
    // After the cancelling no emote is waiting to be placed, so a press on a worn one must send
    // nothing.
    Click(FindCell("content/ready/worn", 0), "");
    EXPECT_THAT(Host->PopMessages(), IsEmpty()) << "the player has cancelled";
    Click(FindEmote(2), "use");
    Click(FindEmote(3), "use"); // only the last choice counts
    // Cell 1 of the worn emotes is Cry. Cool was chosen first and Crazy after it, so the single
    // command must name Crazy as the new emote and Cry as the replaced one.
    Click(FindCell("content/ready/worn", 1), "");
    EXPECT_THAT(Host->PopMessages(), ElementsAre(testing::AllOf(HasSubstr("Crazy"), HasSubstr("Cry"))));
    EXPECT_FALSE(IsInputFree()) << "otherwise the player could choose again, and the host would refuse it";
    // The answer carries no values here: the client completes the exchange it asked for, so Crazy
    // becomes worn and Cry can be chosen again.
    Host->SendToClient<CmdAddToSmileysUsedInBattleAnswerDesc>();
    StepUntil([this] { return FindEmote(3).Find("worn")->IsActive(); });
    EXPECT_FALSE(IsVisible(Half(PanelSide::Right), "content/ready/replace"));
    EXPECT_TRUE(FindEmote(1).Find("use")->IsActive());
}

struct StatisticsTest : ProfileTest {
    // Finds a row by its label and takes the first match; inactive rows count too. The text
    // "missing" makes a wrong label visible in the failed comparison.
    std::string GetValueText(const char* name) {
        for (const auto& row : Half(PanelSide::Left).GetObject().GetAllInChildren<Row>(engine::Inactive::Included))
            if (row->GetObject().Find("name")->Get<ZRText>()->Text() == name)
                return row->GetObject().Find("count")->Get<ZRText>()->Text();
        return "missing";
    }
    // Opens the statistics with an answer built here, without a request to the host. Each such
    // player has 123 456 battles and one hero; the tests vary the account, the village's numbers
    // and the hero's valor.
    void ShowOtherPlayer(int32_t account, const PlayerVillageStatisticDesc& village, int32_t heroValor = 0) {
        const auto answer = BX::Network::CmdDesc::Get<CmdGetPlayerStatisticInfoAnswerDesc>();
        answer->StatisticInfo.AccountID = account;
        answer->StatisticInfo.Name = "Bjorn";
        answer->VillageStatisticDesc = village;
        answer->StatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalBattles, 123'456);
        answer->Characters.Add({}).Valor = heroValor;
        GetHalves().ShowStatistics(StatisticsOpenerType::Other, *answer);
        WaitForScreens();
    }
};

TEST_F(StatisticsTest, NumbersAreShort) {
    // The samples keep a unit while its count is below 100 000, then move to the next: 99 999
    // stays, 100 000 000 becomes 100M, and 5 000 000 000 is still 5 000M. Digits are cut, not
    // rounded: 99 999 999 gives 99 999K, where rounding would give 100 000K. A value of -1 gives a
    // dash.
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
    // For single arenas, the name of the row contains the percent sign: "Victories, %: Nemeton".
    EXPECT_EQ(Row::BattleStatisticValueFormat(StatisticsActionType::TotalPercentOfWinsNemeton, 57), "57");
    // 1 234 567 meters are 1 234.567 km. This format does round, to two decimals.
    EXPECT_EQ(Row::BattleStatisticValueFormat(StatisticsActionType::TotalMetersMoved, 1'234'567), "1 234.57"); // in km
}

TEST_F(StatisticsTest, EachPlayerHasTheirOwnStatistics) {
    ShowOtherPlayer(77, {.TotalHireCharacters = 3});
    EXPECT_EQ(GetValueText("Battles"), "123K");
    EXPECT_EQ(GetValueText("Place among all players"), "–") << "the rank is unknown";
    Session->LastPlayerStatisticAnswer = BX::Network::CmdDesc::Get<CmdUpdatePlayerStatisticAnswerDesc>();
    // The account, and its previous and current rank. The better rank is shown.
    Session->LastPlayerStatisticAnswer->GlobalPlayerLeaderboardPosition = {77, 9, 12};
    ShowOtherPlayer(77, {.TotalHireCharacters = 3});
    EXPECT_EQ(GetValueText("Place among all players"), "9");
    Session->LastPlayerStatisticAnswer->GlobalPlayerLeaderboardPosition = {78, 5, 4};
    ShowOtherPlayer(78, {.TotalHireCharacters = 3});
    EXPECT_EQ(GetValueText("Place among all players"), "4") << "the rank must not be that of the previous player";

    // The message names no player, so the client must apply it only while the player's own
    // statistics are shown.
    const auto updateHired = [this] {
        Host->SendToClient<CmdVillageStatisticChangedDesc>([](auto& change) {
            change.Type = VillageStatisticsActionType::TotalHireCharacters;
            change.Value = 8;
        });
    };
    updateHired();
    EXPECT_EQ(GetValueText("Heroes hired"), "3") << "the update was for the local player";
    GetHalves().ShowPlayerStatistics(ClosedPanelType::None);
    WaitForScreens();
    updateHired();
    EXPECT_EQ(GetValueText("Heroes hired"), "8");
}

TEST_F(StatisticsTest, HeroesOfOtherPlayersAreLimitedByTheirOwnersShip) {
    // The ship's level 10 comes with the other player's answer, and the valor level of 8 below
    // depends on it.
    ShowOtherPlayer(77, {.TotalLevelDrakar = 10}, 10'000);
    const auto row = Half(PanelSide::Right).GetObject().GetInChildren<ArsenalCharacterScrollItem>();
    for (int i = 0; i < 2; ++i) TapOn(Half(PanelSide::Right), row->GetObject()); // selects the hero, then opens it
    WaitForScreens();
    Press(PanelSide::Right, "content/ready/dice/tab");
    EXPECT_EQ(TextOf(Half(PanelSide::Right), "content/ready/dice/page/stats/valor/level"), "8")
        << "the local player's ship has a lower limit";
    // The bar counts only the valor within the current level, so it reads 1 000 although the hero
    // has 10 000.
    EXPECT_EQ(TextOf(Half(PanelSide::Right), "content/ready/dice/page/stats/valor/bar/text"), "1 000 / 5 000");
}

}
