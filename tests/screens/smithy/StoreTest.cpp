/*
 * Drives the smithy's list of unequipped items by touch and by gamepad, and checks how its items
 * are shown, inspected, destroyed and put on a hero. The fixture opens the list in the left half;
 * ShowHero adds a hero page in the right half that writes a line to the CallLog when an item is
 * equipped. Tests act on rows through Rows(), SelectRow and DragTo, then compare the log, the
 * inventory, the open board or the messages to the host. The log and the host's messages pile up
 * until they are popped, so they have to be emptied before a step whose effect is checked.
 */
#include "base/Describe.h"
#include "engine/resources/AssetLibrary.h"
#include "game/balance/BalanceManager.h"
#include "screens/Dragging.h"
#include "screens/FilledVillageTest.h"
#include "screens/smithy/EquipmentInfoSubpanel.h"
#include "screens/smithy/SmithEquipmentSubpanel.h"
#include "ui/context/ContextButton.h"
#include "ui/navigation/SelectableItem.h"

namespace {

using namespace ZR_Client::UI::Village;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// The page of a hero next to the list of unequipped items. Its only slot accepts all items that the hero can use. It
/// is shown as the subpanel ArsenalGlyph, which the game itself doesn't use.
class TestHero final : public VillageBuildingSubpanel,
                       public IArsenalCharacterSubpanel,
                       public ICanEquipPanel,
                       public IEquipmentItemPanel {
public:
    // These calls are accepted without effect. The page leaves a trace for the tests only through
    // EquipItem and OnSelectedItemChanged.
    void SetOpenSource(::OpenSourceType, bool) override {}
    void SetCharacter(const ZR_Core::ICharacterInfo&) override {}
    void LoadCharacter(const base::Ref<PlayerHeroes>&) override {}
    void SetCharactersListForComicsBundle(const BXList<ZR_Core::StoreCharacterInfo>&) override {}
    void RefreshCharacterForComicsBundle() override {}
    void SetDefaultItem(CharacterSlotType) override {}
    void ResetSecondSelection() override {}

    ::OpenSourceType OpenSource() const override { return ::OpenSourceType::Arsenal; }
    ZR_Core::ICharacterInfo CharacterInfo() const override { return Hero; }
    // Both overloads ignore where the item goes and write the same log line, so a test can see
    // that an item was equipped but not which overload was called.
    void EquipItem(const ZR_Core::EquipmentItemDesc& item, CharacterSlotType) override { WearItem(item); }
    void EquipItem(const ZR_Core::EquipmentItemDesc& item, const engine::Handle<IReplaceableTarget>&) override {
        WearItem(item);
    }
    // Keeps the latest selection reported to the page, so that a test can compare it with the item
    // of the row it dragged.
    void OnSelectedItemChanged(const base::Ref<ZR_Core::EquipmentItemDesc>& item) override { SelectedItem = item; }
    RECORD(TestHero)

    ZR_Core::CharacterDesc Hero;
    base::Ref<ZR_Core::EquipmentItemDesc> SelectedItem;

private:
    // Only logs, for example "wears 7" for an item with DBID 7. The inventory stays as it is, so
    // the same row can be equipped again in the next step of a test.
    static void WearItem(const ZR_Core::EquipmentItemDesc& item) {
        engine::CallLog::Add("wears " + std::to_string(item.DBID));
    }
};
DESCRIBE(TestHero, Base<VillageBuildingSubpanel>)

struct TestHandSlot final : UIBehaviourBase, IDragTarget {
    // A tap on the slot makes it the target of the replacement. This is the second of the two taps
    // that equip an item, after the tap on its row.
    void OnInit() override {
        m_subscriptions.Add(Control()->EventClick, [this] { ReplaceController::Instance().SetTarget(*this); });
    }
    // Nothing happens here, because the log line is written by the panel's EquipItem. Logging here
    // too would make a single drag count twice.
    void Place(const engine::Handle<IReplaceableObject>&) override {}
    // Decides whether a dragged object may be dropped here. An object that isn't equipment gives a
    // null item, and the && then skips the balance check that would dereference it. The slot must
    // lie on a TestHero, as the cast to a reference throws for another panel.
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableObject>& object) const override {
        const auto item = engine::As<IDraggedEquipment>(object);
        const auto& hero = dynamic_cast<const TestHero&>(*Panel()).Hero;
        return item && Balance().CanEquipItem(*item->Item(), hero.CharacterType()) ? ReplaceState::CanBePlaced
                                                                                   : ReplaceState::CanNotBePlaced;
    }
    RECORD(TestHandSlot)
};
DESCRIBE(TestHandSlot, Base<UIBehaviourBase>)

