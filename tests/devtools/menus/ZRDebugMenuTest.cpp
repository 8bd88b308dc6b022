/*
 * Drives the developers' menu in a running game, in a battle, in the village and before the login.
 * Some tests click at screen positions, but most call OnAction on the rows directly and walk
 * through the submenus. Rows that are meant to break the game are left out by SkippedNames, and
 * many of them are pressed in child processes instead. Tests first wait with RunUntil or
 * WaitUntilLoaded, because the rows depend on what the game shows at that moment.
 */
#include "devtools/menus/ZRDebugMenu.h"

#include "app/loading/SceneTypeUtils.h"
#include "client/battle/WholeBattle.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "engine/input/Input.h"
#include "game/data/kinds/Arenas.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/diagnostics/IDeveloperMenu.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/BattleContainers.h"

#include <signal.h>
#include <sys/resource.h>

namespace {

using BX::Core::Engine::DebugMenuItem;
using BX::Core::Engine::LabelItem;
using testing::ElementsAre;
using testing::IsEmpty;

struct ZRDebugMenuTest : WholeBattle {
    ZRDebugMenuTest() { WaitUntilLoaded(); }
    static ZRDebugMenu& Menu() { return ZRDebugMenu::Instance(); }

    void Click(float x, float y) {
        // Callers count y from the top, while the input counts it from the bottom of a screen 720
        // high: a y of 85 is reported as 635.
        engine::Input::Current().Report(engine::MouseMove{{x, 720 - y}, {}});
        for (const bool isDown : {true, false}) {
            engine::Input::Current().Report(engine::MouseClick{engine::MouseButton::Left, isDown});
            // Press and release each get a step of their own, so the game sees the button down
            // before it is up again.
            Step();
        }
    }
    std::vector<std::string> GetRowNames() const {
        std::vector<std::string> names;
        for (const auto& row : Menu().CurrentMenu().Elements) names.push_back(row->Name);
        return names;
    }
};

TEST_F(ZRDebugMenuTest, OpensInACornerForDevelopersOnly) {
    Click(3, 3);
    EXPECT_FALSE(Menu().IsOpen()) << "players can't open the menu";
    // The login tells the menu whether the account is a developer's. Only then may the same click
    // open it.
    CallIfRegistered(&IDeveloperMenu::OnLogin, true);
    Step();
    Click(3, 3);
    EXPECT_TRUE(Menu().IsOpen());
    EXPECT_THAT(GetRowNames(), ElementsAre("Change Server...", "Battle...", "Village...", "Misc...", "Exit"));
    EXPECT_TRUE(ZRDebugMenu::IsPositionOverMenu({100, 100}));
    EXPECT_FALSE(ZRDebugMenu::IsPositionOverMenu({700, 100}));
    Click(100, 85); // the second row
    EXPECT_THAT(GetRowNames(), testing::Contains("Camera Menu..."));
    Click(100, 45);
    EXPECT_THAT(GetRowNames(), testing::Contains("Exit")) << "the first row leads back to the main menu";
    // A second click in the corner closes the menu, after which it no longer covers any position.
    Click(3, 3);
    EXPECT_FALSE(ZRDebugMenu::IsPositionOverMenu({100, 100}));
    CallIfRegistered(&IDeveloperMenu::OnLogin, false);
    EXPECT_FALSE(Menu().IsOn()) << "the next account isn't a developer's";
}

/// Parts of the names of rows that leave the battle or the village, or break the game or slow it down on purpose.
constexpr const char* SkippedNames[] = {"Exit",
                                        "Crash!",
                                        "Do Infinite Cycle!",
                                        "DeInit ",
                                        "Load Empty Scene",
                                        "Load EmptyScene",
                                        "LoadEmptyScene",
                                        "Free Manual StreamingManager",
                                        "NeedClearByStaticAnalizer",
                                        "Destroy RootSceneObjects",
                                        "SingletonFreeInstance all",
                                        "Reconnect",
                                        "Disconnect",
                                        "Clear Profile!",
                                        "Change Server.../Change Server.../",
                                        "Single session",
                                        "Set diffuse",
                                        "Set opaque",
                                        "Lock Finish Tutorial Screen!",
                                        "from AuthScreen",
                                        "FrameRate"};

/// Returns which objects and components are active, by their IDs.
std::vector<std::pair<int32_t, bool>> GetActiveStates() {
    std::vector<std::pair<int32_t, bool>> all;
    // A std::function, because the lambda has to call itself for the children.
    const std::function<void(const engine::SceneObject&)> visit = [&](const engine::SceneObject& object) {
        all.emplace_back(object.Id(), object.IsActive());
        for (const auto& component : object.Components()) all.emplace_back(component->Id(), component->IsOn());
        for (int32_t i = 0; i < object.ChildCount(); i++) visit(object.Child(i));
    };
    for (const auto& root : engine::Scene::Roots()) visit(*root);
    // Press searches the result with binary_search, which needs it sorted.
    std::ranges::sort(all);
    return all;
}

struct MenuRowsTest : WholeBattle {
    static bool IsSwitch(const std::string& name) {
        // This row has a state in its name, but a second press doesn't undo the first, so it must
        // not count as a switch.
        return name != "Console Inited False" && // creates the console for good
               std::ranges::any_of(std::array{"On\\Off", "on/off", "ON|OFF", "start/pause", "True", "False", "abled",
                                              "isible", " ON", " OFF"},
                                   [&](const char* part) { return name.find(part) != name.npos; });
    }
    static std::string NameOf(const DebugMenuItem& row) {
        // A name that shows a state is built anew for each call, so it can differ before and after
        // a press.
        return row.DynamicNameGetter ? row.DynamicNameGetter() : row.Name;
    }
    /// The second press of a switch must undo the first one.
    void Press(DebugMenuItem& row, const std::string& name) {
        const std::string before = NameOf(row);
        // Labels may contain words such as "True" as well, but they only show a value. The name is
        // read before the press, since pressing may change it.
        const bool isSwitch = IsSwitch(before) && !dynamic_cast<LabelItem*>(&row);
        const auto statesBefore = isSwitch ? GetActiveStates() : std::vector<std::pair<int32_t, bool>>();
        try {
            row.OnAction();
            if (isSwitch) row.OnAction();
        } catch (const base::InvalidOperationException&) {
            // The row reports that the object to change doesn't exist here.
        } catch (const std::exception& error) {
            // Collected instead of thrown, so that one run names all the rows that fail.
            FailedItems.push_back(name + ": " + error.what());
        }
        if (isSwitch) {
            EXPECT_EQ(NameOf(row), before) << name;
            const auto statesAfter = GetActiveStates();
            // Looks for the same ID with the opposite state. If object 12 was active and (12,
            // false) is found now, the switch left it changed. Objects that were created or
            // destroyed in between are ignored.
            for (const auto& [id, isOn] : statesBefore)
                if (std::ranges::binary_search(statesAfter, std::pair(id, !isOn)))
                    FailedItems.push_back(name + " isn't undone by the second press");
        }
        // Lets the game run one step with the effect of this row before the next one is pressed.
        Step();
    }
    void PressAll(const BXList<base::Ref<DebugMenuItem>>& rows, const std::string& path = "") {
        // Iterates over a copy, since an action may change the list that its row belongs to.
        for (const auto& row : BXList(rows)) {
            if (row->Validator && !row->Validator()) continue;
            // The path names the submenus too, so an entry of SkippedNames can match a row by its
            // place, and skipping a submenu skips all its rows.
            const std::string name = path + "/" + NameOf(*row);
            if (std::ranges::any_of(SkippedNames, [&](const char* part) { return name.find(part) != name.npos; }))
                continue;
            Press(*row, name);
            // Follows the press, so the rows are read as the opened submenu has them. The pointer
            // is null for a row that isn't a submenu.
            if (const auto* const menu = dynamic_cast<DebugSubMenu*>(row.Get())) PressAll(menu->Elements, name);
        }
    }
    // Opening a submenu changes the current menu, so the main rows are copied before the first
    // press.
    void PressAll() { PressAll(BXList(ZRDebugMenu::Instance().CurrentMenu().Elements)); }

