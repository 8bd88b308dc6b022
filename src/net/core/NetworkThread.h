#pragma once

#include "async/TaskFunctions.h"
#include "base/MultiProducerQueue.h"
#include "base/SyncContext.h"
#include "base/Thread.h"

namespace BX::Network {

class Socket;

/// The thread that reads and writes all sockets. Objects that are only used here need no locks. Nothing may block here.
///
///   Task<> Link::SendHelloAsync() {
///       co_await NetworkThread::Enter(); // from here on, even after waiting, this runs on the network thread
///       ...
///   }
class NetworkThread final : public base::SyncContext {
public:
    /// Starts on first use, and runs until the process ends.
    static const base::Ref<NetworkThread>& Instance();

    void Post(base::Action work) override;
    void Send(base::Action work) override;

    /// Continues a coroutine on this thread. Doesn't suspend it if it already runs there.
    struct Enter {
        bool await_ready() const { return SyncContext::Current() == Instance().Get(); }
        template <std::derived_from<Duskel::Async::TaskContinuation> P>
        void await_suspend(std::coroutine_handle<P> coroutine) const {
            Resume(coroutine.promise());
        }
        void await_resume() const noexcept {}
    };

private:
    friend class Socket;
    NetworkThread();
    static void Resume(Duskel::Async::TaskContinuation& coroutine);

    void Run();
    void RunQueue();
    void WaitForSockets();
    int TimeToAlarm() const;
    void RaiseAlarms();
    void End() noexcept;

    const int m_sockets;           // an epoll set
    const int m_wake;              // an event in that set, which ends the wait for sockets
    std::vector<Socket*> m_alarms; // sockets with a wake-up time
    base::MultiProducerQueue<base::Action> m_queue;
    std::atomic<bool> m_isSleeping = false;
    bool m_isEnding = false;
    base::Ref<base::Thread> m_thread;
};

/// An object that is always destroyed on the network thread, wherever the last reference is released.
class NetworkObject : public base::Object {
protected:
    void OnUnreferenced() const noexcept override;
};

}
