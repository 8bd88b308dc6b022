#include "app/texts/StringExt.h"
#include "app/texts/TextManager.h"
#include "game/data/records/VillageRecords.h"
#include "logging/Debug.h"
#include "ui/boards/BoardTest.h"
#include "ui/boards/IMessageBoardEvents.h"
#include "ui/boards/UIMessageBoardReduced.h"

namespace ZR_Client::UI::test {
namespace {

using engine::CallLog;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct UIMessageBoardTest : BoardTest {
    using enum UIMessageBoardType;
    UIMessageBoardTest() {
        Subscriptions.Add(Debug::EventLog,
                          [this](const std::string& text, const base::Object*, engine::LogType) { Log += text; });
    }
    std::string Log;
    Subscriptions Subscriptions;
};

TEST_F(UIMessageBoardTest, BoardsThatEndTheGameComeFirst) {
    Boards().ShowMessage(QuitGame, {.DefaultCallback = MakeLogger("closed without an answer")});
    WaitForBoard();
    EXPECT_FALSE(Boards().IsShowingGameEnd()) << "this board only asks whether to quit";

    Boards().ShowMessage(YouAccountBanned,
                         {.PanelHideCallback = MakeLogger("ban board hidden"), .Args = {"help@example.org"}});
    EXPECT_TRUE(Boards().IsShowingGameEnd()) << "even though it is still loading";
    Boards().ShowMessage(WrongPassword);
    WaitForBoard();
    EXPECT_EQ(GetShownType(), YouAccountBanned);
    EXPECT_THAT(Board().Message(), HasSubstr("write to help@example.org."));
    Boards().HidePanel(QuitGame);
    Boards().HidePanel(); // called by code that wants to close its own board
    WaitForBoard();
    EXPECT_EQ(GetShownType(), YouAccountBanned);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("closed without an answer"));

    // The next board reuses the panel of the ban board, but must not call its callback.
    Tap(0);
    WaitForBoard();
    EXPECT_EQ(GetShownType(), WrongPassword);
    Boards().HidePanel(WrongPassword);
    Boards().HidePanel();
    WaitForBoard();
    EXPECT_FALSE(Boards().CurrentMessage());
    EXPECT_FALSE(Boards().IsLoadingPanel());
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("ban board hidden"));
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(UIMessageBoardTest, EachBoardIsShownOnceAndInOrder) {
    Boards().ShowMessage(QuitGame);
    Boards().HidePanel(QuitGame); // the template is still loading
    Boards().ShowMessage(ChatBanned);
    WaitForBoard();
    for (const auto type : {PasswordChanged, LobbyServerBecameUnavailable, QuitGame, PasswordChanged, ChatBanned})
        Boards().ShowMessage(type);
    Boards().HidePanel(LobbyServerBecameUnavailable); // the server is available again
    for (const auto type : {ChatBanned, PasswordChanged, QuitGame}) {
        WaitForBoard();
        EXPECT_EQ(GetShownType(), type);
        Boards().HidePanel();
    }
    WaitForBoard();
    EXPECT_FALSE(Boards().CurrentMessage());

    Boards().MustWait = [](auto type) { return type != QuitGame; };
    for (const auto type : {ChatBanned, QuitGame}) Boards().ShowMessage(type);
    RunFrames(30);
    EXPECT_EQ(GetShownType(), QuitGame);
    Boards().HidePanel();
    RunFrames(30);
    EXPECT_FALSE(Boards().CurrentMessage());
    Boards().MustWait = nullptr;
    WaitForBoard();
    EXPECT_EQ(GetShownType(), ChatBanned);
}

TEST_F(UIMessageBoardTest, AnAnswerOnlyAppliesToOneBoard) {
    for (const char* hero : {"Ulf", "Olaf"}) Boards().ShowMessage(FireCharacter, {.Args = {hero}});
    const auto asked = Boards().AskAsync(FireCharacter, {"Harald"});
    for (const char* hero : {"Ulf", "Olaf", "Harald"}) {
        WaitForBoard();
        ASSERT_TRUE(Boards().CurrentMessage()) << hero;
        EXPECT_THAT(Board().Message(), HasSubstr(hero));
        Tap(0);
    }
    EXPECT_TRUE(asked.IsCompleted() && asked.GetResult());
}

TEST_F(UIMessageBoardTest, TapsAndKeysAnswerABoard) {
    ShowBoard(FireCharacter);
    Tap(1);
    Tap(1);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("no")) << "only the first answer counts";
    Hide();
    ShowBoard(OldVersion);
    Tap(0);
    Tap(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("yes", "yes"))
        << "the button opens a web page, which the player may need again";
    Hide();
    ShowBoard(FireCharacter);
    Tap(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("yes"));
    Hide();
    auto& field = engine::Scene::Create("field");
    field.Add<LockGamepadInputBehaviour>();
    engine::CanvasEvents::Current().Select(field);
    ShowBoard(FireCharacter);
    Press(engine::Key::Escape);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("no")) << "the board takes the keys from the text field behind it";
}