    std::vector<std::string> FailedItems;
};

TEST_F(MenuRowsTest, WorkInABattle) {
    WaitUntilLoaded();
    PressAll();
    EXPECT_THAT(FailedItems, IsEmpty());
    // Gives delayed effects of the rows time to show up as errors.
    for (int32_t i = 0; i < 50; i++) Step();
    EXPECT_TRUE(ZRDebugMenu::InBattleValidator());
}

TEST_F(MenuRowsTest, WorkInTheVillage) {
    Village.StartsBattles = false;
    // Stops the test if the village never appears, as the rows would then be pressed in the wrong
    // state.
    ASSERT_TRUE(RunUntil(60, IsVillageShown));
    PressAll();
    // A menu that the game doesn't show.
    const auto heroes = base::Make<DebugSubMenu>(ZRDebugMenu::Instance().CurrentMenu().Parent);
    ZRDebugMenu::AddCharactersMenu(*heroes);
    PressAll(heroes->Elements);
    EXPECT_THAT(FailedItems, IsEmpty());
    Errors.clear(); // some rows send requests to servers that don't exist
    ZRApplication::BeginRestart();
    // Waits for the old village to disappear. Without this the next wait would succeed at once,
    // before the restart had happened.
    RunUntil(10, [] { return !IsVillageShown(); });
    EXPECT_TRUE(RunUntil(60, IsVillageShown)) << "the game can still restart";
}

/// The first press is on the button in the corner of the screen, which this test leaves out. The others are on rows.
TEST_F(MenuRowsTest, FourPressesLeadIntoAnyArena) {
    Village.StartsBattles = false;
    const auto press = [](const std::string& name) {
        // The current menu is read anew on each call, because the previous press may have opened a
        // submenu. The name must match a row exactly.
        const auto& rows = ZRDebugMenu::Instance().CurrentMenu().Elements;
        (*rows.Find([&](const auto& row) { return row->Name == name; }))->OnAction();
    };
    for (const ArenaType arena : base::EnumValues<ArenaType>()) {
        // Each round needs the village again, to which the restart at the end of the previous
        // round leads back.
        ASSERT_TRUE(RunUntil(60, IsVillageShown));
        press("Village...");
        press("Battle Start...");
        if (SceneTypeUtils::IsDevelopmentScene(SceneTypeUtils::ToSceneType(arena))) {
            // The build doesn't contain this arena.
            EXPECT_THROW(press("Single session - " + base::EnumText(arena)), base::InvalidOperationException);
            // Leaves the two submenus opened above, so that the next round finds "Village..." in
            // the main menu.
            for (int32_t i = 0; i < 2; i++) ZRDebugMenu::Instance().PopMenu();
            continue;
        }
        press("Single session - " + base::EnumText(arena));
        EXPECT_TRUE(RunUntil(60, &ZRDebugMenu::InBattleValidator)) << base::EnumText(arena);
        EXPECT_THAT(Errors, IsEmpty());
        ZRApplication::BeginRestart();
        // The battle must be gone before the next round waits for the village.
        RunUntil(10, [] { return !ZRDebugMenu::InBattleValidator(); });
    }
}

TEST_F(MenuRowsTest, TheDebugPanelStaysWhereItWasDragged) {
    Village.StartsBattles = false;
    const auto press = [](const std::string& name) {
        // Compares only the start of the displayed name, so the rest of it may change with the
        // state.
        const auto& rows = ZRDebugMenu::Instance().CurrentMenu().Elements;
        (*rows.Find([&](const auto& row) { return NameOf(*row).starts_with(name); }))->OnAction();
    };
    // Used before and after the restart, which closes the panel along with the rest of the game.
    // ASSERT_TRUE is allowed here because the lambda returns nothing.
    const auto showPanel = [&] {
        ASSERT_TRUE(RunUntil(60, IsVillageShown));
        press("Misc");
        press("Debug Panel");
        Step();
    };
    const auto getPosition = [] {
        const Panel& panel = *UIManager::UIDebug.Instance()->CurrentPanel();
        // Converted to screen coordinates, the unit in which the finger positions are given.
        return panel.Camera()->WorldToScreen(panel.GetObject().Find("info")->Position());
    };
    showPanel();
    const Vector3f start = getPosition();
    // Switches dragging on. The same row is pressed again after the drag to switch it off.
    press("GUI Drag");
    engine::Input& devices = engine::Input::Current();
    // The finger goes down 50 to the left of the "info" object. The number 7 identifies the same
    // finger in all three reports.
    devices.Report(engine::FingerDown{7, {start.X - 50, start.Y}});
    Step();
    // From -50 to -350 is a move of -300 in X, and Y grows by 200. These are the offsets checked
    // at the end.
    devices.Report(engine::FingerMove{7, {start.X - 350, start.Y + 200}});
    Step();
    devices.Report(engine::FingerUp{7});
    press("GUI Drag");
    // After the restart the panel is opened anew, so its position can be right only if it was kept
    // outside the panel.
    ZRApplication::BeginRestart();
    RunUntil(10, [] { return !IsVillageShown(); });
    showPanel();
    EXPECT_NEAR(getPosition().X, start.X - 300, 2);
    EXPECT_NEAR(getPosition().Y, start.Y + 200, 2);
}

TEST_F(MenuRowsTest, WorkBeforeTheLogin) {
    // Replaces the login by a function that does nothing, so the game stays in the state before
    // it.
    ZR_Client::ClientWorkflow::LogIn = [](auto&) {};
    ASSERT_TRUE(RunUntil(60, [] { return ZRDebugMenu::TryInstance() && ZRApplication::Launched(); }));
    PressAll();
    // Exactly one row may fail. A second failure, or none at all, fails the test as well.
    EXPECT_THAT(FailedItems, ElementsAre(testing::HasSubstr("Lightmap Quality")))
        << "there is no scene with lightmaps yet";
    for (int32_t i = 0; i < 50; i++) Step();
}

/// While this object exists, no file can grow, as on a full disk.
struct FullDisk {
    FullDisk() {
        // By default this signal ends a process that writes beyond the limit. When it is ignored,
        // the write fails with an error that the game can handle.
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_previousLimit);
        // Only the soft limit becomes zero. The hard limit stays, because a process without
        // privileges couldn't raise it again in the destructor.
        const rlimit none{0, m_previousLimit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
    }
    // Restores the limit, which applies to the whole process. The signal stays ignored.
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &m_previousLimit); }

