#include "EnvironmentNumber.h"
#include "app/effects/EffectManager.h"
#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "client/presentation/village/VillageRenderer.h"
#include "engine/device/Folders.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider2D.h"
#include "engine/resources/Archive.h"
#include "engine/resources/Scenes.h"
#include "engine/ui/ScrollView.h"
#include "screens/AllPages.h"
#include "ui/context/ContextMenu.h"
#include "ui/inputs/InputFieldAdapter.h"
#include "ui/screens/PanelType.h"

namespace {

using engine::PadPart;

/// A player who uses a single input device on each page.
struct InputDeviceTest : AllPages {
    using InputType = CursorController::InputType;

    void UseInputType(InputType input) {
        CursorController::Instance().ForcedInputType = input;
        RunWithHost(3);
    }
    static void Report(engine::InputEvent event) { engine::Input::Current().Report(std::move(event)); }

    /// Returns the topmost panel.
    const Panel& GetTopPanel() const {
        if (const auto board = Boards().CurrentMessage()) return *board;
        if (Screen) return *Screen;
        if (const auto* overlays = VillageOverlayUpperContainer::Current(); overlays && overlays->CurrentPanel())
            return *overlays->CurrentPanel();
        return Subpanels().CurrentPanel() ? *Subpanels().CurrentPanel() : *Frontend().CurrentPanel();
    }

    /// Scrollable content, of which the player only sees a part.
    struct Scroll {
        std::string Name;
        Vector3f Start, End; ///< ends of the visible part, in world space
        std::function<float()> Position;
        std::function<void()> Reset;
    };
    /// Returns the scrollable content of the topmost panel, after scrolling it to its start.
    std::vector<Scroll> FindScrolls() const {
        std::vector<Scroll> scrolls;
        for (const auto& view : GetTopPanel().GetObject().GetAllInChildren<engine::ScrollView>())
            if (IsScrollable(*view)) scrolls.push_back(MakeScroll(view));
        for (const auto& area : GetTopPanel().GetObject().GetAllInChildren<ScrollArea>())
            if (area->ContentLength() > area->VisibleAreaLength() + 0.01f) scrolls.push_back(MakeScroll(area));
        for (const Scroll& scroll : scrolls) scroll.Reset();
        return scrolls;
    }
    /// Converts a position along the visible part, from -1 at its start to 1 at its end, to a point on the display.
    Vector2f DisplayPointOf(const Scroll& scroll, float position) const {
        const Vector3f point =
            GetTopPanel().Camera()->WorldToScreen((scroll.Start * (1 - position) + scroll.End * (1 + position)) / 2);
        return {point.X, point.Y};
    }

private:
    using ScrollArea = BX::Core::Engine::UILegacy::UIScrollableArea;

