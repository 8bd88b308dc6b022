/*
 * Puts items on a hero and takes them off again through the village screens, once for each way a
 * player can do it, and expects the same result from them all. The fixture empties the store and
 * forces the input device that suits the test parameter. Give adds one item, then PutOn and
 * TakeOff turn the parameter into drags, taps or button presses. The tests compare the inventory,
 * the message boards and what the host was told. The store is in the left half of the screen, the
 * hero's page in the right half.
 */
#include "game/balance/BalanceManager.h"
#include "screens/Dragging.h"
#include "screens/LivelyVillage.h"
#include "screens/arsenal/ArsenalCharacterSubpanel.h"
#include "screens/shared/items/EquipButtons.h"
#include "screens/smithy/EquipmentInfoSubpanel.h"
#include "screens/smithy/SmithEquipmentSubpanel.h"

namespace {

using namespace ZR_Client::UI::Village;
using enum CharacterSlotType;
using enum SubpanelType;
using InputType = CursorController::InputType;

// Info opens the item's info panel and drags from there. It runs with touch input, like Drag and
// TwoTaps. The two mouse ways take the same steps as their touch twins.
enum class Way { Drag, TwoTaps, MouseDrag, TwoClicks, Gamepad, Info };

/// One item in the player's store, next to one of the heroes.
struct WaysToDressTest : LivelyVillage, testing::WithParamInterface<Way> {
    using Hero = base::Ref<ZR_Core::CharacterDesc>;
    using Item = base::Ref<ZR_Core::EquipmentItemDesc>;

    // The store has to start empty because PutOn takes the first row that holds an item, and that
    // must be the one from Give.
    WaysToDressTest() {
        Open("templates/scripts/ui/panels/VillageSubpanels/SmithEquipment");
        for (const auto& item : Items().Inventory().Values()) Items().DestroyItem(item->DBID);
        List().GetObject().GetBelow<ZRScrollList>()->SetScrollItemToTag(0, false, true, ItemAnchor::Top);
        Take(GetParam() == Way::Gamepad                                     ? InputType::Gamepad
             : GetParam() == Way::MouseDrag || GetParam() == Way::TwoClicks ? InputType::MouseKeyboard
                                                                            : InputType::Touch);
    }
    void Take(InputType hands) {
        CursorController::Instance().ForcedInputType = hands;
        Frames(3);
    }
    static VillageSubpanels& Halves() { return *VillageSubpanels::Current(); }
    InventoryEquip& Items() const { return *Village().InventoryEquip; }
    static SmithEquipmentSubpanel& List() {
        return Halves().GetPanel<SmithEquipmentSubpanel>(SmithEquipment, PanelSide::Left);
    }
    static ArsenalCharacterSubpanel& Page() {
        return Halves().GetPanel<ArsenalCharacterSubpanel>(ArsenalCharacter, PanelSide::Right);
    }
    const engine::SceneObject& PlaceOf(CharacterSlotType slot) const {
        for (const auto& place : Page().GetObject().GetAllBelow<ArsenalEquipmentSlot>())
            if (place->Slot() == slot) return place->GetObject();
        throw base::Exception("There is no such place.");
    }
    // Returns the first hero of that type. If there is none, the exception ends the test, so
    // callers need no null check.
    Hero HeroOf(CharacterViewType type) const {
        for (const auto& [id, hero] : Village().Arsenal().Characters())
            if (hero->Type == type) return hero;
        throw base::Exception("Nobody is a " + base::EnumText(type));
    }
    /// Adds the first item of this type that a hero of the type can wear.
    Item Give(CharacterViewType wearer, EquipmentItemType kind) {
        ZR_Core::EquipmentItemDesc item;
        // The ID is the same on each call, so a test destroys the item before it calls Give again.
        item.DBID = 300'000;
        // The loop goes on after a match and overwrites BalanceID, so the last fitting recipe in
        // iteration order decides which item it is.
        for (const auto& [id, recipe] : Balance().CraftingRecipes)
            if (recipe->ItemType == kind && HasAnyFlag(recipe->CharacterViewTypes, ToCharacterViewTypeFlag(wearer)))
                item.BalanceID = id;
        Items().AddUnequippedItemToInventory(item, false);
        return Items().GetUnequippedItem(item.DBID);
    }

