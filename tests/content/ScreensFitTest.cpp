#include "base/Text.h"
#include "client/village/VillageControllerClient.h"
#include "engine/device/Device.h"
#include "engine/render/DrawingTest.h"
#include "screens/AllPages.h"
#include "screens/GamepadReachability.h"
#include "screens/LayoutFaultFinder.h"
#include "screens/options/TouchTrial.h"
#include "ui/context/ContextMenuOpener.h"
#include "village/buildings/Smithy.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

namespace {

using testing::IsEmpty;
using ZR_Client::UI::BoardType;

/// Sets the language of the device. This is the first base class of the test, so the game starts in this language.
struct InLanguage : testing::WithParamInterface<engine::SystemLanguage> {
    InLanguage() { std::swap(engine::Device::Current().Facts.Language, m_previousLanguage); }
    ~InLanguage() { engine::Device::Current().Facts.Language = m_previousLanguage; }

private:
    engine::SystemLanguage m_previousLanguage = GetParam(); // until the constructor swaps them
};

/// Checks all pages outside of battles, in one language and on landscape displays of all shapes.
///
///     SCREEN=OptionsPanel TESTS_DRAW=1 build/quick/test_content --gtest_filter='*ScreensFitTest*'
///
/// checks only this screen, and saves a picture for each page and display in build/pictures/pages/.
struct ScreensFitTest : InLanguage, AllPages {
    ScreensFitTest() { UseGamepad(true); }