/// The list of unequipped items in the smithy.
struct StoreTest : FilledVillageTest {
    using Equipment = base::Ref<ZR_Core::EquipmentItemDesc>;

    StoreTest() {
        Open("templates/scripts/ui/panels/VillageSubpanels/SmithEquipment");
        // The controller is shared and outlives the fixture, so the type of input is set anew for
        // each test. One test switches to the gamepad and has to switch back before it taps again.
        CursorController::Instance().ForcedInputType = CursorController::InputType::Touch;
        // The tests tap and drag rows by a small index, so the list is put at its top without an
        // animation that they would have to wait for.
        GetListHalf().GetObject().GetInChildren<ZRScrollList>()->SetScrollItemToTag(
            0, /*isSmooth*/ false, /*isBorderChecked*/ true, ItemAnchor::Top);
        RunFrames(3);
    }
    InventoryEquip& GetInventory() const { return *Village().InventoryEquip; }
    SmithEquipmentSubpanel& GetListHalf() const {
        return Halves().GetPanel<SmithEquipmentSubpanel>(SubpanelType::SmithEquipment, PanelSide::Left);
    }
    EquipmentInfoSubpanel& GetInfoHalf() const {
        return Halves().GetPanel<EquipmentInfoSubpanel>(SubpanelType::SmithEquipmentInfo, PanelSide::Left);
    }
    /// Sends the host's answer after an item was destroyed.
    void SendScrapResult(const ZR_Core::EquipmentItemDesc& item) {
        // The answer names the recipe (BalanceID) and not the single item (DBID).
        Host->SendToClient<ZR_MultiplayerCore::CmdDestroyEquipmentItemAnswerDesc>(
            [&](auto& answer) { answer.ItemBalanceID = item.BalanceID; });
        RunPendingWork();
    }
    static VillageSubpanels& Halves() { return *VillageSubpanels::Current(); }
    // Collects the rows anew on each call, so a result that was kept doesn't show rows added
    // later. Inactive rows are included, which makes the count cover the whole list and not just
    // its visible part.
    BXList<engine::Handle<EquipmentScrollItem>> Rows() const {
        auto rows = GetListHalf().GetObject().GetAllInChildren<EquipmentScrollItem>(engine::Inactive::Included);
        // Rows that are far from the visible part have another parent, so the rows aren't found in order.
        std::ranges::sort(rows, {}, [](const auto& row) { return row->Index; });
        return rows;
    }
    TestHero& ShowHero(CharacterViewType type) {
        // The template must be registered before GetPanel asks for this subpanel below.
        engine::AssetLibrary::Current().Resources->Add(VillageSubpanels::Folder + "/ArsenalGlyph.json", [] {
            // The component types are given as text and must match the names TestHero and
            // TestHandSlot. The child's name "hand" is the one that DragTo and the tests look up.
            const auto text =
                base::AsBytes(R"({ "template": "templates/ui/village/half", "components": [{ "type": "TestHero" }],
                "children": [{ "name": "hand", "template": "templates/ui/kit/item_slot", "components": [{ "type": "TestHandSlot" }] }] })");
            return base::Bytes(text.begin(), text.end());
        });
        auto& hero = Halves().GetPanel<TestHero>(SubpanelType::ArsenalGlyph, PanelSide::Right);
        // The type is set before the half is shown, so that the page never appears with a hero of
        // another type.
        hero.Hero.Type = type;
        ShowHalf(SubpanelType::ArsenalGlyph, PanelSide::Right);
        // Lines written while the page opens are dropped, so that callers start with an empty log.
        engine::CallLog::PopLines();
        return hero;
    }
    void DragTo(const Panel& screen, const engine::SceneObject& object, const TestHero& hero) {
        Drag(*this, screen, object, hero, *hero.GetObject().Find("hand"));
    }
    /// Returns a row whose item the hero can use, or can't use.
    int32_t FindRowFor(const TestHero& hero, bool canUse) const {
        // The search ends only at a match, so the list must hold a suitable item ahead of its
        // first free slot, whose row has no item.
        for (int32_t i = 0;; ++i)
            if (Balance().CanEquipItem(*Rows()[i]->Item(), hero.Hero.CharacterType()) == canUse) return i;
    }
    // Returns the item that the list itself regards as selected, or null if the tap selected
    // nothing. Comparing it with the row's item therefore checks that the tap reached the right
    // row.
    Equipment SelectRow(int32_t row) {
        TapOn(GetListHalf(), Rows()[row]->GetObject());
        return GetListHalf().GetSelected() ? GetListHalf().GetSelected()->Item() : nullptr;
    }
};

