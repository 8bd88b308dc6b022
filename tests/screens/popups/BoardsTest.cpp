/*
 * Shows boards about errors, connections, news and support, and checks their widgets, their button
 * callbacks and the reports that they send. The fixture registers itself as the receiver of error
 * reports and keeps a shortened line for each. Button presses arrive in the call log, which
 * PopLines empties, so a check sees the presses since the previous one. A fake device supplies the
 * network and storage state from which the reason for a lost connection is chosen.
 */
#include "app/web/IErrorReports.h"
#include "engine/device/Device.h"
#include "engine/resources/Resources.h"
#include "game/data/records/NewsRecords.h"
#include "screens/popups/InformationBoards.h"
#include "screens/popups/ShowMoreMessageBoard.h"
#include "screens/shared/ContactBoard.h"
#include "ui/boards/BoardTest.h"

namespace {

using BX::Core::SingletonManual;
using engine::CallLog;
using testing::ElementsAre;
using testing::IsEmpty;

struct BoardsTest : BoardTest, IErrorReports {
    using enum UIMessageBoardType;
    BoardsTest() { SingletonManual<IErrorReports>::SetInstance(this); }
    ~BoardsTest() override {
        // A test passes only if no errors were collected, whatever else it checked.
        EXPECT_THAT(Errors, IsEmpty());
        SingletonManual<IErrorReports>::SetInstance(nullptr);
    }
    void SendErrorData(const std::string& type, const std::string&, const std::string& fullMessage) override {
        // Nine characters are enough to recognise a message: 127 and 128 times "x" both become
        // "FailedConnect: xxxxxxxxx", and an empty message leaves "Kicked: ".
        Reports.push_back(type + ": " + fullMessage.substr(0, 9));
    }
    static engine::SceneObject& FindWidget(const char* name) { return *Board().GetObject().FindInChildren(name); }
    // Takes the parents into account, so a widget within a hidden group counts as hidden.
    static bool IsShown(const char* name) { return FindWidget(name).IsActiveInHierarchy(); }

    std::vector<std::string> Reports;
};

TEST_F(BoardsTest, AnErrorShowsItsDetails) {
    // The lengths lie on both sides of the limit: 127 characters still fit in the message, 128
    // need the large text.
    const std::string shortText(127, 'x'), longText(128, 'x');
    ShowBoard(FailedConnect, {shortText});
    EXPECT_FALSE(IsShown("cancel"));
    Tap(1); // the button "no" shows the details: up to 127 characters take the place of the message
    EXPECT_EQ(Board().Message(), shortText);
    EXPECT_TRUE(IsShown("title"));
    Tap(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("yes"));
    Hide();

    ShowBoard(FailedConnect, {longText + "\n" + longText + "<b>"});
    Tap(1);
    SavePicture("FailedConnectMore");
    EXPECT_TRUE(IsShown("large"));
    EXPECT_FALSE(IsShown("title"));
    EXPECT_FALSE(IsShown("no"));
    Board().GetObject().Call("OnAdditionalFirstButtonClick"); // for a second "yes" button, next to the large text
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("yes"));
    Hide();

    ShowBoard(Kicked);
    EXPECT_FALSE(IsShown("no")) << "this error has no details";
    // Showing an error board reports it once; opening the details adds no report.
    EXPECT_THAT(Reports, ElementsAre("FailedConnect: xxxxxxxxx", "FailedConnect: xxxxxxxxx", "Kicked: "));
}

struct OfflineDevice final : engine::Device {
    // Replaces the current device until the end of the test's scope, when the destructor clears it
    // again.
    OfflineDevice() { SetCurrent(this); }
    ~OfflineDevice() override { SetCurrent(nullptr); }
    int64_t FreeMemory() const override { return 0; }
    int64_t UsedMemory() const override { return 0; }
    void ReleaseFreeMemory() override {}
    int64_t FreeStorage() const override { return Storage; }
    engine::NetworkKind Network() const override { return engine::NetworkKind::None; }
    bool RequestPermission(std::string_view) override { return true; }
    void Vibrate() override {}
    // 1 << 30 bytes is 1 GiB, so storage is plentiful until a test sets it to 0.
    int64_t Storage = 1 << 30;
};

TEST_F(BoardsTest, ShowsWhyTheServersCannotBeReached) {
    OfflineDevice device;
    // The device is offline in both passes. With 1 GiB free, the network is named as the cause;
    // with 0 bytes free, the lack of space comes first.
    for (const UIMessageBoardType expected : {NoInternetConnection, NotEnoughSpace}) {
        Boards().ShowDisconnectMessage(nullptr, "MsgHandleInternalError");
        WaitForBoard();
        EXPECT_EQ(GetShownType(), expected);
        Hide();
        device.Storage = 0; // for the second board
    }
    // Without this, the full storage could still decide which board appears.
    device.Storage = 1 << 30;
    Boards().ShowDisconnectMessage(nullptr, "", /*needsNetwork*/ false);
    WaitForBoard();
    EXPECT_EQ(GetShownType(), Disconnected) << "servers on this machine need no network";
    Hide();
}

TEST_F(BoardsTest, OtherBoardsShowTheirArguments) {
    ZR_Core::NewsLocalizedDesc news;
    news.SetNewsType(ZR_Core::NewsType::MessageBoard);
    // The type must be set first, as it determines the content; a cast to a reference throws if
    // the content is of another kind.
    auto& content = dynamic_cast<ZR_Core::NewsContentMessageBoard&>(*news.NewsContent);
    content.Header = "Snow in Trollheim";
    content.Body = "Warm clothes are on sale.";
    ShowBoard(NewsShow, {news});
    EXPECT_EQ(Board().Title() + ": " + Board().Message(), "Snow in Trollheim: Warm clothes are on sale.");
    Hide();

    ShowBoard(BuildingUnavailable, {VillageBuildingType::Smithy, /*completeTaskToAccess*/ true, "Win a battle"});
    EXPECT_EQ(Board().Title(), "Smithy");
    EXPECT_EQ(Board().Message(), "Smithy opens when this is done: Win a battle");
    EXPECT_TRUE(FindWidget("icon").Get<engine::Image>()->Sprite);
    Hide();

    ShowBoard(CannotUpgradeCharacter, {engine::Resources::Load<engine::Sprite>("gui/icons/helmet"), "Ulf"});
    EXPECT_TRUE(FindWidget("icon").Get<engine::Image>()->Sprite);
    Hide();
    for (const UIMessageBoardType type :
         {ServerMaintenance, RateUs, LocalNews, KeyboardLayout, ApplyBenchmarkSettings}) {
        ShowBoard(type); // without arguments: it only has to open without errors
        Hide();
    }
}

TEST_F(BoardsTest, ALetterToSupportNeedsText) {
    for (int i = 0; i < 2; ++i) { // the second time, the field must be empty again
        const auto& board = ShowBoard<ZRContactWithUsMessageBoard>(ContactWithUs);
        // An empty letter isn't sent: no "yes" is logged, and the board stays open for the text
        // typed next.
        Tap(0);
        EXPECT_THAT(CallLog::PopLines(), IsEmpty());
        // The tap gives the field the focus, without which the typed text would have no target.
        Tap(FindWidget("field"));
        engine::Input::Current().Report(engine::TypedText{"Help!"});
        WaitForBoard();
        EXPECT_EQ(board.Text(), "Help!");
        Tap(0);
        EXPECT_THAT(CallLog::PopLines(), ElementsAre("yes"));
        Hide();
    }
}

}
