#include "client/village/AtHome.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "standin/village/HostVillage.h"
#include "ui/context/ContextMenuOpener.h"
#include "village/buildings/Smithy.h"
#include "village/items/InventoryEquip.h"

namespace {

using StandIn::HostVillage;

/// A player in his smithy, and what his host knows of it.
struct ForgedAtHomeTest : AtHome {
    /// By the numbers that the host has given them.
    BXList<int32_t> ItemsAtHost() const {
        return AtHost(
            [](HostVillage& village) { return village.VillageController->InventoryEquip->Inventory().Keys(); });
    }
    static BXList<int32_t> Items() { return Village().InventoryEquip->Inventory().Keys(); }
};

TEST_F(ForgedAtHomeTest, AnItemIsForgedLookedAtAndDestroyed) {
    PressAll();
    Switch([] { Ask(&IVillageHeader::ShowBuilding, VillageBuildingType::Smithy, nullptr); });
    Switch([this] { Press("ways/forge"); });
    const int32_t before = Items().Count();
    PressRow(PanelSide::Right, "scheme(Clone)");
    Press(*Half(PanelSide::Right).GetObject().FindBelow("scheme(Clone)")->Find("forge"), Half(PanelSide::Right));
    Settle();
    PressOn(PanelSide::Left, "content/ready/metal/qualities/plain");
    PressOn(PanelSide::Right, "content/ready/needs/main");
    PressOn(PanelSide::Right, "content/ready/start/forge");
    SayYes();
    ASSERT_EQ(Village().Smithy().Processes().Count(), 1);
    Pass(std::chrono::minutes(20));
    RunUntil([&] { return Items().Count() > before; });
    PressAll();
    EXPECT_EQ(Items(), ItemsAtHost());

    VillageSubpanels::Current()->ShowStartSmith();
    Settle();
    PressRow(PanelSide::Left, "item(Clone)");
    PressOn(PanelSide::Left, "content/ready/buttons/info");
    PressOn(PanelSide::Left, "content/ready/buttons/more");
    const auto menu = Half(PanelSide::Left).GetObject().GetBelow<ContextMenuOpener>()->CurrentContextMenu();
    menu->GetObject().GetAllBelow<ZR_Client::UI::ContextMenu::ContextButton>().Last()->OnClick();
    SayYes();
    PressAll();
    EXPECT_EQ(Items().Count(), before);
    EXPECT_EQ(Items(), ItemsAtHost());
}

}
