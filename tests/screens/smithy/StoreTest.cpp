#include "base/Describe.h"
#include "engine/resources/AssetLibrary.h"
#include "game/balance/BalanceManager.h"
#include "screens/Dragging.h"
#include "screens/LivelyVillage.h"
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

/// A hero next to the list, with a slot that accepts everything the hero can use.
class HeroOfTest final : public VillageBuildingSubpanel,
                         public IArsenalCharacterSubpanel,
                         public ICanEquipPanel,
                         public IEquipmentItemPanel {
public:
    void SetOpenSource(::OpenSourceType, bool) override {}
    void SetCharacter(const ZR_Core::ICharacterInfo&) override {}
    void LoadCharacter(const base::Ref<HeroesOfPlayer>&) override {}
    void SetCharactersListForComicsBundle(const BXList<ZR_Core::StoreCharacterInfo>&) override {}
    void RefreshCharacterForComicsBundle() override {}
    void SetDefaultItem(CharacterSlotType) override {}
    void ResetSecondSelection() override {}

    ::OpenSourceType OpenSource() const override { return ::OpenSourceType::Arsenal; }
    ZR_Core::ICharacterInfo CharacterInfo() const override { return Hero; }
    void EquipItem(const ZR_Core::EquipmentItemDesc& item, CharacterSlotType) override { Wear(item); }
    void EquipItem(const ZR_Core::EquipmentItemDesc& item, const engine::Handle<IReplaceableTarget>&) override {
        Wear(item);
    }
    void OnSelectedItemChanged(const base::Ref<ZR_Core::EquipmentItemDesc>& item) override { Chosen = item; }
    RECORD(HeroOfTest)

    ZR_Core::CharacterDesc Hero;
    base::Ref<ZR_Core::EquipmentItemDesc> Chosen;

private:
    static void Wear(const ZR_Core::EquipmentItemDesc& item) {
        engine::Diary::Add("wears " + std::to_string(item.DBID));
    }
};
DESCRIBE(HeroOfTest, Base<VillageBuildingSubpanel>)

struct HandOfTest final : UIBehaviourBase, IDragTarget {
    void OnInit() override {
        m_subscriptions.Add(Control()->EventClick, [this] { ReplaceController::Instance().SetTarget(*this); });
    }
    void Place(const engine::Handle<IReplaceableObject>&) override {}
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableObject>& object) const override {
        const auto item = engine::As<IDraggedEquipment>(object);
        const auto& hero = dynamic_cast<const HeroOfTest&>(*Panel()).Hero;
        return item && Balance().CanEquipItem(*item->Item(), hero.CharacterType()) ? ReplaceState::CanBePlaced
                                                                                   : ReplaceState::CanNotBePlaced;
    }
    RECORD(HandOfTest)
};
DESCRIBE(HandOfTest, Base<UIBehaviourBase>)

/// The list of unequipped items in the smithy.
struct StoreTest : LivelyVillage {
    using Equipment = base::Ref<ZR_Core::EquipmentItemDesc>;

    StoreTest() {
        Open("templates/scripts/ui/panels/VillageSubpanels/SmithEquipment");
        CursorController::Instance().ForcedInputType = CursorController::InputType::Touch;
        List().GetObject().GetBelow<ZRScrollList>()->SetScrollItemToTag(0, false, true, ItemAnchor::Top);
        Frames(3);
    }
    InventoryEquip& Items() const { return *Village().InventoryEquip; }
    SmithEquipmentSubpanel& List() const {
        return Halves().GetPanel<SmithEquipmentSubpanel>(SubpanelType::SmithEquipment, PanelSide::Left);
    }
    EquipmentInfoSubpanel& Info() const {
        return Halves().GetPanel<EquipmentInfoSubpanel>(SubpanelType::SmithEquipmentInfo, PanelSide::Left);
    }
    /// Sends the answer that the player is waiting for.
    void TellWhatIsLeft(const ZR_Core::EquipmentItemDesc& item) {
        Host->Say<ZR_MultiplayerCore::CmdDestroyEquipmentItemAnswerDesc>(
            [&](auto& answer) { answer.ItemBalanceID = item.BalanceID; });
        GoOn();
    }
    static VillageSubpanels& Halves() { return *VillageSubpanels::Current(); }
    BXList<engine::Handle<EquipmentScrollItem>> Rows() const {
        auto rows = List().GetObject().GetAllBelow<EquipmentScrollItem>(engine::Inactive::Included);
        std::ranges::sort(rows, {}, [](const auto& row) { return row->Index; }); // hidden rows have another order
        return rows;
    }
    HeroOfTest& ShowHero(CharacterViewType type) {
        engine::AssetLibrary::Current().Resources->Add(VillageSubpanels::Folder + "/ArsenalGlyph.json", [] {
            const auto text =
                base::AsBytes(R"({ "template": "templates/ui/village/half", "components": [{ "type": "HeroOfTest" }],
                "children": [{ "name": "hand", "template": "templates/ui/kit/item_slot", "components": [{ "type": "HandOfTest" }] }] })");
            return base::Bytes(text.begin(), text.end());
        });
        auto& hero = Halves().GetPanel<HeroOfTest>(SubpanelType::ArsenalGlyph, PanelSide::Right);
        hero.Hero.Type = type;
        ShowHalf(SubpanelType::ArsenalGlyph, PanelSide::Right);
        engine::Diary::Take();
        return hero;
    }
    void DragTo(const Panel& screen, const engine::SceneObject& thing, const HeroOfTest& hero) {
        Drag(*this, screen, thing, hero, *hero.GetObject().Find("hand"));
    }
    /// Returns a row whose item the hero can use, or can't use.
    int32_t RowFor(const HeroOfTest& hero, bool fits) const {
        for (int32_t i = 0;; ++i)
            if (Balance().CanEquipItem(*Rows()[i]->Item(), hero.Hero.CharacterType()) == fits) return i;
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
    for (int32_t id = 1; Rows().Count() < 17; ++id) { // more than the store can hold, after cancelled reforgings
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
    menu->GetObject().GetAllBelow<ZR_Client::UI::ContextMenu::ContextButton>().Last()->OnClick();
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::DestroyEquipmentItem);
    BoardTest::Tap(0);
    Wait();
    Frames(5);
    EXPECT_FALSE(Items().HasItem(item->DBID));
    EXPECT_THAT(Host->Told(), Contains(HasSubstr("CmdDestroyEquipmentItemDesc")));
    TellWhatIsLeft(*item);
    GoOn();
    WaitForScreens();
    EXPECT_TRUE(IsInputFree());
    EXPECT_TRUE(IsVisible(List().State())) << "it leads back";
}