    static bool IsScrollable(const engine::ScrollView& view) {
        const Vector2f content = view.Content->Size(), visible = view.View().Size();
        return view.IsVertical ? content.Y > visible.Y + 1 : content.X > visible.X + 1;
    }
    static Scroll MakeScroll(const engine::Handle<engine::ScrollView>& view) {
        const auto at = [&](float x, float y) {
            const Vector2f point = view->View().Area().PointAt(x, y);
            return view->View().GetObject().PointToWorld({point.X, point.Y, 0});
        };
        const auto reset = [view] { view->SetNormalizedPosition({0, 1}); };
        if (view->IsVertical)
            return {view->Name(), at(0.5f, 1), at(0.5f, 0), [view] { return 1 - view->VerticalPosition(); }, reset};
        return {view->Name(), at(0, 0.5f), at(1, 0.5f), [view] { return view->HorizontalPosition(); }, reset};
    }
    static Scroll MakeScroll(const engine::Handle<ScrollArea>& area) {
        const engine::Bounds visibleArea = area->GetVisibleAreaBounds();
        const bool isVertical = area->ScrollAxes() == BX::Core::Engine::UILegacy::Axes::YAxis;
        const Vector3f half =
            isVertical ? Vector3f(0, -visibleArea.Extents.Y, 0) : Vector3f(visibleArea.Extents.X, 0, 0);
        return {area->Name(), visibleArea.Center - half, visibleArea.Center + half, [area] { return area->Value(); },
                [area] { area->SetValue(0); }};
    }
};

/// Touch input: a finger can scroll from anywhere, press everything within reach, and open text fields.
struct FingersTest : InputDeviceTest {
    void ExpectTouchWorks() {
        ExpectLargeButtons();
        ExpectScrolling();
        ExpectSliding();
        ExpectWriting();
    }

private:
    void Drag(Vector2f from, Vector2f by) {
        Report(engine::FingerDown{1, from});
        RunWithHost(1);
        for (int step = 1; step <= 8; ++step) {
            Report(engine::FingerMove{1, {from.X + by.X * float(step) / 8, from.Y + by.Y * float(step) / 8}});
            RunWithHost(1);
        }
        Report(engine::FingerUp{1});
        RunWithHost(3);
    }
    /// Scrolling with a finger mustn't press anything.
    void ExpectScrolling() {
        for (const Scroll& scroll : FindScrolls())
            for (const float start : {-0.3f, 0.0f, 0.4f}) {
                Subscriptions subscriptions;
                std::set<std::string> pressedButtons;
                for (const auto& [path, button] : LayoutFaultFinder().Buttons())
                    subscriptions.Add(const_cast<Control*>(button)->EventClick,
                                      [&, path] { pressedButtons.insert(path); });
                const Vector2f from = DisplayPointOf(scroll, start), to = DisplayPointOf(scroll, start - 1);
                Drag(from, {to.X - from.X, to.Y - from.Y});
                EXPECT_GT(scroll.Position(), 0.01f) << scroll.Name << " doesn't scroll from " << start;
                EXPECT_THAT(pressedButtons, testing::IsEmpty())
                    << "pressed while scrolling " << scroll.Name << " from " << start;
                scroll.Reset();
                RunWithHost(20);
            }
    }
    /// Buttons must be large enough for a finger. Sizes are in points of a display that is 1280 wide.
    void ExpectLargeButtons() {
        constexpr float MinSize = 35;
        for (const auto& [path, button] : LayoutFaultFinder().Buttons())
            if (const auto touched = button->GetObject().Get<engine::Collider2D>()) {
                const Vector3f size = touched->Box().Size();
                EXPECT_GE(std::min(size.X, size.Y) * 100, MinSize) << path << " is too small for a finger";
            }
    }
    /// The knob must follow the finger to the other end.
    void ExpectSliding() {
        for (const auto& slider : GetTopPanel().GetObject().GetAllInChildren<engine::Slider>()) {
            if (!slider->IsInteractable()) continue;
            const engine::SceneObject& track = *slider->HandleArea->GetObject().Parent();
            const auto at = [&](float fraction) {
                const Vector2f point = track.Get<engine::Rectangle>()->Area().PointAt(fraction, 0.5f);
                const Vector3f position =
                    GetTopPanel().Camera()->WorldToScreen(track.PointToWorld({point.X, point.Y, 0}));
                return Vector2f{position.X, position.Y};
            };
            slider->SetFraction(0);
            Drag(at(0), {at(1).X - at(0).X, 0});
            EXPECT_GT(slider->Fraction(), 0.9f)
                << slider->GetObject().Parent()->Name() << '/' << slider->Name() << " doesn't follow the finger";
        }
    }
    /// The player can type as soon as they have touched a field, until they touch something else.
    void ExpectWriting() {
        for (const auto& field : GetTopPanel().GetObject().GetAllInChildren<ZRInputField>()) {
            const Vector3f point = GetTopPanel().Camera()->WorldToScreen(field->GetObject().Position());
            field->SetText("");
            Drag({point.X, point.Y}, {});
            EXPECT_TRUE(field->IsEditing()) << field->Name() << " doesn't react to a touch";
            Report(engine::TypedText{"ab"});
            RunWithHost(3);
            EXPECT_EQ(field->Text(), "ab") << field->Name();
            Drag({5, 5}, {});
            EXPECT_FALSE(field->IsEditing()) << field->Name() << " is still edited after a touch elsewhere";
        }
    }
};

TEST_F(FingersTest, ScrollPressAndWriteOnEachScreen) {
    UseInputType(InputType::Touch);
    VisitScreens([this] { ExpectTouchWorks(); });
    VisitSocialScreens([this] { ExpectTouchWorks(); });
}
TEST_F(FingersTest, ScrollPressAndWriteOnEachBoard) {
    UseInputType(InputType::Touch);
    VisitBoards([this] { ExpectTouchWorks(); });
}

struct MouseTest : InputDeviceTest {
    void ExpectWheelScrolls() {
        for (const Scroll& scroll : FindScrolls()) {
            Report(engine::MouseMove{DisplayPointOf(scroll, 0), {1, 1}});
            RunWithHost(3);
            Report(engine::WheelTurn{-1});
            RunWithHost(3);
            EXPECT_GT(scroll.Position(), 0.001f) << scroll.Name << " doesn't react to the mouse wheel";
        }
    }
};

TEST_F(MouseTest, TheWheelScrollsTheListUnderTheMouse) {
    UseInputType(InputType::MouseKeyboard);
    VisitScreens([this] { ExpectWheelScrolls(); });
    VisitSocialScreens([this] { ExpectWheelScrolls(); });
    VisitBoards([this] { ExpectWheelScrolls(); });
}

/// Makes random moves with the sticks, the triggers and A, and goes back with B. Environment: MOVES is the number of
/// moves on each page, SEED changes them.
struct PadTest : InputDeviceTest {
    struct Move {
        const char* Name;
        PadPart Part;
        float Direction;
    };
    static constexpr Move Moves[] = {{"left", PadPart::LeftStickX, -1},
                                     {"right", PadPart::LeftStickX, 1},
                                     {"up", PadPart::LeftStickY, 1},
                                     {"down", PadPart::LeftStickY, -1},
                                     {"RS left", PadPart::RightStickX, -1},
                                     {"RS right", PadPart::RightStickX, 1},
                                     {"RS up", PadPart::RightStickY, 1},
                                     {"RS down", PadPart::RightStickY, -1},
                                     {"LT", PadPart::LeftTrigger, 1},
                                     {"RT", PadPart::RightTrigger, 1},
                                     {"A", PadPart::A, 1},
                                     {"A", PadPart::A, 1}}; // twice as likely as the others
    static constexpr Move Back{"B", PadPart::B, 1};

