#include "app/profile/Profile.h"
#include "client/connection/OnlineVillage.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/BattlePassControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "game/data/balance/TaskSettings.h"
#include "game/data/records/RewardContents.h"
#include "protocol/metagame/AdvertCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "screens/TestBattleSearch.h"
#include "screens/VillageScreensTest.h"
#include "screens/tasks/DailyTasksPanel.h"
#include "screens/tasks/TaskContents.h"
#include "screens/tasks/TaskLineBehaviour.h"
#include "screens/tasks/TaskNavigation.h"
#include "services/adverts/IAdverts.h"
#include "services/social/BXVK.h"
#include "ui/manager/UIServices.h"
#include "ui/screens/PanelType.h"
#include "village/session/GameTime.h"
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
    TaskController& GetTaskController() const { return PlayerTasks(); }
    TaskProgressDesc MakeProgress(int32_t id) const {
        return GetTaskController().CreateProgress(*ZR_Core::Managers::BalanceManager::Instance().GetTaskDescByID(id),
                                                  /*premium*/ false);
    }
    Tasks::Task& AddTask(int32_t id) const {
        Host->SendToClient<CmdCreateTaskDesc>([&](auto& message) { message.TaskProgress = MakeProgress(id); });
        return *GetTaskController().GetTaskByID(id);
    }
    Tasks::Task& AddDaily(int32_t id) const {
        GetTaskController().AddDailyTask(MakeProgress(id));
        return *GetTaskController().GetTaskByID(id);
    }
    static void Complete(Tasks::Task& task) { task.SetCurrentScore(task.GoalScore()); }
    /// Some buttons ignore clicks for a moment after a reward was claimed, even if that was in another test.
    void WaitAfterReward() const { Environment->Clock.Advance(std::chrono::seconds(3)); }

    DailyTasksPanel& Open() { return ShowSubpanel<DailyTasksPanel>(PanelType::DailyTasksPanel); }
    static BXList<engine::Handle<TaskScrollItem>> GetTaskRows(const Panel& screen, const char* tab) {
        BXList<engine::Handle<TaskScrollItem>> rows;
        const auto list = screen.GetObject().Find(std::string("window/") + tab + "/list")->Get<ZRScrollList>();
        for (const auto& item : list->Items()) rows.Add(engine::As<TaskScrollItem>(item));
        return rows;
    }
    static std::vector<int32_t> GetShownOrder(const Panel& screen, const char* tab) {
        std::vector<int32_t> ids;
        for (const auto& row : GetTaskRows(screen, tab)) ids.push_back(row->Task()->ID());
        return ids;
    }
    static const engine::SceneObject& FindPart(const TaskScrollItem& row, const char* path) {
        return *row.GetObject().Find(path);
    }
};

// Tasks by their IDs in the balance.
constexpr int32_t SecondBattle = 2, ThirdBattle = 1280, WinTen = 1060, ForgeFive = 1120, Name = 1266,
                  UpgradeShip = 1041, LinkMail = 1262, Fight = 101, Kill = 103, Silver = 204, Torches = 308;

TEST_F(TasksTest, CompletedTasksComeFirstThenNewOnes) {
    AddTask(WinTen).SetCurrentScore(3);
    AddTask(ForgeFive);
    Complete(AddTask(Name));
    auto& screen = Open();
    EXPECT_THAT(GetShownOrder(screen, "general"), ElementsAre(Name, ForgeFive, WinTen));
    EXPECT_FLOAT_EQ(FindPart(*GetTaskRows(screen, "general")[2], "bar").Get<UIProgressBarBehaviour>()->Value(), 0.3f);
    Complete(*GetTaskController().GetTaskByID(WinTen));
    EXPECT_THAT(GetShownOrder(screen, "general"), ElementsAre(Name, WinTen, ForgeFive));
    AddTask(UpgradeShip);
    AddTask(SecondBattle); // important tasks come first when the screen is opened again
    EXPECT_THAT(GetShownOrder(screen, "general"), ElementsAre(Name, WinTen, SecondBattle, UpgradeShip, ForgeFive))
        << "the rewards stay under the pointer";
    SavePicture("Tasks");
    HideAll();
    EXPECT_EQ(GetShownOrder(Open(), "general")[0], SecondBattle);
}

