#include "app/profile/Profile.h"
#include "client/connection/OnlineVillage.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/BattlePassControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "game/data/balance/TaskSettings.h"
#include "game/data/records/RewardContents.h"
#include "protocol/metagame/TaskCommands.h"
#include "screens/TestBattleSearch.h"
#include "screens/VillageScreensTest.h"
#include "screens/tasks/DailyTasksPanel.h"
#include "screens/tasks/TaskContents.h"
#include "screens/tasks/TaskLineBehaviour.h"
#include "screens/tasks/TaskWays.h"
#include "services/adverts/IAdverts.h"
#include "services/networks/BXVK.h"
#include "ui/manager/UIServices.h"
#include "ui/screens/PanelType.h"
#include "village/tasks/TaskController.h"
#include "village/trade/AdsController.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using ZR_Core::TaskProgressDesc;
using ZR_MultiplayerCore::CmdChangeDailyTaskAnswerDesc;
using ZR_MultiplayerCore::CmdCreateTaskDesc;

struct TasksTest : VillageScreensTest {
    ~TasksTest() override {
        Subpanels().HideAllPanels();
        WaitForScreens();
    }
    TaskController& All() const { return PlayersTasks(); }
    TaskProgressDesc New(int32_t id) const {
        return All().CreateProgress(*ZR_Core::Managers::BalanceManager::Instance().GetTaskDescByID(id), false);
    }
    Tasks::Task& Give(int32_t id) const {
        Host->Say<CmdCreateTaskDesc>([&](auto& message) { message.TaskProgress = New(id); });
        return *All().GetTaskByID(id);
    }
    Tasks::Task& GiveDaily(int32_t id) const {
        All().AddDailyTask(New(id));
        return *All().GetTaskByID(id);
    }
    static void Complete(Tasks::Task& task) { task.SetCurrentScore(task.GoalScore()); }

    DailyTasksPanel& Open() { return ShowSubpanel<DailyTasksPanel>(PanelType::DailyTasksPanel); }
    static BXList<engine::Handle<TaskScrollItem>> Rows(const Panel& screen, const char* tab) {
        BXList<engine::Handle<TaskScrollItem>> rows;
        const auto list = screen.GetObject().Find(std::string("window/") + tab + "/list")->Get<ZRScrollList>();
        for (const auto& item : list->Items()) rows.Add(engine::As<TaskScrollItem>(item));
        return rows;
    }
    static std::vector<int32_t> Order(const Panel& screen, const char* tab) {
        std::vector<int32_t> ids;
        for (const auto& row : Rows(screen, tab)) ids.push_back(row->Task()->ID());
        return ids;
    }
    static const engine::SceneObject& Part(const TaskScrollItem& row, const char* path) {
        return *row.GetObject().Find(path);
    }
};

constexpr int32_t FirstVictories = 2, ThirdBattle = 1280, WinTen = 1060, ForgeFive = 1120, Name = 1266,
                  UpgradeShip = 1041, LinkMail = 1262, Fight = 101, Kill = 103, Silver = 204, Torches = 308;

TEST_F(TasksTest, NewAndCompletedTasksStandFirst) {
    Give(WinTen).SetCurrentScore(3);
    Give(ForgeFive);
    Complete(Give(Name));
    auto& screen = Open();
    EXPECT_THAT(Order(screen, "general"), ElementsAre(Name, ForgeFive, WinTen));
    EXPECT_FLOAT_EQ(Part(*Rows(screen, "general")[2], "bar").Get<UIProgressBarBehaviour>()->Value(), 0.3f);
    Complete(*All().GetTaskByID(WinTen));
    EXPECT_THAT(Order(screen, "general"), ElementsAre(Name, WinTen, ForgeFive));
    Give(UpgradeShip);
    EXPECT_THAT(Order(screen, "general"), ElementsAre(UpgradeShip, Name, WinTen, ForgeFive));
    Give(FirstVictories);
    EXPECT_EQ(Order(screen, "general")[0], FirstVictories);
    TakePicture("Tasks");
}

