#include "EnvironmentNumber.h"
#include "TempFolder.h"
#include "app/texts/TextProvider.h"
#include "client/clans/ClanController.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/HeroActions.h"
#include "client/village/actions/TaskActions.h"
#include "game/balance/BalanceManager.h"
#include "screens/hall/CharactersPanel.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/DisableBehaviours.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/stage/Stage.h"
#include "screens/shrine/ShrineEnchantConfirmationView.h"
#include "screens/tasks/TaskLineBehaviour.h"
#include "screens/village/MainVillagePanel.h"
#include "screens/village/VillageBuildingBubbleBehaviour.h"
#include "tutorial/LessonTest.h"
#include "ui/devices/JoystickInputController.h"
#include "ui/locks/TutorialTargets.h"
#include "ui/screens/PanelType.h"
#include "village/TestBattle.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Videzevud.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/RaidController.h"
#include "village/tasks/TaskController.h"

namespace {

/// A player in the village's lessons. Unless `beginsWithBattle` is set, the first lessons are skipped.
///
/// The lessons are packages of tutorial screens: 5 is the shrine, 19 the first battle, 21 the great hall, 27 the
/// smithy, and 30 the clans. The rewards of tasks 1, 2 and 5 start the lessons of the smithy, the shrine and the clans.
struct LessonsAtHome : LessonTest {
    explicit LessonsAtHome(Device device = Device::Touch, bool beginsWithBattle = false,
                           const std::string& servers = GameServers::Store::InMemory)
        : LessonTest(device, servers) {
        for (const int screen : {1, 2}) // of package 19
            if (!beginsWithBattle)
                AddScreen(screen, "", R"({ "name": "end", "components": [{ "type": "EmptyTutorialAction" }] })");
        if (beginsWithBattle) AddScreensOf(19);
        for (const int package : {5, 21, 27, 30}) AddScreensOf(package);
    }
    static TutorialController& GetTutorialController() { return PlayerTutorial(); }
    static bool IsGuided() { return GetTutorialManager().IsPackagePlaying(); }
    void StartAfterFirstLessons() {
        Game->Start();
        EnterVillage();
        RunUntil([] { return GetTutorialController().IsFirstTutorialFinished() && !IsGuided(); });
        AnswerAllBoards();
    }
    void LeaveBuilding() {
        AnswerAllBoards();
        if (SubpanelsContainer::Current()->CurrentPanel()) SubpanelsContainer::Current()->HideAllPanels();
        for (AnswerAllBoards(); ShownScreen() != "MainVillagePanel"; AnswerAllBoards()) LeaveScreen();
    }
    /// Gives the village the results of won battles, without playing them.
    void WinBattles(int battles) {
        LeaveBuilding();
        const int64_t total = PlayerLeague().TotalBattles() + battles;
        for (; battles > 0; --battles) {
            TestBattle battle(/*isWon*/ true);
            Servers->Realm->Villages->ApplyAction({VillageSession().AccountID, battle.End});
        }
        RunUntil([=] { return PlayerLeague().TotalBattles() == total; }); // the client has received all results
        AnswerAllBoards();
    }
    /// Closes the task line if it offers a reward.
    static void CloseTaskLine() {
        for (const auto& line : engine::Scene::FindAll<TaskLineBehaviour>())
            if (line->IsOfferingReward()) line->OnCloseButtonClick();
    }
    /// Players get only one lesson each time they enter the village, so this enters it again if necessary.
    void AllowNextLesson() {
        if (IsGuided() || GetTutorialManager().CanBeginLesson()) return;
        RestartGame();
        AnswerAllBoards();
    }
    /// Waits until the package begins. Leaves the current building, since lessons only start when the player isn't
    /// busy.
    void WaitForPackage(int32_t package) {
        AllowNextLesson();
        RunUntil([=] { return GetTutorialController().CurrentPackageID() == package; });
        if (!IsGuided()) LeaveBuilding();
        RunUntil([=] { return CloseTaskLine(), IsPlaying() || GetTutorialController().CurrentPackageID() != package; });
    }
    /// Plays the package to its end. After each screen, the client and the host must agree.
    void FollowPackageToEnd(int32_t package) {
        WaitForPackage(package);
        Subscriptions refusals;
        refusals.Add(GetTutorialManager().InputLocker().EventRefused,
                     [] { EXPECT_FALSE(FindArrow()) << "The arrow led to a button that isn't available yet"; });
        const auto isPackagePlaying = [=] {
            return IsGuided() && GetTutorialController().CurrentPackageID() == package;
        };
        while (isPackagePlaying() && !HasFailure()) {
            const int32_t screen = GetTutorialController().CurrentScreenID();
            SCOPED_TRACE(base::Format("{0}_{1}", package, screen));
            try {
                FollowArrowsUntil(
                    [=, this] {
                        if (ShownScreen() == "GlyphSlotGenerated")
                            AnswerNextBoard(); // by chance, an enchanted item gets another slot
                        return !isPackagePlaying() || GetTutorialController().CurrentScreenID() != screen;
                    },
                    400);
            } catch (const std::exception& error) {
                std::string shownSteps;
                for (const auto& step : engine::Scene::FindAll<TutorialAction>())
                    if (step->IsShown()) shownSteps += " " + step->Name();
                FAIL() << error.what() << " The lesson waits for" << shownSteps;
            }
            ExpectEqualVillages();
        }
        EXPECT_TRUE(IsGuided() || !GetTutorialManager().InputLocker().IsLocked());
        if (GetTutorialController().CurrentPackageID() == package && !HasFailure())
            FollowPackageToEnd(package); // the package continues when the player returns to the village
    }
    /// Changes the village on the host, before the player logs in again.
    void ChangeHostVillage(const std::function<void(VillageController&)>& change) {
        Servers->Realm->Villages->Modify(
            VillageSession().AccountID, [&](GameServers::HostVillage& village) { change(*village.VillageController); });
        RestartGame();
        AnswerAllBoards();
    }
    /// Follows the arrows to the reward that starts the package.
    void ClaimPackageReward(int32_t package) {
        AllowNextLesson();
        LeaveBuilding();
        FollowArrowsUntil(
            [&] {
                if (UIMessageBoard::Instance().CurrentMessage()) AnswerAllBoards(); // the reward of the task
                return GetTutorialController().CurrentPackageID() == package;
            },
            300);
    }
    /// Accepts the invitation to a lesson with the building's sign instead of "Go on".
    void EnterByBuildingSign(const std::string& sign, VillageBuildingType building) {
        AllowNextLesson();
        LeaveBuilding();
        RunUntil([] { return CloseTaskLine(), IsPlaying(); });
        Press(TutorialKeyTracker::Find<TutorialClickTarget>(sign).GetObject());
        RunUntil([=] { return BuildingPanel::IsIn(building); });
    }
    void PressInLesson(const std::string& path) {
        const auto widget = GetTutorialManager().CurrentScreen()->GetObject().Find(path);
        const Vector3f at = TutorialScreenPlayer::ComicsCamera().WorldToScreen(widget->Position());
        engine::Input::Current().Report(engine::FingerDown{1, {at.X, at.Y}});
        RunFor(0.1);
        engine::Input::Current().Report(engine::FingerUp{1});
        RunFor(0.1);
    }
    static bool IsSignOpen(VillageBuildingType building) {
        auto& mainPanel = dynamic_cast<MainVillagePanel&>(*UIManager::UIVillageFrontend.Instance()->CurrentPanel());
        return mainPanel.GetBuildingBubble(building)->TutorialDisableBuildingBehaviour->IsTutorialConditionsComplete();
    }
    void Hire(int32_t count) {
        LeaveBuilding();
        while (count-- > 0) {
            const int32_t heroes = Village().Arsenal().TotalCharactersCount();
            PlayerActions::BuyCharacter({.CharacterType = CharacterType::Swordsman,
                                         .ResourceType = ResourceType::Silver,
                                         .Price = 300,
                                         .Level = 1,
                                         .OnDrakkar = true});
            RunUntil([=] { return Village().Arsenal().TotalCharactersCount() > heroes; });
        }
    }
    /// Ignores trial heroes, which come and go.
    static auto CountOwnHeroes() {
        return std::ranges::count_if(Village().Arsenal().Characters().Values(),
                                     [](const auto& hero) { return !hero->IsTrial(); });
    }
    static auto GetForgedItem() {
        const auto& inventory = *Village().InventoryEquip;
        for (const auto& [id, item] : inventory.EquipmentItems())
            if (!inventory.IsDefaultItem(id)) return item;
        return base::Ref<ZR_Core::EquipmentItemDesc>();
    }
    void EnterGreatHall() {
        AllowNextLesson();
        FollowArrowsUntil([] { return GetTutorialController().CurrentPackageID() == 21; }, 300);
    }
    /// Players who have done everything that the lessons teach must not see them again, whatever the host has stored.
    void ExpectNoLessonAgain() {
        ChangeHostVillage([](VillageController& village) {
            for (const auto& hero : village.Arsenal().Characters().Values())
                while (hero->CanIncreaseParamsCount > 0) village.Arsenal().IncreaseLevel(hero->DBID);
            using Screens = BXDictionary<int32_t, TutorialDataDesc>;
            for (auto& [id, lesson] : const_cast<Screens&>(village.Session.TutorialController->TutorialData()))
                if (id != 12 && id != 19 && id != 30) lesson.CurrentScreenID = 1; // 12 are the training battles
        });
        const auto expectEnd = [this](std::initializer_list<int32_t> packages) {
            RunUntil([&] {
                EXPECT_FALSE(IsPlaying())
                    << GetTutorialController().CurrentPackageID() << "_" << GetTutorialController().CurrentScreenID();
                return HasFailure() || std::ranges::all_of(packages, [](int32_t package) {
                           return GetTutorialController().IsTutorialFinished(package, /*inProgress*/ false);
                       });
            });
        };
        expectEnd({5, 27, 30});
        AnswerAllBoards();
        BuildingPanel::Enter(VillageBuildingType::GreatHall, nullptr);
        expectEnd({21});
    }
};

struct LessonsAtHomeTest : LessonsAtHome, testing::WithParamInterface<CursorController::InputType> {
    LessonsAtHomeTest() : LessonsAtHome(GetParam(), /*beginsWithBattle*/ true) {}
};
INSTANTIATE_TEST_SUITE_P(With, LessonsAtHomeTest, testing::ValuesIn(base::EnumValues<CursorController::InputType>()),
                         [](const auto& device) { return std::string(base::EnumName(device.param)); });

TEST_P(LessonsAtHomeTest, LeadFromTheFirstBattleThroughAllBuildings) {
    Game->Start();
    WaitForTutorial();
    RunUntil([] { return bool(GetTutorialManager().CurrentScreen()); }, 30'000, 0.004);
    FollowArrowsUntil([] { return HasVillage() && GetTutorialController().IsFirstTutorialFinished(); }, 8000);
    LeaveBuilding();
    const auto heroes = CountOwnHeroes();
    EnterGreatHall();
    FollowPackageToEnd(21);
    EXPECT_EQ(CountOwnHeroes(), heroes + 1);
    if (HasFailure()) return;
    WinBattles(1);
    ClaimPackageReward(27);
    FollowPackageToEnd(27);
    if (HasFailure()) return;
    ASSERT_TRUE(GetForgedItem());
    EXPECT_EQ(Village().Knorr().MaterialsSackCount(), 2) << "the smithy's lesson gives two";
    const auto& challenges = *VillageSession().ChallengeController;
    EXPECT_TRUE(challenges.Challenges().Keys().Exists(
        [&](int32_t id) { return challenges.CanJoin(id) == ChallengeJoiningResult::Success; }));
    WinBattles(1);
    PlayerActions::TakeTaskReward(2);
    FollowPackageToEnd(5);
    if (HasFailure()) return;
    EXPECT_TRUE(Village().InventoryEquip->LocketGlyphs()[0]);
    EXPECT_TRUE(GetForgedItem()->HasAnyGlyph());
    PlayerActions::TakeTaskReward(5);
    FollowPackageToEnd(30);
    EXPECT_TRUE(PlayerClans().InClan());
}

/// The programs that end in the middle of a lesson.
ENUM(Ends, int32_t, TheGame, TheServers, Both)

/// The game is interrupted in the middle of a lesson. Everything that the player has done must exist exactly once, and
/// the lesson must continue. KILLS=1000 in the environment does this after every press in all buildings, which takes
/// minutes.
struct InterruptedVillageLessonsTest : TempFolder, LessonsAtHome, testing::WithParamInterface<Ends> {
    InterruptedVillageLessonsTest() : LessonsAtHome(Device::Touch, /*beginsWithBattle*/ false, *this / "servers.db") {}

    void RestartServers() {
        StartServers({.Content = "content", .StartsWithTutorial = true, .File = *this / "servers.db"});
    }
    /// Continues until a board reports the lost connection, and presses its button.
    void PlayUntilDisconnected() {
        StopServersWhilePlaying();
        FollowArrowsUntil([] { return ShownScreen() == "Disconnected"; }, 400);
        RestartServers();
        WaitUntilStable();
        AnswerNextBoard();
        RunUntil([] { return !QualityManager::Inited(); }, 30'000, 0.004); // the game restarts
    }
    void Interrupt() {
        GetParam() == Ends::TheServers ? PlayUntilDisconnected() : CloseGame();
        if (GetParam() == Ends::Both) {
            StopServers();
            RestartServers();
        }
        EnterVillage();
        AnswerAllBoards();
    }
    void FollowArrows(int presses) {
        for (int timeout = 400; presses > 0 && IsGuided() && timeout > 0; --timeout, Step()) {
            const auto arrow = UIManager::IsUIBlock() ? engine::Handle<TutorialTarget>() : FindArrow();
            if (!arrow) continue;
            FollowArrow(*arrow);
            --presses;
        }
    }
    void FollowWithInterruptions(int32_t package) {
        for (int presses = 1; GetTutorialController().CurrentPackageID() == package && InterruptionsLeft-- > 0;
             ++presses) {
            WaitForPackage(package);
            SCOPED_TRACE(
                base::Format("{0}_{1} after {2} presses", package, GetTutorialController().CurrentScreenID(), presses));
            FollowArrows(presses);
            Interrupt();
            if (package == 21 && GetTutorialController().CurrentPackageID() == -1 &&
                !GetTutorialController().IsGreatHallCompleted())
                EnterGreatHall(); // unlike the others, this lesson is started by the player
            ExpectEqualVillages();
            if (HasFailure()) return;
        }
        if (GetTutorialController().CurrentPackageID() == package) FollowPackageToEnd(package);
        AnswerAllBoards();
    }

    int InterruptionsLeft = EnvironmentNumber("KILLS", 1);
};
INSTANTIATE_TEST_SUITE_P(With, InterruptedVillageLessonsTest, testing::ValuesIn(base::EnumValues<Ends>()),
                         [](const auto& info) { return std::string(base::EnumName(info.param)); });

TEST_P(InterruptedVillageLessonsTest, Continue) {
    StartAfterFirstLessons();
    const auto heroes = CountOwnHeroes();
    EnterGreatHall();
    FollowWithInterruptions(21);
    EXPECT_TRUE(GetTutorialController().IsGreatHallCompleted());
    EXPECT_EQ(CountOwnHeroes(), heroes + 1);
    if (InterruptionsLeft <= 0 || HasFailure()) return;
    WinBattles(1);
    PlayerActions::TakeTaskReward(1);
    FollowWithInterruptions(27);
    WinBattles(1);
    PlayerActions::TakeTaskReward(2);
    FollowWithInterruptions(5);
    PlayerActions::TakeTaskReward(5);
    FollowWithInterruptions(30);
    for (const int32_t package : {5, 21, 27, 30})
        EXPECT_TRUE(GetTutorialController().IsTutorialFinished(package, /*inProgress*/ false)) << package;
}

/// First the hero whose dice were thrown is dismissed, and then all heroes who could use the forged item.
TEST_F(LessonsAtHome, ContinueWithoutDismissedHeroes) {
    const auto dismiss = [this](const std::function<bool(const ZR_Core::CharacterDesc&)>& matches) {
        ChangeHostVillage([&](VillageController& village) {
            for (const auto& hero : village.Arsenal().Characters().Values())
                if (matches(*hero)) village.Arsenal().RemoveCharacter(hero->DBID);
        });
    };
    const auto followUntilScreen = [this](int32_t screen) {
        FollowArrowsUntil([=] { return GetTutorialController().CurrentScreenID() == screen; }, 400);
    };
    StartAfterFirstLessons();
    EnterGreatHall();
    followUntilScreen(2);
    dismiss([](const auto& hero) { return hero.IsDicesThrown(); });
    if (GetTutorialController().CurrentPackageID() == -1) EnterGreatHall();
    FollowPackageToEnd(21);
    WinBattles(1);
    PlayerActions::TakeTaskReward(1);
    WaitForPackage(27);
    followUntilScreen(3);
    dismiss([](const auto& hero) { return hero.Type == CharacterViewType::Swordsman; });
    RunUntil([] { return !IsGuided(); });
    EXPECT_TRUE(GetTutorialController().IsTutorialFinished(27, /*inProgress*/ false));
}

struct LessonsByKeys : LessonsAtHome {
    LessonsByKeys() : LessonsAtHome(Device::MouseKeyboard) {}
    void PressEscape() {
        for (const bool isDown : {true, false}) {
            engine::Input::Current().Report(engine::KeyChange{engine::Key::Escape, isDown});
            RunFor(0.1);
        }
    }
};
/// The player looks at one of the heroes for hire, and then leaves without hiring anybody.
TEST_F(LessonsByKeys, LetThePlayerChooseWhomToHire) {
    StartAfterFirstLessons();
    const auto heroes = CountOwnHeroes();
    EnterGreatHall();
    const auto findHeroesPanel = [] {
        return dynamic_cast<CharactersPanel*>(SubpanelsContainer::Current()->CurrentPanel().Get());
    };
    FollowArrowsUntil([] { return GetTutorialController().CurrentScreenID() == 3 && !IsGuided(); }, 400);
    WaitForPackage(21);
    FollowArrowsUntil(findHeroesPanel, 400);
    RunFor(2);
    const auto getChosenHero = [&] {
        return findHeroesPanel()->GetObject().Find("window/about/title/text")->Get<ZRText>()->Text();
    };
    for (const auto& item : findHeroesPanel()->GetObject().GetAllInChildren<CharacterItem>()) {
        if (item->CharacterType() != CharacterType::Axefighter) continue;
        const Vector3f chest = item->GetObject().Position() + Vector3f(0, 1, 0);
        const Vector3f at = findHeroesPanel()->GetObject().GetInChildren<Stage>()->Camera()->WorldToScreen(chest);
        auto& input = engine::Input::Current();
        input.Report(engine::MouseMove{{at.X, at.Y}, {}});
        RunFor(0.1);
        for (const bool isDown : {true, false}) {
            input.Report(engine::MouseClick{engine::MouseButton::Left, isDown});
            RunFor(0.1);
        }
    }
    RunFor(1);
    EXPECT_EQ(getChosenHero(), TextProvider::GetCharacterName(CharacterType::Axefighter));
    EXPECT_TRUE(IsGuided());
    PressEscape();
    RunUntil([] { return !IsGuided(); });
    EXPECT_TRUE(GetTutorialController().IsGreatHallCompleted());
    EXPECT_EQ(CountOwnHeroes(), heroes);
}

/// Escape means "no" on a message board, and otherwise "later".
TEST_F(LessonsByKeys, ContinueWhenThePlayerClosesABoard) {
    StartAfterFirstLessons();
    WinBattles(1);
    PlayerActions::TakeTaskReward(1);
    WaitForPackage(27);
    FollowArrowsUntil([] { return ShownScreen() == "ConfirmStartForge"; }, 400);
    RunFor(1);
    PressEscape();
    RunFor(1);
    EXPECT_EQ(ShownScreen(), "VillageSubpanels");
    EXPECT_TRUE(IsGuided());
    PressEscape();
    RunUntil([] { return !IsGuided(); });
}

struct LessonsByGamepad : LessonsAtHome {
    LessonsByGamepad() : LessonsAtHome(Device::Gamepad) {}
};
TEST_F(LessonsByGamepad, DoNotPreventQuitting) {
    StartAfterFirstLessons();
    EnterGreatHall();
    RunUntil([] { return FindArrow() && !UIManager::IsUIBlock(); });
    RunFor(1);
    for (const float held : {1.f, 0.f}) {
        engine::Input::Current().Report(engine::PadChange{engine::PadPart::Start, held});
        RunFor(0.1);
    }
    WaitUntilStable();
    EXPECT_EQ(ShownScreen(), "QuitGame");
}

/// The player does the tasks in another order, has no money, heroes without levels left to gain, a full ship, and some
/// glyphs.
TEST_F(LessonsAtHome, CanBeCompletedInOtherWays) {
    StartAfterFirstLessons();

    // The smithy, without money.
    WinBattles(1);
    PlayerActions::TakeTaskReward(1);
    WaitForPackage(27);
    ChangeHostVillage([](VillageController& village) {
        village.ChangeResourceCount(ResourceType::Silver, -village.Silver(), ResourceChangeReason::Tutorial);
    });
    EnterByBuildingSign("sign_smithy", VillageBuildingType::Smithy);
    FollowPackageToEnd(27);
    if (HasFailure()) return;

    // Clans, before the great hall. The heroes have no levels left to gain.
    ChangeHostVillage([](VillageController& village) {
        for (const auto& hero : village.Arsenal().Characters().Values())
            while (hero->CanIncreaseParamsCount > 0) village.Arsenal().IncreaseLevel(hero->DBID);
    });
    PlayerActions::TakeTaskReward(5);
    EnterByBuildingSign("sign_clan_hall", VillageBuildingType::ClanHall);
    FollowArrowsUntil([] { return GetTutorialController().CurrentScreenID() == 2; }, 400);
    ChangeHostVillage([](VillageController& village) { // the new raiders set out with the next battle
        village.AddPlayerStatistics(ZR_Core::StatisticsActionType::TotalRaids, 1);
    });
    WaitForPackage(30);
    EXPECT_TRUE(IsPlaying()) << "the player still has to learn where raids start";
    FollowPackageToEnd(30);
    if (HasFailure()) return;

    // The great hall, with a full ship.
    AllowNextLesson();
    LeaveBuilding();
    const Arsenal& heroes = Village().Arsenal();
    const RaidController& raids = *VillageSession().RaidController;
    EXPECT_GT(raids.GetPlayerChanceToWin(raids.ProgressDesc.RaidProgressDescs[0].DescID), 0.25f)
        << "the clans' lesson gives heroes who can win a raid";
    Hire(heroes.DrakkarCharacterSlotsCount() - heroes.DrakkarCharactersCount());
    const int32_t count = heroes.TotalCharactersCount();
    EnterGreatHall();
    FollowPackageToEnd(21);
    EXPECT_EQ(heroes.TotalCharactersCount(), count) << "there is no slot for another hero";

    // The shrine, with other glyphs than those at the top of its list.
    ChangeHostVillage([](VillageController& village) {
        for (const GlyphActivity activity : {GlyphActivity::Active, GlyphActivity::Passive})
            village.InventoryJunk->AddGlyphs(Balance().GlyphTypes[activity][1], 1);
    });
    WinBattles(1);
    PlayerActions::TakeTaskReward(2);
    EnterByBuildingSign("sign_shrine", VillageBuildingType::Shrine);
    const auto findOptions = [] { return engine::Scene::FindAll<ZR_Client::UI::Village::ShrineEnchantOptionSlot>(); };
    FollowArrowsUntil([&] { return !findOptions().empty(); }, 400);
    const CharacterEffectType chosen = findOptions()[1]->Option()->GlyphType; // not the one with the arrow
    Press(findOptions()[1]->GetObject());
    FollowPackageToEnd(5);
    EXPECT_EQ(Village().InventoryEquip->LocketGlyphs()[0]->BalanceID(), Balance().GlyphTypes[GlyphActivity::Active][1]);
    EXPECT_EQ(GetForgedItem()->GlyphSlots[0]->GlyphType, chosen);
    ExpectNoLessonAgain();
}

TEST_F(LessonsAtHome, AreSkippedButPaidIfThePlayerAlreadyKnowsTheirSubject) {
    StartAfterFirstLessons();
    WinBattles(2);
    ChangeHostVillage([](VillageController& village) {
        village.PlayerVillageStatisticDesc.TotalCreateItems = village.PlayerVillageStatisticDesc.TotalCreateGlyph = 1;
    });
    std::vector<std::string> notifications;
    Subscriptions popups;
    popups.Add(PlayerPopups().EventContinueProcessRegistered, [&](const auto& popup) {
        if (popup->Type == CompleteProcessPopupType::BonusTaken) notifications.push_back(popup->Args[0].TextAt(0));
    });
    for (const auto& [task, lesson] : std::map<int32_t, int32_t>{{1, 27}, {2, 5}}) {
        PlayerActions::TakeTaskReward(task);
        RunUntil([&, lesson = lesson] {
            EXPECT_FALSE(IsPlaying());
            if (UIMessageBoard::Instance().CurrentMessage()) AnswerAllBoards(); // the reward of the task
            return GetTutorialController().IsTutorialFinished(lesson, /*inProgress*/ false) || HasFailure();
        });
    }
    EXPECT_THAT(notifications,
                testing::ElementsAre("Silver for your lesson: 900", "Silver for your lesson: 1\u00A0300"));
    ExpectEqualVillages();
}

/// The player has a page open, then searches for a battle, and then postpones the lesson.
TEST_F(LessonsAtHome, WaitUntilThePlayerHasTimeForThem) {
    StartAfterFirstLessons();
    const auto& blocked = JoystickInputController::Instance().Navigation()->BlockedJoystickButtons;
    WinBattles(2);
    SubpanelsContainer::Open(PanelType::DailyTasksPanel);
    RunUntil([] { return ShownScreen() == "DailyTasksPanel"; });
    std::vector<VillageBuildingType> notifications;
    Subscriptions popups;
    popups.Add(PlayerPopups().EventContinueProcessRegistered, [&](const auto& popup) {
        if (popup->Type == CompleteProcessPopupType::BuildingOpened) notifications.push_back(*popup->BuildingType);
    });
    for (const int32_t task : {1, 2}) {
        PlayerActions::TakeTaskReward(task);
        RunFor(2);
    }
    // The smithy needs no notification, since its lesson leads the player there.
    EXPECT_THAT(notifications, testing::ElementsAre(VillageBuildingType::Shrine)) << "the smithy's lesson comes next";
    EXPECT_FALSE(IsGuided());
    EXPECT_THAT(blocked, testing::IsEmpty()) << "the keys for closing screens still work";
    for (const auto building : {VillageBuildingType::Smithy, VillageBuildingType::Shrine})
        EXPECT_TRUE(IsSignOpen(building)) << base::EnumText(building);

    auto& search = MultiPlayerManager::Instance().BattleSearch(); // which finds nothing here
    search.StartFindBattle({ArenaType::Trollheim}, BattleMode::Rating);
    SubpanelsContainer::Current()->HideAllPanels();
    RunUntil([&] { return IsGuided() || !search.IsSearchingForBattle(); });
    EXPECT_FALSE(IsGuided());

    WaitForPackage(27);
    EXPECT_THAT(blocked, testing::SizeIs(2)); // the keys for closing screens
    PressInLesson("welcome/word/bubble/later");
    RunFor(2);
    EXPECT_FALSE(IsGuided());
    GetTutorialManager().PlayTutorialInVillage(); // the player returns from training without a new login
    EXPECT_TRUE(GetTutorialManager().CanBeginLesson());
    WaitForPackage(27);
    PressInLesson("welcome/word/bubble/later");
    RunFor(2);
    EXPECT_FALSE(IsGuided());
    EXPECT_THAT(blocked, testing::IsEmpty());
    EXPECT_FALSE(GetTutorialManager().InputLocker().IsLocked());

    BuildingPanel::Enter(VillageBuildingType::Knorr, nullptr);
    RunUntil([] { return BuildingPanel::IsIn(VillageBuildingType::Knorr); });
    EXPECT_TRUE(UIManager::UIVillageFrontend.Instance()->CurrentPanel()->GetObject().Find("ways/runes")->IsActive())
        << "the shrine is open, and needs runes";
    LeaveBuilding();
    EnterGreatHall(); // its lesson can be played before the postponed one
    FollowPackageToEnd(21);
    WaitForPackage(27);
    EXPECT_EQ(GetTutorialController().CurrentPackageID(), 27);
}

/// The player stops in the middle of the smithy's lesson, and goes to the heroes instead.
TEST_F(LessonsAtHome, DoNotDelayTheGreatHallIfPostponed) {
    StartAfterFirstLessons();
    WinBattles(1);
    PlayerActions::TakeTaskReward(1);
    WaitForPackage(27);
    FollowArrowsUntil([] { return GetTutorialController().CurrentScreenID() == 2 && FindArrow(); }, 400);
    RunFor(1);
    std::vector<std::string> notifications;
    Subscriptions popups;
    popups.Add(PlayerPopups().EventContinueProcessRegistered, [&](const auto& popup) {
        if (popup->Type == CompleteProcessPopupType::BonusTaken) notifications.push_back(popup->Args[0].TextAt(0));
    });
    PressInLesson("way/canvas/bubble/next"); // "Later"
    EXPECT_THAT(notifications, testing::ElementsAre("Silver for your lesson: 900"));
    LeaveBuilding();
    RunFor(2);
    EXPECT_FALSE(IsGuided()) << "the smithy's lesson must wait for the next return to the village";
    BuildingPanel::Enter(VillageBuildingType::GreatHall, nullptr);
    RunUntil([] { return GetTutorialController().CurrentPackageID() == 21; });
    FollowPackageToEnd(21);
    WaitForPackage(27);
    EXPECT_EQ(GetTutorialController().CurrentScreenID(), 2);
    RunFor(2);
    EXPECT_EQ(ShownScreen(), "MainVillagePanel") << "the player can say \"Later\" again";
    FollowPackageToEnd(27);
}

/// The player has spent all silver, and still has some gold.
TEST_F(LessonsAtHome, DoNotMakeThePlayerExchangeGold) {
    StartAfterFirstLessons();
    EnterGreatHall();
    FollowArrowsUntil([] { return GetTutorialController().CurrentScreenID() == 3 && !IsGuided(); }, 400);
    ChangeHostVillage([](VillageController& village) {
        village.ChangeResourceCount(ResourceType::Silver, -village.Silver(), ResourceChangeReason::Tutorial);
    });
    WaitForPackage(21);
    FollowArrowsUntil([] { return ShownScreen() == "NotEnoughSilver"; }, 400);
    RunFor(1);
    EXPECT_FALSE(FindArrow());
    PressInLesson("way/canvas/bubble/next"); // "Later"
    RunUntil([] { return !IsGuided(); });
}

TEST_F(LessonsAtHome, OpenBuildingsThatAreClosedUntilThen) {
    StartAfterFirstLessons();
    const auto tapSign = [](VillageBuildingType building) {
        auto& mainPanel = dynamic_cast<MainVillagePanel&>(*UIManager::UIVillageFrontend.Instance()->CurrentPanel());
        dynamic_cast<MainVillagePanel::Bubble&>(*mainPanel.GetBuildingBubble(building)).OnClick();
    };
    for (const auto& [building, access] : Balance().VillageBuildingAccess) {
        tapSign(building);
        RunUntil([] { return ShownScreen() == "BuildingUnavailable"; });
        AnswerAllBoards();
    }
    WinBattles(1);
    EXPECT_TRUE(HasSacks(Village().Videzevud().AllChests()[0]))
        << "the sacks must be there before the smithy's lesson, since the player may already open the first chest";
    PlayerActions::TakeTaskReward(1);
    LeaveBuilding();
    RunUntil([] { return IsPlaying(); }); // no CloseTaskLine: the lesson comes before the next reward is offered
    EXPECT_EQ(GetTutorialController().CurrentPackageID(), 27);
    tapSign(VillageBuildingType::Smithy);
    RunUntil([] { return BuildingPanel::IsIn(VillageBuildingType::Smithy); });
}

/// The first visitor arrives after the first lessons, and unlocks a saga.
TEST_F(LessonsAtHome, AreNotCoveredByNewsAboutAVisitor) {
    Clock.Advance(std::chrono::days(10)); // trial_characters_shares.json has a visit then
    StartAfterFirstLessons();
    EnterGreatHall();
    const auto& heroes = Village().Arsenal();
    RunUntil([&] { return IsPlaying() && !heroes.PremiumCharacters().empty(); });
    RunFor(2);
    EXPECT_EQ(ShownScreen(), "GreatHallPanel");
}

}
