#pragma once

#include "async/Task.h"
#include "ui/panels/Panel.h"
#include "ui/panels/UISpin.h"

namespace BX::Core::Engine {
class TextAdapter;
class ZRText;
}

namespace ZR_Client::UI::Common {

/// Runs what a button of a panel starts and can't wait for. Lost connections, refused requests and cancellations end it
/// without a word. Callbacks come only while the panel is up.
struct PanelExtentions {
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using Work = std::function<Task<>(base::CancellationToken)>;

    // Input is blocked meanwhile.
    static void ProcessTaskAsyc(Panel& panel, Task<> task) { ProcessTaskAsync(panel, std::move(task), nullptr); }
    static void ProcessTaskAsync(Panel& panel, Work work);
    static void ProcessTaskAsync(Panel& panel, Task<> task, std::function<void()> done);
    template <class T>
    static void ProcessTaskAsync(Panel& panel, Task<T> task, std::type_identity_t<std::function<void(T)>> done) {
        Run([task, done, token = panel.Token()] { return Finish<T>(task, token, done); }, UISpin::Mode::Default, false);
    }

    /// For what the player pays or takes. It goes on when the panel has gone, since the host has booked it. Until it
    /// has ended input is blocked, and nothing else of this kind begins. `done` is called while the panel is up.
    static void DoOnceAsync(Panel& panel, std::function<Task<>()> deed, std::function<void()> done = nullptr);
    template <class T>
    static void DoOnceAsync(Panel& panel, std::function<Task<T>()> deed,
                            std::type_identity_t<std::function<void(T)>> done) {
        const auto result = std::make_shared<std::optional<T>>();
        DoOnceAsync(
            panel, [=] { return Keep<T>(deed(), result); }, [=] { done(std::move(**result)); });
    }

    /// Doesn't block input.
    static void ProcessBackgroundTaskAsync(Panel& panel, Work work);

    /// The same for what goes on without a panel.
    static Duskel::Async::FireAndForget RunQuietly(std::function<Task<>()> work);

    // Now and in each frame until the panel hides.
    static void BeginUpdate(Panel& panel, std::function<void()> update);
    /// A text that is switched off stays as it is.
    static void BeginUpdateText(Panel& panel, BX::Core::Engine::ZRText& text, std::function<std::string()> read);
    /// The text that the adapter has now. Ends also with that text.
    static void BeginUpdateText(Panel& panel, BX::Core::Engine::TextAdapter text, std::function<std::string()> read);

private:
    static Task<> Finish(Task<> task, base::CancellationToken token, std::function<void()> done);
    template <class T> static Task<> Finish(Task<T> task, base::CancellationToken token, std::function<void(T)> done) {
        T result = co_await task;
        token.ThrowIfCancellationRequested();
        if (done) done(std::move(result));
    }
    template <class T> static Task<> Keep(Task<T> task, std::shared_ptr<std::optional<T>> result) {
        *result = co_await task;
    }
    static Duskel::Async::FireAndForget Run(std::function<Task<>()> work, UISpin::Mode mode, bool isLocked);
    /// As long as `update` returns true.
    static Duskel::Async::FireAndForget Repeat(base::CancellationToken token, std::function<bool()> update);
};

}

using ZR_Client::UI::Common::PanelExtentions;
