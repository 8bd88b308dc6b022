#pragma once

#include "core/events/Event.h"
#include "game/battle/replay/Replay.h"
#include "net/connections/INetTransport.h"

/// Implemented by the session that handles the messages of a replay.
struct IStartGameHandler {
    virtual ~IStartGameHandler() = default;
    /// Raised when the message that starts the game was handled. From then on, the battle has a clock.
    ActionNative<> EventStartGameHandled;
};

/// Delivers the messages of a recorded battle: those up to the start of the game immediately, and the rest at the
/// recorded times, on the clock of the current battle. So it waits while the battle is paused.
class ReplayTransport final : public BX::Network::INetTransport {
public:
    ReplayTransport(ZR_Core::ReplayData replay, IStartGameHandler& startGameHandler);
    /// Main thread only.
    void Start();

    const std::string& Url() const noexcept override;
    BX::Network::NetTransportState State() const override;
    Duskel::Async::Channel<base::Ref<BX::Network::NetMessageRaw>>& ReceivedMessages() noexcept override {
        return m_received;
    }
    /// Always fails with NotSupportedException.
    Duskel::Async::Task<bool> PushSendMessageTaskAsync(base::Ref<BX::Network::SendMessageTask> task) override;
    Duskel::Async::Task<bool> TryClose(BX::Network::NetTransportCloseStatus status,
                                       std::optional<std::string> description) override;
    /// Returns false if the replay has already ended.
    bool Abort(std::exception_ptr error = nullptr);
    Duskel::Async::Task<> DisposeAsync() override;

private:
    enum class Timing : uint8_t { Immediate, AsRecorded };
    Duskel::Async::FireAndForget ProduceMessages(int32_t first, int32_t end, Timing pace);
    void OnStartGameHandled();
    bool TryEnd(BX::Network::NetTransportState state);
    void Complete();

    const ZR_Core::ReplayData m_replay;
    Duskel::Async::Channel<base::Ref<BX::Network::NetMessageRaw>> m_received{64};
    base::CancellationSource m_stopSource;
    mutable std::mutex m_mutex;
    BX::Network::NetTransportState m_state;
    Subscriptions m_startSubscription;
};

/// Each connection gets the battle from the start.
class ReplayNetClient final : public BX::Network::INetClient {
public:
    ReplayNetClient(int32_t battleID, ZR_Core::ReplayData replay, IStartGameHandler& startGameHandler);

    const std::string& ConnectUrl() const noexcept override { return m_url; }
    Duskel::Async::Task<base::Ref<BX::Network::INetTransport>> ConnectAsync(base::CancellationToken token) override;

private:
    const std::string m_url;
    const ZR_Core::ReplayData m_replay;
    IStartGameHandler& m_startGameHandler;
};
