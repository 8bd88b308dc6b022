/*
 * Checks the path of a message from Debug through the log's handler to the listeners of
 * IEngineLog. The fixture subscribes one listener, which records each message with its type, keeps
 * the latest stack and then calls OnMessage, where a test can misbehave on purpose.
 */
#include "engine/device/Log.h"

#include "base/Errors.h"
#include "base/Thread.h"
#include "engine/app/Application.h"
#include "engine/routine/Time.h"
#include "logging/Debug.h"
#include "logging/DebugLogHandler.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct LogTest : testing::Test {
    LogTest() {
        Log::Start();
        Subscriptions.Add(IEngineLog::EventMessageReceived,
                          [this](const std::string& message, const std::string& stack, LogType type) {
                              Messages.push_back(base::EnumText(type) + " " + message);
                              Stack = stack;
                              if (OnMessage) OnMessage();
                          });
    }
    std::vector<std::string> Messages;
    std::string Stack;
    std::function<void()> OnMessage;
    // Declared last and so destroyed first: the listener is gone before the members that it writes
    // to.
    BX::Core::Subscriptions Subscriptions;
};

TEST_F(LogTest, ReportsEveryMessageOnItsThread) {
    // The braces must arrive unchanged, because a plain message isn't a format string.
    Debug::LogError("{0} broke");
    EXPECT_THAT(Stack, HasSubstr("at "));
    Debug::LogWarning(5);
    EXPECT_EQ(Stack, "");
    const auto cause = std::make_exception_ptr(base::IOException("Unplugged."));
    Debug::LogException(std::make_exception_ptr(base::TimeoutException("Late.", cause)));
    // The stack begins with the cause, while the message names only the outer exception.
    EXPECT_THAT(Stack, testing::StartsWith(" ---> base.IOException: Unplugged.\n"));
    std::thread::id thread;
    OnMessage = [&] { thread = std::this_thread::get_id(); };
    // Join waits for the thread, so what its listener has written can be read afterwards.
    base::Thread::Start("Test", [] { throw base::IOException("Gone."); })->Join();
    EXPECT_NE(thread, std::this_thread::get_id());
    EXPECT_THAT(Messages, ElementsAre("Error {0} broke", "Warning 5", "Exception base.TimeoutException: Late.",
                                      "Exception base.IOException: Gone."));
}

TEST_F(LogTest, ListenersCanLogAndFail) {
    OnMessage = [] { Debug::LogWarning("again"); };
    Debug::LogError("first");
    // Only three nested messages are reported.
    EXPECT_THAT(Messages, ElementsAre("Error first", "Warning again", "Warning again", "Warning again"));
    // The exception must not reach the code that logs, and the listener must stay subscribed for
    // the third message.
    OnMessage = [] { throw base::Exception("listener"); };
    EXPECT_NO_THROW(Debug::LogError("second"));
    OnMessage = nullptr;
    Debug::LogError("third");
    EXPECT_EQ(Messages.back(), "Error third");
}

TEST_F(LogTest, ItsHandlerCanBeReplaced) {
    ILogHandler* const previousHandler = Log::Handler;
    BX::Core::Engine::DebugLogHandler handler(*previousHandler);
    handler.ShowFrameCount = true;
    Application application({.IsHeadless = true});
    application.Step(0.02);
    Log::Handler = &handler;
    Debug::LogError("late");
    // The local handler is about to be destroyed, so the log must not keep a pointer to it.
    Log::Handler = previousHandler;
    EXPECT_THAT(Messages, ElementsAre("Error [" + std::to_string(Time::Frame()) + "] late"));
}

}
}