    /// Checks the screen, or only the given part of it.
    void ExpectNoFaults(const std::string& part = "") {
        auto faults = LayoutFaultFinder::FindOnAllDisplays([this] {
            RunWithHost(3);
            TakePicture();
        });
        const auto reached = GamepadReachability::FindReachable();
        for (const auto& [path, button] : LayoutFaultFinder().Buttons())
            if (!IsReached(*button, reached) && !IsTouchButtonPreview(*button))
                faults.push_back(path + " can't be reached with a gamepad");
        for (const auto& menu : engine::Scene::FindAll<ZR_Client::UI::ContextMenu::ContextMenuOpenerBase>())
            if (menu->OrderInLayer() <= menu->GetObject().GetInParents<engine::Canvas>()->SortingOrder)
                faults.push_back("The menu of " + menu->GetObject().Name() + " lies behind its screen");
        std::erase_if(faults, [&](const std::string& fault) { return fault.find(part) == fault.npos; });
        EXPECT_THAT(faults, IsEmpty());
    }

private:
    void TakePicture() const {
        if (!std::getenv("TESTS_DRAW")) return;
        const Vector2i size = engine::Screen::Current().Size();
        engine::DrawingTest::SavePicture(engine::Drawing::Current().ReadScreen(),
                                         base::Format("build/pictures/pages/{0}_{1}_{2}x{3}.png", CurrentPage,
                                                      base::EnumText(GetParam()), size.X, size.Y));
    }
    /// True if the player can reach the button, or another one inside it: some cards are buttons that contain a button.
    static bool IsReached(const Control& button, const std::set<const Control*>& reached) {
        return std::ranges::any_of(button.GetObject().GetAllInChildren<Control>(),
                                   [&](const auto& control) { return reached.contains(control.Get()); });
    }
    /// True on the page on which players try out the touch buttons of battles.
    static bool IsTouchButtonPreview(const Control& button) {
        return button.GetObject().GetInParents<ButtonLayoutPreview>() ||
               button.GetObject().GetInChildren<PracticeStick>();
    }
};

TEST_P(ScreensFitTest, ScreensOfTheVillage) {
    VisitScreens([this] { ExpectNoFaults(); });
}

TEST_P(ScreensFitTest, ScreensOfAVeteran) {
    MakeVeteran();
    VisitScreens([this] { ExpectNoFaults(); });
}

TEST_P(ScreensFitTest, SocialScreens) {
    VisitSocialScreens([this] { ExpectNoFaults(); });
}

/// Screens with items and runes, for a player who has none.
TEST_P(ScreensFitTest, EmptyInventory) {
    IncludedScreens = {"SmithEquipment", "SmithSupplies",     "SmithCraft",
                       "ShrinePanel",    "DrakkarCharacters", "ArsenalCharacters"};
    for (const int32_t item : Village().InventoryEquip->Inventory().Keys()) Village().InventoryEquip->DestroyItem(item);
    InventoryJunk& goods = *Village().InventoryJunk;
    for (const auto& rune : goods.Runes()) goods.RemoveRune(rune->Type(), rune->Count());
    VisitScreens([this] { ExpectNoFaults(); });
}
/// Forged items wait until there is space for them.
TEST_P(ScreensFitTest, FullInventory) {
    IncludedScreens = {"SmithPanel", "SmithEquipment", "SmithProcesses"};
    Smithy& smithy = Village().Smithy();
    ZR_Core::RecipeDesc recipe = *smithy.Recipes()[0];
    recipe.Materials[0].Quality = MaterialQuality::Ordinary; // chosen by the player
    smithy.StartProductionProcess(recipe, Environment->Clock.UtcNow(), /*discount*/ 0);
    ZR_Core::EquipmentItemDesc item;
    for (item.BalanceID = recipe.ID, item.DBID = 400'000; Village().InventoryEquip->HasAvailableSlot(); ++item.DBID)
        Village().InventoryEquip->AddUnequippedItemToInventory(item, /*usesReservedSlot*/ false);
    Environment->Clock.Advance(base::TimeSpan::FromHours(48));
    VisitScreens([this] { ExpectNoFaults(); });
}
TEST_P(ScreensFitTest, Boards) {
    VisitBoards([this] {
        ExpectNoFaults();
        // Boards are enlarged on portrait displays, so they must also fit there.
        EXPECT_THAT(LayoutFaultFinder::FindOn({{720, 1280}}, [this] { RunWithHost(3); }), IsEmpty());
        LayoutFaultFinder::FindOn({{1280, 720}}, [] {}); // restores the display
    });
}
TEST_P(ScreensFitTest, Lessons) {
    VisitLessons([this] { ExpectNoFaults("bubble"); });
}
TEST_P(ScreensFitTest, Stories) {
    VisitStories([this] { ExpectNoFaults(); });
}

/// A player who wants to close each screen, with a gamepad or a keyboard.
struct ScreenExitsTest : FilledVillageTest {
    using InputType = CursorController::InputType;

    void PressBack(InputType input) {
        for (const bool isDown : {true, false}) {
            if (input == InputType::Gamepad)
                engine::Input::Current().Report(engine::PadChange{engine::PadPart::B, isDown ? 1.0f : 0.0f});
            else
                engine::Input::Current().Report(engine::KeyChange{engine::Key::Escape, isDown});
            RunFrames(3);
        }
        WaitForBoard();
        WaitForScreens();
    }
    static bool IsClosed(const engine::Handle<Panel>& panel) { return !panel || !IsVisible(panel->State()); }
};

TEST_F(ScreenExitsTest, BAndEscapeCloseEachScreen) {
    for (const InputType input : {InputType::Gamepad, InputType::MouseKeyboard}) {
        CursorController::Instance().ForcedInputType = input;
        for (const std::string& path : AllScreens()) {
            // A room is the screen of a building. MainVillagePanel is the village itself, which can't be closed.
            const bool isRoom = path.find("/UIVillageFrontend/") != path.npos && !path.ends_with("/MainVillagePanel");
            const bool isSubpanel = path.find("/SubpanelsContainer/") != path.npos ||
                                    path.find("/VillageSubpanels/") != path.npos ||
                                    path.find("/VillageOverlayUpperContainer/") != path.npos;
            // The battle queue is left out, because the lobby closes it, or starts a battle.
            const bool isBattleQueue = path.find("/BattleQueuePanel") != path.npos;
            if ((!isRoom && !isSubpanel) || isBattleQueue) continue;
            const engine::Handle screen = Open(path);
            RunFrames(30);
            PressBack(input);
            EXPECT_TRUE(IsClosed(screen))
                << path << " isn't closed by " << (input == InputType::Gamepad ? "B" : "Escape");
        }
    }
}

TEST_F(ScreenExitsTest, BAndEscapeAnswerEachBoard) {
    for (const InputType input : {InputType::Gamepad, InputType::MouseKeyboard}) {
        CursorController::Instance().ForcedInputType = input;
        for (const BoardType& board : BoardType::All()) {
            // This board has no buttons until the player has chosen a reward.
            const bool hasToChoose = board.Type == UIMessageBoardType::BattlePassChoiceReward;
            if (board.EscapeButton == BoardType::NoButton || hasToChoose || !BoardArguments::IsTemplateAvailable(board))
                continue;
            Boards().ShowMessage(board.Type, {.Args = BoardArguments::GetArguments(board, PlayerSession())});
            WaitForBoard();
            PressBack(input);
            if (board.Type == UIMessageBoardType::ChestReward)
                RunFrames(200), PressBack(input); // the chest opens first
            EXPECT_FALSE(Boards().CurrentMessage())
                << base::EnumText(board.Type) << " isn't closed by " << (input == InputType::Gamepad ? "B" : "Escape");
            EXPECT_TRUE(IsInputFree());
            if (Boards().CurrentMessage()) Hide();
        }
    }
}

INSTANTIATE_TEST_SUITE_P(In, ScreensFitTest,
                         testing::Values(engine::SystemLanguage::English, engine::SystemLanguage::Russian),
                         [](const auto& language) { return base::EnumText(language.param); });

}
