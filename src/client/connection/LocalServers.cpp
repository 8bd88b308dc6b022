#include "client/connection/LocalServers.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "base/EndSignal.h"
#include "base/File.h"
#include "base/HttpClient.h"
#include "engine/device/Folders.h"
#include "engine/routine/MainThread.h"
#include "logging/AotLog.h"

#include <signal.h>

using namespace std::chrono_literals;
using Aldermoor::Logging::AotLog;
using Duskel::Async::Task;

constexpr std::chrono::milliseconds ResponseTimeout = 20s; // long enough for a slow machine with a running battle

std::filesystem::path LocalServers::Folder() {
    auto folder = engine::Folders::PersistentData;
    return folder += "-servers";
}

/// The servers' data used to be among the player's own files.
static void MoveOldFiles() {
    std::error_code error;
    if (const auto folder = LocalServers::Folder(); !exists(folder, error))
        rename(engine::Folders::PersistentData / "servers", folder, error);
}

void LocalServers::Launch() {
    if (m_process) return;
    MoveOldFiles();
    std::vector<std::string> arguments{Folder(), "--content", engine::Folders::Content, "--alone"};
    if (!FriendsAddress.empty()) arguments.back() = "--listen", arguments.push_back(FriendsAddress);
    m_process = base::Make<base::ChildProcess>("rimehold-servers", std::move(arguments));
}

void LocalServers::NotifyOpenToFriends() const {
    if (!FriendsAddress.empty()) EventOpenToFriends.SafeInvoke(base::ReadTextFile(Folder() / "link"));
}

Task<> LocalServers::StartAsync() {
    if (!m_url.empty()) {
        if (co_await IsRespondingAsync()) co_return;
        AotLog::Warning("The servers on this machine don't respond. Restarting them.");
        m_process = nullptr;
        m_url.clear();
    }
    const auto onProgress = [servers = base::Weak(this)](std::string step) {
        engine::MainThread::Post([servers, step = std::move(step)] {
            if (const auto lockedServers = servers.Lock(); lockedServers && lockedServers->m_url.empty())
                lockedServers->SetStartupStep(step);
        });
    };
    std::optional<base::File> request;
    const base::TimeSpan savingDeadline = base::Clock::Device().Elapsed() + SavingTimeout;
    for (;;) {
        Launch();
        // The first line after the progress reports is the servers' address, or the reason why they can't start. The
        // rest is in their own log.
        std::string line = co_await m_process->ReadLineAsync(base::ChildProcess::NoTimeout, onProgress);
        if (line.starts_with("http://")) {
            m_url = std::move(line);
            SetStartupStep("");
            AotLog::Information("The servers on this machine are listening at {Url}.", m_url);
            NotifyOpenToFriends();
            co_return;
        }
        m_process = nullptr;
        if (!line.starts_with(base::FolderInUse) || base::Clock::Device().Elapsed() > savingDeadline) {
            SetStartupStep("");
            throw base::Exception(line.empty() ? "The servers failed to start." : line);
        }
        SetStartupStep("save"); // the servers of a game that has just ended are still copying their files
        if (!request) request = RequestFolder();
        co_await Duskel::Async::Delay(300ms);
    }
}

void LocalServers::SetStartupStep(std::string step) {
    if (std::exchange(m_startupStep, std::move(step)) != m_startupStep) EventStartupStepChanged.SafeInvoke();
}

/// Returns whether the servers answer: they may have been killed or hang.
Task<bool> LocalServers::IsRespondingAsync() const {
    auto request = base::HttpRequest::Get(m_url);
    request.Timeout = ResponseTimeout;
    const auto answer = co_await base::HttpClient::SendAsync(std::move(request));
    co_return answer.Code > 0;
}

void LocalServers::Stop() {
    if (const auto process = std::exchange(m_process, nullptr)) process->End(base::ParentEndSignal);
    m_url.clear();
}

std::optional<base::File> LocalServers::RequestFolder() {
    try {
        return base::File(Folder() / base::RequestFile, base::File::Access::Update);
    } catch (const base::IOException&) { // there is no folder yet, or the servers are just looking at the file
        return {};
    }
}
