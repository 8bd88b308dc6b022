#pragma once

#include "base/Object.h"
#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"

/// The latency to a host.
struct IPing : base::Object {
    virtual const std::string& Ip() const = 0;
    /// In milliseconds, or -1 if it isn't known.
    virtual int32_t Time() const = 0;
    /// Continues the measurement. Must be called every frame until it returns true.
    virtual bool IsDone() = 0;
};

/// Measures the latency to the clusters of battle hosts, one after another.
class BattleHostsPings {
public:
    /// Raised when all requested clusters have been measured.
    ActionNative<> EventBattleHostsPinged;

    /// Measures these clusters, in addition to those that are already waiting. Takes their names and addresses. The
    /// cluster "Local" is the machine on which the servers run: this one or a friend's.
    void PingBattleHosts(const BXDictionary<std::string, std::string>& clusters);
    /// Measures all clusters again, unless a measurement is still running.
    void RepeatBattleHostPings();
    bool ArePingsReady() const { return m_allPinged; }
    /// For developers: sets the latency to a cluster until it is measured again. Throws an exception if the cluster is
    /// unknown.
    void OverridePing(const std::string& cluster, int32_t milliseconds);
    /// The last measurement of each cluster.
    const BXDictionary<std::string, base::Ref<IPing>>& All() const { return m_pings; }
    void Tick();

    /// Starts to measure an address: three attempts of up to 1.5 seconds each.
    static base::Ref<IPing> PingHost(const std::string& address);
    /// Starts the measurement of a cluster. Tests replace it.
    std::function<base::Ref<IPing>(const std::string& address)> MakePing = PingHost;

private:
    BXDictionary<std::string, base::Ref<IPing>> m_pings;
    BXDictionary<std::string, std::string> m_queue;
    bool m_allPinged = true;
};
