#pragma once

#include "async/Task.h"
#include "ui/panels/Panel.h"
#include "ui/panels/UISpin.h"

namespace BX::Core::Engine {
class TextAdapter;
class ZRText;
}

namespace ZR_Client::UI::Common {

/// Runs operations that a button of a panel starts without waiting for them. Lost connections, rejected requests and
/// cancellations end them silently. Callbacks are called only while the panel is shown.
struct PanelExtentions {
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using Work = std::function<Task<>(base::CancellationToken)>;

    // Input is blocked while these run.
    /// An old, misspelt name: like ProcessTaskAsync, but without `done`.
    static void ProcessTaskAsyc(Panel& panel, Task<> task) { ProcessTaskAsync(panel, std::move(task), nullptr); }
    static void ProcessTaskAsync(Panel& panel, Work work);
    static void ProcessTaskAsync(Panel& panel, Task<> task, std::function<void()> done);
    template <class T>
    static void ProcessTaskAsync(Panel& panel, Task<T> task, std::type_identity_t<std::function<void(T)>> done) {
        Run([task, done, token = panel.Token()] { return Finish<T>(task, token, done); }, UISpin::Mode::Default,
            /*isLocked*/ false);
    }

    /// For purchases and rewards. The operation continues if the panel is closed, since the server has recorded it.
    /// Until it ends, input is blocked and other calls of DoOnceAsync do nothing. `done` is called only while the panel
    /// is shown.
    static void DoOnceAsync(Panel& panel, std::function<Task<>()> action, std::function<void()> done = nullptr);
    template <class T>
    static void DoOnceAsync(Panel& panel, std::function<Task<T>()> action,
                            std::type_identity_t<std::function<void(T)>> done) {
        const auto result = std::make_shared<std::optional<T>>();
        DoOnceAsync(
            panel, [=] { return StoreResult<T>(action(), result); }, [=] { done(std::move(**result)); });
    }

    /// Doesn't block input.
    static void ProcessBackgroundTaskAsync(Panel& panel, Work work);

    /// Runs an operation that doesn't depend on a panel.
    static Duskel::Async::FireAndForget RunQuietly(std::function<Task<>()> work);

    // These call the function immediately, and then every frame until the panel is hidden.
    static void BeginUpdate(Panel& panel, std::function<void()> update);
    /// The text isn't updated while it is inactive.
    static void BeginUpdateText(Panel& panel, BX::Core::Engine::ZRText& text, std::function<std::string()> read);
    /// Updates the text that the adapter currently refers to. Also stops when that text is destroyed.
    static void BeginUpdateText(Panel& panel, BX::Core::Engine::TextAdapter text, std::function<std::string()> read);

private:
    static Task<> Finish(Task<> task, base::CancellationToken token, std::function<void()> done);
    template <class T> static Task<> Finish(Task<T> task, base::CancellationToken token, std::function<void(T)> done) {
        T result = co_await task;
        token.ThrowIfCancellationRequested();
        if (done) done(std::move(result));
    }
    template <class T> static Task<> StoreResult(Task<T> task, std::shared_ptr<std::optional<T>> result) {
        *result = co_await task;
    }
    /// Blocks input during the work. `isLocked` also locks this block: see UISpin::BlockUI.
    static Duskel::Async::FireAndForget Run(std::function<Task<>()> work, UISpin::Mode mode, bool isLocked);
    /// Runs while `update` returns true.
    static Duskel::Async::FireAndForget Repeat(base::CancellationToken token, std::function<bool()> update);
};

}

using ZR_Client::UI::Common::PanelExtentions;
