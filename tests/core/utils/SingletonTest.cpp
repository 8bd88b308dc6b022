/*
 * Tests the life cycle of the two kinds of singletons. Service is created on first use, counts its
 * Init calls and can be told to fail once, while IClock is owned by the test and only registered.
 * Inits and InitFails are static, so they outlive the instances, and the tests set what they need
 * and free the instance at the end.
 */
#include "core/utils/Singleton.h"

#include <gtest/gtest.h>

namespace BX::Core {
namespace {

struct Service : Singleton<Service> {
    void Init() override {
        ++Inits;
        // Instance() must already work inside Init and return this object, without creating a
        // second one or waiting for itself.
        EXPECT_EQ(&Instance(), this);
        // The exchange clears the flag as it reads it, so only one Init fails and the next attempt
        // succeeds.
        if (std::exchange(InitFails, false)) throw base::TimeoutException();
        // Gives other threads a chance to run while the object is still unfinished. They must not
        // get it before IsReady is set.
        std::this_thread::yield();
        IsReady = true;
    }
    void DeInit() override { EXPECT_EQ(&Instance(), this); }

    bool IsReady = false;
    static inline std::atomic<int> Inits = 0;
    static inline bool InitFails = false;
};

TEST(Singleton, IsCreatedOnceForAllThreadsAndAgainAfterItWasFreed) {
    Service::Inits = 0;
    Service::FreeInstance(); // there is no instance: logs a warning
    for (int round = 1; round <= 20; ++round) {
        std::vector<std::thread> threads;
        for (int i = 0; i < 4; ++i) threads.emplace_back([] { EXPECT_TRUE(Service::Instance().IsReady); });
        for (std::thread& thread : threads) thread.join();
        // Four threads ask at once, yet the count grows by one per round. After round 3, for
        // example, it is 3.
        EXPECT_EQ(Service::Inits, round);
        Service::FreeInstance();
    }
}

TEST(Singleton, IsCreatedAgainAfterAFailure) {
    Service::InitFails = true;
    EXPECT_THROW(Service::Instance(), base::TimeoutException);
    EXPECT_TRUE(Service::Instance().IsReady);
    Service::FreeInstance();
}

struct IClock {
    int Now = 7;
};

TEST(SingletonManual, ReturnsTheRegisteredInstance) {
    IClock clock;
    SingletonManual<IClock>::SetInstance(&clock);
    EXPECT_EQ(SingletonManual<IClock>::Instance()->Now, 7);
    // Unregisters the clock before it goes out of scope, since it lives on this test's stack.
    SingletonManual<IClock>::SetInstance(nullptr);
    EXPECT_THROW((void)SingletonManual<IClock>::Instance()->Now, base::NullReferenceException);
}

}
}
