#include "client/connection/DelayedController.h"

#include "engine/Headless.h"

#include <gmock/gmock.h>

namespace {

using enum DelayedController::ActionType;
using engine::Diary;
using testing::ElementsAre;
using testing::IsEmpty;

struct DelayedControllerTest : engine::Headless {
    ~DelayedControllerTest() override { DelayedController::FreeInstance(); }
    /// Returns what happens in each of the next `count` frames of 0.1 s.
    std::vector<std::string> Frames(int count) {
        while (count-- > 0) App->Step(0.1);
        return Diary::Take();
    }
    static Handler<> Note(const char* line) {
        return [line] { Diary::Add(line); };
    }
    DelayedController& Later = DelayedController::Instance();
};

TEST_F(DelayedControllerTest, RunsEachActionWhenItsTimeHasCome) {
    const Handler<> twice = Note("twice"), once = Note("once");
    Later.ScheduleAction(twice, 0.25f, Simple);
    Later.ScheduleAction(twice, 0.25f, Wave);
    Later.ScheduleNotRepeatedAction(once, 0.25f, Host);
    EXPECT_THAT(Frames(2), IsEmpty());
    Later.ScheduleNotRepeatedAction(once, 0.25f, Wave); // keeps its type
    EXPECT_THAT(Frames(2), ElementsAre("twice", "twice"));
    EXPECT_THAT(Frames(3), ElementsAre("once"));
    EXPECT_THAT(Frames(9), IsEmpty());
}

TEST_F(DelayedControllerTest, TakesActionsBack) {
    const Handler<> first = Note("first"), second = Note("second"), third = Note("third");
    Later.ScheduleAction(first, 0, Simple);
    Later.ScheduleAction(second, 0, Wave);
    Later.ScheduleAction(third, 0, Host);
    Later.ScheduleNotRepeatedAction(Note("other list"), 0, Wave);
    Later.CancelAction(first);
    Later.CancelActionsByType(Wave);
    EXPECT_THAT(Frames(3), ElementsAre("third", "other list"));
    Later.ScheduleAction(first, 0, Simple);
    Later.CancelActionsByType(All);
    EXPECT_THAT(Frames(3), IsEmpty());
}

TEST_F(DelayedControllerTest, AnActionMayScheduleItselfAgain) {
    int runs = 0;
    Handler<> again;
    again = [&] {
        if (++runs < 3) Later.ScheduleAction(again, 0, Simple);
    };
    Later.ScheduleAction(again, 0, Simple);
    Frames(2);
    EXPECT_EQ(runs, 1);
    Frames(5);
    EXPECT_EQ(runs, 3);
    again = nullptr;
}

}
