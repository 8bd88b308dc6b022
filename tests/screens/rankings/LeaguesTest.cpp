#include "app/texts/Numbers.h"
#include "base/RecordJson.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "core/diagnostics/Assert.h"
#include "game/data/kinds/RewardTypes.h"
#include "protocol/metagame/SeasonCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/rankings/LeaguesTab.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Knorr.h"
#include "village/rewards/RewardFacade.h"

namespace {

using namespace ZR_Core;
using testing::ElementsAre;
using testing::HasSubstr;

const auto Sacks =
    base::FromJson<RewardDesc>(R"({ "Type": "MaterialsSacks", "BalanceDesc": { "MaterialsSackCount": 3 } })");

struct LeaguesTest : VillageScreensTest {
    LeaguesTest() { Village().AddPlayerStatistics(StatisticsActionType::TotalBattles, 60); }
    ~LeaguesTest() override {
        Subpanels().HideAllPanels();
        WaitForScreens();
    }

    /// Sends the host's data of the league from 1200 to 1800 trophies.
    void SendLeague(int32_t trophies, const std::vector<int32_t>& rewards, int32_t takenCount = 0) const {
        const auto season = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdGetSeasonAnswerDesc>();
        season->BattlePassCommandDesc.SeasonID = season->BattlePassCommandDesc.SeasonNumber = 1;
        LeagueCommandDesc& league = season->LeagueCommandDesc;
        league.Trophies = trophies;
        league.MaxTrophies = trophies + 40;
        auto& row = league.LeagueRewards.Add({.LeagueNumber = 7});
        for (const int32_t value : rewards)
            row.Rewards.Add({.Value = value, .Reward = Sacks, .Taken = row.Rewards.Count() < takenCount});
        PlayerSeason().Refresh(*season);
    }
    LeaderboardsPanel& Open() {
        auto& screen = ShowSubpanel<LeaderboardsPanel>(PanelType::LeaderboardsPanel);
        RunFrames(5);
        return screen;
    }
    static std::vector<std::string> GetMarkTexts(const engine::SceneObject& parent, const char* name) {
        std::vector<std::string> texts;
        for (const auto& mark : parent.GetAllInChildren<LeagueIntermediateRewardBehaviour>())
            texts.push_back(mark->GetObject().Find(name)->Get<ZRText>()->Text());
        return texts;
    }
    static int32_t CountReadyRewards(const Panel& screen) {
        int32_t count = 0;
        for (const auto& mark : screen.GetObject().GetAllInChildren<LeagueIntermediateRewardBehaviour>())
            count += mark->GetObject().Find("reward/ready")->IsActive();
        return count;
    }
};

TEST_F(LeaguesTest, TheTrackOfALeagueHasAMarkForEachStep) {
    SendLeague(1640, {1320, 1440, 1560, 1680, 1800}, /*takenCount*/ 1);
    auto& screen = Open();
    SavePicture("Leagues");
    EXPECT_THAT(GetMarkTexts(screen.GetObject(), "value"),
                ElementsAre("1 800", "1 680", "1 560", "1 440", "1 320", "1 200"));
    EXPECT_EQ(CountReadyRewards(screen), 3) << "one of them is for trophies that the player has lost again";

    const auto league = screen.GetObject().GetInChildren<LeagueBehaviour>();
    const auto show = [&](const std::vector<int32_t>& rewards) {
        SendLeague(1640, rewards);
        league->SetInfo(Managers::BalanceManager::Instance().GetLeagueSettingsByNumber(7));
    };
    show({1500, 1800});
    EXPECT_THAT(GetMarkTexts(screen.GetObject(), "value"), ElementsAre("1 800", "1 500", "1 200"));
    EXPECT_THROW(show({1300, 1450}), base::Exception) << "a reward is between two marks";
    EXPECT_THROW(show({1370}), BX::Core::AssertionException); // steps of 170 don't lead from 1200 to 1800
}

TEST_F(LeaguesTest, ARewardIsClaimedOnce) {
    SendLeague(1500, {1500, 1800});
    auto& screen = Open();
    const auto mark = screen.GetObject().GetAllInChildren<LeagueIntermediateRewardBehaviour>()[1];
    const auto claim = [&] {
        mark->OnRewardTakeClicked();
        WaitForScreens();
        Host->PopMessages();
    };
    claim();
    SavePicture("LeagueReward");
    Hide(); // the board closes before the player has confirmed
    claim();
    const int32_t silver = Village().Silver();
    BoardTest::Tap(0);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdTakeLeagueRewardDesc")));
    EXPECT_FALSE(IsInputFree()) << "the host hasn't answered";
    Subpanels().HideAllPanels(); // a claimed reward is kept even if the screen closes immediately
    RunFrames(40);
    Host->SendToClient<ZR_MultiplayerCore::CmdTakeLeagueRewardAnswerDesc>([](auto& answer) {
        answer.RewardApplyDesc.SetType(RewardType::ChangeResourceCount);
        dynamic_cast<ResourceRewardApplyDesc&>(*answer.RewardApplyDesc.ApplyDesc).ResourceCount = 1500;
    });
    WaitForScreens();
    EXPECT_EQ(Village().Silver(), silver + 1500);
    EXPECT_EQ(CountReadyRewards(Open()), 0);
}

TEST_F(LeaguesTest, OnePressClaimsAllRewards) {
    SendLeague(1700, {1320, 1440, 1560, 1680, 1800}, /*takenCount*/ 1);
    auto& screen = Open();
    const auto takeAll = screen.GetObject().FindInChildren("take_all");
    SavePicture("LeaguesTakeAll");
    ASSERT_TRUE(takeAll->IsActive());
    TapOn(screen, *takeAll);
    for (int i = 0; i < 3; ++i) {
        StepUntil([&] { return !Host->PopMessages().empty(); });
        Host->SendToClient<ZR_MultiplayerCore::CmdTakeLeagueRewardAnswerDesc>([this](auto& answer) {
            answer.RewardApplyDesc = RewardFacade::CreateApplyDesc(*Session, *Sacks.BalanceDesc,
                                                                   RewardActivateDesc(RewardType::MaterialsSacks),
                                                                   ResourceChangeReason::BattleRewardLeague);
        });
    }
    StepUntil([] { return bool(UIMessageBoard::Instance().CurrentMessage()); });
    WaitForScreens();
    SavePicture("LeagueRewards");
    EXPECT_EQ(Village().Knorr().MaterialsSackCount(), 9);
    EXPECT_EQ(CountReadyRewards(screen), 0);
    EXPECT_FALSE(takeAll->IsActive());
    BoardTest::Tap(0);
}

TEST_F(LeaguesTest, ALeagueShowsItsRewards) {
    UIManager::VillageOverlayUpperContainer.Create(UIManager::Instance().UICamera());
    auto& overlays = *VillageOverlayUpperContainer::Current();
    const auto wait = [&] {
        StepUntil([&] { return !overlays.IsNextPanelLoading(); });
        WaitForScreens();
    };
    SendLeague(1640, {1800});
    const engine::SceneObject& screen = Open().GetObject();
    std::string requiredMight;
    for (const auto& league : screen.GetAllInChildren<LeagueInfo>())
        requiredMight += league->GetObject().FindInChildren("might")->Get<ZRText>()->Text();
    EXPECT_THAT(requiredMight,
                HasSubstr(Numbers::FormatGrouped(Balance().LeagueDesc->LeaguesSettings.Last().Metascore.MinCount)));
    screen.GetInChildren<LeagueBehaviour>()->OnBonusesButtonClick();
    wait();
    const engine::SceneObject& arenas = *overlays.CurrentPanel()->GetObject().Find("window/content/victories/arenas");
    ASSERT_GT(arenas.ChildCount(), 0);
    for (int32_t i = 0; i < arenas.ChildCount(); ++i) EXPECT_GT(arenas.Child(i).Find("things")->ChildCount(), 0);
    overlays.HideAllPanels();
    wait();
    UIManager::VillageOverlayUpperContainer.Free();
}

}
