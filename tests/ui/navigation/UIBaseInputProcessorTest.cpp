/*
 * Drives gamepad and keyboard selection with fake panels and items and checks the exact order of
 * the lines they log. AddPanel registers a panel, whose show and hide events then make the
 * processor collect its items, tell them to listen or rest and change their selection state. Items
 * write to the shared CallLog, which MovePad, UseGamepad and PopLines empty as they return it, so
 * an expectation covers what was logged since the last of these calls. The last two tests give
 * positions and sizes directly to SimpleDirectionSelector.
 */
#include "ui/navigation/UIBaseInputProcessor.h"

#include "ui/devices/GamepadTest.h"
#include "ui/navigation/ProcessorPair.h"

#include <gmock/gmock.h>

namespace {

using engine::CallLog;
using engine::PadPart;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Client::UI::Common::ProcessorPair;

/// Records its states: "axe+" when it is selected, "axe!" when it is pressed, "axe!!" when it is activated, and "axe"
/// when it is none of these. Also records when it starts and stops reacting to the gamepad: "axe listens", "axe rests".
struct TestItem : base::Object, ISelectableItem, IInputableGamepadItem, IInputableGamepadReactionListener {
    TestItem(std::string name, Vector3f position) : Name(std::move(name)), Position(position) {}
    const std::string Name;
    const Vector3f Position;
    Vector2f Size;
    bool IsAvailable = true;

    void SetAvailable(bool isAvailable) {
        IsAvailable = isAvailable;
        EventAvailableForSelectChanged.SafeInvoke(*this);
    }
    Vector3f GetPosition() const override { return Position; }
    engine::Rect GetRect() const override {
        return {{Position.X - Size.X / 2, Position.Y - Size.Y / 2}, {Position.X + Size.X / 2, Position.Y + Size.Y / 2}};
    }
    void SetSelectionState(SelectionState state) override {
        static constexpr const char* marks[] = {"", "+", "!", "!!"};
        // Logs changes only: std::exchange stores the new state and returns the old one, so
        // repeating a state adds no line. The state is the index into the marks, so their order
        // has to match the enum.
        if (std::exchange(m_state, state) != state) CallLog::Add(Name + marks[int32_t(state)]);
    }
    bool IsAvailableForSelect() const override { return IsAvailable; }
    void StartReaction(JoystickInputController&) override { CallLog::Add(Name + " listens"); }
    void StopReaction(JoystickInputController&) override { CallLog::Add(Name + " rests"); }

private:
    SelectionState m_state = SelectionState::Idle;
};
using Item = base::Ref<TestItem>;

struct TestScreenPanel : base::Object, ZR_Client::UI::Common::IPanel {
    TestScreenPanel(std::vector<Item> items, PanelRank rank) : Items(std::move(items)), OwnRank(rank) {}
    const std::vector<Item> Items;
    const PanelRank OwnRank;

    void Show() { EventShow.SafeInvoke(*this); }
    void Hide() { EventHide.SafeInvoke(*this); }
    // Needs at least one item. The first is selected when the panel has no earlier selection to
    // return to.
    Selectable GetStartSelectableItem() override { return *Items[0]; }
    void HandleInputCollection(IInputContainer& container, bool isAdded) override {
        for (const Item& item : Items) {
            isAdded ? container.OnSelectableRegistered(*this, *item) : container.OnSelectableDeregistered(*this, *item);
            isAdded ? container.OnInputableRegistered(*this, *item) : container.OnInputableDeregistered(*this, *item);
        }
    }
    bool NeedSaveLastElement() const override { return OwnRank != PanelRank::Board; }
    PanelRank Rank() const override { return OwnRank; }
};

struct UIBaseInputProcessorTest : GamepadTest {
    ~UIBaseInputProcessorTest() override { Processors.reset(); }

