#pragma once

#include "../../WaitUntil.h"
#include "../../async/TestContext.h"
#include "async/Task.h"
#include "net/connections/INetTransport.h"
#include "net/core/NetMessageFraming.h"

#include <gtest/gtest.h>

namespace BX::Network::test {

/// The test's thread as the main thread: what others post to it runs while the test waits for something.
class MainThread {
public:
    template <std::predicate F> void RunUntil(F done) {
        WaitUntil([&] {
            const bool isDone = done();
            if (!isDone) RunContext();
            return isDone;
        });
    }
    void RunUntil(const Duskel::Async::Task<>& task) {
        RunUntil([&] { return task.IsCompleted(); });
    }
    /// The next one that has come to this end of a line.
    base::Ref<CmdDesc> NextMessage(INetTransport& end) {
        base::Ref<NetMessageRaw> raw;
        RunUntil([&] { return end.ReceivedMessages().TryRead(raw); });
        NetMessageFailure failure;
        return NetMessageModule::TryDeserializeNetMessage(*raw, failure);
    }

    /// What the test was told, and the errors that nobody handled.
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
