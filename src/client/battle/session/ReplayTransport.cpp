/*
 * Feeds recorded messages into a channel, as if they came from a network. Start writes everything
 * up to and including the message that starts the game, and the session's event then triggers the
 * rest, timed by the battle's clock. Closing, aborting and disposing all go through Complete,
 * which stops whichever ProduceMessages is still running. ReplayNetClient makes a new transport
 * for each connection.
 */
#include "client/battle/session/ReplayTransport.h"

#include "app/singletons/EngineAsync.h"
#include "async/TaskFunctions.h"
#include "base/Format.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"

using namespace BX::Network;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;

ReplayTransport::ReplayTransport(ZR_Core::ReplayData replay, IStartGameHandler& startGameHandler)
    : m_replay(std::move(replay)) {
    m_startSubscription.Add(startGameHandler.EventStartGameHandled, Method<&ReplayTransport::OnStartGameHandled>(this));
}

const std::string& ReplayTransport::Url() const noexcept {
    static const std::string& url = *new std::string("zr-replay://0.0.0.0:0"); // never destroyed: any thread may log it
    return url;
}

// ---- The messages of the host

void ReplayTransport::Start() { ProduceMessages(0, m_replay.StartGameCmdIndex + 1, Timing::Immediate); }

/// Sends the rest of the replay. Only the first message that starts the game counts.
void ReplayTransport::OnStartGameHandled() {
    m_startSubscription.Clear();
    // Continues right after the last message from Start. If StartGameCmdIndex is 4, Start sends
    // messages 0 to 4, and this sends those from 5 on.
    ProduceMessages(m_replay.StartGameCmdIndex + 1, m_replay.CmdDescs.Count(), Timing::AsRecorded);
}

/// Checks the battle's clock repeatedly, because the battle may be paused, or faster than real time.
static Task<> WaitForBattleTime(float battleTime, base::CancellationToken whenEnded) {
    constexpr float MinDelay = 0.001f, MaxDelay = 0.1f; // delays below the minimum may not wait at all
    for (;; whenEnded.ThrowIfCancellationRequested()) { // the battle may have ended
        const float left = battleTime - GameProgram().BattleController()->CurrBattleTime();
        if (left <= 0) co_return;
        // With 5 seconds left, this waits 0.1 seconds and looks at the clock again. With 0.0004
        // seconds left, it waits 0.001.
        co_await Duskel::Async::Delay(base::TimeSpan::FromSeconds(std::clamp(left, MinDelay, MaxDelay)), whenEnded);
    }
}

FireAndForget ReplayTransport::ProduceMessages(int32_t first, int32_t end, Timing pace) {
    try {
        co_await EngineAsync::Update();
        // Waits while the channel is full, so a long replay is written only as fast as the session
        // reads it. The loop also ends when Complete has closed the channel.
        for (int32_t i = first; i < end && co_await m_received.WaitToWriteAsync(); ++i) {
            const ZR_Core::ReplayCmdDesc& recorded = m_replay.CmdDescs[i];
            // Messages with equal times, or times that have already passed, follow each other
            // without a delay, in their recorded order.
            if (pace == Timing::AsRecorded) co_await WaitForBattleTime(recorded.CmdTime, m_stopSource.Token());
            auto message = NetMessageRaw::Rent(DeliveryMethod::ReliableOrdered, 0);
            message->Bytes.WriteBytes(recorded.DescData);
            m_received.TryWrite(std::move(message));
        }
    } catch (const base::OperationCanceledException&) { // the replay has ended
    }
}

Task<bool> ReplayTransport::PushSendMessageTaskAsync(base::Ref<SendMessageTask> task) {
    // Only a task that could be captured here is failed, so that it gets a single outcome.
    if (task->TryCapture())
        task->Fail(
            base::NotSupportedException("Replay transport is read-only. It doesn't allow to push messages to send."));
    return false;
}

// ---- The end

NetTransportState ReplayTransport::State() const {
    std::lock_guard guard(m_mutex);
    return m_state;
}

bool ReplayTransport::TryEnd(NetTransportState state) {
    {
        // The check and the change share one lock, so if TryClose and Abort run at the same time,
        // only one of them sets the final state and returns true.
        std::lock_guard guard(m_mutex);
        if (m_state.Status != NetTransportStatus::Open) return false;
        m_state = std::move(state);
    }
    Complete();
    return true;
}

void ReplayTransport::Complete() {
    // ProduceMessages may be waiting in two places: completing the channel ends the wait for
    // space, and cancelling ends the wait for the battle's clock.
    m_received.Complete();
    m_stopSource.Cancel();
}

Task<bool> ReplayTransport::TryClose(NetTransportCloseStatus status, std::optional<std::string> description) {
    return TryEnd(
        {.Status = NetTransportStatus::Closed, .CloseStatus = status, .LocalDescription = std::move(description)});
}

bool ReplayTransport::Abort(std::exception_ptr error) {
    return TryEnd({.Status = NetTransportStatus::Aborted, .Exception = std::move(error)});
}

Task<> ReplayTransport::DisposeAsync() {
    m_startSubscription.Clear();
    Complete();
    return {};
}

// ---- Connecting

ReplayNetClient::ReplayNetClient(int32_t battleID, ZR_Core::ReplayData replay, IStartGameHandler& startGameHandler)
    : m_url(base::Format("replay://{0}", battleID)), m_replay(std::move(replay)), m_startGameHandler(startGameHandler) {
}

Task<base::Ref<INetTransport>> ReplayNetClient::ConnectAsync(base::CancellationToken) {
    const auto transport = base::Make<ReplayTransport>(m_replay, m_startGameHandler);
    transport->Start();
    return base::Ref<INetTransport>(transport);
}
