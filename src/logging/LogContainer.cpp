/*
 * Keeps a list of the engine's messages, each with its time, frame number and call stack. The
 * first use of Container::Get subscribes OnInternalLog to the engine's event; from then on, each
 * message becomes an item on the thread that logged it. The item is completed before the lock is
 * taken, then stored, and announced through EventItemAdded after the lock is released. Call Init
 * early and on the main thread, because the thread of that first use counts as the main one.
 */
#include "logging/LogContainer.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Text.h"

namespace BX::Core::Engine {

namespace {
using Frame = LogContainer::StackFrameSimple;

struct Container {
    // Set when the container is constructed, which happens in whichever call reaches Get first.
    const std::thread::id MainThread = std::this_thread::get_id();
    std::mutex Lock;
    BXList<LogContainer::Item> Items;

    static Container& Get();
};

bool StartsWithOneOf(std::string_view text, std::span<const std::string_view> beginnings) {
    return std::ranges::any_of(beginnings, [text](std::string_view beginning) { return text.starts_with(beginning); });
}

/// Omits the functions of the engine, of events and of logs. Also omits platform functions: their names have no
/// argument list.
BXList<Frame> CollectCallStack() {
    // Compared with the beginning of the name after "void " is removed, so entries must not
    // include a return type.
    static constexpr std::string_view Skipped[] = {
        "BX.Core.Engine.", "BX.Core.Event", "BX.Core.AnyHandler",     "BX.Core.Handler",
        "BX.Core.Logger",  "engine.",       "BX.Core.FilteredLogger", "Debug.",
        "base.StackTrace", "std."};
    BXList<Frame> frames;
    for (const auto& [method, file, line] : base::StackTrace::Capture().Frames()) {
        std::string_view name = method;
        if (name.starts_with("void ")) name.remove_prefix(5); // names of template functions include the return type
        // "void Game.Run(int)" is stored as "Game.Run". The search starts at 1 because a name in
        // an anonymous namespace has a parenthesis at 0.
        const size_t arguments = name.find('(', 1);           // not that of "(anonymous namespace)"
        if (arguments != name.npos && !StartsWithOneOf(name, Skipped))
            frames.Add({std::string(name.substr(0, arguments)), file, line});
    }
    return frames;
}

/// Parses a line like "Type.Method (arguments) (at file:line)".
std::optional<Frame> ParseFrame(std::string_view line) {
    constexpr std::string_view FileMark = " (at ";
    const size_t mark = line.rfind(FileMark);
    const size_t end = line.find(')', mark);
    // Takes the last colon before the parenthesis, so a path like "C:/a.cs:12" keeps its drive
    // letter.
    const size_t colon = line.rfind(':', end);
    // A colon before the mark belongs to the method's part, which means that the location has no
    // line number. Without this check, the length computed for the file would wrap around.
    if (mark == line.npos || end == line.npos || colon == line.npos || colon < mark) return {};
    const std::string_view file = line.substr(mark + FileMark.size(), colon - mark - FileMark.size());
    return Frame{std::string(line.substr(0, mark)), std::string(file),
                 base::TryParse<int32_t>(line.substr(colon + 1, end - colon - 1)).value_or(0)};
}

/// Parses the engine's stack trace, without the functions of guards and loggers.
BXList<Frame> ParseCallStack(std::string_view stackTrace) {
    BXList<Frame> frames;
    for (const std::string_view line : base::Split(stackTrace, "\n")) {
        // The class of a function in BX.Core, such as "BX.Core.MemberGuard".
        const std::string_view coreClass =
            line.substr(0, line.find_first_of(":. (", std::string_view("BX.Core.").size()));
        // The search above starts behind "BX.Core.", so "BX.Core.MemberGuard.Run (" is cut to
        // "BX.Core.MemberGuard" and left out. "BX.Core.Engine.Start (" is cut to "BX.Core.Engine"
        // and kept.
        const bool isGuardOrLogger =
            coreClass.starts_with("BX.Core.") && (coreClass.ends_with("Guard") || coreClass.ends_with("Logger"));
        std::optional<Frame> frame = isGuardOrLogger ? std::nullopt : ParseFrame(line);
        if (frame) frames.Add(std::move(*frame));
    }
    return frames;
}

int32_t FrameNumber(std::thread::id mainThread) {
    // Other threads must not ask the engine, whose FrameCount throws there.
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
    // The engine's text is the substitute if no frame of the captured stack was left after
    // filtering.
    if (!LogContainer::DisableCallStack && item.CallStack.empty()) item.CallStack = ParseCallStack(stackTrace);
    Container& container = Container::Get();
    item.FrameNumber = FrameNumber(container.MainThread);
    {
        std::lock_guard guard(container.Lock);
        container.Items.Add(item);
    }
    // Raised outside the lock, so that a receiver can call Items or Clear without a deadlock.
    LogContainer::EventItemAdded.SafeInvoke(item);
}

Container& Container::Get() {
    // Runs once, even if several threads arrive together. A message logged by another thread
    // between the subscription and the end of the initialization waits in Get until the container
    // exists.
    static Container& container = *[] {
        engine::IEngineLog::EventMessageReceived += Method<&OnInternalLog>();
        return new Container;
    }();
    return container;
}
}

std::string LogContainer::Item::ToString() const {
    // Without a line break, find returns npos and substr keeps the whole message.
    const std::string firstLine = Message.substr(0, Message.find('\n')) + "\n";
    if (CallStack.empty()) return firstLine;
    return base::Format("{0}{1}:{2}", firstLine, CallStack[0].GetMethod, CallStack[0].GetFileLineNumber);
}

void LogContainer::Init() { Container::Get(); }

BXList<LogContainer::Item> LogContainer::Items() {
    // The list is copied under the lock, so the caller can walk through it while other threads
    // log.
    std::lock_guard guard(Container::Get().Lock);
    return Container::Get().Items;
}

void LogContainer::Clear() {
    std::lock_guard guard(Container::Get().Lock);
    Container::Get().Items.Clear();
}

}