    // Registers the panel without showing it. It takes part in input once Show raises its event,
    // so a test can prepare several panels and open them in any order.
    base::Ref<TestScreenPanel> AddPanel(std::vector<Item> items, PanelRank rank = PanelRank::Screen) {
        const auto panel = base::Make<TestScreenPanel>(std::move(items), rank);
        Processors->Joystick->RegisterOwner(*panel);
        return panel;
    }
    static Item MakeItem(const char* name, Vector3f position = {}) { return base::Make<TestItem>(name, position); }

    std::optional<ProcessorPair> Processors{std::in_place, GetPad(), "ButtonA", "PrimaryAxisX", "PrimaryAxisY"};
};

TEST_F(UIBaseInputProcessorTest, TheStickChoosesAndTheButtonPresses) {
    const Item axe = MakeItem("axe"), bow = MakeItem("bow", {100, 0, 0}), cap = MakeItem("cap", {100, 90, 0});
    const auto shop = AddPanel({axe, bow, cap});
    shop->Show();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("axe listens", "bow listens", "cap listens", "axe+"));
    EXPECT_THAT(MovePad(PadPart::A, 1), ElementsAre("axe!"));
    EXPECT_THAT(MovePad(PadPart::A, 0), ElementsAre("axe!!"));
    EXPECT_THAT(MovePad(PadPart::LeftStickX, 1), ElementsAre("axe", "bow+"));
    EXPECT_THAT(MovePad(PadPart::LeftStickX, 0), IsEmpty());
    EXPECT_THAT(MovePad(PadPart::LeftStickY, -1), IsEmpty()) << "there is no item in that direction";

    EXPECT_THAT(MovePad(PadPart::A, 1), ElementsAre("bow!"));
    // bow is withdrawn while the button is still down on it. The selection moves to cap, but the
    // press doesn't, so letting go activates nothing.
    bow->SetAvailable(false);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("bow", "cap+"));
    EXPECT_THAT(MovePad(PadPart::A, 0), IsEmpty()) << "the cap wasn't pressed";
    // Asks for bow, which is still unavailable. cap is 90 away from it and axe 100, so cap is
    // chosen; it is deselected first, hence both lines.
    shop->EventItemSelected.SafeInvoke(*shop, *bow);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("cap", "cap+")) << "the nearest available item";
    shop->EventItemSelected.SafeInvoke(*shop, nullptr);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("cap"));
}

TEST_F(UIBaseInputProcessorTest, ArrowKeysSelectUntilTheMouseIsUsed) {
    using engine::Key;
    // Presses and releases a key, with one frame for each half. App->Step leaves the log alone, so
    // the lines of both halves are returned together.
    const auto press = [this](Key key) {
        for (const bool isDown : {true, false}) {
            engine::Input::Current().Report(engine::KeyChange{key, isDown});
            App->Step(0.02);
        }
        return CallLog::PopLines();
    };
    CursorController& cursor = CursorController::Instance();
    // Keyboard mode has to be in force before the panel opens. Show then logs nothing, which the
    // first empty result below confirms too, as the log isn't emptied in between.
    cursor.ForcedInputType = CursorController::InputType::MouseKeyboard;
    Step();
    const auto shop = AddPanel({MakeItem("axe"), MakeItem("bow", {100, 0, 0})});
    shop->Show();
    EXPECT_THAT(press(Key::Return), IsEmpty()) << "if nothing is selected, Return is for the screen's golden button";
    EXPECT_THAT(press(Key::Right), ElementsAre("axe listens", "bow listens", "axe+"))
        << "the first key only shows the selection";
    EXPECT_THAT(press(Key::Right), ElementsAre("axe", "bow+"));
    EXPECT_THAT(press(Key::Return), ElementsAre("bow!", "bow!!"));
    EXPECT_THAT(press(Key::D), IsEmpty());
    engine::Input::Current().Report(engine::MouseClick{engine::MouseButton::Left, true});
    EXPECT_THAT(Step(), ElementsAre("bow", "axe rests", "bow rests"));
    engine::Input::Current().Report(engine::MouseClick{engine::MouseButton::Left, false});
    cursor.SetIsNeedShowCursor(false);
    Step();
    EXPECT_THAT(press(Key::Left), IsEmpty()) << "this key turns the camera in battles";
    cursor.SetIsNeedShowCursor(true);
}

