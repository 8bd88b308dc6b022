#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

namespace base {

/// What ran when an error left it and nobody caught it. All but the last two end the game.
enum class UnhandledKind : uint8_t {
    Thread,
    PoolJob,
    Timer,
    Frame,      ///< a callback of the frame loop
    Unobserved, ///< a task that failed, and whose failure nobody read until the task had gone
    Screen,     ///< what only shows something: the game goes on without it
};
inline bool EndsGame(UnhandledKind kind) { return kind < UnhandledKind::Unobserved; }

/// The end of the road for errors. Every thread, pool job, timer and frame callback runs inside Run: its error comes
/// here, and the caller goes on. Who wants to know of errors subscribes; while nobody does, they are written to the
/// error output.
class Unhandled {
public:
    /// Called on the thread of the error, on several at once when several fail. What it throws is written to the error
    /// output.
    using Handler = std::function<void(UnhandledKind, const std::exception_ptr&)>;

    /// Ends the subscription with its life, and first waits for calls that run on other threads.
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

    /// Runs what only shows something. Callbacks of the frame loop that it causes count as that too, such as those of
    /// new components.
    template <class F> static void Show(F&& work) noexcept {
        const Showing showing;
        Run(UnhandledKind::Screen, work);
    }

private:
    struct Hub;
    struct Showing {
        Showing() noexcept;
        ~Showing();
    };
};

}
