#pragma once

#include "WaitUntil.h"
#include "async/Task.h"
#include "async/TestContext.h"
#include "net/connections/INetTransport.h"
#include "net/core/NetMessageFraming.h"

#include <gtest/gtest.h>

namespace BX::Network::test {

/// Makes the test's thread the main thread: work that other threads post to it runs while the test waits.
class MainThread {
public:
    template <std::predicate F> void RunUntil(F condition) {
        WaitUntil([&] {
            const bool isDone = condition();
            if (!isDone) RunContext();
            return isDone;
        });
    }
    void RunUntil(const Duskel::Async::Task<>& task) {
        RunUntil([&] { return task.IsCompleted(); });
    }
    /// Returns the next message that arrives at this end.
    base::Ref<CmdDesc> NextMessage(INetTransport& end) {
        base::Ref<NetMessageRaw> raw;
        RunUntil([&] { return end.ReceivedMessages().TryRead(raw); });
        NetMessageFailure failure;
        return NetMessageModule::TryDeserializeNetMessage(*raw, failure);
    }

    /// Events that the test has received, and unhandled errors.
    std::vector<std::string> Events;

private:
    void RunContext() {
        try {
            m_context.Run();
        } catch (...) {
            Events.push_back("unhandled: " + base::ErrorMessage(std::current_exception()));
        }
    }
    Duskel::Async::TestContext m_context;
};

}
