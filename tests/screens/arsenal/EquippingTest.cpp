#include "app/texts/Numbers.h"
#include "app/texts/TextManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/HeroActions.h"
#include "engine/device/Screen.h"
#include "engine/render/FlatLook.h"
#include "engine/ui/Rectangle.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "screens/Dragging.h"
#include "screens/FilledVillageTest.h"
#include "screens/arsenal/ArsenalCharacterSubpanel.h"
#include "screens/arsenal/ArsenalCharactersSubpanel.h"
#include "screens/arsenal/StatChange.h"
#include "screens/smithy/EquipmentInfoSubpanel.h"
#include "screens/smithy/SmithEquipmentSubpanel.h"
#include "ui/context/ContextButton.h"
#include "ui/inputs/InputFieldAdapter.h"
#include "ui/navigation/GamepadSubpanelBehaviour.h"
#include "village/buildings/SmallBuildings.h"
#include "village/heroes/GreatHall.h"

namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using ZR_Client::UI::Village::EquipmentScrollItem;
using ZR_Client::UI::Village::SmithEquipmentSubpanel;
using enum SubpanelType;

/// The player equips heroes in the great hall.
struct EquippingTest : FilledVillageTest {
    using Hero = base::Ref<ZR_Core::CharacterDesc>;
    using Item = base::Ref<ZR_Core::EquipmentItemDesc>;

    EquippingTest() {
        Open("templates/scripts/ui/panels/VillageSubpanels/DrakkarCharacters");
        CursorController::Instance().ForcedInputType = CursorController::InputType::Touch;
        ShowHalf(SmithEquipment, PanelSide::Left);
    }
    static VillageSubpanels& Halves() { return *VillageSubpanels::Current(); }
    InventoryEquip& Items() const { return *Village().InventoryEquip; }
    ArsenalCharactersSubpanel& List() const {
        return Halves().GetPanel<ArsenalCharactersSubpanel>(DrakkarCharacters, PanelSide::Right);
    }
    static ArsenalCharacterSubpanel& Page(PanelSide side = PanelSide::Right) {
        return Halves().GetPanel<ArsenalCharacterSubpanel>(ArsenalCharacter, side);
    }
    BXList<engine::Handle<ArsenalCharacterScrollItem>> Rows() const {
        auto rows = List().GetObject().GetAllInChildren<ArsenalCharacterScrollItem>(engine::Inactive::Included);
        std::ranges::sort(rows, {}, [](const auto& row) { return row->Index; });
        return rows;
    }
    static ArsenalEquipmentSlot& FindSlot(CharacterSlotType type, PanelSide side = PanelSide::Right) {
        const engine::SceneObject& page = Page(side).GetObject();
        for (const auto& slot : page.GetAllInChildren<ArsenalEquipmentSlot>(engine::Inactive::Included))
            if (slot->Slot() == type) return *slot;
        throw base::Exception("There is no such slot.");
    }
    /// Adds chest armour for this hero to the player's inventory.
    Item AddChestFor(const ZR_Core::CharacterDesc& hero) const {
        for (const auto& [id, recipe] : Balance().CraftingRecipes) {
            if (recipe->ItemType != EquipmentItemType::Chest ||
                !HasAnyFlag(recipe->CharacterViewTypes, ToCharacterViewTypeFlag(hero.Type)))
                continue;
            ZR_Core::EquipmentItemDesc item;
            item.DBID = 300'000 + Items().UnequippedItemsCount();
            item.BalanceID = id;
            Items().AddUnequippedItemToInventory(item, /*usesReservedSlot*/ false);
            return Items().GetUnequippedItem(item.DBID);
        }
        throw base::Exception("There is no recipe for chest armour for this hero.");
    }
    void ShowPage(const Hero& hero) {
        Halves().ShowCharacter(*hero, PanelSide::Right);
        WaitForScreens();
    }
    Item GetWornChest(const Hero& hero) const { return Items().GetEquippedItem(hero->DBID, CharacterSlotType::Chest); }
};

