#include "TempFolder.h"
#include "Wish.h"
#include "app/texts/TextProvider.h"
#include "client/clans/ClanController.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/deeds/HeroDeeds.h"
#include "client/village/deeds/TaskDeeds.h"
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
#include "tutorial/Lesson.h"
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

/// A player in the village's lessons, who only does what the arrows show. Unless `beginsWithBattle` is set, the first
/// lessons are skipped.
struct LessonsAtHome : LessonTest {
    explicit LessonsAtHome(Device device = Device::Touch, bool beginsWithBattle = false,
                           const std::string& servers = StandIn::Store::InMemory)
        : LessonTest(device, servers) {
        for (const int screen : {1, 2})
            if (!beginsWithBattle)
                AddScreen(screen, "", R"({ "name": "end", "components": [{ "type": "EmptyTutorialAction" }] })");
        if (beginsWithBattle) AddScreensOf(19);
        for (const int package : {5, 21, 27, 30}) AddScreensOf(package);
    }
    static TutorialController& Lessons() { return PlayersTutorial(); }
    static bool IsLed() { return Tutorial().IsPackagePlaying(); }
    void ComeHome() {
        Game->Start();
        GoHome();
        RunUntil([] { return Lessons().IsFirstTutorialFinished() && !IsLed(); });
        PressAll();
    }
    void GoOut() {
        PressAll();
        if (SubpanelsContainer::Current()->CurrentPanel()) SubpanelsContainer::Current()->HideAllPanels();
        for (PressAll(); Seen() != "MainVillagePanel"; PressAll()) Leave();
    }
    /// Plays multiplayer battles and adds their rewards.
    void Win(int battles) {
        GoOut();
        for (; battles > 0; --battles) {
            TestBattle battle(true);
            Servers->Realm->Villages->Book({VillageSession().AccountID, battle.End});
        }
        PressAll();
    }
    /// The task line shows a reward.
    static void CloseTaskLine() {
        for (const auto& line : engine::Scene::FindAll<TaskLineBehaviour>())
            if (line->IsOfferingReward()) line->OnCloseButtonClick();
    }
    /// Fights a battle and returns to the village, as players do between lessons.
    void FightBetweenLessons() {
        if (IsLed() || Tutorial().MayBeginLesson()) return;
        StartAnew();
        PressAll();
    }
    /// Lessons only start when the player isn't busy.
    void WaitForPackage(int32_t package) {
        FightBetweenLessons();
        RunUntil([=] { return Lessons().CurrentPackageID() == package; });
        if (!IsLed()) GoOut();
        RunUntil([=] { return CloseTaskLine(), IsPlaying() || Lessons().CurrentPackageID() != package; });
    }
    /// Plays the package to its end. After each screen, the client and the host must agree.
    void FollowPackage(int32_t package) {
        WaitForPackage(package);
        Subscriptions refusals;
        refusals.Add(Tutorial().InputLocker().EventRefused, [] {
            EXPECT_FALSE(Arrow()) << "He has pressed what he was led to, and hears that it is too early";
        });
        const auto plays = [=] { return IsLed() && Lessons().CurrentPackageID() == package; }; // or a later one
        while (plays() && !HasFailure()) {
            const int32_t screen = Lessons().CurrentScreenID();
            SCOPED_TRACE(base::Format("{0}_{1}", package, screen));
            try {
                FollowUntil(
                    [=, this] {
                        if (Seen() == "GlyphSlotGenerated") PressNext(); // a new level may be announced in between
                        return !plays() || Lessons().CurrentScreenID() != screen;
                    },
                    400);
            } catch (const std::exception& error) {
                std::string open;
                for (const auto& step : engine::Scene::FindAll<TutorialAction>())
                    if (step->IsShown()) open += " " + step->Name();
                FAIL() << error.what() << " The lesson waits for" << open;
            }
            ExpectEqualVillages();
        }
        EXPECT_TRUE(IsLed() || !Tutorial().InputLocker().IsLocked());
        if (Lessons().CurrentPackageID() == package && !HasFailure()) FollowPackage(package); // it has several lessons
    }
    /// Changes the village on the host, before the player logs in again.
    void ChangeAtHost(const std::function<void(VillageController&)>& change) {
        Servers->Realm->Villages->In(VillageSession().AccountID,
                                     [&](StandIn::HostVillage& village) { change(*village.VillageController); });
        StartAnew();
        PressAll();
    }
    /// An arrow points at the reward that starts the package.
    void GoToPackage(int32_t package) {
        FightBetweenLessons();
        GoOut();
        FollowUntil(
            [&] {
                if (UIMessageBoard::Instance().CurrentMessage()) PressAll(); // the reward of the task
                return Lessons().CurrentPackageID() == package;
            },
            300);
    }
    /// Enters the building that the lesson mentions through its sign, instead of pressing "Continue".
    void EnterBySign(const std::string& sign, VillageBuildingType building) {
        FightBetweenLessons();
        GoOut();
        RunUntil([] { return CloseTaskLine(), IsPlaying(); });
        Press(KeyWatch::Find<TutorialClickTarget>(sign).GetObject());
        RunUntil([=] { return BuildingPanel::IsIn(building); });
    }
    void PressInLesson(const std::string& path) {
        const auto widget = Tutorial().CurrentScreen()->GetObject().Find(path);
        const Vector3f at = TutorialScreenPlayer::ComicsCamera().WorldToScreen(widget->Position());
        engine::Input::Current().Report(engine::FingerDown{1, {at.X, at.Y}});
        Play(0.1);
        engine::Input::Current().Report(engine::FingerUp{1});
        Play(0.1);
    }
    static bool IsSignOpen(VillageBuildingType building) {
        auto& outside = dynamic_cast<MainVillagePanel&>(*UIManager::UIVillageFrontend.Instance()->CurrentPanel());
        return outside.GetBuildingBubble(building)->TutorialDisableBuildingBehaviour->IsTutorialConditionsComplete();
    }
    void Hire(int32_t count) {
        GoOut();
        while (count-- > 0) {
            const int32_t heroes = Village().Arsenal().TotalCharactersCount();
            Deeds::BuyCharacter({.CharacterType = CharacterType::Swordsman,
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
    static auto ForgedItem() {
        const auto& all = *Village().InventoryEquip;
        for (const auto& [id, item] : all.EquipmentItems())
            if (!all.IsDefaultItem(id)) return item;
        return base::Ref<ZR_Core::EquipmentItemDesc>();
    }
    void GoToHall() {
        FightBetweenLessons();
        FollowUntil([] { return Lessons().CurrentPackageID() == 21; }, 300);
    }
    /// Players who have done everything that the lessons teach must not see them again, whatever the host has stored.
    void ExpectNoLessonAgain() {
        ChangeAtHost([](VillageController& village) {
            village.AddPlayerStatistics(ZR_Core::StatisticsActionType::TotalRaids, 1);
            for (const auto& hero : village.Arsenal().Characters().Values())
                while (hero->CanIncreaseParamsCount > 0) village.Arsenal().IncreaseLevel(hero->DBID);
            using Screens = BXDictionary<int32_t, TutorialDataDesc>;
            for (auto& [id, lesson] : const_cast<Screens&>(village.Session.TutorialController->TutorialData()))
                if (id != 12 && id != 19) lesson.CurrentScreenID = 1;
        });
        const auto expectEnd = [this](std::initializer_list<int32_t> packages) {
            RunUntil([&] {
                EXPECT_FALSE(IsPlaying()) << Lessons().CurrentPackageID() << "_" << Lessons().CurrentScreenID();
                return HasFailure() || std::ranges::all_of(packages, [](int32_t package) {
                           return Lessons().IsTutorialFinished(package, false);
                       });
            });
        };
        expectEnd({5, 27, 30});
        PressAll();
        BuildingPanel::Enter(VillageBuildingType::GreatHall, nullptr);
        expectEnd({21});
    }
};

struct LessonsAtHomeTest : LessonsAtHome, testing::WithParamInterface<CursorController::InputType> {
    LessonsAtHomeTest() : LessonsAtHome(GetParam(), true) {}
};
INSTANTIATE_TEST_SUITE_P(With, LessonsAtHomeTest, testing::ValuesIn(base::EnumValues<CursorController::InputType>()),
                         [](const auto& device) { return std::string(base::EnumName(device.param)); });

TEST_P(LessonsAtHomeTest, LeadFromTheFirstBattleThroughAllBuildings) {
    Game->Start();
    Enter();
    RunUntil([] { return bool(Tutorial().CurrentScreen()); }, 30'000, 0.004);
    FollowUntil([] { return HasVillage() && Lessons().IsFirstTutorialFinished(); }, 8000);
    GoOut();
    const auto heroes = CountOwnHeroes();
    GoToHall();
    FollowPackage(21);
    EXPECT_EQ(CountOwnHeroes(), heroes + 1);
    if (HasFailure()) return;
    Win(1);
    GoToPackage(27);
    FollowPackage(27);
    if (HasFailure()) return;
    ASSERT_TRUE(ForgedItem());
    EXPECT_EQ(Village().Knorr().MaterialsSackCount(), 2);
    const auto& challenges = *VillageSession().ChallengeController;
    EXPECT_TRUE(challenges.Challenges().Keys().Exists(
        [&](int32_t id) { return challenges.CanJoin(id) == ChallengeJoiningResult::Success; }));
    Win(1);
    Deeds::TakeTaskReward(2);
    FollowPackage(5);
    if (HasFailure()) return;
    EXPECT_TRUE(Village().InventoryEquip->LocketGlyphs()[0]);
    EXPECT_TRUE(ForgedItem()->HasAnyGlyph());
    Deeds::TakeTaskReward(5);
    FollowPackage(30);
    EXPECT_TRUE(PlayersClans().InClan());
}

ENUM(Ends, int32_t, TheGame, TheServers, Both)

/// The game is interrupted in the middle of a lesson. Everything that the player has done must exist exactly once, and
/// the lesson must continue. KILLS=1000 in the environment does this after every press in all buildings, which takes
/// minutes.
struct LessonsCutOffTest : TempFolder, LessonsAtHome, testing::WithParamInterface<Ends> {
    LessonsCutOffTest() : LessonsAtHome(Device::Touch, false, *this / "servers.db") {}

    void StartServersAgain() {
        StartServers({.Content = "content", .TeachesNewcomers = true, .File = *this / "servers.db"});
    }
    /// Continues until a board reports the lost connection, and presses its button.
    void GoOnAlone() {
        StopServersBeneathHim();
        FollowUntil([] { return Seen() == "Disconnected"; }, 400);
        StartServersAgain();
        Settle();
        PressNext();
        RunUntil([] { return !QualityManager::Inited(); }, 30'000, 0.004);
    }
    void CutOff() {
        GetParam() == Ends::TheServers ? GoOnAlone() : End();
        if (GetParam() == Ends::Both) {
            StopServers();
            StartServersAgain();
        }
        GoHome();
        PressAll();
    }
    void FollowArrows(int presses) {
        for (int patience = 400; presses > 0 && IsLed() && patience > 0; --patience, Step()) {
            const auto arrow = UIManager::IsUIBlock() ? engine::Handle<PointsHere>() : Arrow();
            if (!arrow) continue;
            Follow(*arrow);
            --presses;
        }
    }
    void FollowWithBreaks(int32_t package) {
        for (int presses = 1; Lessons().CurrentPackageID() == package && KillsLeft-- > 0; ++presses) {
            WaitForPackage(package);
            SCOPED_TRACE(base::Format("{0}_{1} after {2} presses", package, Lessons().CurrentScreenID(), presses));
            FollowArrows(presses);
            CutOff();
            if (package == 21 && Lessons().CurrentPackageID() == -1 && !Lessons().IsGreatHallCompleted()) GoToHall();
            ExpectEqualVillages();
            if (HasFailure()) return;
        }
        if (Lessons().CurrentPackageID() == package) FollowPackage(package);
        PressAll();
    }

    int KillsLeft = Wish("KILLS", 1);
};
INSTANTIATE_TEST_SUITE_P(With, LessonsCutOffTest, testing::ValuesIn(base::EnumValues<Ends>()),
                         [](const auto& ends) { return std::string(base::EnumName(ends.param)); });

TEST_P(LessonsCutOffTest, GoOn) {
    ComeHome();
    const auto heroes = CountOwnHeroes();
    GoToHall();
    FollowWithBreaks(21);
    EXPECT_TRUE(Lessons().IsGreatHallCompleted());
    EXPECT_EQ(CountOwnHeroes(), heroes + 1);
    if (KillsLeft <= 0 || HasFailure()) return;
    Win(1);
    Deeds::TakeTaskReward(1);
    FollowWithBreaks(27);
    Win(1);
    Deeds::TakeTaskReward(2);
    FollowWithBreaks(5);
    Deeds::TakeTaskReward(5);
    FollowWithBreaks(30);
    for (const int32_t package : {5, 21, 27, 30}) EXPECT_TRUE(Lessons().IsTutorialFinished(package, false)) << package;
}

/// First the hero whose dice were thrown is dismissed, and then all heroes who could use the forged item.
TEST_F(LessonsAtHome, GoOnWithoutWhoWasDismissed) {
    const auto dismiss = [this](const std::function<bool(const ZR_Core::CharacterDesc&)>& isMeant) {
        ChangeAtHost([&](VillageController& village) {
            for (const auto& hero : village.Arsenal().Characters().Values())
                if (isMeant(*hero)) village.Arsenal().RemoveCharacter(hero->DBID);
        });
    };
    const auto followUntilScreen = [this](int32_t screen) {
        FollowUntil([=] { return Lessons().CurrentScreenID() == screen; }, 400);
    };
    ComeHome();
    GoToHall();
    followUntilScreen(2);
    dismiss([](const auto& hero) { return hero.IsDicesThrown(); });
    if (Lessons().CurrentPackageID() == -1) GoToHall();
    FollowPackage(21);
    Win(1);
    Deeds::TakeTaskReward(1);
    WaitForPackage(27);
    followUntilScreen(3);
    dismiss([](const auto& hero) { return hero.Type == CharacterViewType::Swordsman; });
    RunUntil([] { return !IsLed(); });
    EXPECT_TRUE(Lessons().IsTutorialFinished(27, false));
}

struct LessonsByKeys : LessonsAtHome {
    LessonsByKeys() : LessonsAtHome(Device::MouseKeyboard) {}
};
TEST_F(LessonsByKeys, LeaveItToHimWhomHeHires) {
    ComeHome();
    const auto heroes = CountOwnHeroes();
    GoToHall();
    const auto row = [] { return dynamic_cast<CharactersPanel*>(SubpanelsContainer::Current()->CurrentPanel().Get()); };
    FollowUntil([] { return Lessons().CurrentScreenID() == 3 && !IsLed(); }, 400);
    WaitForPackage(21);
    FollowUntil(row, 400);
    Play(2);
    const auto chosen = [&] { return row()->GetObject().Find("window/about/title/text")->Get<ZRText>()->Text(); };
    for (const auto& item : row()->GetObject().GetAllBelow<CharacterItem>()) {
        if (item->CharacterType() != CharacterType::Axefighter) continue;
        const Vector3f chest = item->GetObject().Position() + Vector3f(0, 1, 0);
        const Vector3f at = row()->GetObject().GetBelow<Stage>()->Camera()->WorldToScreen(chest);
        auto& input = engine::Input::Current();
        input.Report(engine::MouseMove{{at.X, at.Y}, {}});
        Play(0.1);
        for (const bool isDown : {true, false}) {
            input.Report(engine::MouseClick{engine::MouseButton::Left, isDown});
            Play(0.1);
        }
    }
    Play(1);
    EXPECT_EQ(chosen(), TextProvider::GetCharacterName(CharacterType::Axefighter));
    EXPECT_TRUE(IsLed());
    for (const bool isDown : {true, false}) {
        engine::Input::Current().Report(engine::KeyChange{engine::Key::Escape, isDown});
        Play(0.1);
    }
    RunUntil([] { return !IsLed(); });
    EXPECT_TRUE(Lessons().IsGreatHallCompleted());
    EXPECT_EQ(CountOwnHeroes(), heroes);
}

struct LessonsByGamepad : LessonsAtHome {
    LessonsByGamepad() : LessonsAtHome(Device::Gamepad) {}
};
TEST_F(LessonsByGamepad, HoldNobodyInTheGame) {
    ComeHome();
    GoToHall();
    RunUntil([] { return Arrow() && !UIManager::IsUIBlock(); });
    Play(1);
    for (const float held : {1.f, 0.f}) {
        engine::Input::Current().Report(engine::PadChange{engine::PadPart::Start, held});
        Play(0.1);
    }
    Settle();
    EXPECT_EQ(Seen(), "QuitGame");
}

/// With another order of tasks, a full ship whose heroes have no level left to gain, no money, and a glyph that the
/// player already owns.
TEST_F(LessonsAtHome, EndWellOnOtherRoads) {
    ComeHome();
    Win(1);
    Deeds::TakeTaskReward(1);
    WaitForPackage(27);
    ChangeAtHost([](VillageController& village) {
        village.ChangeResourceCount(ResourceType::Silver, -village.Silver(), ResourceChangeReason::Tutorial);
    });
    EnterBySign("sign_smithy", VillageBuildingType::Smithy);
    FollowPackage(27);
    if (HasFailure()) return;
    ChangeAtHost([](VillageController& village) { // and leaves the great hall before its lesson
        for (const auto& hero : village.Arsenal().Characters().Values())
            while (hero->CanIncreaseParamsCount > 0) village.Arsenal().IncreaseLevel(hero->DBID);
    });
    Deeds::TakeTaskReward(5);
    EnterBySign("sign_clan_hall", VillageBuildingType::ClanHall);
    FollowPackage(30);
    if (HasFailure()) return;
    FightBetweenLessons();
    GoOut();
    const Arsenal& heroes = Village().Arsenal();
    const RaidController& raids = *VillageSession().RaidController;
    EXPECT_GT(raids.GetPlayerChanceToWin(raids.ProgressDesc.RaidProgressDescs[0].DescID), 0.25f);
    Hire(heroes.DrakkarCharacterSlotsCount() - heroes.DrakkarCharactersCount());
    const int32_t count = heroes.TotalCharactersCount();
    GoToHall();
    FollowPackage(21);
    EXPECT_EQ(heroes.TotalCharactersCount(), count) << "there is no room for more";
    ChangeAtHost([](VillageController& village) { // not the ones that the shrine shows first
        for (const GlyphActivity activity : {GlyphActivity::Active, GlyphActivity::Passive})
            village.InventoryJunk->AddGlyphs(Balance().GlyphTypes[activity][1], 1);
    });
    Win(1);
    Deeds::TakeTaskReward(2);
    EnterBySign("sign_shrine", VillageBuildingType::Shrine);
    const auto effects = [] { return engine::Scene::FindAll<ZR_Client::UI::Village::ShrineEnchantOptionSlot>(); };
    FollowUntil([&] { return !effects().empty(); }, 400);
    const CharacterEffectType chosen = effects()[1]->Option()->GlyphType; // not the one with the arrow
    Press(effects()[1]->GetObject());
    FollowPackage(5);
    EXPECT_EQ(Village().InventoryEquip->LocketGlyphs()[0]->BalanceID(), Balance().GlyphTypes[GlyphActivity::Active][1]);
    EXPECT_EQ(ForgedItem()->GlyphSlots[0]->GlyphType, chosen);
    ExpectNoLessonAgain();
}

/// The player has a page open, then searches for a battle, and then wants to do something else first.
TEST_F(LessonsAtHome, WaitUntilHeHasTimeForThem) {
    ComeHome();
    const auto& blocked = JoystickInputController::Instance().Navigation()->BlockedJoystickButtons;
    Win(2);
    SubpanelsContainer::Open(PanelType::DailyTasksPanel);
    RunUntil([] { return Seen() == "DailyTasksPanel"; });
    std::vector<VillageBuildingType> told;
    Subscriptions popups;
    popups.Add(PlayersPopups().EventContinueProcessRegistered, [&](const auto& popup) {
        if (popup->Type == CompleteProcessPopupType::BuildingOpened) told.push_back(*popup->BuildingType);
    });
    for (const int32_t task : {1, 2}) {
        Deeds::TakeTaskReward(task);
        Play(2);
    }
    EXPECT_THAT(told, testing::ElementsAre(VillageBuildingType::Shrine)) << "the smithy's lesson comes next";
    EXPECT_FALSE(IsLed());
    EXPECT_THAT(blocked, testing::IsEmpty()) << "keys lead back as always";
    for (const auto building : {VillageBuildingType::Smithy, VillageBuildingType::Shrine})
        EXPECT_TRUE(IsSignOpen(building)) << base::EnumText(building);
    auto& search = MultiPlayerManager::Instance().BattleSearch(); // which finds nothing here
    search.StartFindBattle({ArenaType::Trollheim}, BattleMode::Rating);
    SubpanelsContainer::Current()->HideAllPanels();
    RunUntil([&] { return IsLed() || !search.IsSearchingForBattle(); });
    EXPECT_FALSE(IsLed());
    WaitForPackage(27);
    EXPECT_THAT(blocked, testing::SizeIs(2));
    PressInLesson("welcome/word/bubble/later");
    Play(2);
    EXPECT_FALSE(IsLed());
    Tutorial().PlayTutorialInVillage(); // returns from training without a new login
    EXPECT_TRUE(Tutorial().MayBeginLesson());
    WaitForPackage(27);
    PressInLesson("welcome/word/bubble/later");
    Play(2);
    EXPECT_FALSE(IsLed());
    EXPECT_THAT(blocked, testing::IsEmpty());
    EXPECT_FALSE(Tutorial().InputLocker().IsLocked());
    GoToHall(); // the hall's lesson needn't wait
    FollowPackage(21);
    WaitForPackage(27);
    EXPECT_EQ(Lessons().CurrentPackageID(), 27);
}

TEST_F(LessonsAtHome, OpenBuildingsThatAreClosedUntilThen) {
    ComeHome();
    const auto tapSign = [](VillageBuildingType building) {
        auto& outside = dynamic_cast<MainVillagePanel&>(*UIManager::UIVillageFrontend.Instance()->CurrentPanel());
        dynamic_cast<MainVillagePanel::Bubble&>(*outside.GetBuildingBubble(building)).OnClick();
    };
    for (const auto& [building, access] : Balance().VillageBuildingAccess) {
        tapSign(building);
        RunUntil([] { return Seen() == "BuildingUnavailable"; });
        PressAll();
    }
    Win(1);
    EXPECT_TRUE(HasSacks(Village().Videzevud().AllChests()[0]))
        << "his first chest, whatever he does before he opens it";
    Deeds::TakeTaskReward(1);
    GoOut();
    RunUntil([] { return IsPlaying(); }); // before the next reward is offered
    EXPECT_EQ(Lessons().CurrentPackageID(), 27);
    tapSign(VillageBuildingType::Smithy);
    RunUntil([] { return BuildingPanel::IsIn(VillageBuildingType::Smithy); });
}

}
