#include "game/balance/BalanceManager.h"
#include "screens/Dragging.h"
#include "screens/FilledVillageTest.h"
#include "screens/arsenal/ArsenalCharacterSubpanel.h"
#include "screens/shared/items/EquipButtons.h"
#include "screens/smithy/EquipmentInfoSubpanel.h"
#include "screens/smithy/SmithEquipmentSubpanel.h"

namespace {

using namespace ZR_Client::UI::Village;
using enum CharacterSlotType;
using enum SubpanelType;
using InputType = CursorController::InputType;

enum class EquipMethod { Drag, TwoTaps, MouseDrag, TwoClicks, Gamepad, Info };

/// Equips a hero with the only item in the player's inventory, in each of the possible ways. With Info, the item is
/// dragged from the page that describes it.
struct EquipMethodsTest : FilledVillageTest, testing::WithParamInterface<EquipMethod> {
    using Hero = base::Ref<ZR_Core::CharacterDesc>;
    using Item = base::Ref<ZR_Core::EquipmentItemDesc>;

    EquipMethodsTest() {
        Open("templates/scripts/ui/panels/VillageSubpanels/SmithEquipment");
        for (const auto& item : Items().Inventory().Values()) Items().DestroyItem(item->DBID);
        // The item will be in the first row.
        List().GetObject().GetInChildren<ZRScrollList>()->SetScrollItemToTag(0, /*isSmooth*/ false,
                                                                             /*isBorderChecked*/ true, ItemAnchor::Top);
        UseInputType(GetParam() == EquipMethod::Gamepad ? InputType::Gamepad
                     : GetParam() == EquipMethod::MouseDrag || GetParam() == EquipMethod::TwoClicks
                         ? InputType::MouseKeyboard
                         : InputType::Touch);
    }
    void UseInputType(InputType input) {
        CursorController::Instance().ForcedInputType = input;
        RunFrames(3);
    }
    static VillageSubpanels& Halves() { return *VillageSubpanels::Current(); }
    InventoryEquip& Items() const { return *Village().InventoryEquip; }
    static SmithEquipmentSubpanel& List() {
        return Halves().GetPanel<SmithEquipmentSubpanel>(SmithEquipment, PanelSide::Left);
    }
    static ArsenalCharacterSubpanel& HeroPage() {
        return Halves().GetPanel<ArsenalCharacterSubpanel>(ArsenalCharacter, PanelSide::Right);
    }
    const engine::SceneObject& FindSlotWidget(CharacterSlotType slot) const {
        for (const auto& slotWidget : HeroPage().GetObject().GetAllInChildren<ArsenalEquipmentSlot>())
            if (slotWidget->Slot() == slot) return slotWidget->GetObject();
        throw base::Exception("There is no such slot.");
    }
    Hero FindHero(CharacterViewType type) const {
        for (const auto& [id, hero] : Village().Arsenal().Characters())
            if (hero->Type == type) return hero;
        throw base::Exception("The player has no " + base::EnumText(type));
    }
    /// Adds an item of the given type that heroes like `wearer` can wear.
    Item AddItem(CharacterViewType wearer, EquipmentItemType type) {
        ZR_Core::EquipmentItemDesc item;
        item.DBID = 300'000;
        for (const auto& [id, recipe] : Balance().CraftingRecipes)
            if (recipe->ItemType == type && HasAnyFlag(recipe->CharacterViewTypes, ToCharacterViewTypeFlag(wearer)))
                item.BalanceID = id;
        Items().AddUnequippedItemToInventory(item, /*usesReservedSlot*/ false);
        return Items().GetUnequippedItem(item.DBID);
    }

    // ---- The player's actions

