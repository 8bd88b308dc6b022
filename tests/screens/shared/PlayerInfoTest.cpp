#include "app/profile/Profile.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionTest.h"
#include "game/data/kinds/Arenas.h"
#include "screens/shared/Notifications.h"
#include "screens/shared/players/PlayerInfoBehaviour.h"

namespace {

using testing::IsEmpty;

struct PlayerInfoTest : VillageSessionTest {
    bool IsVisible(std::string_view name) const {
        return Screen->GetObject().FindInChildren(name)->IsActiveInHierarchy();
    }
    std::string TextOf(std::string_view name) const { return GetComponent<ZRText>(name).Text(); }
};

TEST_F(PlayerInfoTest, TheHeaderShowsThePlayer) {
    Show("", MakeWidget("player_info", "village/player_info", {}));
    auto& info = GetComponent<PlayerInfoBehaviour>("player_info");
    info.RefreshPlayerInfo();
    Tick();
    SavePicture("player_info");
    EXPECT_EQ(TextOf("name"), PlayerSession().PlayerName());
    EXPECT_EQ(TextOf("number"), std::to_string(Village().Level()));
    EXPECT_THAT(TextOf("title"), Not(IsEmpty()));

    Village().AddVIPPoints(1'000'000);
    EXPECT_TRUE(IsVisible("konung"));
    EXPECT_FALSE(IsVisible("points")) << "this is the highest title";
    auto& settings = Profile::Instance().MiscSettings;
    settings.SetVillageTitleDisplayEnabled(false);
    EXPECT_THAT(TextOf("title"), IsEmpty());
    EXPECT_TRUE(IsVisible("karl")) << "without titles, everybody has the emblem of the lowest one";
    settings.SetVillageTitleDisplayEnabled(true);

    Village().BattleGroupID = 5;
    PlayerSession().BattleGroup.AdminPlayerID = PlayerSession().PlayerDesc.AccountID;
    PlayerSession().EventChangeAdminBattleGroup.SafeInvoke(PlayerSession().BattleGroup);
    EXPECT_TRUE(IsVisible("admin"));
    EXPECT_FALSE(GetComponent<ZRText>("name").IsOn()) << "the group uses its space";
    info.ShowContextMenu();
    Tick();
    SavePicture("player_menu");
    const auto& menu = GetComponent<ContextMenuOpener>("player_info");
    EXPECT_TRUE(menu.IsMenuOpened());
    ScreenTest::Tap("button");
    EXPECT_FALSE(menu.IsMenuOpened());
}

TEST_F(PlayerInfoTest, ABadgeIsShownUntilThePlayerHasLooked) {
    auto& viewed = Profile::Instance().MiscSettings.ViewedNewsNotifications;
    viewed.Clear();
    const std::string widgets =
        MakeWidget("options", "kit/button", {}) +
        MakeWidget("new", "kit/badge", {},
                   R"({ "type": "OneTimeNotification", "_type": "ChangeWarrior", "_control": "@options" })") +
        MakeWidget("version", "kit/badge", {}, R"({ "type": "UpdateNotification", "_affectByAnyClick": true })") +
        MakeWidget("arena", "kit/badge", {}, R"({ "type": "PlayArenaNotification", "_arenaType": "Nemeton" })");
    Show("", widgets);
    EXPECT_TRUE(IsVisible("new"));
    auto& version = GetComponent<UpdateNotification>("version");
    version.UpdateSettings(OneTimeNotificationType::OptionsButtons, "none"); // new in another version of the game
    EXPECT_FALSE(IsVisible("version"));
    version.UpdateSettings(OneTimeNotificationType::OptionsButtons, ""); // new in any version
    EXPECT_TRUE(IsVisible("version"));
    ScreenTest::Tap("options");
    ScreenTest::Tap("options"); // must not store the badges again
    EXPECT_FALSE(IsVisible("new") || IsVisible("version"));
    EXPECT_THAT(viewed, testing::UnorderedElementsAre("ChangeWarrior", "OptionsButtons_"));
    EXPECT_TRUE(IsVisible("arena"));
    Village().PlayerStatisticDesc.UpdateStatisticByArenaType(/*isWon*/ false, ArenaType::Nemeton);
    GetComponent<ZR_Client::UI::PlayArenaNotification>("arena").TryShow();
    EXPECT_FALSE(IsVisible("arena"));
}

}
