#include "base/Describe.h"
#include "screens/LivelyVillage.h"
#include "screens/smithy/EquipmentInfoSubpanel.h"
#include "screens/smithy/SmithEquipmentSubpanel.h"
#include "ui/context/ContextButton.h"

namespace {

using namespace ZR_Client::UI::Village;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// The list of what nobody wears, in the smithy.
struct StoreTest : LivelyVillage {
    using Equipment = base::Ref<ZR_Core::EquipmentItemDesc>;

    StoreTest() {
        Open("templates/scripts/ui/panels/VillageSubpanels/SmithEquipment");
        CursorController::Instance().ForcedInputType = CursorController::InputType::Touch;
        Frames(3);
    }
    InventoryEquip& Items() const { return *Village().InventoryEquip; }
    SmithEquipmentSubpanel& List() const {
        return Halves().GetPanel<SmithEquipmentSubpanel>(SubpanelType::SmithEquipment, PanelSide::Left);
    }
    EquipmentInfoSubpanel& Info() const {
        return Halves().GetPanel<EquipmentInfoSubpanel>(SubpanelType::SmithEquipmentInfo, PanelSide::Left);
    }
    static VillageSubpanels& Halves() { return *VillageSubpanels::Current(); }
    BXList<engine::Handle<EquipmentScrollItem>> Rows() const {
        auto rows = List().GetObject().GetAllBelow<EquipmentScrollItem>(engine::Inactive::Included);
        std::ranges::sort(rows, {}, [](const auto& row) { return row->Index; }); // far ones are kept elsewhere
        return rows;
    }
    Equipment Choose(int32_t row) {
        TapOn(List(), Rows()[row]->GetObject());
        return List().GetSelected() ? List().GetSelected()->Item() : nullptr;
    }
};

TEST_F(StoreTest, ShowsEachItemAndTheFreePlaces) {
    BXList<Equipment> shown;
    for (const auto& row : Rows())
        if (row->Item()) shown.Add(row->Item());
    EXPECT_EQ(shown, Items().Inventory().Values());
    EXPECT_EQ(Rows().Count(), 15);
    const ZR_Core::EquipmentItemDesc first = *shown[0];
    for (int32_t id = 1; Rows().Count() < 17; ++id) { // more than there is room for, since reforgings were given up
        ZR_Core::EquipmentItemDesc item = first;
        item.DBID = 200'000 + id;
        Items().AddUnequippedItemToInventory(item, false);
    }
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(StoreTest, AnItemIsLookedAtAndDestroyed) {
    const Equipment item = Choose(1);
    EXPECT_EQ(item, Rows()[1]->Item());
    Tap(List(), "content/ready/buttons/info");
    WaitForScreens();
    EXPECT_EQ(Info().EquipmentItem(), item);
    Tap(Info(), "content/ready/buttons/more");
    const auto& menu = Info().GetObject().GetBelow<ContextMenuOpener>()->CurrentContextMenu();
    menu->GetObject().GetBelow<ZR_Client::UI::ContextMenu::ContextButton>()->OnClick();
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::DestroyEquipmentItem);
    BoardTest::Tap(0);
    Wait();
    Frames(5);
    WaitForScreens();
    EXPECT_FALSE(Items().HasItem(item->DBID));
    EXPECT_THAT(Host->Told(), Contains(HasSubstr("CmdDestroyEquipmentItemDesc")));
    EXPECT_TRUE(IsInputFree());
    EXPECT_TRUE(IsVisible(List().State())) << "it leads back";
}

TEST_F(StoreTest, WhoLeavesBeforeTheEffectEndsHasDestroyedOneItem) {
    const Equipment item = Choose(0);
    Tap(List(), "content/ready/buttons/destroy");
    Wait();
    ASSERT_EQ(Shown(), UIMessageBoardType::DestroyEquipmentItem);
    BoardTest::Tap(1);
    Wait();
    EXPECT_TRUE(Items().HasItem(item->DBID)) << "he has said no";
    Tap(List(), "content/ready/buttons/destroy");
    Wait();
    ASSERT_EQ(Shown(), UIMessageBoardType::DestroyEquipmentItem);
    BoardTest::Tap(0);
    Wait();
    Frames(5);
    EXPECT_FALSE(Items().HasItem(item->DBID));
    EXPECT_FALSE(List().GetSelected()) << "nothing else is chosen in its place";
}

}