TEST_F(TasksTest, WhatWasDoneBeforeStandsTogether) {
    Complete(Give(WinTen));
    Give(ForgeFive);
    Complete(Give(Name));
    Give(UpgradeShip);
    EXPECT_THAT(Order(Open(), "general"), ElementsAre(WinTen, Name, UpgradeShip, ForgeFive));
}

TEST_F(TasksTest, OpensWhereARewardWaits) {
    Give(WinTen);
    Complete(GiveDaily(Kill));
    GiveDaily(Silver);
    auto& screen = Open();
    EXPECT_TRUE(screen.GetObject().Find("window/daily")->IsActive());
    EXPECT_FALSE(screen.GetObject().Find("window/general")->IsActive());
    Tap(screen, "window/tabs/general");
    EXPECT_TRUE(screen.GetObject().Find("window/general")->IsActive());
}

TEST_F(TasksTest, ARewardTakesOnePress) {
    Complete(Give(FirstVictories));
    auto& screen = Open();
    const auto row = Rows(screen, "general")[0];
    Host->Told();
    const int32_t silver = Village().GetResourceCount(ResourceType::Silver);
    TapOn(screen, Part(*row, "take/button"));
    Wait();
    EXPECT_FALSE(Boards().CurrentMessage());
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdTakeTaskRewardDesc {\"TaskID\":2}")));
    EXPECT_GT(Village().GetResourceCount(ResourceType::Silver), silver);
    EXPECT_FALSE(row) << "it has gone with its task";
}

/// For episodes and throws of dice.
TEST_F(TasksTest, WhatHasMoreToShowIsTakenOnItsBoard) {
    const auto isShown = [](const ZR_Core::RewardDesc& reward) {
        return reward.Type() == RewardType::ComicsEpisode || reward.Type() == RewardType::ThrowDicesAttempt;
    };
    int32_t shown = 0;
    for (const auto& [id, desc] : ZR_Core::Managers::BalanceManager::Instance().GeneralTaskDescs)
        for (const auto& drawn : desc->RewardsWeight)
            if (drawn.Rewards.Exists(isShown) && !std::ranges::all_of(drawn.Rewards, isShown)) shown = id;
    ASSERT_GT(shown, 0);
    Complete(Give(shown));
    auto& screen = Open();
    const auto row = Rows(screen, "general")[0];
    Host->Told();
    TapOn(screen, Part(*row, "take/button"));
    Wait();
    EXPECT_EQ(Board().MessageType(), UIMessageBoardType::UniqueRewardReceived);
    EXPECT_FALSE(Part(*row, "take").IsActive());
    EXPECT_THAT(Host->Told(), IsEmpty()) << "the player only looks at it";
    Hide(); // another board needs to be shown
    Wait();
    ASSERT_TRUE(Part(*row, "take").IsActive());
    TapOn(screen, Part(*row, "take/button"));
    Wait();
    Tap(0);
    Wait();
    EXPECT_THAT(Host->Told(), testing::Contains(HasSubstr("CmdTakeTaskRewardDesc")));
}

TEST_F(TasksTest, AnExchangedTaskLeavesItsPlaceToTheNext) {
    All().UpdateAllDailyTasks({}, {New(Fight), New(Silver), New(Torches)}, true);
    auto& screen = Open();
    screen.ShowDailyTask();
    Frames(3);
    Host->Told();
    TapOn(screen, Part(*Rows(screen, "daily")[0], "change"));
    TapOn(screen, Part(*Rows(screen, "daily")[1], "change"));
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdChangeDailyTaskDesc {\"TaskID\":101}"))) << "one at a time";
    Host->Say<CmdChangeDailyTaskAnswerDesc>([&](auto& answer) {
        answer.TaskIDForDelete = Fight;
        answer.TaskProgressForAdd = New(312);
    });
    EXPECT_THAT(Order(screen, "daily"), ElementsAre(312, Silver, Torches)) << "though it is a hard one";
    TakePicture("DailyTasks");
}