private:
    rlimit m_previousLimit{};
};

TEST_F(MenuRowsTest, WorkWithAFullDisk) {
    Village.StartsBattles = false;
    ASSERT_TRUE(RunUntil(60, IsVillageShown));
    {
        // The block limits how long the disk is full: the limit is lifted before the final check.
        const FullDisk disk;
        PressAll();
        for (int32_t i = 0; i < 50; i++) Step();
    }
    EXPECT_TRUE(IsVillageShown());
}

/// Presses rows that may end the game with an error, but mustn't crash the process. Each test presses its rows one
/// after another, in a process of its own.
struct BreakingRowsTest : MenuRowsTest, testing::WithParamInterface<std::vector<const char*>> {
    void PressNamed(const BXList<base::Ref<DebugMenuItem>>& rows, const std::string& name) {
        for (const auto& row : BXList(rows)) {
            // Unlike PressAll, this asks no validator and skips no names. A part of a name is
            // enough, so one entry can press several rows.
            if (NameOf(*row).find(name) != name.npos) row->OnAction();
            // Descends whether or not the submenu itself was pressed, so a row is found at any
            // depth.
            if (const auto* const menu = dynamic_cast<DebugSubMenu*>(row.Get())) PressNamed(menu->Elements, name);
        }
    }
    [[noreturn]] void PressAndExit() {
        // Ends the process by a signal after 30 seconds, so that a hang fails the test instead of
        // blocking it.
        alarm(30);
        try {
            for (const char* name : GetParam())
                PressNamed(BXList(ZRDebugMenu::Instance().CurrentMenu().Elements), name);
            // Some rows take effect only in later steps, so the game has to survive these too.
            for (int32_t i = 0; i < 40; i++) Step();
        } catch (const base::Exception& error) {
            std::fprintf(stderr, "%s\n", error.what());
        }
        // Leaves without running static destructors, which may depend on objects that the rows
        // have destroyed. Reaching this line is what gives the expected exit code 0.
        _exit(0);
    }
};

