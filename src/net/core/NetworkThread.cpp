#include "net/core/NetworkThread.h"

#include "base/Unhandled.h"
#include "net/core/Socket.h"

#include <signal.h>
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <unistd.h>

namespace BX::Network {

const base::Ref<NetworkThread>& NetworkThread::Instance() {
    static const auto& instance = *new const base::Ref(base::Ref<NetworkThread>::Adopt(new NetworkThread));
    static const struct Ender {
        ~Ender() { instance->End(); }
    } ender;
    return instance;
}

NetworkThread::NetworkThread() : m_sockets(epoll_create1(EPOLL_CLOEXEC)), m_wake(eventfd(0, EFD_CLOEXEC)) {
    epoll_event event{.events = EPOLLIN | EPOLLET, .data = {.ptr = nullptr}}; // EPOLLET: m_wake is never read
    epoll_ctl(m_sockets, EPOLL_CTL_ADD, m_wake, &event);
    m_thread = base::Thread::Start("network", [this] { Run(); });
}

void NetworkThread::End() noexcept {
    Post([this] { m_isEnding = true; });
    m_thread->Join();
}

void NetworkThread::Post(base::Action work) {
    m_queue.Enqueue(std::move(work));
    if (m_isSleeping && m_isSleeping.exchange(false)) eventfd_write(m_wake, 1);
}

void NetworkThread::Send(base::Action work) {
    if (Current() == this)
        work();
    else
        PostAndWait(std::move(work));
}

void NetworkThread::Resume(Duskel::Async::TaskContinuation& coroutine) {
    const base::SyncContextScope scope(Instance());
    const Duskel::Async::FlowScope unmarked(nullptr); // the caller's FlowMarks don't apply on the network thread
    // The coroutine is already suspended. This only makes it continue on the network thread.
    Duskel::Async::Yield().Suspend(coroutine, Duskel::Async::ResumeOn::CurrentContext);
}

void NetworkThread::Run() {
    SetCurrent(base::Ref<SyncContext>(this));
    sigset_t signals; // writing to a connection that the peer has closed should be an error like any other
    sigemptyset(&signals);
    sigaddset(&signals, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    for (RunQueue(); !m_isEnding; RunQueue()) WaitForSockets();
    SetCurrent(nullptr);
}

void NetworkThread::RunQueue() {
    // After this time, the sockets are checked again.
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(5);
    base::Action work;
    while (std::chrono::steady_clock::now() < end && m_queue.TryDequeue(work)) {
        base::Unhandled::Run(base::UnhandledKind::Thread, work);
        work = nullptr;
    }
}

void NetworkThread::WaitForSockets() {
    epoll_event events[64];
    m_isSleeping = true; // set before the queue is checked: work that is posted after that wakes the thread
    const int count = epoll_wait(m_sockets, events, std::size(events), m_queue.IsEmpty() ? TimeToAlarm() : 0);
    m_isSleeping = false;
    for (int i = 0; i < count; ++i)
        if (auto* socket = static_cast<Socket*>(events[i].data.ptr)) socket->OnEvents(events[i].events);
    RaiseAlarms();
}

/// Returns the time in milliseconds, or -1 if there is no alarm.
int NetworkThread::TimeToAlarm() const {
    if (m_alarms.empty()) return -1;
    const auto next = std::ranges::min(m_alarms, {}, [](const Socket* socket) { return *socket->m_alarm; });
    const auto time = std::chrono::ceil<std::chrono::milliseconds>(*next->m_alarm - std::chrono::steady_clock::now());
    return static_cast<int>(std::max<int64_t>(time.count(), 0));
}

void NetworkThread::RaiseAlarms() {
    const auto now = std::chrono::steady_clock::now();
    for (;;) { // starts over each time, since the woken code may set other alarms or destroy sockets
        const auto due = std::ranges::find_if(m_alarms, [&](const Socket* socket) { return *socket->m_alarm <= now; });
        if (due == m_alarms.end()) return;
        Socket& socket = **due;
        m_alarms.erase(due);
        socket.m_alarm.reset();
        socket.m_readable.Raise();
    }
}

void NetworkObject::OnUnreferenced() const noexcept {
    if (base::SyncContext::Current() == NetworkThread::Instance().Get())
        delete this;
    else
        NetworkThread::Instance()->Post([this] { delete this; });
}

}
