/*
 * Checks when scheduled actions run and which of them can be cancelled. Each logger adds a line to
 * CallLog, and RunFrames steps the app and takes out those lines, so a check sees only what has
 * run since the previous one. The controller is a singleton that the destructor frees, so no
 * action is left for the next test.
 */
#include "client/connection/DelayedController.h"

#include "engine/Headless.h"

#include <gmock/gmock.h>

namespace {

using enum DelayedController::ActionType;
using engine::CallLog;
using testing::ElementsAre;
using testing::IsEmpty;

struct DelayedControllerTest : engine::Headless {
    ~DelayedControllerTest() override { DelayedController::FreeInstance(); }
    /// Runs `count` frames of 0.1 s. Returns what the actions have logged.
    std::vector<std::string> RunFrames(int count) {
        while (count-- > 0) App->Step(0.1);
        return CallLog::PopLines();
    }
    static Handler<> MakeLogger(const char* line) {
        return [line] { CallLog::Add(line); };
    }
    DelayedController& Actions = DelayedController::Instance();
};

TEST_F(DelayedControllerTest, RunsEachActionAtItsTime) {
    const Handler<> twice = MakeLogger("twice"), once = MakeLogger("once");
    Actions.ScheduleAction(twice, 0.25f, Simple);
    Actions.ScheduleAction(twice, 0.25f, Wave);
    Actions.ScheduleNotRepeatedAction(once, 0.25f, Host);
    EXPECT_THAT(RunFrames(2), IsEmpty());
    // Due at 0.45 s instead of 0.25 s, because 0.2 s have passed. It therefore runs in the fifth
    // frame at the earliest, after the four in which both entries of `twice` ran.
    Actions.ScheduleNotRepeatedAction(once, 0.25f, Wave); // restarts the delay
    EXPECT_THAT(RunFrames(2), ElementsAre("twice", "twice"));
    EXPECT_THAT(RunFrames(3), ElementsAre("once"));
    EXPECT_THAT(RunFrames(9), IsEmpty());
}

TEST_F(DelayedControllerTest, CancelsActions) {
    const Handler<> first = MakeLogger("first"), second = MakeLogger("second"), third = MakeLogger("third");
    Actions.ScheduleAction(first, 0, Simple);
    Actions.ScheduleAction(second, 0, Wave);
    Actions.ScheduleAction(third, 0, Host);
    Actions.ScheduleNotRepeatedAction(MakeLogger("not repeated"), 0, Wave); // CancelActionsByType ignores it
    Actions.CancelAction(first);
    Actions.CancelActionsByType(Wave);
    EXPECT_THAT(RunFrames(3), ElementsAre("third", "not repeated"));
    Actions.ScheduleAction(first, 0, Simple);
    Actions.CancelActionsByType(All);
    EXPECT_THAT(RunFrames(3), IsEmpty());
}

TEST_F(DelayedControllerTest, AnActionCanScheduleItselfAgain) {
    int runs = 0;
    Handler<> reschedule;
    // Captures itself by reference, so the handler must outlive its actions. After the third run,
    // it no longer schedules anything.
    reschedule = [&] {
        if (++runs < 3) Actions.ScheduleAction(reschedule, 0, Simple);
    };
    Actions.ScheduleAction(reschedule, 0, Simple);
    RunFrames(2); // each action waits for a whole frame first
    EXPECT_EQ(runs, 1);
    RunFrames(5);
    EXPECT_EQ(runs, 3);
}

}