/// The player may be holding the stick when they open the battle menu, in which "Surrender" is next to "To battle".
TEST_F(UIBaseInputProcessorTest, AStickHeldWhileAPanelOpensDoesNotMoveTheSelection) {
    const auto menu = AddPanel({MakeItem("fight"), MakeItem("surrender", {100, 0, 0})});
    // The stick is already at 1 when the panel opens, so the panel sees no new push. The stick has
    // to return to 0 first; the push after that moves from fight to surrender.
    MovePad(PadPart::LeftStickX, 1);
    menu->Show();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("fight listens", "surrender listens", "fight+"));
    EXPECT_THAT(Step(2), IsEmpty());
    MovePad(PadPart::LeftStickX, 0);
    EXPECT_THAT(MovePad(PadPart::LeftStickX, 1), ElementsAre("fight", "surrender+"));
}

TEST_F(UIBaseInputProcessorTest, ThePanelOnTopReceivesInput) {
    // yes and menu each belong to two panels. A shared item has to rest for the panel that loses
    // input before it listens for the one that gains it, or it would end up resting although its
    // panel is on top.
    const Item axe = MakeItem("axe"), bow = MakeItem("bow", {100, 0, 0}), yes = MakeItem("yes"),
               menu = MakeItem("menu");
    const auto shop = AddPanel({axe, bow, menu}), offer = AddPanel({yes, menu}),
               board = AddPanel({yes}, PanelRank::Board);
    shop->Show();
    MovePad(PadPart::LeftStickX, 1);
    offer->Show();
    EXPECT_THAT(CallLog::PopLines(),
                ElementsAre("bow", "axe rests", "bow rests", "menu rests", "yes listens", "menu listens", "yes+"));
    EXPECT_THAT(UseGamepad(false), ElementsAre("yes", "yes rests", "menu rests"));
    offer->Hide();
    EXPECT_THAT(UseGamepad(true), ElementsAre("axe listens", "bow listens", "menu listens", "bow+"))
        << "the previous selection is restored";

    board->Show();
    CallLog::PopLines();
    // offer opens below the board and shop closes below it, both without a line. When the board
    // hides, offer gets the input, so yes rests for the board and then listens for offer.
    offer->Show();
    EXPECT_THAT(CallLog::PopLines(), IsEmpty()) << "a board keeps the input";
    shop->Hide();
    EXPECT_THAT(CallLog::PopLines(), IsEmpty());
    board->Hide();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("yes", "yes rests", "yes listens", "menu listens", "yes+"));
    // offer is still shown here. Deregistering it is enough to take it off the stack, which is
    // then empty because shop and board are hidden.
    Processors->Joystick->DeregisterOwner(*offer);
    EXPECT_THAT(Processors->Joystick->PanelStack(), IsEmpty());
}

TEST_F(UIBaseInputProcessorTest, ButtonsNextToAScreenAreDisabledDuringExclusiveInput) {
    const Item strike = MakeItem("strike"), map = MakeItem("map"), word = MakeItem("word"), hero = MakeItem("hero"),
               yes = MakeItem("yes");
    const auto fight = AddPanel({strike}), header = AddPanel({map}, PanelRank::Shared),
               chat = AddPanel({word}, PanelRank::Exclusive), heroes = AddPanel({hero}),
               board = AddPanel({yes}, PanelRank::Board);
    fight->Show();
    // A Shared panel adds its items to those of the screen: map listens, but the selection stays
    // on strike.
    header->Show();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("strike listens", "strike+", "map listens"));
    // An Exclusive panel takes the input from the screen and also silences the Shared header,
    // after its own item has been selected.
    chat->Show();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("strike", "strike rests", "word listens", "word+", "map rests"));
    heroes->Show();
    EXPECT_THAT(CallLog::PopLines(), IsEmpty()) << "the chat keeps the input";
    board->Show();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("word", "word rests", "yes listens", "yes+"));
    board->Hide();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("yes", "yes rests", "word listens", "word+"));
    // Input goes to heroes and not to fight, because heroes was opened later, even though the chat
    // kept the input then. The header listens again as well.
    chat->Hide();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("word", "word rests", "hero listens", "hero+", "map listens"));
}

