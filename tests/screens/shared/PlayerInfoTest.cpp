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
    bool IsSeen(std::string_view name) const { return Screen->GetObject().FindBelow(name)->IsActiveInHierarchy(); }
    std::string TextOf(std::string_view name) const { return Get<ZRText>(name).Text(); }
};

TEST_F(PlayerInfoTest, TheHeaderTellsWhoThePlayerIs) {
    Show("", Widget("player_info", "village/player_info", {}));
    auto& info = Get<PlayerInfoBehaviour>("player_info");
    info.RefreshPlayerInfo();
    Tick();
    TakePicture("player_info");
    EXPECT_EQ(TextOf("name"), PlayersSession().PlayerName());
    EXPECT_EQ(TextOf("number"), std::to_string(Village().Level()));
    EXPECT_THAT(TextOf("title"), Not(IsEmpty()));

    Village().AddVIPPoints(1'000'000);
    EXPECT_TRUE(IsSeen("konung"));
    EXPECT_FALSE(IsSeen("points")) << "there is nothing higher";
    auto& settings = Profile::Instance().MiscSettings;
    settings.SetVillageTitleDisplayEnabled(false);
    EXPECT_THAT(TextOf("title"), IsEmpty());
    EXPECT_TRUE(IsSeen("karl"));
    settings.SetVillageTitleDisplayEnabled(true);

    Village().BattleGroupID = 5;
    PlayersSession().BattleGroup.AdminPlayerID = PlayersSession().PlayerDesc.AccountID;
    PlayersSession().EventChangeAdminBattleGroup.SafeInvoke(PlayersSession().BattleGroup);
    EXPECT_TRUE(IsSeen("admin"));
    EXPECT_FALSE(Get<ZRText>("name").IsOn());
    info.ShowContextMenu();
    Tick();
    TakePicture("player_menu");
    EXPECT_TRUE(Get<ContextMenuOpener>("player_info").IsMenuOpened());
}

TEST_F(PlayerInfoTest, ABadgeIsThereUntilThePlayerHasLooked) {
    auto& viewed = Profile::Instance().MiscSettings.ViewedNewsNotifications;
    viewed.Clear();
    const std::string widgets =
        Widget("options", "kit/button", {}) +
        Widget("new", "kit/badge", {},
               R"({ "type": "OneTimeNotification", "_type": "ChangeWarrior", "_control": "@options" })") +
        Widget("version", "kit/badge", {}, R"({ "type": "UpdateNotification", "_affectByAnyClick": true })") +
        Widget("arena", "kit/badge", {}, R"({ "type": "PlayArenaNotification", "_arenaType": "Nemeton" })");
    Show("", widgets);
    EXPECT_TRUE(IsSeen("new"));
    auto& version = Get<UpdateNotification>("version");
    version.UpdateSettings(OneTimeNotificationType::OptionsButtons, "none");
    EXPECT_FALSE(IsSeen("version"));
    version.UpdateSettings(OneTimeNotificationType::OptionsButtons, "");
    EXPECT_TRUE(IsSeen("version"));
    ScreenTest::Tap("options");
    ScreenTest::Tap("options");
    EXPECT_FALSE(IsSeen("new") || IsSeen("version"));
    EXPECT_THAT(viewed, testing::UnorderedElementsAre("ChangeWarrior", "OptionsButtons_"));
    EXPECT_EQ(IsSeen("arena"), Village().PlayerStatisticDesc.GetTotalBattlesAtArena(ArenaType::Nemeton) == 0);
}

}
