/*
 * Checks how Logger turns its calls into structured events and into calls of EventLog handlers,
 * and which of them a FilteredLogger lets through. RecordedLog catches the structured events,
 * including the errors that Logger reports instead of throwing. EventLog is static, so handlers
 * are added through a local Subscriptions object.
 */
#include "logging/Logger.h"

#include "base/Errors.h"
#include "logging/FilteredLogger.h"
#include "logging/RecordingSink.h"

#include <gtest/gtest.h>

namespace BX::Core {
namespace {

using namespace Aldermoor::Logging;

std::exception_ptr SomeError() { return std::make_exception_ptr(base::TimeoutException()); }

TEST(Logger, WritesEntriesToTheStructuredLog) {
    RecordedLog log;
    Logger::Log("Text with a {Hole}");
    // With two strings the first is the layer, which becomes the property SourceContext.
    Logger::LogWarning("MPLogger", "Lost");
    Logger::LogError(SomeError());
    Logger::LogAssert("Wrong");
    Logger::Log(42);
    Logger::Log("", nullptr, LogType::None);

    const struct {
        LogEventLevel Level;
        const char* Template;
        size_t Properties;
    } expected[] = {{LogEventLevel::Debug, "Text with a {Hole}", 0},
                    {LogEventLevel::Warning, "Lost", 1},
                    {LogEventLevel::Error, "Exception occurred.", 0},
                    {LogEventLevel::Error, "Wrong", 0},
                    {LogEventLevel::Debug, "{Msg}", 1},
                    {LogEventLevel::Verbose, "{Msg}", 1}};
    // The loop reads events by index, so a wrong number must end the test here.
    ASSERT_EQ(log.Events().size(), std::size(expected));
    for (size_t i = 0; i < std::size(expected); ++i) {
        EXPECT_EQ(log.Events()[i].Level, expected[i].Level) << i;
        EXPECT_EQ(log.Events()[i].MessageTemplate, expected[i].Template);
        EXPECT_EQ(log.Events()[i].Properties.size(), expected[i].Properties) << i;
    }
    EXPECT_EQ(*log.Events()[1].FindProperty("SourceContext")->As<std::string>(), "MPLogger");
    EXPECT_TRUE(base::ErrorAs<base::TimeoutException>(log.Events()[2].Exception));
    EXPECT_EQ(*log.Events()[4].FindProperty("Msg")->As<int64_t>(), 42);
}

TEST(Logger, NeverFailsTheCaller) {
    RecordedLog log(LogEventLevel::Error);
    // All isn't the type of a single message. The resulting exception must go to the log and not
    // to the caller.
    Logger::Log("", "A message of several types", LogType::All);
    ASSERT_EQ(log.Events().size(), 1u);
    EXPECT_TRUE(base::ErrorAs<base::InvalidOperationException>(log.Events()[0].Exception));

    Subscriptions subscriptions;
    subscriptions.Add(Logger::EventLog, [](LogType, const std::string&, const LogValue&) { throw base::Exception(); });
    Logger::Log("Something");
    // "Something" has the level Debug and isn't recorded here, so the second event can only be the
    // handler's exception.
    EXPECT_EQ(log.Events().size(), 2u) << "the exception of the handler is logged";
}

TEST(Logger, HandlersCanLogButNotEndlessly) {
    int calls = 0;
    Subscriptions subscriptions;
    subscriptions.Add(Logger::EventLog, [&calls](LogType type, const std::string& layer, const LogValue& message) {
        ++calls;
        // Logging calls this handler again from within itself. The calls nest to a depth of three,
        // and then Logger stops calling handlers.
        Logger::Log(layer, message, type);
    });
    Logger::LogError("Layer", "Something");
    EXPECT_EQ(calls, 3); // handlers can't be nested any deeper
}

TEST(FilteredLogger, PassesMessagesThatItsFilterAccepts) {
    std::string output;
    auto filter = base::Make<DefaultLogFilter>();
    // This general setting applies to layers without one of their own, here "Other".
    filter->EnabledLogTypes = RemoveFlag(LogType::All, LogType::Info);
    filter->EnableLayer("", LogType::All);
    filter->EnableLayer("Silent", LogType::None);
    EXPECT_THROW(filter->EnableLayer("", LogType::None), base::ArgumentException) << "the layer is already set";
    FilteredLogger logger(filter, [&output](LogType type, const std::string& layer, const LogValue& message) {
        // Each message adds its layer, the first letter of its type and its value, so "SilentN1"
        // is type None in the layer "Silent".
        output += layer + base::EnumName(type).front() + message.ToString() + " ";
    });
    const auto logAll = [&logger] {
        for (const char* layer : {"", "Silent", "Other"})
            for (const LogType type : {LogType::None, LogType::Info, LogType::Assert}) logger.Log(type, layer, 1);
    };
    logAll();
    EXPECT_EQ(output, "N1 I1 A1 SilentN1 OtherN1 OtherA1 "); // type None always passes
    EXPECT_EQ(filter->EnabledLayer("Silent"), LogType::None);
    filter->SetEnabledLayer("Silent", {}); // now the general setting applies to this layer
    // Unlike EnableLayer, this replaces an existing setting. "Other" now passes Info but no longer
    // Assert, while "Silent" gains Assert from the general setting.
    filter->SetEnabledLayer("Other", LogType::Info);
    output.clear();
    logAll();
    EXPECT_EQ(output, "N1 I1 A1 SilentN1 SilentA1 OtherN1 OtherI1 ");
    output.clear();
    logger.SetFilter(nullptr);
    logAll();
    // Without a filter all messages pass: three layers with three types each, and each message
    // contains one "1".
    EXPECT_EQ(std::ranges::count(output, '1'), 9);
}

}
}