TEST_F(TasksTest, OpeningTheScreenMovesCompletedTasksAboveNewOnes) {
    Complete(AddTask(WinTen));
    AddTask(ForgeFive);
    Complete(AddTask(Name));
    AddTask(UpgradeShip);
    EXPECT_THAT(GetShownOrder(Open(), "general"), ElementsAre(WinTen, Name, UpgradeShip, ForgeFive));
}

TEST_F(TasksTest, PremiumTasksComeFirst) {
    Complete(AddDaily(Kill));
    auto& screen = Open();
    TaskProgressDesc premium = MakeProgress(Silver);
    premium.Premium = true;
    GetTaskController().AddDailyTask(premium);
    EXPECT_THAT(GetShownOrder(screen, "daily"), ElementsAre(Kill, Silver)) << "the reward stays under the pointer";
    HideAll();
    EXPECT_THAT(GetShownOrder(Open(), "daily"), ElementsAre(Silver, Kill));
}

TEST_F(TasksTest, OpensTheTabWithAReward) {
    AddTask(WinTen);
    Complete(AddDaily(Kill));
    AddDaily(Silver);
    auto& screen = Open();
    EXPECT_TRUE(screen.GetObject().Find("window/daily")->IsActive());
    EXPECT_FALSE(screen.GetObject().Find("window/general")->IsActive());
    Tap(screen, "window/tabs/general");
    EXPECT_TRUE(screen.GetObject().Find("window/general")->IsActive());
}

TEST_F(TasksTest, ARewardTakesOnePress) {
    Complete(AddTask(SecondBattle));
    auto& screen = Open();
    const auto row = GetTaskRows(screen, "general")[0];
    Host->PopMessages();
    const int32_t silver = Village().GetResourceCount(ResourceType::Silver);
    TapOn(screen, FindPart(*row, "take/button"));
    WaitForBoard();
    EXPECT_FALSE(Boards().CurrentMessage());
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdTakeTaskRewardDesc {\"TaskID\":2}")));
    EXPECT_GT(Village().GetResourceCount(ResourceType::Silver), silver);
    EXPECT_FALSE(row) << "the row is removed with its task";
}

/// Rewards with details are episodes of stories, and rolls of dice.
TEST_F(TasksTest, RewardsWithDetailsAreClaimedOnABoard) {
    const auto hasDetails = [](const ZR_Core::RewardDesc& reward) {
        return reward.Type() == RewardType::ComicsEpisode || reward.Type() == RewardType::ThrowDicesAttempt;
    };
    int32_t taskId = 0; // a task with such a reward and others
    for (const auto& [id, desc] : ZR_Core::Managers::BalanceManager::Instance().GeneralTaskDescs)
        for (const auto& option : desc->RewardsWeight)
            if (option.Rewards.Exists(hasDetails) && !std::ranges::all_of(option.Rewards, hasDetails)) taskId = id;
    ASSERT_GT(taskId, 0);
    Complete(AddTask(taskId));
    auto& screen = Open();
    const auto row = GetTaskRows(screen, "general")[0];
    Host->PopMessages();
    TapOn(screen, FindPart(*row, "take/button"));
    WaitForBoard();
    EXPECT_EQ(Board().MessageType(), UIMessageBoardType::UniqueRewardReceived);
    EXPECT_FALSE(FindPart(*row, "take").IsActive());
    EXPECT_THAT(Host->PopMessages(), IsEmpty()) << "the player hasn't claimed it yet";
    Hide(); // as if another board had to be shown
    WaitForBoard();
    ASSERT_TRUE(FindPart(*row, "take").IsActive());
    TapOn(screen, FindPart(*row, "take/button"));
    WaitForBoard();
    Tap(0);
    WaitForBoard();
    EXPECT_THAT(Host->PopMessages(), testing::Contains(HasSubstr("CmdTakeTaskRewardDesc")));
}