TEST_F(StoreTest, WhatNoSmithCanMakeIsNotForgedAnew) {
    const auto optionsFor = [this](int32_t recipe) {
        const auto item = base::Make<ZR_Core::EquipmentItemDesc>(*Rows()[0]->Item());
        item->BalanceID = recipe;
        Info().SetEquipment({.Item = item});
        ShowHalf(SubpanelType::SmithEquipmentInfo, PanelSide::Left);
        Tap(Info(), "content/ready/buttons/more");
        const auto menu = Info().GetObject().GetBelow<ContextMenuOpener>()->CurrentContextMenu();
        const int32_t count = menu->GetObject().GetAllBelow<ZR_Client::UI::ContextMenu::ContextButton>().Count();
        Tap(Info(), "content/ready/buttons/more"); // closes the menu
        return count;
    };
    EXPECT_EQ(optionsFor(Balance().CraftingRecipes.begin()->Key), 2);
    EXPECT_EQ(optionsFor(Balance().DefaultRecipes.begin()->Key), 1) << "a card has brought it";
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
    TellWhatIsLeft(*item);
    EXPECT_FALSE(Items().HasItem(item->DBID));
    EXPECT_FALSE(List().GetSelected()) << "nothing else is chosen in its place";
}

TEST_F(StoreTest, AHeroGetsAnItemInEachWay) {
    const auto recipe = Balance().AllRecipes[Rows()[0]->Item()->BalanceID];
    const HeroOfTest& hero = ShowHero(GetCharacterViewTypes(recipe->CharacterViewTypes)[0]);
    const int32_t fitting = RowFor(hero, true), other = RowFor(hero, false);
    ASSERT_LT(std::max(fitting, other), 4) << "the player sees them";
    const std::string worn = "wears " + std::to_string(Rows()[fitting]->Item()->DBID);
    const auto& hand = *hero.GetObject().Find("hand");
    const auto done = [&, this] {
        List().ResetSelection(false);
        return engine::Diary::Take();
    };

    DragTo(List(), Rows()[fitting]->GetObject(), hero);
    EXPECT_EQ(hero.Chosen, Rows()[fitting]->Item());
    EXPECT_THAT(done(), ElementsAre(worn)) << "dragged";
    DragTo(List(), Rows()[other]->GetObject(), hero);
    EXPECT_THAT(done(), IsEmpty());

    Choose(fitting);
    TapOn(hero, hand);
    EXPECT_THAT(done(), ElementsAre(worn)) << "with two taps";
    Choose(other);
    TapOn(hero, hand);
    EXPECT_THAT(done(), IsEmpty());

    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    Frames(2);
    Rows()[fitting]->PerformClick();
    const auto button = List().GetObject().Find("content/ready/buttons/equip/right")->Get<Control>();
    EXPECT_EQ(button->GetObject().Get<SelectableItem>()->State(), SelectionState::Selected)
        << "he needn't go through the list";
    button->Down();
    button->Lift();
    EXPECT_THAT(done(), ElementsAre(worn)) << "by the button for gamepads";
    CursorController::Instance().ForcedInputType = CursorController::InputType::Touch;
    Frames(2);

    Choose(fitting);
    Tap(List(), "content/ready/buttons/info");
    WaitForScreens();
    engine::Diary::Take();
    DragTo(Info(), *Info().GetObject().Find("content/ready/item/slot"), hero);
    EXPECT_THAT(engine::Diary::Take(), ElementsAre(worn)) << "from its picture";
}

}