TEST_P(BreakingRowsTest, DoNotCrashTheProcess) {
    Village.StartsBattles = false;
    // This style starts the test again in a new process instead of only forking the current one,
    // which is unreliable with several threads. The child therefore repeats the steps above and
    // waits for its own village.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    ASSERT_TRUE(RunUntil(60, IsVillageShown));
    // The empty pattern matches any output, so only the exit code decides.
    EXPECT_EXIT(PressAndExit(), testing::ExitedWithCode(0), "");
}
// Each vector is one test. Its names are pressed in the given order, so "Collect" runs before the
// row that clears what was collected.
INSTANTIATE_TEST_SUITE_P(All, BreakingRowsTest,
                         testing::Values(std::vector{"Do Crash!"}, std::vector{"Do Memory Crash!"},
                                         std::vector{"Load Empty Scene"}, std::vector{"Load EmptyScene"},
                                         std::vector{"Collect", "NeedClearByStaticAnalizer"},
                                         std::vector{"Collect", "SingletonFreeInstance all"},
                                         std::vector{"Destroy RootSceneObjects"}, std::vector{"DeInit "},
                                         std::vector{"Free Manual"}, std::vector{"Set diffuse", "Set opaque"},
                                         std::vector{"Disconnect", "Clear Profile!"}, std::vector{"Reconnect"}));