TEST_F(StoreTest, ShowsEachItemAndTheFreeSlots) {
    BXList<Equipment> items;
    for (const auto& row : Rows())
        if (row->Item()) items.Add(row->Item());
    // Rows of free slots have no item and were skipped above. The remaining ones must match the
    // inventory in content and in order.
    EXPECT_EQ(items, GetInventory().Inventory().Values());
    EXPECT_EQ(Rows().Count(), 15); // EquipmentSlotsCount
    const ZR_Core::EquipmentItemDesc first = *items[0];
    // If reforgings are cancelled, the inventory may have to hold more items than usual.
    for (int32_t id = 1; Rows().Count() < 17; ++id) {
        // Each copy gets a DBID of its own, 200001, 200002 and so on, as items are looked up by
        // this number. Copies that go into free slots leave the count at 15, so the loop may need
        // more than two of them to reach 17 rows.
        ZR_Core::EquipmentItemDesc item = first;
        item.DBID = 200'000 + id;
        GetInventory().AddUnequippedItemToInventory(item, /*usesReservedSlot*/ false);
    }
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(StoreTest, AnItemIsLookedAtAndDestroyed) {
    const Equipment item = SelectRow(1);
    EXPECT_EQ(item, Rows()[1]->Item());
    Tap(GetListHalf(), "content/ready/buttons/info");
    WaitForScreens();
    EXPECT_EQ(GetInfoHalf().EquipmentItem(), item);
    Tap(GetInfoHalf(), "content/ready/buttons/more");
    const auto& menu = GetInfoHalf().GetObject().GetInChildren<ContextMenuOpener>()->CurrentContextMenu();
    // The last option is the one to destroy the item. It is also there for items that offer
    // nothing else.
    menu->GetObject().GetAllInChildren<ZR_Client::UI::ContextMenu::ContextButton>().Last()->OnClick();
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::DestroyEquipmentItem);
    // Button 0 of this board confirms, button 1 declines.
    BoardTest::Tap(0);
    WaitForBoard();
    RunFrames(5);
    // The item leaves the inventory once the player confirms, before the host has answered.
    EXPECT_FALSE(GetInventory().HasItem(item->DBID));
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdDestroyEquipmentItemDesc")));
    // The answer has to arrive before input is expected to be free and the list to be back in
    // place of the item's page.
    SendScrapResult(*item);
    RunPendingWork();
    WaitForScreens();
    EXPECT_TRUE(IsInputFree());
    EXPECT_TRUE(IsVisible(GetListHalf().State())) << "the destroyed item's page has closed";
}

TEST_F(StoreTest, ItemsWithoutACraftingRecipeCannotBeReforged) {
    // Counts the options in the menu of an item with the given recipe. It works on a copy of the
    // first row's item, so the inventory keeps the real one unchanged, and it closes the menu so
    // that the next call's tap opens it again.
    const auto countOptions = [this](int32_t recipe) {
        const auto item = base::Make<ZR_Core::EquipmentItemDesc>(*Rows()[0]->Item());
        item->BalanceID = recipe;
        GetInfoHalf().SetEquipment({.Item = item});
        ShowHalf(SubpanelType::SmithEquipmentInfo, PanelSide::Left);
        Tap(GetInfoHalf(), "content/ready/buttons/more");
        const auto menu = GetInfoHalf().GetObject().GetInChildren<ContextMenuOpener>()->CurrentContextMenu();
        const int32_t count = menu->GetObject().GetAllInChildren<ZR_Client::UI::ContextMenu::ContextButton>().Count();
        Tap(GetInfoHalf(), "content/ready/buttons/more"); // closes the menu
        return count;
    };
    // Which recipe is taken doesn't matter, only the table it comes from: one from CraftingRecipes
    // adds the option to reforge, one from DefaultRecipes doesn't.
    EXPECT_EQ(countOptions(Balance().CraftingRecipes.begin()->Key), 2);
    EXPECT_EQ(countOptions(Balance().DefaultRecipes.begin()->Key), 1) << "only the option to destroy it";
}

