#include "base/Unhandled.h"

#include "base/Errors.h"

namespace base {

struct Unhandled::Subscription::Subscriber {
    const Handler Handle;
    std::atomic<int> Running = 0;
};

struct Unhandled::Hub {
    using Subscriber = Subscription::Subscriber;

    static Hub& Get() {
        static Hub& hub = *new Hub;
        return hub;
    }

    /// Returns the current subscribers, marking each as running so that its subscription can't end meanwhile.
    std::vector<std::shared_ptr<Subscriber>> AcquireSubscribers() {
        std::lock_guard guard(Mutex);
        auto subscribers = Subscribers;
        for (const auto& subscriber : subscribers) ++subscriber->Running;
        return subscribers;
    }

    static void ReleaseSubscriber(Subscriber& subscriber) noexcept {
        --subscriber.Running;
        subscriber.Running.notify_all();
    }

    std::mutex Mutex;
    std::vector<std::shared_ptr<Subscriber>> Subscribers;
};

namespace {
thread_local bool t_reporting = false; // errors in a handler must not call the handlers again
thread_local int t_visualDepth = 0;    // the nesting depth of work for the display

void WriteToErrorOutput(UnhandledKind kind, const std::exception_ptr& error) noexcept {
    static constexpr const char* Names[] = {"thread", "pool job", "timer", "frame", "unobserved task", "screen"};
    try {
        std::fprintf(stderr, "Unhandled error (%s): %s\n", Names[size_t(kind)], ErrorText(error).c_str());
    } catch (...) {
        std::fputs("Unhandled error, and not enough memory to describe it.\n", stderr);
    }
}
}

Unhandled::Subscription Unhandled::Subscribe(Handler handler) {
    auto subscriber = std::make_shared<Subscription::Subscriber>(std::move(handler));
    Hub& hub = Hub::Get();
    std::lock_guard guard(hub.Mutex);
    hub.Subscribers.push_back(subscriber);
    return Subscription(std::move(subscriber));
}

Unhandled::Subscription& Unhandled::Subscription::operator=(Subscription&& other) noexcept {
    if (this == &other) return *this;
    Dispose();
    m_subscriber = std::move(other.m_subscriber);
    return *this;
}

void Unhandled::Subscription::Dispose() noexcept {
    const auto subscriber = std::move(m_subscriber);
    if (!subscriber) return;
    {
        Hub& hub = Hub::Get();
        std::lock_guard guard(hub.Mutex);
        std::erase(hub.Subscribers, subscriber);
    }
    if (t_reporting) return; // a handler can't wait for itself
    while (const int running = subscriber->Running) subscriber->Running.wait(running);
}

Unhandled::VisualScope::VisualScope() noexcept { ++t_visualDepth; }
Unhandled::VisualScope::~VisualScope() { --t_visualDepth; }

void Unhandled::Report(UnhandledKind kind, const std::exception_ptr& error) noexcept {
    if (kind == UnhandledKind::Frame && t_visualDepth > 0) kind = UnhandledKind::Screen;
    if (t_reporting) return WriteToErrorOutput(kind, error);
    t_reporting = true;
    try {
        const auto subscribers = Hub::Get().AcquireSubscribers();
        if (subscribers.empty()) WriteToErrorOutput(kind, error);
        for (const auto& subscriber : subscribers) {
            try {
                subscriber->Handle(kind, error);
            } catch (...) {
                WriteToErrorOutput(kind, error);
                WriteToErrorOutput(kind, std::current_exception());
            }
            Hub::ReleaseSubscriber(*subscriber);
        }
    } catch (...) {
        WriteToErrorOutput(kind, error);
    }
    t_reporting = false;
}

}
