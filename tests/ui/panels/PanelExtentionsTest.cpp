/*
 * Checks how work started for a panel ends when it succeeds, fails or outlives the panel. Tests
 * complete a TaskCompletionSource by hand and then tick the sync context, which runs the
 * continuations. They compare the logged callbacks with the input block of UISpin, which has to be
 * gone in each of these cases, while a callback is made only if the panel is still open.
 */
#include "ui/panels/PanelExtentions.h"

#include "app/web/RequestFailure.h"
#include "async/TaskCompletionSource.h"
#include "async/ThreadSyncContext.h"
#include "engine/ui/CanvasTest.h"
#include "net/core/NetExceptions.h"

namespace {

using Duskel::Async::TaskCompletionSource;
using engine::CallLog;
using testing::ElementsAre;

struct PanelExtentionsTest : engine::CanvasTest {
    PanelExtentionsTest() {
        Screen.Init(nullptr);
        Screen.Show();
    }
    ~PanelExtentionsTest() override { Screen.DeInit(); }
    void Start(TaskCompletionSource<int32_t> answer) {
        PanelExtentions::ProcessTaskAsync<int32_t>(Screen, answer.Task(),
                                                   [](int32_t value) { CallLog::Add(std::to_string(value)); });
    }
    void WaitUntilStable() {
        // One continuation may post another, so a single tick might not reach the callback.
        for (int i = 0; i < 4; ++i) m_context->Tick();
    }
    Panel& Screen = engine::Scene::Create("screen").Add<Panel>();

private:
    // Declared before m_scope, which is built from it and so has to be destroyed first.
    const base::Ref<Duskel::Async::ThreadSyncContext> m_context = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope m_scope{m_context};
};

TEST_F(PanelExtentionsTest, InputIsBlockedUntilTheAnswerArrives) {
    const TaskCompletionSource<int32_t> answer;
    Start(answer);
    EXPECT_TRUE(UISpin::Instance().IsUIBlock());
    answer.TrySetResult(5);
    WaitUntilStable();
    EXPECT_FALSE(UISpin::Instance().IsUIBlock());
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("5"));

    // Both failures count as handled: the block ends, the callback isn't called, and Errors is
    // still empty at the end of the test.
    for (const auto& failure : {std::make_exception_ptr(BX::Network::CommandRequestException()),
                                std::make_exception_ptr(ZR_Client::ResponseCodeException({.Code = 403}))}) {
        const TaskCompletionSource<int32_t> refused;
        Start(refused);
        refused.TrySetException(failure);
        WaitUntilStable();
        EXPECT_FALSE(UISpin::Instance().IsUIBlock());
    }
    const TaskCompletionSource<int32_t> late;
    Start(late);
    Screen.Hide();
    late.TrySetResult(6);
    WaitUntilStable();
    EXPECT_FALSE(UISpin::Instance().IsUIBlock());
    EXPECT_THAT(CallLog::PopLines(), ElementsAre()) << "the panel was closed";
    EXPECT_THAT(Errors, ElementsAre());
}

TEST_F(PanelExtentionsTest, AnActionRunsOnceAndToItsEnd) {
    const TaskCompletionSource<int32_t> answer;
    const auto pay = [&](const char* what) {
        // The comma operator logs the start and then returns the task. "pays again" is missing
        // from the log because the second request comes while the first is unfinished, so its
        // action isn't started.
        const auto action = [=, task = answer.Task()] { return CallLog::Add(what), task; };
        PanelExtentions::DoOnceAsync<int32_t>(Screen, action, [](int32_t left) { CallLog::Add(std::to_string(left)); });
    };
    pay("pays");
    pay("pays again");
    EXPECT_TRUE(UISpin::Instance().IsUIBlock());
    answer.TrySetResult(5);
    WaitUntilStable();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("pays", "5"));
    EXPECT_FALSE(UISpin::Instance().IsUIBlock());

    // If the screen is closed, the action still runs to its end, but its callback isn't called.
    const TaskCompletionSource<> late;
    // The task is a parameter and not a capture: a coroutine keeps its parameters until it ends,
    // whereas captures belong to the lambda, which may be gone when the task completes.
    const auto work = [](Duskel::Async::Task<> task) -> Duskel::Async::Task<> {
        co_await task;
        CallLog::Add("paid");
    };
    PanelExtentions::DoOnceAsync(
        Screen, [=] { return work(late.Task()); }, [] { CallLog::Add("seen"); });
    Screen.Hide();
    late.TrySetResult();
    WaitUntilStable();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("paid"));
}

TEST_F(PanelExtentionsTest, UpdatesEndWithThePanel) {
    int count = 0;
    PanelExtentions::BeginUpdate(Screen, [&] { ++count; });
    App->Step(0.02);
    App->Step(0.02);
    EXPECT_EQ(count, 3); // the first update was immediate
    // Hiding the panel is all that ends the updates; the test doesn't stop them itself.
    Screen.Hide();
    App->Step(0.02);
    EXPECT_EQ(count, 3);
}

}
