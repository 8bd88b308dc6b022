#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

namespace base {

/// The kind of work that failed with an unhandled error. The game's handler ends the game for all but the last two.
enum class UnhandledKind : uint8_t {
    Thread,
    PoolJob,
    Timer,
    Frame,      ///< a callback of the frame loop
    Unobserved, ///< a task that failed and was destroyed before its failure was read
    Screen,     ///< something that only affects the display: the game continues without it
};
inline bool IsFatal(UnhandledKind kind) { return kind < UnhandledKind::Unobserved; }

/// The last-resort error handler. Every thread, pool job, timer and frame callback runs inside Run, which reports its
/// errors here and then returns normally. Subscribe to get the errors; without subscribers they are written to stderr.
class Unhandled {
public:
    /// Called on the thread where the error occurred, possibly on several threads at once. An exception that it throws
    /// is written to stderr.
    using Handler = std::function<void(UnhandledKind, const std::exception_ptr&)>;

    /// Ends the subscription when it is destroyed, after waiting for handler calls on other threads.
    class Subscription {
    public:
        Subscription() noexcept = default;
        Subscription(Subscription&&) noexcept = default;
        Subscription& operator=(Subscription&& other) noexcept;
        ~Subscription() { Dispose(); }
        void Dispose() noexcept;

    private:
        friend class Unhandled;
        struct Subscriber;
        explicit Subscription(std::shared_ptr<Subscriber> subscriber) noexcept : m_subscriber(std::move(subscriber)) {}
        std::shared_ptr<Subscriber> m_subscriber;
    };
    [[nodiscard]] static Subscription Subscribe(Handler handler);

    static void Report(UnhandledKind kind, const std::exception_ptr& error) noexcept;

    template <class F> static void Run(UnhandledKind kind, F&& work) noexcept {
        try {
            work();
        } catch (...) {
            Report(kind, std::current_exception());
        }
    }

    /// Runs work that only affects the display. Errors in frame callbacks that it triggers, such as those of new
    /// components, are treated in the same way.
    template <class F> static void RunVisual(F&& work) noexcept {
        const VisualScope scope;
        Run(UnhandledKind::Screen, work);
    }

private:
    struct Hub;
    struct VisualScope {
        VisualScope() noexcept;
        ~VisualScope();
    };
};

}