TEST_F(UIMessageBoardTest, ThePlayerCanAnswerWhileInputIsBlocked) {
    UIManager::BlockUI(UISpin::Mode::Immediate, /*isLocked*/ true);
    Boards().ShowMessage(QuitGame, MakeLogger("yes"));
    EXPECT_TRUE(UIManager::IsUIBlock());
    WaitForBoard();
    EXPECT_FALSE(UIManager::IsUIBlock());
    Tap(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("yes"));
}

TEST_F(UIMessageBoardTest, AFailingBoardUnblocksInput) {
    const auto expectNoBoard = [&](const char* why) {
        WaitForBoard();
        EXPECT_FALSE(UIManager::IsUIBlock()) << why;
        EXPECT_FALSE(Boards().IsLoadingPanel()) << why;
        EXPECT_FALSE(Boards().CurrentMessage()) << why;
        EXPECT_EQ(UIManager::Instance().MbCameraEnableCounter(), 0) << why;
    };
    UIManager::BlockUI();
    Boards().ShowMessage(ShareBattleResultsFailed);
    expectNoBoard("its class is in screens/, which this test program doesn't contain");
    EXPECT_THAT(Errors, ElementsAre(HasSubstr("show_more"))); // the board's template
    Errors.clear();
    Boards().ShowMessage(ResourcesReceived);
    expectNoBoard("it was shown without the settings that it needs");
    EXPECT_THAT(Log, HasSubstr("ResourcesReceived can't be shown without ZRResourcesReceivedMessageBoardSettings"));

    Log.clear();
    Boards().ShowMessage(AppleAuthorizationCodeIsNotValid);
    WaitForBoard();
    EXPECT_EQ(GetShownType(), AppleAuthorizationCodeIsNotValid) << "types without a row are shown, too";
    EXPECT_THAT(Log, HasSubstr("Check m_lastMessageBoardType 'AppleAuthorizationCodeIsNotValid'"));
    Boards().UnloadInactivePanels();
    expectNoBoard("UnloadInactivePanels also hides the current board");
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(UIMessageBoardTest, EventsAreRaisedOnceForEachBoard) {
    auto& events = *BX::Core::SingletonManual<IMessageBoardEvents>::Instance();
    Subscriptions.Add(events.EventShowMessage, MakeLogger("+"));
    Subscriptions.Add(events.EventHideMessage, MakeLogger("-"));
    Subscriptions.Add(events.EventAllMessageBoardsHidden, MakeLogger("all"));
    Boards().ShowMessage(QuitGame);
    WaitForBoard();
    Boards().ShowMessage(MainHostBusy);
    WaitForBoard();
    EXPECT_TRUE(events.IsMessageShown());
    Boards().CurrentMessage()->Hide();
    WaitForBoard();
    Boards().ShowMessage(QuitGame);
    WaitForBoard();
    Boards().HidePanel();
    Boards().HideAll();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("+", "-", "+", "-", "all", "+", "-", "all"));
    EXPECT_FALSE(events.IsMessageShown());
}

TEST_F(UIMessageBoardTest, BoardsThatEndTheGameHaveTexts) {
    std::vector<std::string> missing;
    for (const char* language : {"english", "russian"}) {
        BX::Core::Engine::TextManager::Instance().SetCurrentLanguage(language);
        const auto check = [&](const std::string& key) {
            if (!key.empty() && !BX::Core::Engine::StringExt::HasTranslate(key)) missing.push_back(key);
        };
        for (const BoardType& row : BoardType::All()) {
            if (!BoardType::EndsGame(row.Priority) && row.Type != QuitGame) continue;
            check("MessageBoard_" + base::EnumText(row.Type));
            check(row.Title);
            for (const char* button : row.Buttons) check(button ? button : "");
        }
    }
    EXPECT_THAT(missing, IsEmpty());
    // Only two types have no row.
    for (const UIMessageBoardType type : base::EnumValues<UIMessageBoardType>())
        EXPECT_EQ(!BoardType::Find(type), type == ConfirmPrivacyPolicy || type == AppleAuthorizationCodeIsNotValid)
            << base::EnumText(type);
}

// ---- Arguments of boards