TEST_F(TasksTest, AnExchangedTaskIsReplacedInPlace) {
    GetTaskController().UpdateAllDailyTasks({}, {MakeProgress(Fight), MakeProgress(Silver), MakeProgress(Torches)},
                                            /*updateChangeCounter*/ true);
    auto& screen = Open();
    screen.ShowDailyTask();
    RunFrames(3);
    WaitAfterReward();
    Host->PopMessages();
    TapOn(screen, FindPart(*GetTaskRows(screen, "daily")[0], "change"));
    TapOn(screen, FindPart(*GetTaskRows(screen, "daily")[1], "change"));
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdChangeDailyTaskDesc {\"TaskID\":101}")))
        << "only one task can be exchanged at a time";
    Host->SendToClient<CmdChangeDailyTaskAnswerDesc>([&](auto& answer) {
        answer.TaskIDForDelete = Fight;
        answer.TaskProgressForAdd = MakeProgress(312);
    });
    EXPECT_THAT(GetShownOrder(screen, "daily"), ElementsAre(312, Silver, Torches))
        << "the new task stays in place, although hard tasks usually come last";
    SavePicture("DailyTasks");
    TapOn(screen, FindPart(*GetTaskRows(screen, "daily")[0], "change"));
    EXPECT_THAT(Host->PopMessages(), IsEmpty()) << "a double click exchanges only one task";
}

TEST_F(TasksTest, NewDailyTasksCanBeExchangedImmediately) {
    Complete(AddDaily(Fight));
    auto& screen = Open();
    const auto count = screen.GetObject().Find("window/daily/exchanges");
    EXPECT_FALSE(count->IsActive());
    GetTaskController().UpdateAllDailyTasks({Fight}, {MakeProgress(Silver)}, /*updateChangeCounter*/ true); // midnight
    EXPECT_TRUE(count->IsActive());
}

TEST_F(TasksTest, OneClickTooManyOnTakeExchangesNoTask) {
    constexpr int32_t NewTask = 102;
    PlayerBattlePass().SetPremium();
    GetTaskController().UpdateAllDailyTasks({}, {MakeProgress(Fight), MakeProgress(Kill)},
                                            /*updateChangeCounter*/ true);
    Complete(*GetTaskController().GetTaskByID(Fight));
    auto& screen = Open();
    const auto& takeButton = FindPart(*GetTaskRows(screen, "daily")[0], "take/button");
    const Vector3f place = takeButton.Position();
    TapOn(screen, takeButton);
    // With the battle pass, the host replaces the task immediately, and the next one moves up.
    Host->SendToClient<ZR_MultiplayerCore::CmdUpdateDailyTasksDesc>([&](auto& message) {
        message.TasksForDelete = {Fight};
        message.TasksForAdd = {MakeProgress(NewTask)};
    });
    EXPECT_THAT(GetShownOrder(screen, "daily"), ElementsAre(Kill, NewTask));
    Host->PopMessages();
    Environment->Clock.Advance(std::chrono::seconds(1)); // the player expects another reward there
    const auto& exchangeButton = FindPart(*GetTaskRows(screen, "daily")[0], "change");
    TapOn(screen, exchangeButton);
    EXPECT_LT(Vector3f::Distance(exchangeButton.Position(), place), 0.01f);
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
}

