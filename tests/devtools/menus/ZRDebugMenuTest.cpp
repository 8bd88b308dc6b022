#include "devtools/menus/ZRDebugMenu.h"

#include "client/battle/WholeBattle.h"
#include "client/village/VillageSessionClient.h"
#include "engine/input/Input.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/diagnostics/IDeveloperMenu.h"

namespace {

using BX::Core::Engine::DebugMenuItem;
using testing::ElementsAre;
using testing::IsEmpty;

struct ZRDebugMenuTest : WholeBattle {
    ZRDebugMenuTest() { WaitUntilLoaded(); }
    static ZRDebugMenu& Menu() { return ZRDebugMenu::Instance(); }

    void Click(float x, float y) {
        engine::Input::Current().Report(engine::MouseMove{{x, 720 - y}, {}});
        for (const bool isDown : {true, false}) {
            engine::Input::Current().Report(engine::MouseClick{engine::MouseButton::Left, isDown});
            Step();
        }
    }
    std::vector<std::string> Names() const {
        std::vector<std::string> names;
        for (const auto& row : Menu().Shown().Elements) names.push_back(row->Name);
        return names;
    }
    template <class F>
    static void ForEachRow(const BXList<base::Ref<DebugMenuItem>>& rows, const std::string& path, F action) {
        for (const auto& row : BXList(rows)) {
            if (row->Validator && !row->Validator()) continue;
            const std::string name = row->DynamicNameGetter ? row->DynamicNameGetter() : row->Name;
            const auto* const below = dynamic_cast<DebugSubMenu*>(row.Get());
            action(*row, path + "/" + name);
            if (below) ForEachRow(below->Elements, path + "/" + name, action);
        }
    }
};

TEST_F(ZRDebugMenuTest, OpensInACornerForDevelopersOnly) {
    Click(3, 3);
    EXPECT_FALSE(Menu().IsOpen()) << "players never see it";
    Ask(&IDeveloperMenu::OnLogin, true);
    Step();
    Click(3, 3);
    EXPECT_TRUE(Menu().IsOpen());
    EXPECT_THAT(Names(), ElementsAre("Change Server...", "Battle...", "Village...", "Misc...", "Exit"));
    EXPECT_TRUE(ZRDebugMenu::IsPositionOverMenu({100, 100}));
    EXPECT_FALSE(ZRDebugMenu::IsPositionOverMenu({700, 100}));
    Click(100, 85); // the second row
    EXPECT_THAT(Names(), testing::Contains("Camera Menu..."));
    Click(100, 45);
    EXPECT_THAT(Names(), testing::Contains("Exit")) << "and back";
    Click(3, 3);
    EXPECT_FALSE(ZRDebugMenu::IsPositionOverMenu({100, 100}));
    Ask(&IDeveloperMenu::OnLogin, false);
    EXPECT_FALSE(Menu().IsOn()) << "the next account in the same run";
}

/// What ends a game, or the program, has a game of its own.
TEST_F(ZRDebugMenuTest, EachRowWorksInABattleAndTakesItselfBack) {
    const std::vector<std::string> ending{"Exit",
                                          "Do Crash!",
                                          "Do Memory Crash!",
                                          "Do Infinite Cycle!",
                                          "DeInit ",
                                          "Load Empty Scene",
                                          "Load EmptyScene",
                                          "LoadEmptyScene",
                                          "NeedClearByStaticAnalizer",
                                          "Destroy RootSceneObjects",
                                          "SingletonFreeInstance all",
                                          "Reconnect",
                                          "Disconnect",
                                          "Clear Profile!",
                                          "Change Server.../Change Server.../",
                                          "Set diffuse",
                                          "Set opaque",
                                          "UIVillageFrontend",
                                          "from AuthScreen",
                                          "FrameRate"};
    std::vector<std::string> failed;
    const BXList<base::Ref<DebugMenuItem>> rows = Menu().Shown().Elements;
    for (int32_t round = 0; round < 2; round++)
        ForEachRow(rows, "", [&](DebugMenuItem& row, const std::string& name) {
            if (std::ranges::any_of(ending, [&](const auto& part) { return name.find(part) != std::string::npos; }))
                return;
            try {
                row.OnAction();
            } catch (const std::exception& error) {
                failed.push_back(name + ": " + error.what());
            }
            Step();
        });
    EXPECT_THAT(failed, IsEmpty());
    for (int32_t i = 0; i < 50; i++) Step();
}

TEST_F(WholeBattle, TheMenuListsRecordedBattles) {
    Village.WantsBattles = false;
    ASSERT_TRUE(RunUntil(60, IsHome));
    VillageSessionClient::Current()->ReplayDescs = {{.BattleId = 7, .ArenaType = ArenaType::Paris}};
    const auto open = [](const DebugSubMenu& menu, const std::string& name) -> DebugSubMenu& {
        const auto row = *menu.Elements.Find([&](const auto& row) { return row->Name == name; });
        row->OnAction();
        return dynamic_cast<DebugSubMenu&>(*row);
    };
    const DebugSubMenu& battles = open(open(ZRDebugMenu::Instance().Shown(), "Village..."), "Recorded Battles...");
    ASSERT_EQ(battles.Elements.Count(), 2);
    EXPECT_THAT(battles.Elements[1]->Name, testing::StartsWith("7. Paris"));
    battles.Elements[1]->OnAction();
    EXPECT_TRUE(RunUntil(10, [] { return bool(UIMessageBoard::Instance().CurrentMessage()); }))
        << "this village has no host to ask";
}

}