TEST_F(TasksTest, WithoutTheBattlePassItsTasksTellWhyTheyPayNothing) {
    TaskProgressDesc progress = New(Fight);
    progress.Premium = true;
    All().AddDailyTask(progress);
    Complete(*All().GetTaskByID(Fight));
    auto& screen = Open();
    screen.ShowDailyTask();
    Frames(3);
    const auto row = Rows(screen, "daily")[0];
    EXPECT_FALSE(Part(*row, "take").IsActive());
    EXPECT_FALSE(Part(*row, "change").IsActive());
    TapOn(screen, Part(*row, "closed"));
    Wait();
    TakePicture("ClosedTask");
    EXPECT_TRUE(UIMessageBoard::Instance().MessageBoardVisible());
    Tap(0);
    Wait();

    PlayersBattlePass().SetPremium();
    PlayersBattlePass().EventOnRefresh.SafeInvoke();
    EXPECT_TRUE(Part(*row, "take").IsActive());
    EXPECT_FALSE(Part(*row, "closed").IsActive());
}

TEST_F(TasksTest, ATaskLeadsToItsPlace) {
    struct Header final : IVillageHeader {
        void ShowBuilding(VillageBuildingType type, PanelContainer::OnShown) override { Building = type; }
        VillageBuildingType Building{};
    } header;
    BX::Core::SingletonManual<IVillageHeader>::SetInstance(&header);
    Give(UpgradeShip);
    auto& screen = Open();
    World->Clock.Advance(std::chrono::seconds(1)); // another test may have claimed a reward in this second
    TapOn(screen, Part(*Rows(screen, "general")[0], "go"));
    EXPECT_EQ(header.Building, VillageBuildingType::Shipyard);
    BX::Core::SingletonManual<IVillageHeader>::SetInstance(nullptr);
}

TEST_F(TasksTest, ATaskForBattlesDoesntLeadToTraining) {
    Village().AddPlayerStatistics(StatisticsActionType::TotalBattles, 60); // new players only have one mode
    auto& mode = Profile::Instance().SelectedStorage.SelectedBattleMode;
    for (const auto& [before, after] :
         {std::pair(BattleMode::Training, BattleMode::RealtimeMultiplayer), {BattleMode::Rating, BattleMode::Rating}}) {
        mode = before;
        TaskWays::Go(Give(before == BattleMode::Training ? WinTen : ThirdBattle), TaskWays::From::List);
        WaitForScreens();
        EXPECT_EQ(mode, after);
        Subpanels().HideAllPanels();
        WaitForScreens();
    }
}

TEST_F(TasksTest, WhoShallLinkHisMailSeesWhere) {
    const Tasks::Task& task = Give(LinkMail);
    for (const auto from : {TaskWays::From::Line, TaskWays::From::List}) {
        TaskWays::Go(task, from);
        WaitForScreens();
        const auto arrow = Halves().GetCurrentSubpanel(PanelSide::Right)->GetObject().Find("content/ready/arrow");
        ASSERT_TRUE(arrow);
        EXPECT_EQ(arrow->IsActive(), from == TaskWays::From::Line);
        Subpanels().HideAllPanels();
        WaitForScreens();
    }
}

TEST_F(TasksTest, NobodyIsSentToANetworkThatIsntThere) {
    constexpr int32_t Connect = 1263;
    Give(Connect);
    EXPECT_THAT(Order(Open(), "general"), IsEmpty());
    HideAll();
    BXVK::InitInstance();
    EXPECT_THAT(Order(Open(), "general"), ElementsAre(Connect));
    BXVK::FreeInstance();
}

