#include "client/connection/BattleHostsPings.h"

#include "client/PingTimeout.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/MultiPlayerManager.h"

#include <numeric>

namespace {

/// A known latency that isn't measured.
struct PingMock final : IPing {
    explicit PingMock(std::string ip, int32_t time = 0) : m_ip(std::move(ip)), m_time(time) {}
    const std::string& Ip() const override { return m_ip; }
    int32_t Time() const override { return m_time; }
    bool IsDone() override { return true; }

private:
    const std::string m_ip;
    const int32_t m_time;
};

/// The latency to a friend's machine, on which the player's village host runs too.
struct FriendPing final : IPing {
    explicit FriendPing(std::string ip) : m_ip(std::move(ip)) {}
    const std::string& Ip() const override { return m_ip; }
    int32_t Time() const override { return int32_t(MultiPlayerManager::Instance().HostPing()); }
    bool IsDone() override { return true; }

private:
    const std::string m_ip;
};

base::Ref<IPing> PingServerMachine(const std::string& address) {
    if (ApiGateway::IsFriendServer()) return base::Make<FriendPing>(address);
    return base::Make<PingMock>(address); // this machine: 0 ms
}

/// The average of three attempts. Unanswered ones don't count.
struct PingMultiple final : IPing {
    static constexpr int32_t Attempts = 3;

    explicit PingMultiple(const std::string& ip) { m_currentPing.emplace(ip); }
    const std::string& Ip() const override { return m_currentPing->EnginePing.Host(); }
    int32_t Time() const override { return m_time; }
    bool IsDone() override {
        if (m_attempts == Attempts) return true;
        if (!m_currentPing->IsDone()) return false;
        if (const int32_t time = m_currentPing->Time(); time >= 0) m_answers.Add(time);
        if (++m_attempts < Attempts) {
            m_currentPing.emplace(std::string(Ip())); // a copy: this destroys the previous ping
            return false;
        }
        if (!m_answers.empty()) m_time = std::accumulate(m_answers.begin(), m_answers.end(), 0) / m_answers.Count();
        return true;
    }

private:
    std::optional<PingTimeout> m_currentPing;
    int32_t m_attempts = 0;
    BXList<int32_t> m_answers;
    int32_t m_time = -1;
};

}

void BattleHostsPings::PingBattleHosts(const BXDictionary<std::string, std::string>& clusters) {
    for (const auto& [name, address] : clusters) m_queue.Set(name, address);
    m_allPinged = false;
}

void BattleHostsPings::RepeatBattleHostPings() {
    if (!m_allPinged) return;
    BXDictionary<std::string, std::string> clusters;
    for (const auto& [name, ping] : m_pings) clusters.Add(name, ping->Ip());
    PingBattleHosts(clusters);
}

void BattleHostsPings::OverridePing(const std::string& cluster, int32_t milliseconds) {
    m_pings[cluster] = base::Make<PingMock>(m_pings[cluster]->Ip(), milliseconds);
}

void BattleHostsPings::Tick() {
    if (m_allPinged) return;
    bool isDone = true;
    for (const auto& [name, ping] : m_pings) isDone &= ping->IsDone();
    if (!isDone) return;
    if (m_queue.empty()) {
        m_allPinged = true;
        return EventBattleHostsPinged.SafeInvoke();
    }
    const auto& [name, address] = *m_queue.begin();
    m_pings.Set(name, name == "Local" ? PingServerMachine(address) : MakePing(address));
    m_queue.Remove(std::string(name));
}

base::Ref<IPing> BattleHostsPings::PingHost(const std::string& address) { return base::Make<PingMultiple>(address); }
