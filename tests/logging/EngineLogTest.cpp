/*
 * Checks the path of messages in both directions between the program and the engine. FakeEngine
 * takes the engine's place and turns each call into a line of text, which the tests compare with
 * what Debug, LoggerOutputEngine and DebugLogHandler should have sent. For the other direction,
 * tests raise EventMessageReceived themselves and look at what MemoryLogger and LogContainer keep.
 * The installed engine, the events and LogContainer are static, so tests must undo their changes.
 */
#include "base/Clock.h"
#include "base/Errors.h"
#include "logging/Debug.h"
#include "logging/DebugLogHandler.h"
#include "logging/LogContainer.h"
#include "logging/MemoryLogger.h"

#include <gmock/gmock.h>

namespace BX::Core {
namespace {

using EngineLogType = engine::LogType;

/// An engine that records its log messages.
struct FakeEngine : engine::IEngineLog {
    FakeEngine() { Install(this); }
    ~FakeEngine() override { Install(nullptr); }
    void LogFormat(EngineLogType type, const base::Object* context, std::string_view format,
                   std::span<const base::FormatArgument> arguments) override {
        // An asterisk after the type shows that a context object was passed on, as in "Warning*
        // {0} braces".
        Text += base::EnumText(type) + (context ? "* " : " ") + base::FormatList(format, arguments) + "\n";
    }
    void LogException(const std::exception_ptr& error, const base::Object*) override {
        Text += "Exception " + base::ErrorMessage(error) + "\n";
    }
    int32_t FrameCount() const override { return 12; }
    bool IsDebugBuild() const override { return true; }
    bool IsDeveloperConsoleVisible() const override { return false; }
    void SetDeveloperConsoleVisible(bool) override {}