TEST_F(TasksTest, WithoutTheBattlePassItsTasksSayWhyTheyPayNothing) {
    TaskProgressDesc progress = MakeProgress(Fight);
    progress.Premium = true;
    GetTaskController().AddDailyTask(progress);
    Complete(*GetTaskController().GetTaskByID(Fight));
    auto& screen = Open();
    screen.ShowDailyTask();
    RunFrames(3);
    const auto row = GetTaskRows(screen, "daily")[0];
    EXPECT_FALSE(FindPart(*row, "take").IsActive());
    EXPECT_FALSE(FindPart(*row, "change").IsActive());
    TapOn(screen, FindPart(*row, "closed"));
    WaitForBoard();
    SavePicture("ClosedTask");
    EXPECT_TRUE(UIMessageBoard::Instance().MessageBoardVisible());
    Tap(0);
    WaitForBoard();

    PlayerBattlePass().SetPremium();
    PlayerBattlePass().EventOnRefresh.SafeInvoke();
    EXPECT_TRUE(FindPart(*row, "take").IsActive());
    EXPECT_FALSE(FindPart(*row, "closed").IsActive());
}

TEST_F(TasksTest, ATaskLeadsToItsBuilding) {
    struct Header final : IVillageHeader {
        void ShowBuilding(VillageBuildingType type, PanelContainer::OnShown) override { Building = type; }
        VillageBuildingType Building{};
    } header;
    BX::Core::SingletonManual<IVillageHeader>::SetInstance(&header);
    AddTask(UpgradeShip);
    auto& screen = Open();
    WaitAfterReward();
    TapOn(screen, FindPart(*GetTaskRows(screen, "general")[0], "go"));
    EXPECT_EQ(header.Building, VillageBuildingType::Shipyard);
    BX::Core::SingletonManual<IVillageHeader>::SetInstance(nullptr);
}

TEST_F(TasksTest, ATaskForBattlesDoesntLeadToTraining) {
    Village().AddPlayerStatistics(StatisticsActionType::TotalBattles, 60); // new players only have one mode
    auto& mode = Profile::Instance().SelectedStorage.SelectedBattleMode;
    for (const auto& [before, after] :
         {std::pair(BattleMode::Training, BattleMode::RealtimeMultiplayer), {BattleMode::Rating, BattleMode::Rating}}) {
        mode = before;
        TaskNavigation::NavigateTo(AddTask(before == BattleMode::Training ? WinTen : ThirdBattle),
                                   TaskNavigation::StartPoint::List);
        WaitForScreens();
        EXPECT_EQ(mode, after);
        Subpanels().HideAllPanels();
        WaitForScreens();
    }
}

TEST_F(TasksTest, TheTaskToLinkAnEmailAddressOpensTheAccount) {
    const Tasks::Task& task = AddTask(LinkMail);
    for (const auto from : {TaskNavigation::StartPoint::Line, TaskNavigation::StartPoint::List}) {
        TaskNavigation::NavigateTo(task, from);
        WaitForScreens();
        const auto arrow = GetHalves().GetCurrentSubpanel(PanelSide::Right)->GetObject().Find("content/ready/arrow");
        ASSERT_TRUE(arrow);
        EXPECT_EQ(arrow->IsActive(), from == TaskNavigation::StartPoint::Line)
            << "only the task line adds an arrow that points to the address";
        Subpanels().HideAllPanels();
        WaitForScreens();
    }
}

TEST_F(TasksTest, NoTaskLeadsToAnUnavailableSocialNetwork) {
    constexpr int32_t Connect = 1263;
    AddTask(Connect);
    EXPECT_THAT(GetShownOrder(Open(), "general"), IsEmpty());
    HideAll();
    BXVK::InitInstance();
    EXPECT_THAT(GetShownOrder(Open(), "general"), ElementsAre(Connect));
    BXVK::FreeInstance();
}

/// The three types: logging in on another day, completing other tasks, and watching adverts. Tasks to watch adverts
/// lead to them if there are any, but this test has none.
TEST_F(TasksTest, OnlyThreeTypesOfGeneralTasksLeadNowhere) {
    std::set<std::string> exceptions;
    for (const auto& [id, desc] : ZR_Core::Managers::BalanceManager::Instance().GeneralTaskDescs) {
        const auto task = Tasks::Task::CreateTask(MakeProgress(id), desc);
        if (!TaskNavigation::Exists(*task, TaskNavigation::StartPoint::List))
            exceptions.insert(base::EnumText(task->TaskType()));
    }
    EXPECT_THAT(exceptions,
                ElementsAre("GeneralTaskComeIntoGame", "RepeatableTaskAdvertisementView", "TimeLimitedCompliteOther"));
}

