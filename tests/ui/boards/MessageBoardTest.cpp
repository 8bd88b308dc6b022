/*
 * Tests the container that shows one message board at a time and keeps the others waiting by
 * priority. The fixture builds small boards from templates, registers them under their names and
 * requests them with ShowBoard. Requests and hiding take effect over the next frames, so the tests
 * call RunFrames before they look at the result. Answers and events go to the shared call log,
 * whose order the tests compare; PopLines also empties it for the next check.
 */
#include "engine/ui/CanvasTest.h"
#include "ui/boards/MessageBoardContainer.h"
#include "ui/touch/Control.h"

namespace BX::Core::Engine::test {

using engine::CallLog;

// Makes the inherited collection of boards public, because the fixture adds its own boards to it.
struct TestBoards : MessageBoardContainer<TestBoards> {
    using MessageBoardContainer::MessageBoards;
    RECORD(TestBoards)
};
DESCRIBE(TestBoards, Base<engine::Component>)

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct MessageBoardTest : engine::CanvasTest {
    MessageBoardTest() {
        const auto logEvent = [](ActionNative<>& event, const char* line) { event += [line] { CallLog::Add(line); }; };
        logEvent(Boards.EventDefaultCallback, "default"); // another board has replaced an unanswered one
        logEvent(Boards.EventAllMessageBoardsHidden, "all hidden");
    }
    // The container is a singleton, so it is freed here to keep boards, queued requests and event
    // handlers out of the next test.
    ~MessageBoardTest() override { TestBoards::FreeInstance(); }

    // Builds a board with three buttons and registers it. The buttons are children named "a", "b"
    // and "c", and m_buttons refers to them by these names in the same order, so index 0 in
    // Buttons() is "a".
    engine::Handle<MessageBoardPanel> MakeBoard(const char* name) {
        std::string buttons, list;
        for (const char* button : {"a", "b", "c"}) {
            list += "\"@" + std::string(button) + "\", ";
            buttons += R"({ "name": ")" + std::string(button) +
                       R"(", "components": [ { "type": "Control" }, { "type": "ZRText" },
                { "type": "MessageBoardButton", "m_isNeedUsingButtonArgs": true, "m_uiText": "@)" +
                       button + R"(" } ] },)";
        }
        const auto board = CanvasTest::Show(R"({ "name": ")" + std::string(name) +
                                            R"(", "components": [ { "type": "ZRText" },
            { "type": "MessageBoardPanel", "m_buttons": [ )" +
                                            list + R"(], "m_message": { "m_label": "@" } } ],
            "children": [ )" + buttons + "] }")
                               .Get<MessageBoardPanel>();
        board->Init(nullptr);
        board->EventHideFinish += [line = std::string(name) + " gone"] { CallLog::Add(line); };
        Boards.MessageBoards.Add(name, board);
        return board;
    }
    // Requests a board with two answers, although it has three buttons. The callback records the
    // name of the chosen type, such as "Yes". The single argument replaces {0} in both the message
    // and the first button's text.
    bool ShowBoard(const engine::Handle<MessageBoardPanel>& board, int32_t priority) {
        auto settings = base::Make<MessageBoardPanelSettings>();
        settings->Priority = priority;
        settings->Message = "Sell {0}?";
        settings->ButtonsSettings = {{"Sell {0}", MessageBoardButtonType::Yes}, {"Keep", MessageBoardButtonType::No}};
        return Boards.ShowMessage(
            *board, settings, [](MessageBoardButtonType type) { CallLog::Add(base::EnumText(type)); }, {"the {1} axe"});
    }
    static void Click(const engine::Handle<MessageBoardPanel>& board, int32_t button) {
        auto& control = *board->Buttons()[button]->Control();
        control.Down();
        control.Up();
        control.Release();
    }
    void RunFrames(int count = 2) {
        while (count-- > 0) App->Step(0.02);
    }
    std::string GetShownBoard() const {
        return Boards.CurrentMessageBoard() ? Boards.CurrentMessageBoard()->Name() : "";
    }

    TestBoards& Boards = TestBoards::Instance();
};

