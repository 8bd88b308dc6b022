#include "screens/AllPages.h"

namespace {

/// A player whose village goes with whatever he has open: the line is lost, another device takes over, or a battle
/// begins.
struct VillageEndsTest : AllPages {
    void EndVillage() {
        Errors.clear(); // of the queue, for which no battle was found
        Await(UIManager::Instance().HideVillageFrontendAsync());
        Run(3); // what comes late finds nobody
        EXPECT_THAT(Errors, testing::IsEmpty());
        UIManager::UIVillageFrontend.Create(UIManager::Instance().UICamera());
        UIManager::SubpanelsContainer.Create(UIManager::Instance().UICamera());
        WaitForScreens();
    }
};

TEST_F(VillageEndsTest, WithAnyPageOpen) {
    VisitScreens([this] { EndVillage(); });
    VisitOthers([this] { EndVillage(); });
}

TEST_F(VillageEndsTest, WithAnyBoardOpen) {
    Open("templates/scripts/ui/panels/UIVillageFrontend/MainVillagePanel");
    VisitBoards([this] {
        EndVillage();
        Boards().UnloadInactivePanels();
    });
}

}