static Duskel::Async::Task<bool> ReturnTrue() { co_return true; }

/// Adverts that are always watched to the end.
struct AdvertsTest : TasksTest, IAdverts {
    AdvertsTest() {
        BX::Core::SingletonManual<IAdverts>::SetInstance(this);
        // The client has asked for new adverts. Players can't watch any before the answer.
        Host->SendToClient<ZR_MultiplayerCore::CmdRefreshAdsAnswerDesc>([](auto& answer) {
            answer.Ads.LastDailyUpdate = answer.Ads.LastStreakAdsRewardUpdate = answer.Ads.LastOfferAdRewardUpdate =
                GameTime();
        });
        WaitForScreens();
    }
    ~AdvertsTest() override { BX::Core::SingletonManual<IAdverts>::SetInstance(nullptr); }
    Duskel::Async::Task<bool> ShowAdAsync() override { return ReturnTrue(); }
    void SetApplicationMuted(bool) override {}

    static ZR_Core::AdsDesc& GetAdverts() { return PlayerSession().PlayerDesc.AdsDesc; }
    static ZR_Core::AdDesc MakeAdvert(bool isAvailable) {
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

TEST_F(AdvertsTest, EachAdvertUnlocksTheNext) {
    for (const bool isAvailable : {true, false})
        GetAdverts().StreakAds.Add(base::Make<ZR_Core::AdDesc>(MakeAdvert(isAvailable)));
    auto& screen = Open();
    Tap(screen, "window/tabs/adverts");
    EXPECT_FALSE(Row(screen, 1).Find("watch")->IsActive());
    Host->PopMessages();
    TapOn(screen, *Row(screen, 0).Find("watch"));
    WaitForScreens();
    EXPECT_THAT(Host->PopMessages(), testing::Contains(HasSubstr("CmdWatchAdStreakDesc {\"Index\":1}")));
    EXPECT_TRUE(Row(screen, 1).Find("watch")->IsActive());
    SavePicture("Adverts");
    const int32_t silver = Village().GetResourceCount(ResourceType::Silver);
    TapOn(screen, *Row(screen, 0).Find("take"));
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdCollectAdStreakRewardDesc {\"Index\":1}")));
    EXPECT_EQ(Village().GetResourceCount(ResourceType::Silver), silver + 50);
    EXPECT_TRUE(Row(screen, 0).Find("taken")->IsActive());

    Village().AddPlayerStatistics(StatisticsActionType::TotalBattles, 5); // new players get no offers
    GetAdverts().OfferAd = MakeAdvert(true);
    PlayerSession().AdsController->ForceUpdate(); // the host's update arrives while the screen is open
    EXPECT_TRUE(Row(screen, 0).Find("watch")->IsActive()) << "the offered advert comes first";
    EXPECT_TRUE(Row(screen, 1).Find("taken")->IsActive());
}

TEST_F(AdvertsTest, TheAdvertTaskLeadsToTheAdvertsUntilAllAreWatched) {
    constexpr int32_t Watch = 8;
    GetAdverts().StreakAds.Add(base::Make<ZR_Core::AdDesc>(MakeAdvert(true)));
    AddTask(Watch);
    auto& screen = Open();
    WaitAfterReward();
    // Finds the button again each time, because the rows are reused.
    const auto go = [&]() -> auto& { return FindPart(*GetTaskRows(screen, "general")[0], "go"); };
    TapOn(screen, go());
    WaitForScreens();
    TapOn(screen, *Row(screen, 0).Find("watch"));
    WaitForScreens();
    EXPECT_TRUE(Row(screen, 0).Find("take")->IsActive());
    EXPECT_FALSE(go().IsActive());
}