TEST_F(StoreTest, DestroyingAnItemHasToBeConfirmed) {
    const Equipment item = SelectRow(0);
    Tap(GetListHalf(), "content/ready/buttons/destroy");
    WaitForBoard();
    ASSERT_EQ(GetShownType(), UIMessageBoardType::DestroyEquipmentItem);
    BoardTest::Tap(1);
    WaitForBoard();
    EXPECT_TRUE(GetInventory().HasItem(item->DBID)) << "the player chose \"No\"";
    // The item is still selected after the refusal, so the button works again without another tap
    // on the row.
    Tap(GetListHalf(), "content/ready/buttons/destroy");
    WaitForBoard();
    ASSERT_EQ(GetShownType(), UIMessageBoardType::DestroyEquipmentItem);
    BoardTest::Tap(0);
    WaitForBoard();
    RunFrames(5);
    SendScrapResult(*item);
    EXPECT_FALSE(GetInventory().HasItem(item->DBID));
    EXPECT_FALSE(GetListHalf().GetSelected()) << "no other item is selected instead";
}

// Goes through dragging the row, two taps, the gamepad's button and dragging from the item's page.
// The first two are also tried with an item that the hero can't use, which must leave the log
// empty.
TEST_F(StoreTest, AHeroCanBeEquippedInEachWay) {
    // The hero's type is taken from the recipe of the first row's item, so that the list has
    // something made for this hero.
    const auto recipe = Balance().AllRecipes[Rows()[0]->Item()->BalanceID];
    const TestHero& hero = ShowHero(GetCharacterViewTypes(recipe->CharacterViewTypes)[0]);
    const int32_t fitting = FindRowFor(hero, /*canUse*/ true), other = FindRowFor(hero, /*canUse*/ false);
    ASSERT_LT(std::max(fitting, other), 4) << "both rows must be on the screen";
    const std::string worn = "wears " + std::to_string(Rows()[fitting]->Item()->DBID);
    const auto& hand = *hero.GetObject().Find("hand");
    // Ends a step: drops the selection, then returns and empties the log. In this order, lines
    // caused by the reset count towards the step being checked and not the next one.
    const auto popCalls = [&, this] {
        GetListHalf().ResetSelection(/*onlySecond*/ false);
        return engine::CallLog::PopLines();
    };

    DragTo(GetListHalf(), Rows()[fitting]->GetObject(), hero);
    EXPECT_EQ(hero.SelectedItem, Rows()[fitting]->Item());
    EXPECT_THAT(popCalls(), ElementsAre(worn)) << "equipped by dragging the row";
    // The slot answers CanNotBePlaced for this item, so the drop must not reach EquipItem.
    DragTo(GetListHalf(), Rows()[other]->GetObject(), hero);
    EXPECT_THAT(popCalls(), IsEmpty());

    SelectRow(fitting);
    TapOn(hero, hand);
    EXPECT_THAT(popCalls(), ElementsAre(worn)) << "equipped with two taps";
    SelectRow(other);
    TapOn(hero, hand);
    EXPECT_THAT(popCalls(), IsEmpty());

    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    RunFrames(2);
    // With the gamepad as input, the row and the button are operated by direct calls and not by
    // touches.
    Rows()[fitting]->PerformClick();
    const auto button = GetListHalf().GetObject().Find("content/ready/buttons/equip/right")->Get<Control>();
    EXPECT_EQ(button->GetObject().Get<SelectableItem>()->State(), SelectionState::Selected)
        << "choosing an item also selects the button to equip it";
    button->Down();
    button->ClickAndRelease();
    EXPECT_THAT(popCalls(), ElementsAre(worn)) << "equipped with the button for gamepads";
    // The remaining steps tap and drag again, so touch input is restored first.
    CursorController::Instance().ForcedInputType = CursorController::InputType::Touch;
    RunFrames(2);

    SelectRow(fitting);
    Tap(GetListHalf(), "content/ready/buttons/info");
    WaitForScreens();
    // The log is emptied directly, because popCalls would also reset the selection of the item
    // whose page is now open.
    engine::CallLog::PopLines();
    DragTo(GetInfoHalf(), *GetInfoHalf().GetObject().Find("content/ready/item/slot"), hero);
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre(worn))
        << "equipped by dragging the picture on the item's page";
}

}