    // ---- The player's actions

    void Drag(const Panel& screen, const engine::SceneObject& thing, const engine::SceneObject& place) {
        ::Drag(*this, screen, thing, Page(), place);
    }
    /// Presses the button for that slot, if there is one.
    void PressButtonOf(const Panel& half, CharacterSlotType slot) {
        // Only these four slots have a button name; for another slot, at() throws.
        const std::map<CharacterSlotType, const char*> names{
            {RightWeapon, "right"}, {LeftWeapon, "left"}, {Chest, "chest"}, {Helmet, "helmet"}};
        const auto button = half.GetObject().GetBelow<EquipButtons>()->GetObject().Find(names.at(slot));
        // An inactive button is passed over without an error. The item then stays in the store,
        // which the test sees as a refusal.
        if (button->IsActiveInHierarchy()) Press(*button);
    }
    void PutOn(CharacterSlotType slot) {
        SmithEquipmentSubpanel& list = List();
        const auto rows = list.GetObject().GetAllBelow<EquipmentScrollItem>();
        // Rows without an item are skipped. Give must have put something in the store before this.
        const engine::SceneObject& row = (*rows.Find([](const auto& one) { return bool(one->Item()); }))->GetObject();
        if (GetParam() == Way::Drag || GetParam() == Way::MouseDrag) return Drag(list, row, PlaceOf(slot));
        // The remaining ways all select the row first; they differ in what follows.
        TapOn(list, row);
        if (GetParam() == Way::TwoTaps || GetParam() == Way::TwoClicks) return TapOn(Page(), PlaceOf(slot));
        if (GetParam() == Way::Gamepad) return PressButtonOf(list, slot);
        Tap(list, "content/ready/buttons/info");
        WaitForScreens();
        // The info panel opens in the left half, so the drag starts at its own item slot and not
        // at the list row. It can only be fetched once the screens have settled.
        auto& info = Halves().GetPanel<EquipmentInfoSubpanel>(SmithEquipmentInfo, PanelSide::Left);
        Drag(info, *info.GetObject().Find("content/ready/item/slot"), PlaceOf(slot));
    }
    /// Presses the widget with a gamepad.
    static void Press(const engine::SceneObject& widget) {
        widget.Get<Control>()->Down();
        widget.Get<Control>()->Lift();
    }
    // Undoes PutOn in the same way. For Info this relies on the info panel that PutOn left open in
    // the left half.
    void TakeOff(CharacterSlotType slot) {
        const engine::SceneObject& place = PlaceOf(slot);
        if (GetParam() == Way::Info) {
            const auto& info = Halves().GetPanel<EquipmentInfoSubpanel>(SmithEquipmentInfo, PanelSide::Left);
            return Tap(info, "content/ready/buttons/unequip");
        }
        if (GetParam() == Way::Gamepad) {
            Press(place);
            return Press(*place.Find("take_off"));
        }
        // Whatever is open on the left serves as the target. TwoTaps and TwoClicks would also drag
        // here, but the undressing suite doesn't run them.
        Drag(Page(), place, *Halves().GetCurrentSubpanel(PanelSide::Left)->GetObject().Find("content/ready/list"));
    }
    using Control = BX::Core::Engine::UILegacy::Control;
};

// MadeFor only decides which item is given. The hero who tries it on is the Swordsman in every
// case.
struct Wanted {
    const char* Name;
    CharacterViewType MadeFor;
    EquipmentItemType Kind;
    CharacterSlotType Slot;
    bool IsOnTrial;
    const char* Outcome; ///< where the item is afterwards, or which board is shown
};
constexpr Wanted Wishes[] = {
    {"a sword", CharacterViewType::Swordsman, EquipmentItemType::RightWeapon, RightWeapon, false, "worn"},
    {"a helmet", CharacterViewType::Swordsman, EquipmentItemType::Helmet, Helmet, false, "worn"},
    {"armour on his head", CharacterViewType::Swordsman, EquipmentItemType::Chest, Helmet, false, "in store"},
    {"another's weapon", CharacterViewType::Strider, EquipmentItemType::RightWeapon, RightWeapon, false, "in store"},
    {"on trial", CharacterViewType::Swordsman, EquipmentItemType::Helmet, Helmet, true, "CannotEquipTrialCharacter"},
};

TEST_P(WaysToDressTest, AllEndTheSame) {
    for (const Wanted& wish : Wishes) {
        SCOPED_TRACE(wish.Name);
        const Hero hero = HeroOf(CharacterViewType::Swordsman);
        const Item item = Give(wish.MadeFor, wish.Kind);
        // The flag becomes the ID 1 or 0, and 0 means that the hero is not on trial.
        hero->SetTrialShareID(wish.IsOnTrial);
        Halves().ShowCharacter(*hero, PanelSide::Right);
        ShowHalf(SmithEquipment, PanelSide::Left);
        // Drops what was reported so far, so that the count below covers only this attempt.
        Host->Told();
        PutOn(wish.Slot);
        Wait();
        const bool isWorn = Items().GetEquippedItem(hero->DBID, wish.Slot) == item;
        // An open board counts before the item's place: a refusal with a message gives the board's
        // name, a silent one gives "in store".
        EXPECT_EQ(Boards().CurrentMessage() ? base::EnumText(Shown()) : isWorn ? "worn" : "in store", wish.Outcome);
        // The host hears of a successful change exactly once and of a refused one not at all.
        EXPECT_EQ(Host->Told().size(), isWorn ? 1u : 0u);
        while (Boards().CurrentMessage()) Hide();
        hero->SetTrialShareID(0);
        // The slot gets its default item before the worn one is destroyed, so the next wish
        // doesn't start with a destroyed item on the hero.
        if (isWorn) Page().SetDefaultItem(wish.Slot);
        Items().DestroyItem(item->DBID);
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(By, WaysToDressTest,
                         testing::Values(Way::Drag, Way::TwoTaps, Way::MouseDrag, Way::TwoClicks, Way::Gamepad,
                                         Way::Info));

using WaysToUndressTest = WaysToDressTest;

// The alias has the same fixture type, but GoogleTest groups tests by the written name, so this
// suite can have its own list of ways.
TEST_P(WaysToUndressTest, AllNeedRoomInTheStore) {
    const Hero hero = HeroOf(CharacterViewType::Swordsman);
    const Item helmet = Give(hero->Type, EquipmentItemType::Helmet);
    Halves().ShowCharacter(*hero, PanelSide::Right);
    // The pass with room comes first because it returns the helmet to the store, where the second
    // pass needs it. The store is filled only after the helmet is on, so that the place it left is
    // taken too.
    for (const bool hasRoom : {true, false}) {
        ShowHalf(SmithEquipment, PanelSide::Left);
        PutOn(Helmet);
        const auto isWorn = [&, this] { return Items().GetEquippedItem(hero->DBID, Helmet) == helmet; };
        ASSERT_TRUE(isWorn());
        while (!hasRoom && Items().HasAvailableSlot()) Items().ReserveSlot();
        TakeOff(Helmet);
        Wait();
        // With room, the helmet is off, in the store, and no board is open. Without room, it stays
        // on, is not in the store, and a board explains why.
        EXPECT_NE(isWorn(), hasRoom);
        EXPECT_EQ(Items().HasUnequippedItem(helmet->DBID), hasRoom);
        EXPECT_NE(bool(Boards().CurrentMessage()), hasRoom);
    }
    EXPECT_EQ(Shown(), UIMessageBoardType::ClearEquipmentSlot);
    EXPECT_THAT(Errors, testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(By, WaysToUndressTest, testing::Values(Way::Drag, Way::MouseDrag, Way::Gamepad, Way::Info));

}
