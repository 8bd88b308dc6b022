/*
 * Checks the order in which a container begins, ticks and ends its controllers, also if these
 * change the container during a tick. The test controllers write every call into a log that they
 * share with the fixture, and the tests compare this log with the expected sequence. Controllers
 * end after a set number of ticks, or earlier if a test sets Complete or ends the container.
 */
#include "protocol/core/AsyncController.h"

#include "base/Errors.h"

#include <gmock/gmock.h>

namespace ZR_MultiplayerCore::test {
namespace {

using testing::ElementsAre;

struct TestController : AsyncController {
    TestController(std::string name, int ticks, std::vector<std::string>& log)
        : Name(std::move(name)), Ticks(ticks), Log(log) {}
    void Init() override { LogCall(" begins"), Complete = Ticks == 0; }
    void Tick() override {
        LogCall(" ticks"), Complete = --Ticks == 0;
        // Empties OnTick before calling it, so that it runs once, even if it leads to another
        // tick.
        if (OnTick) std::exchange(OnTick, nullptr)();
    }
    /// Complete must always be true here: the container sets it if it ends a controller early.
    void DeInit() override {
        LogCall(Complete ? " ends" : " ends without being complete");
        if (Name == "bad") throw base::Exception(Name);
    }
    void LogCall(const char* what) { Log.push_back(Name + what); }

    const std::string Name;
    int Ticks;
    std::function<void()> OnTick;
    std::vector<std::string>& Log;
};

class AsyncControllerTest : public testing::Test {
protected:
    base::Ref<TestController> Add(std::string name, int ticks) {
        const auto controller = base::Make<TestController>(std::move(name), ticks, log);
        container.AddAsyncController(controller);
        return controller;
    }
    std::vector<std::string> GetLogAfter(void (AsyncControllerContainer::*call)()) {
        // Drops the earlier entries, such as the "begins" of controllers that were added before
        // the call.
        log.clear();
        (container.*call)();
        return log;
    }
    AsyncControllerContainer container;
    std::vector<std::string> log;
};

TEST_F(AsyncControllerTest, CompletedControllersAreRemoved) {
    Add("at once", 0); // already complete after its Init, so it never ticks or ends
    const auto controllerA = Add("A", 3);
    Add("B", 1);
    const auto controllerC = Add("C", 3);
    controllerA->OnTick = [this] { Add("D", 9); };
    // D is added while A ticks. It begins immediately, but ticks last, still in the same round. B
    // ends right after its only tick, before C has its turn.
    EXPECT_THAT(GetLogAfter(&AsyncControllerContainer::Tick),
                ElementsAre("A ticks", "D begins", "B ticks", "B ends", "C ticks", "D ticks"));

    EXPECT_EQ(container.FindController<TestController>(), controllerA.Get());
    controllerA->Complete = true; // as its owner may do
    // A is still in the container, but is no longer found, because it is complete.
    EXPECT_EQ(container.FindController<TestController>(), controllerC.Get());
    EXPECT_THAT(GetLogAfter(&AsyncControllerContainer::Tick), ElementsAre("A ends", "C ticks", "D ticks"));
    EXPECT_THAT(GetLogAfter(&AsyncControllerContainer::DeInit), ElementsAre("C ends", "D ends"));
}

TEST_F(AsyncControllerTest, AllControllersEndEvenIfOneFails) {
    for (const char* name : {"A", "bad", "C"}) Add(name, 9);
    log.clear();
    // The exception reaches the caller only after the remaining controllers have ended.
    EXPECT_THROW(container.DeInit(), base::Exception);
    EXPECT_THAT(log, ElementsAre("A ends", "bad ends", "C ends"));
}

TEST_F(AsyncControllerTest, AControllerCanEndAllControllers) {
    Add("A", 9)->OnTick = [this] { container.DeInit(); };
    Add("B", 9);
    // B ends without a tick, so the interrupted round must not go on with the removed controllers.
    EXPECT_THAT(GetLogAfter(&AsyncControllerContainer::Tick), ElementsAre("A ticks", "A ends", "B ends"));
    EXPECT_EQ(container.FindController<TestController>(), nullptr);
}

}
}