TEST(SimpleDirectionSelector, PrefersWidgetsStraightAhead) {
    // diagonal is nearer than ahead, about 1.9 against 2, yet to the right ahead wins because it
    // lies exactly in that direction. Towards larger Y, diagonal is the only candidate.
    const Item from = base::Make<TestItem>("from", Vector3f()),
               ahead = base::Make<TestItem>("ahead", Vector3f(2, 0, 0)),
               diagonal = base::Make<TestItem>("diagonal", Vector3f(1.34f, 1.34f, 0)),
               behind = base::Make<TestItem>("behind", Vector3f(-1, 0, 0));
    const BXList<Selectable> items = {*from, *diagonal, *ahead, *behind};
    SimpleDirectionSelector selector;
    const auto next = [&](Vector3i direction) { return selector.GetNext(*from, items, direction); };
    EXPECT_EQ(next({1, 0, 0}), Selectable(*ahead));
    EXPECT_EQ(next({0, 1, 0}), Selectable(*diagonal));
    // With no candidate in the direction, the result is the starting item and not null.
    EXPECT_EQ(next({0, -1, 0}), Selectable(*from));
    EXPECT_EQ(next({0, 0, 1}), Selectable(*from));
    // from is in the list itself, at distance 0, and is passed over; behind is 1 away.
    EXPECT_EQ(selector.GetNearest(*from, items), Selectable(*behind));
}

TEST(SimpleDirectionSelector, FindsWideWidgetsFromEachSide) {
    const auto make = [](std::string name, float x, float y, float width, float height = 10) {
        const Item item = base::Make<TestItem>(std::move(name), Vector3f(x, y, 0));
        item->Size = {width, height};
        return item;
    };
    const Item one = make("one", 0, 0, 40), two = make("two", 50, 0, 40), three = make("three", 100, 0, 40),
               wide = make("wide", 30, -60, 100), head = make("head", 110, -60, 20),
               tabs = make("tabs", -483, -500, 282, 604), page = make("page", 144, -500, 980, 548),
               above = make("above", -180, -160, 300, 50);
    const BXList<Selectable> items = {*one, *two, *three, *wide, *head, *tabs, *page, *above};
    const auto next = [&](const Item& from, Vector3i direction) {
        return SimpleDirectionSelector().GetNext(*from, items, direction);
    };
    EXPECT_EQ(next(one, {0, -1, 0}), Selectable(*wide));
    // three begins exactly where wide ends, at x 80, but in a higher row. head begins 20 further
    // on, at 100, and wins.
    EXPECT_EQ(next(wide, {1, 0, 0}), Selectable(*head)) << "the item in the same row";
    // The gap in Y is 50 for one, two and three, from -55 to -5. In X the centre of two is 20 from
    // that of wide, while those of one and three are 30 and 70 away.
    EXPECT_EQ(next(wide, {0, 1, 0}), Selectable(*two)) << "the middle one of three items at the same distance";
    // The centres of tabs and page are 627 apart, but page begins at x -346, before tabs ends at
    // -342. above has a nearer centre, yet begins 12 to the right of tabs.
    EXPECT_EQ(next(tabs, {1, 0, 0}), Selectable(*page))
        << "the item with the nearest edge, however far away its centre is";
    EXPECT_EQ(next(page, {-1, 0, 0}), Selectable(*tabs));

    // sign is closer to gear than battle is: the gap is 335 in X and 410 in Y, about 530 in all,
    // against 765. It still loses because battle is level with gear.
    const Item gear = make("gear", 2000, 0, 60), sign = make("sign", 2440, 420, 150),
               battle = make("battle", 2920, 0, 250);
    const BXList<Selectable> village = {*gear, *sign, *battle};
    EXPECT_EQ(SimpleDirectionSelector().GetNext(*gear, village, {1, 0, 0}), Selectable(*battle))
        << "this item is in the same row";
}

}