TEST_F(WholeBattle, TheMenuListsRecordedBattles) {
    Village.StartsBattles = false;
    ASSERT_TRUE(RunUntil(60, IsVillageShown));
    // The submenu is opened after this, so it can list the one battle set here.
    PlayerSession().ReplayDescs = {{.BattleId = 7, .ArenaType = ArenaType::Paris}};
    const auto open = [](const DebugSubMenu& menu, const std::string& name) -> DebugSubMenu& {
        const auto row = *menu.Elements.Find([&](const auto& row) { return row->Name == name; });
        row->OnAction();
        // The cast to a reference throws if the row isn't a submenu. The result stays valid as
        // long as the menu's list holds the row.
        return dynamic_cast<DebugSubMenu&>(*row);
    };
    const DebugSubMenu& battles =
        open(open(ZRDebugMenu::Instance().CurrentMenu(), "Village..."), "Recorded Battles...");
    // The row at index 0 comes before the list, so one recorded battle makes two rows and is found
    // at index 1.
    ASSERT_EQ(battles.Elements.Count(), 2);
    EXPECT_THAT(battles.Elements[1]->Name, testing::StartsWith("7. Paris"));
    battles.Elements[1]->OnAction();
    EXPECT_TRUE(RunUntil(10, [] { return bool(UIMessageBoard::Instance().CurrentMessage()); }))
        << "a board must report that the recording can't be loaded without a host";
}

}
