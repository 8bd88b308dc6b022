/*
 * Counts messages and bytes in total and per message class, and keeps a history of bytes per
 * second for both directions. No timer runs: each notification and each reading of the history
 * first closes the seconds that have passed, so silent seconds appear as zeros. The mutex guards
 * all counters.
 */
#include "net/core/NetTrafficTracker.h"

namespace BX::Network {

// The caller must hold m_mutex.
void NetTrafficTracker::CloseFrames() {
    const int64_t seconds = (base::Clock::Device().Elapsed() - m_start).Ticks() / base::TimeSpan::TicksPerSecond;
    // A frame is a second. After a long silence, skips frames that wouldn't be kept.
    m_closedFrames = std::max(m_closedFrames, seconds - static_cast<int64_t>(BandwidthFrames) - 1);
    // Runs at most 65 times, one more than the frames kept. If 10 frames are closed at second 200,
    // it goes from 135 to 199: the first round stores the bytes left from before the silence, and
    // the 64 zeros after it push them out.
    for (; m_closedFrames < seconds; ++m_closedFrames)
        for (Bandwidth* bandwidth : {&m_sendBandwidth, &m_receiveBandwidth}) {
            if (bandwidth->Frames.size() == BandwidthFrames) bandwidth->Frames.RemoveAt(0);
            bandwidth->Frames.Add(std::exchange(bandwidth->CurrentFrame, 0));
        }
}

template <class Count>
void NetTrafficTracker::Add(const NetMessageTypeInfo& type, Bandwidth& bandwidth, int64_t size, Count count) {
    std::lock_guard guard(m_mutex);
    CloseFrames();
    bandwidth.CurrentFrame += size;
    Traffic* typeTraffic = m_byType.Find(type.TypeId);
    for (Traffic* traffic : {&m_total, typeTraffic ? typeTraffic : &m_byType.Add(type.TypeId, {})}) {
        count(*traffic);
        traffic->UpdateTime = base::Clock::Device().UtcNow();
    }
}

void NetTrafficTracker::OnMessageSent(const NetMessageTypeInfo& type, int64_t size) {
    Add(type, m_sendBandwidth, size, [size](Traffic& traffic) {
        ++traffic.SentMessagesCount;
        traffic.SentBytesCount += size;
    });
    // Add has released the mutex by now, so the parent isn't called under this object's lock.
    if (m_parent) m_parent->OnMessageSent(type, size);
}

void NetTrafficTracker::OnMessageReceived(const NetMessageTypeInfo& type, int64_t size) {
    Add(type, m_receiveBandwidth, size, [size](Traffic& traffic) {
        ++traffic.ReceivedMessagesCount;
        traffic.ReceivedBytesCount += size;
    });
    if (m_parent) m_parent->OnMessageReceived(type, size);
}

NetTrafficTracker::Traffic NetTrafficTracker::TotalTraffic() const {
    std::lock_guard guard(m_mutex);
    return m_total;
}

NetTrafficTracker::Traffic NetTrafficTracker::MessageTraffic(const NetMessageTypeInfo& type) const {
    std::lock_guard guard(m_mutex);
    const Traffic* traffic = m_byType.Find(type.TypeId);
    return traffic ? *traffic : Traffic();
}

// Leaves out the running second, whose count isn't final. The list is shorter at first: five
// seconds after the start it has five entries.
BXList<int64_t> NetTrafficTracker::FramesOf(const Bandwidth& bandwidth) {
    std::lock_guard guard(m_mutex);
    CloseFrames();
    return bandwidth.Frames;
}
BXList<int64_t> NetTrafficTracker::SendBandwidth() { return FramesOf(m_sendBandwidth); }
BXList<int64_t> NetTrafficTracker::ReceiveBandwidth() { return FramesOf(m_receiveBandwidth); }

}