    void Drag(const Panel& screen, const engine::SceneObject& object, const engine::SceneObject& target) {
        ::Drag(*this, screen, object, HeroPage(), target);
    }
    /// Presses the button for that slot, if there is one.
    void PressSlotButton(const Panel& half, CharacterSlotType slot) {
        const std::map<CharacterSlotType, const char*> names{
            {RightWeapon, "right"}, {LeftWeapon, "left"}, {Chest, "chest"}, {Helmet, "helmet"}};
        const auto button = half.GetObject().GetInChildren<EquipButtons>()->GetObject().Find(names.at(slot));
        if (button->IsActiveInHierarchy()) Press(*button);
    }
    void EquipItem(CharacterSlotType slot) {
        SmithEquipmentSubpanel& list = List();
        const auto rows = list.GetObject().GetAllInChildren<EquipmentScrollItem>();
        const engine::SceneObject& row =
            (*rows.Find([](const auto& candidate) { return bool(candidate->Item()); }))->GetObject();
        if (GetParam() == EquipMethod::Drag || GetParam() == EquipMethod::MouseDrag)
            return Drag(list, row, FindSlotWidget(slot));
        TapOn(list, row);
        if (GetParam() == EquipMethod::TwoTaps || GetParam() == EquipMethod::TwoClicks)
            return TapOn(HeroPage(), FindSlotWidget(slot));
        if (GetParam() == EquipMethod::Gamepad) return PressSlotButton(list, slot);
        Tap(list, "content/ready/buttons/info");
        WaitForScreens();
        auto& info = Halves().GetPanel<EquipmentInfoSubpanel>(SmithEquipmentInfo, PanelSide::Left);
        Drag(info, *info.GetObject().Find("content/ready/item/slot"), FindSlotWidget(slot));
    }
    /// Presses the widget with a gamepad.
    static void Press(const engine::SceneObject& widget) {
        widget.Get<Control>()->Down();
        widget.Get<Control>()->ClickAndRelease();
    }
    void UnequipItem(CharacterSlotType slot) {
        const engine::SceneObject& slotWidget = FindSlotWidget(slot);
        if (GetParam() == EquipMethod::Info) {
            const auto& info = Halves().GetPanel<EquipmentInfoSubpanel>(SmithEquipmentInfo, PanelSide::Left);
            return Tap(info, "content/ready/buttons/unequip");
        }
        if (GetParam() == EquipMethod::Gamepad) {
            Press(slotWidget);
            return Press(*slotWidget.Find("take_off"));
        }
        Drag(HeroPage(), slotWidget,
             *Halves().GetCurrentSubpanel(PanelSide::Left)->GetObject().Find("content/ready/list"));
    }
    using Control = BX::Core::Engine::UILegacy::Control;
};

struct EquipCase {
    const char* Name;
    CharacterViewType Wearer;
    EquipmentItemType EquipmentType;
    CharacterSlotType Slot;
    bool IsOnTrial;
    const char* Outcome; ///< whether the item is worn afterwards, or which board is shown
};
constexpr EquipCase EquipCases[] = {
    {"a sword", CharacterViewType::Swordsman, EquipmentItemType::RightWeapon, RightWeapon, false, "worn"},
    {"a helmet", CharacterViewType::Swordsman, EquipmentItemType::Helmet, Helmet, false, "worn"},
    {"armour on the head", CharacterViewType::Swordsman, EquipmentItemType::Chest, Helmet, false, "unworn"},
    {"a strider's weapon", CharacterViewType::Strider, EquipmentItemType::RightWeapon, RightWeapon, false, "unworn"},
    {"on trial", CharacterViewType::Swordsman, EquipmentItemType::Helmet, Helmet, true, "CannotEquipTrialCharacter"},
};

TEST_P(EquipMethodsTest, AllHaveTheSameResult) {
    for (const EquipCase& equipCase : EquipCases) {
        SCOPED_TRACE(equipCase.Name);
        const Hero hero = FindHero(CharacterViewType::Swordsman);
        const Item item = AddItem(equipCase.Wearer, equipCase.EquipmentType);
        hero->SetTrialShareID(equipCase.IsOnTrial); // 0: not on trial
        Halves().ShowCharacter(*hero, PanelSide::Right);
        ShowHalf(SmithEquipment, PanelSide::Left);
        Host->PopMessages();
        EquipItem(equipCase.Slot);
        WaitForBoard();
        const bool isWorn = Items().GetEquippedItem(hero->DBID, equipCase.Slot) == item;
        EXPECT_EQ(Boards().CurrentMessage() ? GetShownTypeName() : isWorn ? "worn" : "unworn", equipCase.Outcome);
        EXPECT_EQ(Host->PopMessages().size(), isWorn ? 1u : 0u);
        while (Boards().CurrentMessage()) Hide();
        hero->SetTrialShareID(0);
        if (isWorn) HeroPage().SetDefaultItem(equipCase.Slot);
        Items().DestroyItem(item->DBID);
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(By, EquipMethodsTest,
                         testing::Values(EquipMethod::Drag, EquipMethod::TwoTaps, EquipMethod::MouseDrag,
                                         EquipMethod::TwoClicks, EquipMethod::Gamepad, EquipMethod::Info));

using UnequipMethodsTest = EquipMethodsTest;

TEST_P(UnequipMethodsTest, AllNeedSpaceInTheInventory) {
    const Hero hero = FindHero(CharacterViewType::Swordsman);
    const Item helmet = AddItem(hero->Type, EquipmentItemType::Helmet);
    Halves().ShowCharacter(*hero, PanelSide::Right);
    for (const bool hasSpace : {true, false}) {
        ShowHalf(SmithEquipment, PanelSide::Left);
        EquipItem(Helmet);
        const auto isWorn = [&, this] { return Items().GetEquippedItem(hero->DBID, Helmet) == helmet; };
        ASSERT_TRUE(isWorn());
        while (!hasSpace && Items().HasAvailableSlot()) Items().ReserveSlot();
        UnequipItem(Helmet);
        WaitForBoard();
        EXPECT_NE(isWorn(), hasSpace);
        EXPECT_EQ(Items().HasUnequippedItem(helmet->DBID), hasSpace);
        EXPECT_NE(bool(Boards().CurrentMessage()), hasSpace);
    }
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ClearEquipmentSlot);
    EXPECT_THAT(Errors, testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(By, UnequipMethodsTest,
                         testing::Values(EquipMethod::Drag, EquipMethod::MouseDrag, EquipMethod::Gamepad,
                                         EquipMethod::Info));

}
