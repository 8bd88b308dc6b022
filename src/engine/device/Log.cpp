#include "engine/device/Log.h"

#include "base/Errors.h"
#include "base/Unhandled.h"
#include "engine/routine/Time.h"
#include "logging/Debug.h"

namespace engine {

namespace {
/// The default log handler.
class Writer final : public ILogHandler {
public:
    void LogFormat(LogType type, const base::Object* context, std::string_view format,
                   std::span<const base::FormatArgument> arguments) override {
        m_structuredLog.LogFormat(type, context, format, arguments);
        if (!IEngineLog::EventMessageReceived) return;
        // Only capture the stack for errors, since that takes longer than a frame.
        const bool isFault = type == LogType::Error || type == LogType::Assert;
        NotifyListeners(base::FormatList(format, arguments), isFault ? base::StackTrace::Capture().ToString() : "",
                        type);
    }
    void LogException(const std::exception_ptr& error, const base::Object* context) override {
        m_structuredLog.LogException(error, context);
        // Everything after the message goes to the stack trace, including the inner errors.
        const std::string text = base::ErrorText(error);
        const size_t end = text.find('\n', base::ErrorTypeName(error).size() + base::ErrorMessage(error).size());
        NotifyListeners(text.substr(0, end), end == text.npos ? "" : text.substr(end + 1), LogType::Exception);
    }

private:
    /// A listener may write to the log itself; the depth is limited to prevent infinite recursion.
    static void NotifyListeners(const std::string& message, const std::string& stack, LogType type) {
        constexpr int MaxDepth = 4;
        thread_local int depth = 0;
        struct Level {
            Level() { ++depth; }
            ~Level() { --depth; }
        } const level;
        if (depth <= MaxDepth) IEngineLog::EventMessageReceived.SafeInvoke(message, stack, type);
    }

    IEngineLog& m_structuredLog = IEngineLog::Current(); // obtained before EngineLog is installed
};

class EngineLog final : public IEngineLog {
public:
    EngineLog() {
        Log::Handler = &m_writer;
        Install(this);
    }

    void LogFormat(LogType type, const base::Object* context, std::string_view format,
                   std::span<const base::FormatArgument> arguments) override {
        Log::Handler.load()->LogFormat(type, context, format, arguments);
    }
    void LogException(const std::exception_ptr& error, const base::Object* context) override {
        Log::Handler.load()->LogException(error, context);
    }
    int32_t FrameCount() const override { return Time::Frame(); }
    bool IsDebugBuild() const override {
#ifdef NDEBUG
        return false;
#else
        return true;
#endif
    }
    bool IsDeveloperConsoleVisible() const override { return m_isConsoleVisible; }
    void SetDeveloperConsoleVisible(bool isVisible) override { m_isConsoleVisible = isVisible; }

private:
    /// The crash reporter ends the game when an exception is logged, so this only logs fatal ones.
    static void OnUnhandled(base::UnhandledKind kind, const std::exception_ptr& error) {
        if (base::IsFatal(kind)) Debug::LogException(error);
    }

    Writer m_writer;
    std::atomic<bool> m_isConsoleVisible = false;
    const base::Unhandled::Subscription m_errors = base::Unhandled::Subscribe(OnUnhandled);
};
}

std::atomic<ILogHandler*> Log::Handler = nullptr;

void Log::Start() { [[maybe_unused]] static EngineLog& log = *new EngineLog; }

}