    // Empties the text as well, so the next comparison sees only newer messages.
    std::string PopText() { return std::exchange(Text, {}); }
    std::string Text;
};

TEST(Debug, WritesToTheEnginesLog) {
    FakeEngine engine;
    std::string eventLog;
    Subscriptions subscriptions;
    subscriptions.Add(Debug::EventLog, [&](const std::string& text, const base::Object*, EngineLogType type) {
        eventLog += base::EnumText(type) + " " + text + "\n";
        if (text == "fail") throw base::Exception(); // LogError must catch it, and then doesn't write the text
    });
    const base::Object context;
    Debug::LogError(nullptr);
    // The braces are part of the message and there are no arguments, so the text must not be taken
    // for a format.
    Debug::LogWarning("{0} braces", &context);
    // The engine gets an assertion as a Warning, while handlers of EventLog still see the type
    // Assert.
    Debug::LogAssert("wrong");
    // A null assertion leaves the text after the prefix empty, unlike LogError, which writes
    // "null".
    Debug::LogAssert(nullptr);
    Debug::LogException(std::make_exception_ptr(base::TimeoutException("Late.")));
    Debug::LogError("fail");
    EXPECT_EQ(engine.Text,
              "Error null\nWarning* {0} braces\nWarning ASSERT: wrong\nWarning ASSERT: \nException Late.\n");
    EXPECT_EQ(eventLog, "Error null\nWarning {0} braces\nAssert ASSERT: wrong\nAssert ASSERT: \nException Late.\n"
                        "Error fail\n");
}

TEST(LoggerOutputEngine, PassesWarningsAndErrorsOn) {
    FakeEngine engine;
    LoggerOutputEngine::Log(LogType::Info, "", "hidden");
    LoggerOutputEngine::Log(LogType::Warning, "MPLogger", 5);
    LoggerOutputEngine::Log(LogType::Assert, "", "a");
    LoggerOutputEngine::Log(LogType::Error, "", "e");
    EXPECT_EQ(engine.Text, "Warning [MPLogger] 5\nWarning a\nError e\n");
    try {
        // All is a combination and not the type of one message, so there is no engine call for it.
        // The exception repeats the layer and the text, which would otherwise be lost.
        LoggerOutputEngine::Log(LogType::All, "Layer", "text");
        FAIL();
    } catch (const base::Exception& error) {
        EXPECT_EQ(error.Message(), "LoggerOutputEngine. Unknown LogType All for message: [Layer] text");
    }
}

TEST(ILogger, ReceivesTheEnginesMessages) {
    auto memory = base::Make<MemoryLogger>();
    engine::IEngineLog::EventMessageReceived += OwningMethod<&ILogger::LogEngineMessage>(memory);
    // The engine's type Exception becomes Error, and the stack trace follows the message as part
    // of the same entry.
    engine::IEngineLog::EventMessageReceived.SafeInvoke("Broken", "first\nsecond", EngineLogType::Exception);
    // The event outlives this test, so without this line later messages would still reach the
    // logger.
    engine::IEngineLog::EventMessageReceived -= OwningMethod<&ILogger::LogEngineMessage>(memory);
    EXPECT_TRUE(memory->CurrentLog().ends_with(" Error\nBroken\nfirst\nsecond\n\n")) << memory->CurrentLog();
}

TEST(DebugLogHandler, PutsTimesAndFramesBeforeMessages) {
    struct MovingClock : base::Clock {
        base::DateTime Time{2026, 3, 2, 13, 5, 9, base::DateTimeKind::Utc};
        base::DateTime UtcNow() const override { return Time; }
        // Elapsed time stands still, so the differences expected below can only come from UtcNow.
        base::TimeSpan Elapsed() const override { return {}; }
    } clock;
    base::Clock::SetDevice(&clock);
    FakeEngine engine;
    Engine::DebugLogHandler handler(engine);
    const auto log = [&] {
        const int count = 5;
        const base::FormatArgument argument = count;
        handler.LogFormat(EngineLogType::Log, nullptr, "{0} items", {&argument, 1});
        return engine.PopText();
    };
    // With no option set, the format reaches the engine unchanged.
    EXPECT_EQ(log(), "Log 5 items\n");
    handler.ShowDeltaTime = true;
    clock.Time += base::TimeSpan::FromMilliseconds(1500);
    EXPECT_EQ(log(), "Log [1.500000] 5 items\n");
    handler.ShowTimestamp = handler.ShowFrameCount = true;
    // The clock is now at 13:05:10.5, shown without the fraction. It hasn't moved since the
    // previous message, so the difference is zero, and 12 is the frame count of FakeEngine.
    EXPECT_EQ(log(), "Log [13:05:10 0.000000 12] 5 items\n");
    std::thread([&] { EXPECT_EQ(log(), "Log [13:05:10 0.000000 -1] 5 items\n"); }).join(); // -1: not the main thread
    base::Clock::SetDevice(nullptr);
}

TEST(LogContainer, CollectsTheEnginesMessages) {
    using Engine::LogContainer;
    const FakeEngine engine;
    // Init connects the container to the engine's event. Clear then removes whatever earlier tests
    // left, so the count below is exact.
    LogContainer::Init();
    LogContainer::Clear();
    // The engine's stack trace. LogContainer prefers the program's own call stack.
    const std::string stack =
        "BX.Core.Guard:Fail () (at Assets/Guard.cs:7)\nnothing\nShop:Buy (int) (at Assets/Shop.cs:42)";
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t)
        threads.emplace_back([&] {
            for (int i = 0; i < 50; ++i)
                engine::IEngineLog::EventMessageReceived.SafeInvoke("Broken\nmore", stack, EngineLogType::Error);
        });
    for (auto& thread : threads) thread.join();
    ASSERT_EQ(LogContainer::Items().Count(), 200);
#if !defined(NDEBUG) && !__has_feature(thread_sanitizer) // optimised builds and ThreadSanitizer merge stack frames
    // Only the first line of a message appears in the item's text, so "more" is missing and the
    // call stack follows "Broken" directly.
    EXPECT_THAT(LogContainer::Items()[199].ToString(), testing::StartsWith("Broken\nBX.Core."));
    EXPECT_EQ(LogContainer::Items()[199].CallStack[0].GetFileName, "tests/logging/EngineLogTest.cpp");
#endif
    LogContainer::Clear();
    LogContainer::DisableCallStack = true;
    engine::IEngineLog::EventMessageReceived.SafeInvoke("Broken\nmore", stack, EngineLogType::Error);
    LogContainer::DisableCallStack = false;
    const LogContainer::Item item = LogContainer::Items()[0];
    EXPECT_EQ(item.FrameNumber, 12);
    // Without a call stack only the first line of the message remains. The engine's trace isn't
    // used as a substitute.
    EXPECT_EQ(item.ToString(), "Broken\n");
}

}
}