    void MakeMove(const Move& move) {
        m_movesMade += std::string(m_movesMade.empty() ? "" : ", ") + move.Name;
        Report(engine::PadChange{move.Part, move.Direction});
        RunWithHost(3);
        Report(engine::PadChange{move.Part, 0});
        RunWithHost(12);
        for (int timeout = 500; !IsInputFree() && timeout > 0; --timeout) {
            RunWithHost(1);
            base::Thread::Sleep(std::chrono::milliseconds(1));
        }
        WaitForBoard();
    }
    /// A widget must always be selected, with a golden frame, unless the page is still opening or scrolling. Pages
    /// without buttons, and context menus without options, have no selection.
    bool IsSelectionMissing() {
        using ZR_Client::UI::ContextMenu::ContextMenuGamepad;
        const auto frame = engine::Resources::Load<engine::Sprite>("gui/kit/focus");
        for (int32_t timeout = 10; timeout > 0; --timeout, RunWithHost(10)) {
            const auto& panels = UIManager::Instance().Processors()->Joystick->PanelStack();
            const LayoutFaultFinder finder;
            if (finder.IsShowing(*frame) || finder.Buttons().empty()) return false;
            if (!panels.empty() && dynamic_cast<const ContextMenuGamepad*>(panels.Last().Get())) return false;
        }
        return true;
    }
    static const UIBehaviourBase* GetSelectedWidget() {
        return dynamic_cast<const UIBehaviourBase*>(UIManager::Instance().Processors()->Joystick->CurrentItem().Get());
    }
    /// True if the selected widget isn't locked.
    static bool CanPressSelected() {
        return GetSelectedWidget() && GetSelectedWidget()->Control() && GetSelectedWidget()->Control()->IsOn();
    }
    /// Initially, a widget of the screen itself must be selected, and not a locked button. This isn't checked on
    /// tabs and other pages with a "_" in their name, nor on the BattleHistoryPanel, which is empty in this test.
    void ExpectInitialSelection() const {
        const auto header = UIManager::VillageHeader.Instance();
        const bool isTabOrEmpty = CurrentPage.find('_') != CurrentPage.npos || CurrentPage == "BattleHistoryPanel";
        if (!GetSelectedWidget() || isTabOrEmpty) return;
        EXPECT_TRUE(!GetSelectedWidget()->Control() || CanPressSelected())
            << GetSelectedWidget()->Name() << " is locked";
        EXPECT_FALSE(header && GetSelectedWidget()->Panel() == header->CurrentPanel())
            << GetSelectedWidget()->Name() << " belongs to the header";
    }
    /// Pressing A twice mustn't spend gold: the first press may have opened this board.
    static void ExpectNoPurchase() {
        const auto& buttons = Boards().CurrentMessage()->Buttons();
        if (buttons.Count() < 2 || !buttons[1]->IsActiveAndEnabled()) return;
        const auto price = engine::Resources::Load<engine::Sprite>("gui/village/money/money_gold");
        const bool isPriced = buttons[0]->GetObject().GetAllInChildren<engine::Image>().Exists(
            [&](const auto& image) { return image->Sprite == price; });
        if (isPriced || LayoutFaultFinder().IsShowing(*engine::Resources::Load<engine::Sprite>("gui/icons/gold")))
            EXPECT_NE(GetSelectedWidget(), buttons[0]->GetObject().Get<SelectableItem>().Get());
    }
    /// True if the page can lead out of the village, into a battle or to the login, which don't exist in this test.
    bool CanLeaveVillage() const {
        return Screen || CurrentPage.starts_with("Battle") || CurrentPage == "MainVillagePanel" ||
               CurrentPage == "RegionSelectionPanel";
    }
    /// True if the village is shown again.
    bool IsBackInVillage() const {
        const auto panel = Frontend().CurrentPanel();
        const auto* overlays = VillageOverlayUpperContainer::Current();
        return !Screen && CurrentPage != "MainVillagePanel" && !Subpanels().CurrentPanel() &&
               !(overlays && overlays->CurrentPanel()) && (!panel || !dynamic_cast<const BuildingPanel*>(panel.Get()));
    }
    void WalkRandomly() {
        m_movesMade.clear();
        // The player has opened this page with the mouse, and now uses the gamepad.
        UseInputType(InputType::MouseKeyboard);
        UseInputType(InputType::Gamepad);
        ExpectInitialSelection();
        for (int32_t moves = EnvironmentNumber("MOVES", 8); moves > 0; --moves) {
            const Move& move = Moves[m_random() % std::size(Moves)];
            if (move.Part == PadPart::A && CanLeaveVillage()) continue;
            MakeMove(move);
            if (IsBackInVillage() || !IsInputFree()) return; // input stays blocked if the host doesn't answer
            if (IsSelectionMissing()) {
                ADD_FAILURE() << "nothing is selected after these moves: " << m_movesMade;
                return;
            }
            if (Boards().CurrentMessage()) MakeMove(Back);
        }
    }
    /// Closes boards and unblocks the input, since the host doesn't answer some of the requests. A board may send more
    /// requests after it has closed, and some boards need more than one step back.
    void CloseWaitingScreens() {
        while (Boards().CurrentMessage()) Hide();
        StepUntil([frames = 0]() mutable { return ++frames > 15; });
        UISpin::Instance().ResetCountedBlocks();
        UIManager::UnblockUI(/*unlock*/ true);
    }

private:
    std::minstd_rand m_random{uint32_t(EnvironmentNumber("SEED", 1))};
    std::string m_movesMade;
};

/// Includes the scene with the village's buildings, so the player can go from one building to the next.
struct PadTestInVillage : PadTest {
    PadTestInVillage() {
        // Both are created again below: the main screen of the village needs the scene from the start.
        UIManager::UIVillageFrontend.Free();
        UIManager::SubpanelsContainer.Free();
        m_files = engine::Archive::Open(engine::Folders::StreamingAssets() / "scenes/player_village_optimized");
        const auto scene = engine::Scenes::LoadAsync("player_village_optimized");
        StepUntil([&] { return scene->IsDone(); });
        Await(EffectManager::CreateInstanceAsync());
        Await(CameraManagerVillage::CreateInstanceAsync());
        CameraManagerVillage::Instance().SetMainCamera("camera_village");
        m_villageScene->Init(false);
        UIManager::UIVillageFrontend.Create(UIManager::Instance().UICamera());
        UIManager::SubpanelsContainer.Create(UIManager::Instance().UICamera());
        BX::Core::SingletonManual<IVillageBuildings>::SetInstance(this);
        WaitForScreens();
    }
    ~PadTestInVillage() override {
        Subpanels().HideAllPanels();
        Frontend().HidePanel();
        WaitForScreens();
        UIManager::VillageHeader.Free();
        m_villageScene->Dispose();
        Await(CameraManagerVillage::DisposeInstanceAsync());
        Await(EffectManager::DisposeInstanceAsync());
    }

private:
    /// The arsenal has a screen, but no building.
    void ShowVillageBuilding(VillageBuildingType building) override {
        auto& buildings = *m_villageScene->VillageBuildingsRenderer;
        if (buildings.GetBuildingExterior(building)) buildings.ShowVillageBuilding(building);
    }
    void HideActiveBuilding(bool switchToMainCamera) override {
        m_villageScene->VillageBuildingsRenderer->HideActiveBuilding(switchToMainCamera);
    }