TEST_F(EquippingTest, TheStrongestHeroesComeFirstAndTwoClicksOpenThem) {
    const auto rows = Rows();
    ASSERT_EQ(rows.Count(), Village().Arsenal().DrakkarCharacterSlotsCount());
    for (int32_t i = 1; i < Village().Arsenal().DrakkarCharactersCount(); ++i)
        EXPECT_GE(rows[i - 1]->Character()->Metascore, rows[i]->Character()->Metascore);
    const Hero hero = rows[0]->Character();
    TapOn(List(), rows[0]->GetObject());
    TapOn(List(), rows[0]->GetObject());
    WaitForScreens();
    EXPECT_EQ(Page().Character(), hero);
    EXPECT_TRUE(IsVisible(Page().State()));
    Tap(Page(), "content/ready/back");
    WaitForScreens();
    EXPECT_TRUE(IsVisible(List().State()));
    EXPECT_THAT(Errors, IsEmpty());
}

/// The list must arrange its cards again after a hero's page has changed the list's size.
TEST_F(EquippingTest, CardsDontOverlapOnUprightDisplays) {
    engine::Screen& screen = engine::Screen::Current();
    const Vector2i landscapeSize = screen.Size();
    screen.SetSize({720, 1280}, /*isFullScreen*/ false);
    WaitForScreens();
    const auto countOverlaps = [this] {
        BXList<engine::Bounds> cards;
        for (const auto& row : Rows())
            cards.Add(engine::BoxOf(row->GetObject().ToWorld(), row->GetObject().Get<engine::Rectangle>()->Area()));
        int32_t count = 0;
        for (int32_t i = 0; i < cards.Count(); ++i)
            for (int32_t j = 0; j < i; ++j) {
                const Vector3f distance = cards[i].Center - cards[j].Center,
                               minDistance = cards[i].Extents + cards[j].Extents;
                count += std::abs(distance.X) < 0.95f * minDistance.X && std::abs(distance.Y) < 0.95f * minDistance.Y;
            }
        return count;
    };
    EXPECT_EQ(countOverlaps(), 0);
    ShowPage(Rows()[0]->Character());
    Tap(Page(), "content/ready/back");
    WaitForScreens();
    EXPECT_TRUE(IsVisible(List().State()));
    EXPECT_EQ(countOverlaps(), 0);
    screen.SetSize(landscapeSize, /*isFullScreen*/ false);
}

TEST_F(EquippingTest, AHeroPutsOnAnItemAndTakesItOff) {
    const Hero hero = Rows()[0]->Character();
    const Item chest = AddChestFor(*hero), ownChest = GetWornChest(hero);
    List().EquipItem(*chest, Rows()[0]); // dropped on the hero's row
    EXPECT_EQ(GetWornChest(hero), chest);
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdEquipItemDesc")));

    ShowPage(hero);
    auto& slot = FindSlot(CharacterSlotType::Chest);
    EXPECT_EQ(slot.Item(), chest);
    slot.ReplaceTo(nullptr);
    EXPECT_EQ(GetWornChest(hero), chest) << "an item that is dropped outside of all slots stays on";
    Page().Unequip(slot);
    EXPECT_EQ(GetWornChest(hero), ownChest);
    EXPECT_TRUE(Items().HasUnequippedItem(chest->DBID));

    EXPECT_FALSE(Page().IsCanEquip(*chest, CharacterSlotType::Helmet));
    Page().EquipItem(*chest, slot);
    EXPECT_EQ(GetWornChest(hero), chest);
    while (Items().HasAvailableSlot()) AddChestFor(*hero);
    Page().Unequip(slot);
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ClearEquipmentSlot);
    EXPECT_EQ(GetWornChest(hero), chest);
}