TEST_F(UIMessageBoardTest, AcceptsArgumentsOfAnyType) {
    const auto offer = base::Make<ZR_Core::PersonalOfferProgressDesc>();
    MessageBoardArgs args{ResourceType::Premium,
                          12u,
                          2.5f,
                          "Ulf",
                          BXList<int32_t>{3, 4},
                          offer,
                          BoardTest::MakeLogger("called"),
                          base::Ref<ZR_Core::PersonalOfferProgressDesc>(),
                          true};
    EXPECT_EQ(args.Fill("{0} {1} {2} {3} {4} {5}{6}{7} {8} {9}"), "Premium 12 2.5 Ulf 3, 4  True {9}");
    EXPECT_EQ(args.PopFirst<ResourceType>(), ResourceType::Premium);
    EXPECT_EQ(args.PopFirst<int32_t>(), 12);
    EXPECT_EQ(args.At<float>(0), 2.5f);
    EXPECT_EQ(args.At<std::string>(1), "Ulf");
    EXPECT_EQ(args.At<BXList<int32_t>>(2).Count(), 2);
    EXPECT_EQ(args.At<base::Ref<base::Object>>(3), offer) << "a record can be read as any of its base classes";
    // \x10 turns the next character into plain text.
    EXPECT_EQ(MessageBoardArgs({"<b>", TaggedText{"<b>"}}).Fill("{0}{1}"), "\x10<b><b>")
        << "tags only work in a TaggedText";
    args.At<Handler<>>(4).SafeInvoke();
    EXPECT_THAT(CallLog::PopLines(), Contains("called"));
    EXPECT_FALSE(args.At<base::Ref<ZR_Core::PersonalOfferProgressDesc>>(5));
    EXPECT_EQ(args.TextAt(7), "");
    EXPECT_THROW(args.At<int32_t>(7), base::ArgumentOutOfRangeException);
    EXPECT_THROW(args.At<int32_t>(1), base::InvalidCastException);
    EXPECT_THROW(MessageBoardArgs{300}.At<uint8_t>(0), base::InvalidCastException);
}

// ---- The first question of the game

struct FirstQuestionTest : GamepadTest {
    using enum UIMessageBoardType;

    ~FirstQuestionTest() override { UIMessageBoardReduced::FreeInstance(); }

    static void ShowFirstBoard() {
        Boards().ShowMessage(ConfirmPrivacyPolicy, {.FirstButtonCallback = BoardTest::MakeLogger("accepted"),
                                                    .SecondButtonCallback = BoardTest::MakeLogger("wants to read"),
                                                    .ThirdButtonCallback = BoardTest::MakeLogger("declined")});
    }
    static UIMessageBoardReduced& Boards() { return UIMessageBoardReduced::Instance(); }
    template <class Change> std::vector<std::string> Report(Change change) {
        engine::Input::Current().Report(change);
        return Step(0.2f);
    }
};

TEST_F(FirstQuestionTest, IsAskedBeforeThereAreScreens) {
    EXPECT_THROW(Boards().ShowMessage(QuitGame), base::InvalidOperationException);
    ShowFirstBoard();
    ASSERT_TRUE(Boards().CurrentMessage());
    UseGamepad(false);
    Step(0.2f);
    BoardTest::SavePicture("ConfirmPrivacyPolicy");
    const Vector3f decline =
        Boards().Camera->WorldToScreen(Boards().CurrentMessage()->Buttons()[2]->GetObject().Position());
    Report(engine::FingerDown{1, {decline.X, decline.Y}});
    EXPECT_THAT(Report(engine::FingerUp{1}), ElementsAre("declined"));
    Boards().HidePanel();
    Step(0.2f);
    EXPECT_FALSE(Boards().CurrentMessage());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(FirstQuestionTest, KeysAndGamepadsCanAnswerIt) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::MouseKeyboard;
    ShowFirstBoard();
    Step(0.2f);
    Report(engine::KeyChange{engine::Key::Return, true});
    EXPECT_THAT(Report(engine::KeyChange{engine::Key::Return, false}), ElementsAre("accepted"));

    UseGamepad(true);
    Report(engine::PadChange{engine::PadPart::LeftStickX, -1});
    Report(engine::PadChange{engine::PadPart::LeftStickX, 0});
    Report(engine::PadChange{engine::PadPart::A, 1});
    EXPECT_THAT(Report(engine::PadChange{engine::PadPart::A, 0}), ElementsAre("accepted"));
    EXPECT_TRUE(Boards().HasVillage()) << "the stick has selected the button \"I have a village\", which also accepts";
    EXPECT_THAT(Errors, IsEmpty());
}

}
}