/// During an advert, the player couldn't confirm the battle, and would get a penalty.
TEST_F(AdvertsTest, NoAdvertIsShownDuringABattleSearch) {
    TestBattleSearch search;
    search.IsWaiting = true;
    GetAdverts().StreakAds.Add(base::Make<ZR_Core::AdDesc>(MakeAdvert(true)));
    auto& screen = Open();
    Tap(screen, "window/tabs/adverts");
    TapOn(screen, *Row(screen, 0).Find("watch"));
    WaitForScreens();
    EXPECT_TRUE(Row(screen, 0).Find("watch")->IsActive());
    EXPECT_TRUE(Boards().CurrentMessage());
    Boards().HidePanel();
    WaitForScreens();
}

TEST_F(AdvertsTest, TheOfferedAdvertHasABadgeAndGivesAReward) {
    Village().AddPlayerStatistics(StatisticsActionType::TotalBattles, 5); // new players get no offers
    GetAdverts().OfferAd = MakeAdvert(true);
    auto& screen = Open();
    const auto badge = screen.GetObject().Find("window/tabs/adverts/badge");
    EXPECT_TRUE(badge->IsActive());
    Host->PopMessages();
    Tap(screen, "window/tabs/adverts");
    EXPECT_FALSE(badge->IsActive());
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdViewOfferDesc")));
    SavePicture("OfferedAdvert");
    TapOn(screen, *Row(screen, 0).Find("watch"));
    WaitForScreens();
    EXPECT_THAT(Host->PopMessages(), testing::Contains(HasSubstr("CmdWatchAdOfferDesc")));
    const int32_t silver = Village().GetResourceCount(ResourceType::Silver);
    TapOn(screen, *Row(screen, 0).Find("take"));
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdCollectAdOfferRewardDesc")));
    EXPECT_EQ(Village().GetResourceCount(ResourceType::Silver), silver + 50);
    EXPECT_TRUE(Row(screen, 0).Find("taken")->IsActive());
}

// ---- The task line on the main screen

struct TaskLineTest : TasksTest {
    TaskLineTest() { AddTask(SecondBattle); }
    /// Opens the screen again, since the line selects its task at that moment.
    void ShowMainScreen() {
        UIManager::UIVillageFrontend.Free();
        UIManager::UIVillageFrontend.Create(UIManager::Instance().UICamera());
        WaitForScreens();
    }
    TaskLineBehaviour& GetTaskLine() const {
        return *Screen().GetObject().GetInChildren<TaskLineBehaviour>(engine::Inactive::Included);
    }
    const Panel& Screen() const { return *Frontend().CurrentPanel(); }
};

TEST_F(TaskLineTest, IsShownUntilThePlayerHasUsedIt) {
    ShowMainScreen();
    ASSERT_TRUE(GetTaskLine().TryShowTask());
    EXPECT_FALSE(GetTaskLine().TryShowTask()) << "the task is already shown";
    RunFrames(30);
    SavePicture("TaskLine");
    GetTaskLine().HideAllAnimatedObjects();
    RunFrames(30);
    ASSERT_TRUE(GetTaskLine().TryShowTask()) << "the player hasn't closed it yet";
    RunFrames(30);
    Tap(Screen(), "things/task/body/close");
    EXPECT_FALSE(GetTaskLine().TryShowTask());
}

TEST_F(TaskLineTest, GivesTheReward) {
    Complete(*GetTaskController().GetTaskByID(SecondBattle));
    ShowMainScreen();
    GetTaskLine().TryShowTask();
    RunFrames(30);
    Host->PopMessages();
    Tap(Screen(), "things/task/body/take");
    WaitForBoard();
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdTakeTaskRewardDesc {\"TaskID\":2}")));
    EXPECT_FALSE(GetTaskLine().TryShowTask());
    Complete(AddTask(ThirdBattle));
    EXPECT_TRUE(GetTaskLine().TryShowTask()) << "the next reward can be claimed";
}

}
