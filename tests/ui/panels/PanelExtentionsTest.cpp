#include "ui/panels/PanelExtentions.h"

#include "app/web/RequestFailure.h"
#include "async/TaskCompletionSource.h"
#include "async/ThreadSyncContext.h"
#include "engine/ui/OnCanvas.h"
#include "net/core/NetExceptions.h"

namespace {

using Duskel::Async::TaskCompletionSource;
using engine::Diary;
using testing::ElementsAre;

struct PanelExtentionsTest : engine::OnCanvas {
    PanelExtentionsTest() {
        Screen.Init(nullptr);
        Screen.Show();
    }
    ~PanelExtentionsTest() override { Screen.DeInit(); }
    void Start(TaskCompletionSource<int32_t> answer) {
        PanelExtentions::ProcessTaskAsync<int32_t>(Screen, answer.Task(),
                                                   [](int32_t value) { Diary::Add(std::to_string(value)); });
    }
    void Settle() {
        for (int i = 0; i < 4; ++i) m_context->Tick();
    }
    Panel& Screen = engine::Scene::Create("screen").Add<Panel>();

private:
    const base::Ref<Duskel::Async::ThreadSyncContext> m_context = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope m_scope{m_context};
};

TEST_F(PanelExtentionsTest, InputIsBlockedUntilTheAnswerComes) {
    const TaskCompletionSource<int32_t> answer;
    Start(answer);
    EXPECT_TRUE(UISpin::Instance().IsUIBlock());
    answer.TrySetResult(5);
    Settle();
    EXPECT_FALSE(UISpin::Instance().IsUIBlock());
    EXPECT_THAT(Diary::Take(), ElementsAre("5"));

    for (const auto& failure : {std::make_exception_ptr(BX::Network::CommandRequestException()),
                                std::make_exception_ptr(ZR_Client::ResponseCodeException({.Code = 403}))}) {
        const TaskCompletionSource<int32_t> refused;
        Start(refused);
        refused.TrySetException(failure);
        Settle();
        EXPECT_FALSE(UISpin::Instance().IsUIBlock());
    }
    const TaskCompletionSource<int32_t> late;
    Start(late);
    Screen.Hide();
    late.TrySetResult(6);
    Settle();
    EXPECT_FALSE(UISpin::Instance().IsUIBlock());
    EXPECT_THAT(Diary::Take(), ElementsAre()) << "the panel has gone";
    EXPECT_THAT(Errors, ElementsAre());
}

TEST_F(PanelExtentionsTest, ADeedIsDoneOnceAndToItsEnd) {
    const TaskCompletionSource<int32_t> answer;
    const auto pay = [&](const char* what) {
        const auto deed = [=, task = answer.Task()] { return Diary::Add(what), task; };
        PanelExtentions::DoOnceAsync<int32_t>(Screen, deed, [](int32_t left) { Diary::Add(std::to_string(left)); });
    };
    pay("pays");
    pay("pays again");
    EXPECT_TRUE(UISpin::Instance().IsUIBlock());
    answer.TrySetResult(5);
    Settle();
    EXPECT_THAT(Diary::Take(), ElementsAre("pays", "5"));
    EXPECT_FALSE(UISpin::Instance().IsUIBlock());

    const TaskCompletionSource<> late;
    const auto work = [](Duskel::Async::Task<> task) -> Duskel::Async::Task<> {
        co_await task;
        Diary::Add("paid");
    };
    PanelExtentions::DoOnceAsync(
        Screen, [=] { return work(late.Task()); }, [] { Diary::Add("seen"); });
    Screen.Hide();
    late.TrySetResult();
    Settle();
    EXPECT_THAT(Diary::Take(), ElementsAre("paid"));
}

TEST_F(PanelExtentionsTest, UpdatesEndWithThePanel) {
    int count = 0;
    PanelExtentions::BeginUpdate(Screen, [&] { ++count; });
    App->Step(0.02);
    App->Step(0.02);
    EXPECT_EQ(count, 3);
    Screen.Hide();
    App->Step(0.02);
    EXPECT_EQ(count, 3);
}

}