TEST_F(EquippingTest, AGamepadEquipsOneItemEvenIfItsButtonIsPressedTwice) {
    const Hero hero = Rows()[0]->Character();
    const BXList<Item> items{AddChestFor(*hero), AddChestFor(*hero)};
    ShowPage(hero);
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    RunFrames(3);
    const auto& list = Halves().GetPanel<SmithEquipmentSubpanel>(SmithEquipment, PanelSide::Left).GetObject();
    const auto press = [this](engine::PadPart part, float value) {
        for (const float position : {value, 0.0f}) {
            engine::Input::Current().Report(engine::PadChange{part, position});
            RunFrames(3);
        }
    };
    const auto pressA = [&] { press(engine::PadPart::A, 1); };
    press(engine::PadPart::LeftStickX, -1); // to the other half
    for (const Item& item : items) {        // the second item is in the last row
        for (const auto& row : list.GetAllInChildren<EquipmentScrollItem>())
            if (row->Item() == item) list.Get<GamepadSubpanelBehaviour>()->SelectIn(row->GetObject());
        pressA(); // chooses the item and moves on to the button that equips it
        for (int presses = 0; presses < 2; ++presses) {
            pressA();
            EXPECT_EQ(GetWornChest(hero), item);
        }
    }
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(EquippingTest, HeroesKeepTheirDefaultItemsWhenTheySwap) {
    const Hero hero = Rows()[0]->Character();
    const Item chest = AddChestFor(*hero);
    const auto rows = Rows();
    const auto* const other = rows.Find([&](const auto& row) {
        const Hero& candidate = row->Character();
        return candidate && candidate != hero && Balance().CanEquipItem(*chest, candidate->CharacterType());
    });
    ASSERT_TRUE(other);
    const Hero otherHero = (*other)->Character();
    // Makes the other hero's default item as good as the chest. So if `hero` wrongly got this item, no stat would
    // change.
    GetWornChest(otherHero)->BalanceID = chest->BalanceID;
    PlayerActions::EquipItem(*hero, *chest, CharacterSlotType::Chest);
    ShowPage(hero);
    Halves().ShowCharacter(*otherHero, PanelSide::Left);
    WaitForScreens();
    const Item ownChest = Items().GetDefaultItem(hero->DBID, CharacterSlotType::Chest);
    const int32_t change = StatChange::Of(*hero, *ownChest, CharacterSlotType::Chest).Value;
    ASSERT_LT(change, 0);
    const engine::SceneObject& slot = FindSlot(CharacterSlotType::Chest).GetObject();
    Drag(*this, Page(), slot, Page(PanelSide::Left), FindSlot(CharacterSlotType::Chest, PanelSide::Left).GetObject());
    EXPECT_EQ(GetWornChest(otherHero), chest);
    EXPECT_EQ(GetWornChest(hero), ownChest);
    EXPECT_EQ(slot.Find("change/number")->Get<ZRText>()->Text(), Numbers::FormatGrouped(change));
}

TEST_F(EquippingTest, TheSecondOfTwoQuickChangesIsShownAsLongAsTheFirst) {
    const Hero hero = Rows()[0]->Character();
    const Item first = AddChestFor(*hero), second = AddChestFor(*hero);
    ShowPage(hero);
    auto& slot = FindSlot(CharacterSlotType::Chest);
    Page().EquipItem(*first, slot);
    RunFrames(50);
    Page().EquipItem(*second, slot);
    RunFrames(50); // the first number would have disappeared by now
    EXPECT_EQ(slot.GetObject().Find("change")->LocalScale().X, 1);
}

/// Heroes from a great hall of a high level come with items that look forged, but can't be removed.
TEST_F(EquippingTest, OnlyRemovableItemsHaveAName) {
    const Hero hero = Rows()[0]->Character();
    const Item chest = AddChestFor(*hero);
    GetWornChest(hero)->BalanceID = chest->BalanceID;
    ShowPage(hero);
    const auto name = [] {
        return FindSlot(CharacterSlotType::Chest).GetObject().Find("look/name")->Get<ZRText>()->Text();
    };
    EXPECT_EQ(name(), "");
    Page().EquipItem(*chest, FindSlot(CharacterSlotType::Chest));
    EXPECT_NE(name(), "");
}

TEST_F(EquippingTest, ItemsAreOnlyTakenOffNextToTheirWearer) {
    const Hero hero = Rows()[0]->Character(), other = Rows()[1]->Character();
    const Item ownChest = AddChestFor(*hero), otherChest = AddChestFor(*other);
    PlayerActions::EquipItem(*hero, *ownChest, CharacterSlotType::Chest);
    PlayerActions::EquipItem(*other, *otherChest, CharacterSlotType::Chest);
    const auto& info =
        Halves().GetPanel<ZR_Client::UI::Village::EquipmentInfoSubpanel>(SmithEquipmentInfo, PanelSide::Left);
    const auto unequipButton = info.GetObject().Find("content/ready/buttons/unequip");
    ShowPage(other);
    const auto showInfo = [&, this](const Item& item) {
        Halves().ShowEquipmentInfo({.Item = item}, PanelSide::Left);
        WaitForScreens();
    };
    showInfo(ownChest);
    EXPECT_FALSE(unequipButton->IsActive()) << "the page next to the item shows another hero";
    showInfo(otherChest);
    Tap(info, "content/ready/buttons/unequip");
    EXPECT_TRUE(Items().HasUnequippedItem(otherChest->DBID));
    EXPECT_EQ(GetWornChest(hero), ownChest);
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(EquippingTest, AHeroLosesAnItemThatIsDestroyed) {
    const Hero hero = Rows()[0]->Character();
    const Item chest = AddChestFor(*hero), ownChest = GetWornChest(hero);
    ShowPage(hero);
    Halves().ShowEquipmentInfo({.Item = chest}, PanelSide::Left);
    WaitForScreens();
    const auto shownStrength = [] { return GetText(Page(), "content/ready/gear/about/metascore"); };
    const std::string initialShownStrength = shownStrength();
    const int32_t initialStrength = hero->Metascore;
    Page().EquipItem(*chest, FindSlot(CharacterSlotType::Chest));
    ASSERT_GT(hero->Metascore, initialStrength);
    RunFrames(3); // the buttons have moved

    const auto& info =
        Halves().GetPanel<ZR_Client::UI::Village::EquipmentInfoSubpanel>(SmithEquipmentInfo, PanelSide::Left);
    Tap(info, "content/ready/buttons/more");
    const auto& menu = info.GetObject().GetInChildren<ContextMenuOpener>()->CurrentContextMenu();
    menu->GetObject().GetAllInChildren<ZR_Client::UI::ContextMenu::ContextButton>().Last()->OnClick();
    WaitForBoard();
    ASSERT_EQ(GetShownType(), UIMessageBoardType::DestroyEquipmentItem);
    BoardTest::Tap(0);
    WaitForBoard();
    RunFrames(5);
    Host->SendToClient<ZR_MultiplayerCore::CmdDestroyEquipmentItemAnswerDesc>(
        [&](auto& answer) { answer.ItemBalanceID = chest->BalanceID; });
    EXPECT_FALSE(Items().HasItem(chest->DBID));
    EXPECT_EQ(FindSlot(CharacterSlotType::Chest).Item(), ownChest);
    EXPECT_EQ(shownStrength(), initialShownStrength);
    EXPECT_EQ(hero->Metascore, initialStrength);
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(EquippingTest, TrialHeroesKeepTheirItems) {
    const Hero hero = Rows()[0]->Character(), other = Rows()[1]->Character();
    const Item chest = AddChestFor(*hero), ownChest = GetWornChest(hero);
    hero->SetTrialShareID(1);
    List().OnSelectedItemChanged(chest);
    EXPECT_FALSE(Rows()[0]->IsSecondSelected());
    List().EquipItem(*chest, Rows()[0]);
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::CannotEquipTrialCharacter);
    BoardTest::Tap(0);
    WaitForBoard();
    ShowPage(hero);
    Page().OnSelectedItemChanged(chest);
    EXPECT_FALSE(FindSlot(CharacterSlotType::Chest).IsSecondSelected());
    ShowPage(other);
    Page().SwapItem(FindSlot(CharacterSlotType::Chest), hero, CharacterSlotType::Chest);
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::CannotEquipTrialCharacter);
    EXPECT_EQ(GetWornChest(hero), ownChest);
}

TEST_F(EquippingTest, HeroesWithDiceToThrowShowThemFirst) {
    const Hero hero = Rows()[0]->Character(), other = Rows()[1]->Character();
    const auto isShown = [](const char* page) {
        return Page().GetObject().Find(std::string("content/ready/") + page)->IsActiveInHierarchy();
    };
    hero->CanIncreaseParamsCount = 2;
    ShowPage(hero);
    EXPECT_TRUE(isShown("dice/page") && !isShown("gear"));
    Tap(Page(), "content/ready/gear_tab");
    RunFrames(3);
    EXPECT_TRUE(isShown("gear") && !isShown("dice/page"));
    ShowPage(other);
    EXPECT_TRUE(isShown("gear") && !isShown("dice/page"));
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(EquippingTest, AnOpenPageFollowsTheShipsUpgradeAndAReset) {
    const Hero hero = Rows()[0]->Character();
    auto& ship = Village().Drakkar();
    hero->Valor = Balance().GetCharacterMaxValorByDrakar(ship.Level());
    hero->CanIncreaseParamsCount = 1; // the page starts with the dice
    // For level 1, the hero has thrown four sixes.
    Village().Arsenal().SyncCharacterLevelUps({{hero->DBID, 1, 6, 6, 6, 6}});
    ShowPage(hero);
    const auto valor = [] { return GetText(Page(), "content/ready/dice/page/stats/valor/bar/text"); };
    const auto levelColor = [] {
        return Page().GetObject().Find("content/ready/gear/about/level")->Get<ZRText>()->Color;
    };
    const auto luck = [] { return GetText(Page(), "content/ready/gear/about/luck"); };
    const std::string initialValor = valor();
    const engine::Color initialColor = levelColor();
    Village().ChangeResourceCount(ResourceType::Silver, 1'000'000'000, ResourceChangeReason::Tutorial);
    ship.StartUpgrade();
    ship.FinishUpgradeProcess();
    EXPECT_NE(valor(), initialValor) << "the hero can reach the next level now";
    EXPECT_NE(levelColor(), initialColor);

    EXPECT_EQ(luck(), "100%");
    Village().Arsenal().ResetProgress(hero->DBID);
    EXPECT_EQ(luck(), "-");
}

TEST_F(EquippingTest, AGamepadNeverStartsOnTheResetOfAHero) {
    const Hero hero = Rows()[0]->Character();
    hero->Type = CharacterViewType::Rurik;
    hero->Valor = Balance().GetCharacterValorByLevel(3);
    hero->CanIncreaseParamsCount = 1;
    UseGamepad(true);
    ShowPage(hero); // starts with the dice
    const auto getSelected = [] {
        for (const auto& item : Page().GetObject().Find("content")->GetAllInChildren<SelectableItem>())
            if (item->State() == SelectionState::Selected) return item->GetObject().Name();
        return std::string();
    };
    const auto reset = Page().GetObject().Find("content/ready/dice/page/stats/reset");
    EXPECT_EQ(getSelected(), "throw");
    hero->CanIncreaseParamsCount = 0; // the player has taken the last level
    Village().Arsenal().EventCharacterLevelIncreased.SafeInvoke(*hero, {});
    RunFrames(5);
    ASSERT_TRUE(reset->IsActiveInHierarchy());
    EXPECT_THAT(getSelected(), testing::AllOf(testing::Ne("reset"), testing::Ne("")));
    UseGamepad(false);
}

TEST_F(EquippingTest, AMarkAdvisesToChangeTheCrew) {
    Arsenal& arsenal = Village().Arsenal();
    // The weakest hero leaves the ship and becomes a raider. The ship has just enough slots for the others.
    const Hero raider = Rows()[arsenal.DrakkarCharactersCount() - 1]->Character();
    Village().AdditionalDrakkarCharacterSlotCount +=
        arsenal.DrakkarCharactersCount() - 1 - arsenal.DrakkarCharacterSlotsCount();
    arsenal.MoveCharacters(/*toDrakkar*/ {}, /*fromDrakkar*/ {raider->DBID});
    const auto isMarked = [] {
        return Halves().GetObject().Find("gamepad/right_tabs/ArsenalCharacters/mark")->IsActive();
    };
    EXPECT_FALSE(isMarked());
    raider->HealthIncrement += 1000;
    arsenal.EventCharacterLevelIncreased.SafeInvoke(*raider, {});
    EXPECT_TRUE(isMarked()) << "the strongest hero isn't on the ship";
    raider->HealthIncrement -= 1000;
    Items().EventItemEquipped.SafeInvoke(*raider, *GetWornChest(raider), /*needSave*/ false);
    EXPECT_FALSE(isMarked());
    Village().AddAdditionalCharacterSlot(/*isDrakkarSlot*/ true);
    EXPECT_TRUE(isMarked()) << "the ship has space for the raider";
}

TEST_F(EquippingTest, AFreeSlotLeadsToHeroesForHire) {
    const auto type = [] { return Page().CharacterInfo().CharacterType(); };
    PlayerActions::MoveCharacters({}, BXList<int32_t>{Rows()[0]->Character()->DBID});
    Rows().Last()->PerformClick();
    WaitForScreens();
    ASSERT_TRUE(dynamic_cast<ICharactersPanel*>(Subpanels().CurrentPanel().Get()));
    Tap(*Subpanels().CurrentPanel(), "window/about/info");
    WaitForScreens();
    const CharacterType first = type();
    Tap(Page(), "hire/back"); // the arrow to the previous hero
    EXPECT_NE(type(), first);
    Page().OnNextButtonClick();
    EXPECT_EQ(type(), first);
    Tap(Page(), "hire/offer/buy");
    WaitForBoard();
    ASSERT_EQ(GetShownType(), UIMessageBoardType::ConfirmHireCharacter);
    const CharacterType hired = type();
    BoardTest::Tap(0);
    WaitForBoard();
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdBuyCharacterDesc")));
    AddHiredHero(ToCharacterViewType(hired));
    WaitForScreens();
    EXPECT_TRUE(IsVisible(List().State())) << "the hero has been hired, so the list of the player's heroes opens";
    Subpanels().Back();
    WaitForScreens();
    EXPECT_FALSE(Subpanels().CurrentPanel()) << "Back doesn't return to the screen with heroes for hire";
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(EquippingTest, AllMissingHeroesAreSoldTogether) {
    const auto missing = Village().GreatHall().GetMissingPremiumCharacters();
    const int32_t price = Village().GreatHall().GetAllCharactersBundlePrice();
    Halves().ShowComicsBundleInfo(ComicsBundleType::AllCharacters);
    WaitForScreens();
    for (const PremiumCharacterType type : missing) {
        EXPECT_EQ(Page().CharacterInfo().CharacterType(), ToCharacterType(type));
        Page().OnNextButtonClick();
    }
    EXPECT_EQ(Page().CharacterInfo().CharacterType(), ToCharacterType(missing[0]))
        << "after the last hero, the first one is shown again";
    Page().OnPrevButtonClick();
    EXPECT_EQ(Page().CharacterInfo().CharacterType(), ToCharacterType(missing.Last()));

    const auto buy = [&](int32_t gold) {
        while (Boards().CurrentMessage()) Hide();
        Village().ChangeResourceCount(ResourceType::Premium, gold - Village().Gold(), ResourceChangeReason::Tutorial);
        Tap(Page(), "hire/offer/buy");
        WaitForBoard();
        return GetShownType();
    };
    Host->PopMessages();
    EXPECT_EQ(buy(price - 1), UIMessageBoardType::NotEnoughCharacterSlots)
        << "the player must not buy gold if there is no slot for the heroes";
    Village().AdditionalDrakkarCharacterSlotCount += missing.Count();
    EXPECT_EQ(buy(price - 1), UIMessageBoardType::NotEnoughGold);
    EXPECT_EQ(buy(price), UIMessageBoardType::ConfirmPurchaseComicsBundle);
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
    BoardTest::Tap(0);
    WaitForBoard();
    EXPECT_EQ(Village().Gold(), 0);
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdBuyAllCharactersBundleDesc")));
    AddHiredHero(ToCharacterViewType(missing[0]));
    ASSERT_EQ(GetShownType(), UIMessageBoardType::AllCharactersComicsBundleBought);
    BoardTest::Tap(0);
    WaitForScreens();
    EXPECT_FALSE(VillageSubpanels::Current());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(EquippingTest, AHeroCanGetTheNameThatTheyHaveInAnotherLanguage) {
    BX::Core::Engine::TextManager::Instance().SetCurrentLanguage("russian");
    const Hero hero = Rows()[0]->Character();
    hero->Name = "Egil"; // a default name, which is translated
    ShowPage(hero);
    Tap(Page(), "content/ready/gear/buttons/rename");
    WaitForBoard();
    const auto name = Board().GetObject().GetInChildren<InputFieldAdapter>();
    EXPECT_EQ(name->Text(), "Эгиль");
    name->SetText("Egil");
    RunFrames(2);
    BoardTest::Tap(0);
    WaitForBoard();
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("\"NewCharacterName\":\"Egil\"")));
}

TEST_F(EquippingTest, AHeroCanBeDismissedUnlessTheyAreNeeded) {
    Arsenal& arsenal = Village().Arsenal();
    const int32_t minCount = Balance().GeneralSettings->MinCharactersCountToFire;
    while (true) {
        const Hero hero = arsenal.Characters().Values().Last();
        ShowPage(hero);
        Page().OnFireCharacterClick();
        WaitForBoard();
        if (!Boards().CurrentMessage()) { // there is no button to dismiss premium heroes, so the test removes them
            PlayerActions::RemoveCharacter(hero->DBID);
            WaitForScreens();
            continue;
        }
        if (GetShownType() == UIMessageBoardType::CannotFireCharacter) break;
        EXPECT_EQ(GetShownType(), UIMessageBoardType::FireCharacter);
        BoardTest::Tap(0);
        WaitForBoard();
        WaitForScreens();
        EXPECT_FALSE(arsenal.IsMyCharacter(hero->DBID));
        EXPECT_FALSE(IsVisible(Page().State())) << "the button closes the page";
    }
    EXPECT_EQ(arsenal.TotalCharactersCount(), minCount);
}

}
