/*
 * Starts the reminders program as a child process and checks what it shows and when it ends. Test
 * and program share a folder of notices: Add writes a waiting one, the program marks it as shown,
 * and a click leaves it for PopClicked and starts the game, here a small script. TestDesktop is
 * the desktop's side of the bus. Real time passes in the program, so the tests poll with
 * WaitUntil.
 */
#include "TestDesktop.h"
#include "base/ChildProcess.h"
#include "base/Clock.h"
#include "services/reminders/Notice.h"

#include <gmock/gmock.h>
#include <sys/socket.h>
#include <sys/un.h>

// Runs the program rimehold-reminders on a real message bus.

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using State = NoticeFolder::State;

struct RemindersProgramTest : testing::Test {
    TempFolder Data;
    const NoticeFolder Folder{Data / "reminders"};
    const std::string GameScript = Data / "game", StartLog = Data / "started";

    RemindersProgramTest() {
        // The script appends an empty line to StartLog, so the mere existence of that file tells
        // that the game was started.
        base::WriteFile(GameScript, base::AsBytes("#!/bin/sh\necho >> " + StartLog + "\n"));
        std::filesystem::permissions(GameScript, std::filesystem::perms::owner_all);
    }
    void Add(int32_t id, const std::string& title, base::TimeSpan delay) {
        // The text contains characters with a meaning in markup, to show that they arrive escaped.
        Folder.Add(id, {.Title = title,
                        .Text = title + " <is> here & there",
                        .FireTime = base::Clock::Device().Now() + delay,
                        .IntentData = "event of " + title,
                        .Sender = "Village"});
    }
    base::Ref<base::ChildProcess> Start() {
        return base::Make<base::ChildProcess>("rimehold-reminders",
                                              std::vector<std::string>{Folder.Path(), GameScript});
    }
};

TEST_F(RemindersProgramTest, ShowsEachNoticeAtItsTimeAndRemovesAllWhenThePlayerReturns) {
    TestDesktop desktop;
    Add(1, "Axe", 0s);
    Add(2, "Shield", 300ms);
    // Due in an hour, so it must be missing among the two notices shown below.
    Add(3, "Drakkar", 1h);
    const auto program = Start();
    WaitUntil([&] { return desktop.GetNotifications().size() == 2; });
    EXPECT_THAT(desktop.Titles(), ElementsAre("Axe", "Shield"));
    EXPECT_EQ(desktop.GetNotifications()[0].Text, "Axe &lt;is&gt; here &amp; there");
    EXPECT_EQ(desktop.GetNotifications()[0].Sender, "Village");

    Add(4, "Raven", 0s);                // the game is in the background, and has news
    const auto secondProgram = Start(); // leaves the notice to the first program
    // The second program has ended, so it is the first one that has to discover a notice added
    // while it runs.
    WaitUntil([&] { return secondProgram->HasEnded() && desktop.GetNotifications().size() == 3; });

    desktop.Click("Shield");
    WaitUntil([&] { return std::filesystem::exists(StartLog); });
    EXPECT_EQ(Folder.PopClicked()->IntentData, "event of Shield");
    // The first call took the clicked notice out, so there is none left.
    EXPECT_FALSE(Folder.PopClicked());

    // Drakkar still waits and the others are shown. Both groups have to go before the program
    // ends, and it takes its notices off the desktop.
    Folder.RemoveAll(State::Waiting);
    Folder.RemoveAll(State::Shown);
    WaitUntil([&] { return program->HasEnded() && desktop.GetNotifications().empty(); });
}

TEST_F(RemindersProgramTest, EndsWithTheLastNotice) {
    // The order matters: closing the notice removes it from the folder, so the second round starts
    // without remains, whereas the end of the desktop leaves it marked as shown.
    for (const bool hasDesktopEnded : {false, true}) {
        std::optional<TestDesktop> desktop(std::in_place);
        Add(1, "Axe", 0s);
        const auto program = Start();
        WaitUntil([&] { return Folder.Has(1, State::Shown); });
        EXPECT_FALSE(program->HasEnded());
        if (hasDesktopEnded)
            desktop.reset();
        else
            desktop->Close("Axe");
        WaitUntil([&] { return program->HasEnded(); });
        EXPECT_EQ(Folder.Has(1, State::Shown), hasDesktopEnded);
        EXPECT_FALSE(std::filesystem::exists(StartLog));
    }
}

TEST_F(RemindersProgramTest, EndsWhenItsOutputIsClosed) {
    // An hour away, so the closed output is what ends the program, not a lack of notices.
    Add(1, "Axe", 1h);
    const auto program = Start();
    (void)program->ReadLineAsync(100ms); // closes the output after this time, since there is no line
    WaitUntil([&] { return program->HasEnded(); });
}

TEST_F(RemindersProgramTest, EndsWithoutNoticesEvenIfTheBusDoesNotAnswer) {
    const std::string path = Data / "bus";
    sockaddr_un address{.sun_family = AF_UNIX};
    // The address is zeroed and one byte is left out, so the path stays terminated.
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    const int bus = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    ASSERT_EQ(bind(bus, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    // Accepts connections but never writes a reply, so the program is left waiting for the bus.
    ASSERT_EQ(listen(bus, 1), 0);
    // Has to be set before Start, since the child inherits the environment.
    setenv("DBUS_SESSION_BUS_ADDRESS", ("unix:path=" + path).c_str(), 1);

    Add(1, "Axe", 0s);
    const auto program = Start();
    // Blocks until the program has connected, so the notices vanish while it waits for an answer.
    // The connection stays open until the program has ended, as closing it would be an answer of a
    // kind.
    const int connection = accept(bus, nullptr, nullptr);
    Folder.RemoveAll(State::Waiting);
    WaitUntil([&] { return program->HasEnded(); });
    close(connection);
    close(bus);
    unsetenv("DBUS_SESSION_BUS_ADDRESS");
}

}