    base::Ref<engine::Archive> m_files;
    const base::Ref<VillageRenderer> m_villageScene = base::Make<VillageRenderer>();
};

TEST_F(PadTestInVillage, TheSelectionIsVisibleOnEachScreen) {
    UseInputType(InputType::Gamepad);
    VisitScreens([this] { WalkRandomly(), CloseWaitingScreens(); });
}
TEST_F(PadTest, TheSelectionIsVisibleOnSocialScreens) {
    UseInputType(InputType::Gamepad);
    VisitSocialScreens([this] { WalkRandomly(), CloseWaitingScreens(); });
}
/// Back leads to the village and not to the profile, because the profile's screen would open without its two halves.
TEST_F(PadTest, BackNeverLeadsToAnEmptyScreen) {
    UseInputType(InputType::Gamepad);
    Open("templates/scripts/ui/panels/VillageSubpanels/ProfilePlayer");
    ShowSubpanel(PanelType::LeaderboardsPanel);
    Subpanels().Back();
    WaitForScreens();
    EXPECT_FALSE(Subpanels().CurrentPanel());
    EXPECT_FALSE(IsSelectionMissing());
}
TEST_F(PadTest, TheSelectionIsVisibleOnEachBoard) {
    UseInputType(InputType::Gamepad);
    VisitBoards([this] {
        if (CurrentPage == "KeyboardLayout") return; // nothing is selected, so that players can try out A here
        EXPECT_TRUE(!IsSelectionMissing() && CanPressSelected());
        ExpectNoPurchase();
    });
}

}
