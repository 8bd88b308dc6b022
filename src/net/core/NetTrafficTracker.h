#pragma once

#include "base/Clock.h"
#include "core/collections/BXDictionary.h"
#include "net/core/INetTrafficConsumer.h"

#include <mutex>

namespace BX::Network {

/// Counts what a connection sends and receives, if it is set as the connection's TrafficConsumer. Thread-safe.
class NetTrafficTracker final : public INetTrafficConsumer {
public:
    struct Traffic {
        int64_t ReceivedMessagesCount = 0, ReceivedBytesCount = 0;
        int64_t SentMessagesCount = 0, SentBytesCount = 0;
        base::DateTime UpdateTime; ///< of the last message, in UTC
    };
    static constexpr size_t BandwidthFrames = 64; ///< a frame is a second

    /// The parent, if any, gets the same notifications. It must outlive this object.
    explicit NetTrafficTracker(INetTrafficConsumer* parent = nullptr) : m_parent(parent) {}

    void OnMessageSent(const NetMessageTypeInfo& type, int64_t size) override;
    void OnMessageReceived(const NetMessageTypeInfo& type, int64_t size) override;

    Traffic TotalTraffic() const;
    Traffic MessageTraffic(const NetMessageTypeInfo& type) const;
    // Return the bytes per second for the last 64 full seconds, oldest first.
    BXList<int64_t> SendBandwidth();
    BXList<int64_t> ReceiveBandwidth();

private:
    struct Bandwidth {
        BXList<int64_t> Frames;
        int64_t CurrentFrame = 0;
    };
    void CloseFrames();
    BXList<int64_t> FramesOf(const Bandwidth& bandwidth);
    template <class Count> void Add(const NetMessageTypeInfo& type, Bandwidth& bandwidth, int64_t size, Count count);

    INetTrafficConsumer* const m_parent;
    const base::TimeSpan m_start = base::Clock::Device().Elapsed();

    mutable std::mutex m_mutex;
    Traffic m_total;
    BXDictionary<int32_t, Traffic> m_byType;
    Bandwidth m_sendBandwidth, m_receiveBandwidth;
    int64_t m_closedFrames = 0; // since the start
};

}