/// Except for these: the player only has to log in on another day, there are no adverts here, and collection tasks use
/// the screens of other tasks.
TEST_F(TasksTest, EachKindOfTaskHasAWay) {
    std::set<std::string> without;
    for (const auto& [id, desc] : ZR_Core::Managers::BalanceManager::Instance().GeneralTaskDescs) {
        const auto task = Tasks::Task::CreateTask(New(id), desc);
        if (!TaskWays::Exists(*task, TaskWays::From::List)) without.insert(base::EnumText(task->TaskType()));
    }
    EXPECT_THAT(without,
                ElementsAre("GeneralTaskComeIntoGame", "RepeatableTaskAdvertisementView", "TimeLimitedCompliteOther"));
}

static Duskel::Async::Task<bool> Yes() { co_return true; }

/// Adverts that are always watched to the end.
struct AdvertsTest : TasksTest, IAdverts {
    AdvertsTest() { BX::Core::SingletonManual<IAdverts>::SetInstance(this); }
    ~AdvertsTest() override { BX::Core::SingletonManual<IAdverts>::SetInstance(nullptr); }
    Duskel::Async::Task<bool> ShowAdAsync() override { return Yes(); }
    void SetApplicationMuted(bool) override {}

    static ZR_Core::AdsDesc& Ads() { return PlayersSession().PlayerDesc.AdsDesc; }
    static ZR_Core::AdDesc Advert(bool isAvailable) {
        const auto money = base::Make<ZR_Core::ChangeResourceCountRewardDesc>();
        money->ResourceType = ResourceType::Silver;
        money->ResourceCount = 50;
        ZR_Core::AdDesc ad;
        ad.Rewards.Add({RewardType::ChangeResourceCount, money});
        ad.Available = isAvailable;
        return ad;
    }
    const engine::SceneObject& Row(const Panel& screen, int32_t index) {
        return screen.GetObject().Find("window/adverts/list")->Get<ZRScrollList>()->Items()[index]->GetObject();
    }
};

TEST_F(AdvertsTest, PayOneAfterTheOther) {
    for (const bool isAvailable : {true, false}) Ads().StreakAds.Add(base::Make<ZR_Core::AdDesc>(Advert(isAvailable)));
    auto& screen = Open();
    Tap(screen, "window/tabs/adverts");
    EXPECT_FALSE(Row(screen, 1).Find("watch")->IsActive());
    Host->Told();
    TapOn(screen, *Row(screen, 0).Find("watch"));
    WaitForScreens();
    EXPECT_THAT(Host->Told(), testing::Contains(HasSubstr("CmdWatchAdStreakDesc {\"Index\":1}")));
    EXPECT_TRUE(Row(screen, 1).Find("watch")->IsActive());
    TakePicture("Adverts");
    const int32_t silver = Village().GetResourceCount(ResourceType::Silver);
    TapOn(screen, *Row(screen, 0).Find("take"));
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdCollectAdStreakRewardDesc {\"Index\":1}")));
    EXPECT_EQ(Village().GetResourceCount(ResourceType::Silver), silver + 50);
    EXPECT_TRUE(Row(screen, 0).Find("taken")->IsActive());

    Village().AddPlayerStatistics(StatisticsActionType::TotalBattles, 5);
    Ads().OfferAd = Advert(true);
    PlayersSession().AdsController->ForceUpdate(); // the host's update arrives while the screen is open
    EXPECT_TRUE(Row(screen, 0).Find("watch")->IsActive());
    EXPECT_TRUE(Row(screen, 1).Find("taken")->IsActive());
}

TEST_F(AdvertsTest, TheirTaskLeadsToThemUntilAllAreWatched) {
    constexpr int32_t Watch = 8;
    Ads().StreakAds.Add(base::Make<ZR_Core::AdDesc>(Advert(true)));
    Give(Watch);
    auto& screen = Open();
    const auto go = [&]() -> auto& { return Part(*Rows(screen, "general")[0], "go"); }; // the rows are reused
    TapOn(screen, go());
    WaitForScreens();
    TapOn(screen, *Row(screen, 0).Find("watch"));
    WaitForScreens();
    EXPECT_TRUE(Row(screen, 0).Find("take")->IsActive());
    EXPECT_FALSE(go().IsActive());
}