TEST_F(MessageBoardTest, ABoardAsksAndReportsOnlyTheFirstClick) {
    const auto board = MakeBoard("sell");
    // The second round shows that the same board can be asked again, and that its first click
    // counts anew.
    for (int32_t i = 0; i < 2; ++i) {
        EXPECT_TRUE(ShowBoard(board, 1));
        RunFrames();
        EXPECT_EQ(board->Message(), "Sell the {1} axe?"); // arguments are inserted as they are
        EXPECT_EQ(board->Buttons()[0]->Text(), "Sell the {1} axe");
        EXPECT_FALSE(board->Buttons()[2]->GetObject().IsActive());
        Click(board, 0);
        // The second click on the same button, and the click on "Keep" after hiding has begun,
        // must add nothing to the single "Yes".
        Click(board, 0);
        Boards.HidePanel();
        Click(board, 1);
        EXPECT_THAT(CallLog::PopLines(), ElementsAre("Yes"));
        RunFrames();
        // There is no "default" here, because the board was answered before it went away.
        EXPECT_THAT(CallLog::PopLines(), ElementsAre("sell gone", "all hidden"));
        Boards.HidePanel(); // there is no board
    }
}

TEST_F(MessageBoardTest, TheMoreImportantBoardComesFirst) {
    const auto first = MakeBoard("first"), second = MakeBoard("second"), third = MakeBoard("third");
    ShowBoard(first, 1);
    RunFrames();
    // An equal priority doesn't replace the open board, so "third" waits. "second" has a higher
    // one and takes the place of "first", but only in the following frames, which is why "first"
    // is still shown right after the request.
    ShowBoard(third, 1);
    EXPECT_EQ(Boards.MaxPriority(), 1);
    ShowBoard(second, 2);
    EXPECT_EQ(Boards.MaxPriority(), 2);
    EXPECT_EQ(GetShownBoard(), "first");
    RunFrames();
    EXPECT_EQ(GetShownBoard(), "second");
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("default", "first gone"));
    Boards.HidePanel();
    RunFrames();
    EXPECT_EQ(GetShownBoard(), "third");

    // The handler makes a request from inside the container's own event. "first", with 5, replaces
    // "third", and "second", with 7, then replaces "first". Two changes follow each other, hence
    // four frames instead of two.
    Boards.EventShowMessage += [&] { ShowBoard(second, 7); };
    ShowBoard(first, 5);
    RunFrames(4);
    EXPECT_EQ(GetShownBoard(), "second") << "requested while another board was opening";
    // The handler would request "second" again whenever the event is raised, so it is removed
    // before the boards are unloaded.
    Boards.EventShowMessage = nullptr;
    CallLog::PopLines();
    // Despite the method's name, the open board goes too, and no board stays registered.
    Boards.UnloadInactivePanels();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("second gone", "all hidden"));
    EXPECT_TRUE(Boards.MessageBoards.empty());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(MessageBoardTest, AFailingBoardDoesNotBlockOthers) {
    const auto first = MakeBoard("first"), broken = MakeBoard("broken"), last = MakeBoard("last");
    // Leaves "first" open, with "broken" and "last" waiting behind it in this order, all with the
    // same priority.
    const auto ask = [&] {
        ShowBoard(first, 1);
        RunFrames();
        auto settings = base::Make<MessageBoardPanelSettings>();
        settings->Priority = 1;
        // The board has only three buttons.
        settings->ButtonsSettings.AddRange(BXList<MessageBoardButtonSettings>{{}, {}, {}, {}});
        Boards.ShowMessage(*broken, settings, nullptr);
        ShowBoard(last, 1);
    };
    ask();
    Boards.HidePanel();
    RunFrames();
    EXPECT_EQ(GetShownBoard(), "last");
    // "broken" fails when its turn comes, not when it is requested. It costs one error, and "last"
    // opens in its place.
    EXPECT_EQ(Errors.PopAll().size(), 1);
    Boards.HidePanel();
    RunFrames();

    ask();
    Boards.EventHideMessage += [&] { Boards.UnloadInactivePanels(); }; // a battle starts between two boards
    // The board is hidden directly and not through the container, which must notice it all the
    // same. The handler then unloads everything, so the waiting requests are dropped. "broken" is
    // never opened, and therefore no error appears this time.
    first->Hide();
    RunFrames();
    EXPECT_EQ(GetShownBoard(), "");
    EXPECT_FALSE(Boards.HasNextMessageBoard());
    EXPECT_THAT(Errors, IsEmpty());
}

}

}
