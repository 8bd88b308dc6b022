#pragma once

#include "base/Object.h"
#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"

/// How far away a host is.
struct IPing : base::Object {
    virtual const std::string& Ip() const = 0;
    /// In milliseconds; -1 as long as nobody knows.
    virtual int32_t Time() const = 0;
    /// Goes on with it, and has to be asked each frame until it is true.
    virtual bool IsDone() = 0;
};

/// Finds out how far the clusters of battle hosts are away, one after the other.
class BattleHostsPings {
public:
    /// All that were asked for are known.
    ActionNative<> EventBattleHostsPinged;

    /// Addresses by the clusters' names. "Local" is the machine of the servers: this one, or a friend's.
    void PingBattleHosts(const BXDictionary<std::string, std::string>& clusters);
    /// All again, unless some are still on their way.
    void RepeatBattleHostPings();
    bool ArePingsReady() const { return m_allPinged; }
    /// Lets a cluster be that far away until it is asked again, for developers. Throws for an unknown one.
    void Pretend(const std::string& cluster, int32_t milliseconds);
    /// The last of each cluster.
    const BXDictionary<std::string, base::Ref<IPing>>& All() const { return m_pings; }
    void Tick();

    /// Begins to ask an address: three times, for a second and a half each.
    static base::Ref<IPing> PingHost(const std::string& address);
    std::function<base::Ref<IPing>(const std::string& address)> MakePing = PingHost;

private:
    BXDictionary<std::string, base::Ref<IPing>> m_pings;
    BXDictionary<std::string, std::string> m_queue;
    bool m_allPinged = true;
};
