#include "screens/AllPages.h"

namespace {

/// A player whose village closes while a screen is open: the connection is lost, another device logs in, or a battle
/// starts.
struct VillageEndsTest : AllPages {
    void EndVillage() {
        Errors.clear(); // the panel of the battle queue reports that there is no battle
        Await(UIManager::Instance().HideVillageFrontendAsync());
        RunWithHost(3); // late events must find no subscribers
        EXPECT_THAT(Errors, testing::IsEmpty());
        UIManager::UIVillageFrontend.Create(UIManager::Instance().UICamera());
        UIManager::SubpanelsContainer.Create(UIManager::Instance().UICamera());
        WaitForScreens();
    }
};

TEST_F(VillageEndsTest, WithAnyPageOpen) {
    VisitScreens([this] { EndVillage(); });
    VisitSocialScreens([this] { EndVillage(); });
}

TEST_F(VillageEndsTest, WithAnyBoardOpen) {
    Open("templates/scripts/ui/panels/UIVillageFrontend/MainVillagePanel");
    VisitBoards([this] {
        EndVillage();
        Boards().UnloadInactivePanels();
    });
}

}
