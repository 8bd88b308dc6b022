/*
 * Runs coroutines that panels start without waiting for them, and filters their failures. The task
 * functions wrap their work and the panel's token in Finish or RunExclusively, then hand it to
 * Run, which blocks input through UISpin, or to RunQuietly, which doesn't. Both pass it through
 * Attempt, so expected request failures vanish and other exceptions are rethrown at the end.
 * Repeat is a separate loop over frames, used by the BeginUpdate functions.
 */
#include "ui/panels/PanelExtentions.h"

#include "app/singletons/EngineAsync.h"
#include "app/web/RequestFailure.h"
#include "ui/texts/TextAdapter.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Common {

using Duskel::Async::FireAndForget;
template <class T = void> using Task = Duskel::Async::Task<T>;

/// Waits for the work. Returns its exception unless that is an expected failure of a request.
static Task<std::exception_ptr> Attempt(std::function<Task<>()> work) {
    try {
        co_await work();
    } catch (...) {
        if (!IsRequestFailure(std::current_exception())) co_return std::current_exception();
    }
    co_return std::exception_ptr();
}

FireAndForget PanelExtentions::Run(std::function<Task<>()> work, UISpin::Mode mode, bool isLocked) {
    // A handle, because the spin can be destroyed during the wait; it is tested again before
    // unblocking.
    const engine::Handle<UISpin> spin = UISpin::Instance();
    spin->BlockUI(mode, isLocked);
    const std::exception_ptr error = co_await Attempt(std::move(work));
    // With `isLocked`, this also removes the lock. Otherwise, a lock that other code has added keeps input blocked.
    if (spin) spin->UnblockUI(/*unlock*/ isLocked, /*checkLock*/ !isLocked);
    if (error) std::rethrow_exception(error);
}

FireAndForget PanelExtentions::RunQuietly(std::function<Task<>()> work) {
    const std::exception_ptr error = co_await Attempt(std::move(work));
    if (error) std::rethrow_exception(error);
}

Task<> PanelExtentions::Finish(Task<> task, base::CancellationToken token, std::function<void()> done) {
    co_await task;
    // Throwing here skips `done` if the panel was hidden while the task ran.
    token.ThrowIfCancellationRequested();
    if (done) done();
}

void PanelExtentions::ProcessTaskAsync(Panel& panel, Work work) {
    Run([work, token = panel.Token()] { return Finish(work(token), token, nullptr); }, UISpin::Mode::Immediate,
        /*isLocked*/ true);
}

void PanelExtentions::ProcessTaskAsync(Panel& panel, Task<> task, std::function<void()> done) {
    Run([task, done, token = panel.Token()] { return Finish(task, token, done); }, UISpin::Mode::Default,
        /*isLocked*/ false);
}

/// True while an operation of DoOnceAsync is running, whichever panel has started it.
static bool s_isBusy = false;

static Task<> RunExclusively(std::function<Task<>()> action, base::CancellationToken token,
                             std::function<void()> done) {
    // Lives in the coroutine, so the flag is reset even if `action` throws. It outlasts `done`: a
    // DoOnceAsync called directly from there returns at once.
    const struct BusyScope {
        BusyScope() { s_isBusy = true; }
        BusyScope(const BusyScope&) = delete;
        ~BusyScope() { s_isBusy = false; }
    } scope;
    co_await action();
    // Unlike in Finish, cancellation doesn't throw here: the action has already succeeded, and
    // only the callback is dropped.
    if (done && !token.IsCancellationRequested()) done();
}

void PanelExtentions::DoOnceAsync(Panel& panel, std::function<Task<>()> action, std::function<void()> done) {
    if (s_isBusy) return;
    Run([=, token = panel.Token()] { return RunExclusively(action, token, done); }, UISpin::Mode::Default,
        /*isLocked*/ false);
}

void PanelExtentions::ProcessBackgroundTaskAsync(Panel& panel, Work work) {
    RunQuietly([work, token = panel.Token()] { return Finish(work(token), token, nullptr); });
}

FireAndForget PanelExtentions::Repeat(base::CancellationToken token, std::function<bool()> update) {
    while (update()) {
        co_await EngineAsync::Update();
        // Checked after the wait, so `update` isn't called again for a panel that was hidden in
        // between.
        if (token.IsCancellationRequested()) break;
    }
}

void PanelExtentions::BeginUpdate(Panel& panel, std::function<void()> update) {
    Repeat(panel.Token(), [update] { return update(), true; });
}

void PanelExtentions::BeginUpdateText(Panel& panel, ZRText& text, std::function<std::string()> read) {
    // A handle, since the text can be destroyed before the panel is hidden; the false result then
    // ends the loop.
    Repeat(panel.Token(), [label = engine::Handle(text), read] {
        if (label && label->IsActiveAndEnabled()) label->SetText(read());
        return bool(label);
    });
}

void PanelExtentions::BeginUpdateText(Panel& panel, TextAdapter text, std::function<std::string()> read) {
    Repeat(panel.Token(), [text, read]() mutable {
        if (!text.HasComponent()) return false;
        if (text.Component()->IsActiveAndEnabled()) text.SetText(read());
        return true;
    });
}

}
