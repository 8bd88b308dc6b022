#include "logging/NativeCrashes.h"

#include "base/Clock.h"
#include "base/CrashStack.h"
#include "base/SpinLock.h"
#include "base/StackTrace.h"
#include "base/ThreadPool.h"
#include "logging/OutputTemplate.h"

#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

namespace Aldermoor::Logging {

// A signal handler may run in any state of the program. So everything that it needs is prepared in advance, and it
// calls nothing that allocates or locks.

namespace {
/// A ring buffer with the end of a text.
class TextRingBuffer {
public:
    void Append(std::string_view text) {
        std::lock_guard guard(m_lock);
        for (const char c : text) m_text[m_size++ % std::size(m_text)] = c;
    }
    void WriteTo(int file) const noexcept {
        const size_t end = m_size % std::size(m_text);
        if (m_size > end) Write(file, m_text + end, std::size(m_text) - end);
        Write(file, m_text, end);
    }

private:
    static void Write(int file, const char* text, size_t size) noexcept {
        [[maybe_unused]] const ssize_t written = write(file, text, size); // there is no way left to report an error
    }
    base::SpinLock m_lock;
    size_t m_size = 0;
    char m_text[16 << 10];
};
TextRingBuffer s_lastLines;

class LastLinesSink : public LogSink {
public:
    LastLinesSink(LogEventLevel minimumLevel, std::string outputTemplate)
        : LogSink(minimumLevel), m_template(std::move(outputTemplate)) {}
    void Emit(const LogEvent& event) override { s_lastLines.Append(m_template.Render(event)); }

private:
    const OutputTemplate m_template;
};

constexpr int Signals[] = {SIGSEGV, SIGABRT, SIGBUS, SIGILL, SIGFPE};
struct sigaction s_previous[NSIG];
char s_path[PATH_MAX];
char s_description[200];

void WriteReport(int signal) noexcept {
    const int file = open(s_path, O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    if (file < 0) return;
    dprintf(file, "%s was ended by SIG%s.\n", s_description, sigabbrev_np(signal));
    base::StackTrace::Capture(/*skip*/ 2).WriteTo(file);
    dprintf(file, "\nThe last lines of the log:\n");
    s_lastLines.WriteTo(file);
    close(file);
    dprintf(STDERR_FILENO, "%s was ended by SIG%s. The report is in '%s'.\n", s_description, sigabbrev_np(signal),
            s_path);
}

/// Writes the report, then lets the default or previous handler run, which ends the process.
void OnSignal(int signal, siginfo_t* info, void*) noexcept {
    static std::atomic<pid_t> reportingThread = 0;
    const pid_t thread = gettid();
    pid_t previousThread = 0;
    if (reportingThread.compare_exchange_strong(previousThread, thread))
        WriteReport(signal);
    else if (previousThread != thread) // otherwise, WriteReport has crashed
        sleep(10);                     // ending the process now would cut off the report
    sigaction(signal, &s_previous[signal], nullptr);
    if (info->si_code <= 0) raise(signal); // sent by a program; hardware faults recur by themselves
}
}

void NativeCrashes::ReportTo(const std::string& folder, const std::string& prefix, const std::string& description) {
    const std::string time = base::Clock::Device().UtcNow().ToString("yyyy-MM-dd HH.mm.ss fff");
    std::error_code ignored; // without the folder there is no report
    std::filesystem::create_directories(folder, ignored);
    std::snprintf(s_path, sizeof s_path, "%s/%s_%s.log", folder.c_str(), prefix.c_str(), time.c_str());
    std::snprintf(s_description, sizeof s_description, "%s", description.c_str());
    base::ThreadPool::Post([] { base::StackTrace::Capture().ToString(); }); // loads the debug information in advance
    // The stack on which this thread handles a crash. Other threads create theirs when they start.
    [[clang::no_destroy]] static const base::CrashStack ownStack;
    static std::once_flag once;
    std::call_once(once, [] {
        struct sigaction action {};
        action.sa_sigaction = OnSignal;
        action.sa_flags = SA_SIGINFO | SA_ONSTACK;
        for (const int signal : Signals) sigaction(signal, &action, &s_previous[signal]);
    });
}

base::Ref<LogSink> NativeCrashes::MakeSink(LogEventLevel minimumLevel, std::string outputTemplate) {
    return base::Make<LastLinesSink>(minimumLevel, std::move(outputTemplate));
}

}