/// Players who don't confirm a battle get a penalty.
TEST_F(AdvertsTest, NoneCoversABattleThatIsFound) {
    TestBattleSearch search;
    search.IsWaiting = true;
    Ads().StreakAds.Add(base::Make<ZR_Core::AdDesc>(Advert(true)));
    auto& screen = Open();
    Tap(screen, "window/tabs/adverts");
    TapOn(screen, *Row(screen, 0).Find("watch"));
    WaitForScreens();
    EXPECT_TRUE(Row(screen, 0).Find("watch")->IsActive());
    EXPECT_TRUE(Boards().CurrentMessage());
    Boards().HidePanel();
    WaitForScreens();
}

TEST_F(AdvertsTest, OneIsOfferedToWhoHasFought) {
    Village().AddPlayerStatistics(StatisticsActionType::TotalBattles, 5);
    Ads().OfferAd = Advert(true);
    auto& screen = Open();
    const auto badge = screen.GetObject().Find("window/tabs/adverts/badge");
    EXPECT_TRUE(badge->IsActive());
    Host->Told();
    Tap(screen, "window/tabs/adverts");
    EXPECT_FALSE(badge->IsActive());
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdViewOfferDesc")));
    TakePicture("OfferedAdvert");
    TapOn(screen, *Row(screen, 0).Find("watch"));
    WaitForScreens();
    EXPECT_THAT(Host->Told(), testing::Contains(HasSubstr("CmdWatchAdOfferDesc")));
    const int32_t silver = Village().GetResourceCount(ResourceType::Silver);
    TapOn(screen, *Row(screen, 0).Find("take"));
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdCollectAdOfferRewardDesc")));
    EXPECT_EQ(Village().GetResourceCount(ResourceType::Silver), silver + 50);
    EXPECT_TRUE(Row(screen, 0).Find("taken")->IsActive());
}

// ---- The task line on the main screen

struct TaskLineTest : TasksTest {
    TaskLineTest() { Give(FirstVictories); }
    /// Opens it again, since the line chooses its task at that moment.
    void ShowMainScreen() {
        UIManager::UIVillageFrontend.Free();
        UIManager::UIVillageFrontend.Create(UIManager::Instance().UICamera());
        WaitForScreens();
    }
    TaskLineBehaviour& Line() const {
        return *Screen().GetObject().GetBelow<TaskLineBehaviour>(engine::Inactive::Included);
    }
    const Panel& Screen() const { return *Frontend().CurrentPanel(); }
};

TEST_F(TaskLineTest, ComesUntilThePlayerHasUsedIt) {
    ShowMainScreen();
    ASSERT_TRUE(Line().TryShowTask());
    EXPECT_FALSE(Line().TryShowTask()) << "it is there";
    Frames(30);
    TakePicture("TaskLine");
    Line().HideAllAnimatedObjects();
    Frames(30);
    ASSERT_TRUE(Line().TryShowTask()) << "he hasn't answered";
    Frames(30);
    Tap(Screen(), "things/task/body/close");
    EXPECT_FALSE(Line().TryShowTask());
}

TEST_F(TaskLineTest, GivesTheReward) {
    Complete(*All().GetTaskByID(FirstVictories));
    ShowMainScreen();
    Line().TryShowTask();
    Frames(30);
    Host->Told();
    Tap(Screen(), "things/task/body/take");
    Wait();
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdTakeTaskRewardDesc {\"TaskID\":2}")));
    EXPECT_FALSE(Line().TryShowTask());
    Complete(Give(ThirdBattle));
    EXPECT_TRUE(Line().TryShowTask()) << "one reward after the other";
}

}
