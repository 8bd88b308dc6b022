#include "logging/LogContainer.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Text.h"

#include <regex>

namespace BX::Core::Engine {

namespace {
using Frame = LogContainer::StackFrameSimple;

struct Container {
    const std::thread::id MainThread = std::this_thread::get_id();
    std::mutex Lock;
    BXList<LogContainer::Item> Items;

    static Container& Get();
};

bool StartsWithOneOf(std::string_view text, std::span<const std::string_view> beginnings) {
    return std::ranges::any_of(beginnings, [text](std::string_view beginning) { return text.starts_with(beginning); });
}

/// Without the log's own functions and those of the platform, which have no arguments in their names.
BXList<Frame> CollectCallStack() {
    static constexpr std::string_view Skipped[] = {
        "BX.Core.Engine.", "BX.Core.Event", "BX.Core.AnyHandler",     "BX.Core.Handler",
        "BX.Core.Logger",  "engine.",       "BX.Core.FilteredLogger", "Debug.",
        "base.StackTrace", "std."};
    BXList<Frame> frames;
    const std::string stack = base::StackTrace::Capture().ToString();
    for (std::string_view line : base::Split(stack, "\n")) {
        line.remove_prefix(std::min(line.size(), std::string_view("   at ").size()));
        if (line.starts_with("void ")) line.remove_prefix(5); // the name of a template function tells its result too
        const size_t arguments = line.find('(', 1);
        if (arguments != line.npos && !StartsWithOneOf(line, Skipped))
            frames.Add({std::string(line.substr(0, arguments)), "", 0});
    }
    return frames;
}

/// Reads the lines "Type.Method (arguments) (at file:line)" of the engine's own stack trace, but for guards and logger.
BXList<Frame> ParseCallStack(const std::string& stackTrace) {
    static const std::regex Line(R"((.*) \(at ([A-Z,a-z,0-9,/,:,_,.]*):([0-9]*)\).*)");
    static const std::regex OwnCode(R"(BX\.Core\.(\w*Guard|Logger).*)");
    BXList<Frame> frames;
    for (const std::string_view line : base::Split(stackTrace, "\n")) {
        std::cmatch parts;
        if (std::regex_match(line.begin(), line.end(), parts, Line) &&
            !std::regex_match(line.begin(), line.end(), OwnCode))
            frames.Add({parts[1], parts[2], base::TryParse<int32_t>(parts[3].str()).value_or(0)});
    }
    return frames;
}

int32_t FrameNumber(std::thread::id mainThread) {
    if (std::this_thread::get_id() != mainThread) return -1;
    try {
        return engine::IEngineLog::Current().FrameCount();
    } catch (...) {
        return -2;
    }
}

void OnInternalLog(const std::string& message, const std::string& stackTrace, engine::LogType type) {
    LogContainer::Item item{.Message = message, .LogType = type, .Time = base::Clock::Device().UtcNow()};
    if (!LogContainer::DisableCallStack) item.CallStack = CollectCallStack();
    if (!LogContainer::DisableCallStack && item.CallStack.empty()) item.CallStack = ParseCallStack(stackTrace);
    Container& container = Container::Get();
    item.FrameNumber = FrameNumber(container.MainThread);
    {
        std::lock_guard guard(container.Lock);
        container.Items.Add(item);
    }
    LogContainer::EventItemAdded.SafeInvoke(item);
}

Container& Container::Get() {
    static Container& container = *[] {
        engine::IEngineLog::EventMessageReceived += Method<&OnInternalLog>();
        return new Container;
    }();
    return container;
}
}

std::string LogContainer::Item::ToString() const {
    const std::string firstLine = Message.substr(0, Message.find('\n')) + "\n";
    if (CallStack.empty()) return firstLine;
    return base::Format("{0}{1}:{2}", firstLine, CallStack[0].GetMethod, CallStack[0].GetFileLineNumber);
}

void LogContainer::Init() { Container::Get(); }

BXList<LogContainer::Item> LogContainer::Items() {
    std::lock_guard guard(Container::Get().Lock);
    return Container::Get().Items;
}

void LogContainer::Clear() {
    std::lock_guard guard(Container::Get().Lock);
    Container::Get().Items.Clear();
}

}
