#pragma once

#include "servers/program/Servers.h"

/// What a server does instead of answering.
ENUM(FaultType, uint8_t, None, Dies, Hangs, SendsRubbish)

/// Describes how a server fails, and with which of its answers this starts. It doesn't recover afterwards.
struct FaultPlan {
    FaultType Fault{};
    int FaultyAnswer = std::numeric_limits<int>::max();
    int64_t Status = 0;    ///< if set, it rejects all connections with this status
    bool IsSilent = false; ///< it doesn't even reject them
    /// Never completes. Clients wait for a silent server until this plan is destroyed.
    Duskel::Async::TaskCompletionSource<std::optional<base::HttpResponse>> NeverAnswered = {};

    bool HasBegun = false; ///< whether the server has started to fail

    /// Called for each answer.
    FaultType NextFault() {
        if (FaultyAnswer-- > 0) return FaultType::None;
        HasBegun = true;
        return Fault;
    }
    /// Called for each new connection. Returns false if the real service should decide. A server that has started to
    /// fail accepts no more connections: without a Status, it answers with the invalid code 0.
    bool IsRefusing() { return HasBegun |= Status || IsSilent; }
};

/// A server's connection to a client.
class FaultyTransport final : public BX::Network::INetTransport {
public:
    using Task = BX::Network::SendMessageTask;
    FaultyTransport(base::Ref<INetTransport> transport, std::shared_ptr<FaultPlan> plan)
        : m_transport(std::move(transport)), m_plan(std::move(plan)) {}

    const std::string& Url() const noexcept override { return m_transport->Url(); }
    BX::Network::NetTransportState State() const override { return m_transport->State(); }
    base::CancellationToken OnAborted() const override { return m_transport->OnAborted(); }
    uint64_t SentBytes() const noexcept override { return m_transport->SentBytes(); }
    Duskel::Async::Channel<base::Ref<BX::Network::NetMessageRaw>>& ReceivedMessages() noexcept override {
        return m_transport->ReceivedMessages();
    }
    Duskel::Async::Task<bool> PushSendMessageTaskAsync(base::Ref<Task> task) override {
        switch (m_plan->NextFault()) {
        case FaultType::None: break;
        case FaultType::Dies: Duskel::Async::Ignore(m_transport->DisposeAsync()); break;
        case FaultType::Hangs:
            if (task->TryCapture()) task->Complete(); // as if it had been sent
            return true;
        case FaultType::SendsRubbish:
            const auto message =
                std::exchange(task->Bytes, BX::Network::NetMessageRaw::Rent(task->Bytes->DeliveryMethod,
                                                                            task->Bytes->SequenceChannel));
            for (const uint8_t byte : message->Bytes.Written()) task->Bytes->Bytes.Write(uint8_t(byte * 7 + 3));
        }
        return m_transport->PushSendMessageTaskAsync(std::move(task));
    }
    Duskel::Async::Task<bool> TryClose(BX::Network::NetTransportCloseStatus status,
                                       std::optional<std::string> description) override {
        return m_transport->TryClose(status, std::move(description));
    }
    Duskel::Async::Task<> DisposeAsync() override { return m_transport->DisposeAsync(); }

private:
    const base::Ref<INetTransport> m_transport;
    const std::shared_ptr<FaultPlan> m_plan;
};

class FaultyService final : public GameServers::IService {
public:
    FaultyService(base::Ref<IService> service, std::shared_ptr<FaultPlan> plan)
        : m_service(std::move(service)), m_plan(std::move(plan)) {}

    Duskel::Async::Task<std::optional<base::HttpResponse>> GetRefusal(const base::HttpRequest& request) override {
        if (!m_plan->IsRefusing()) return m_service->GetRefusal(request);
        if (m_plan->IsSilent) return m_plan->NeverAnswered.Task();
        return std::optional(base::HttpResponse{.Code = m_plan->Status});
    }
    void Accept(base::Ref<BX::Network::INetTransport> client) override {
        m_service->Accept(base::Make<FaultyTransport>(std::move(client), m_plan));
    }
    Duskel::Async::Task<> StopAsync() override { return m_service->StopAsync(); }

private:
    const base::Ref<IService> m_service;
    const std::shared_ptr<FaultPlan> m_plan;
};

/// Returns the answer of a site that fails as planned. A site that dies throws instead of answering.
inline Duskel::Async::Task<base::HttpResponse>
AnswerWithFault(GameServers::Gateway::Site site, std::shared_ptr<FaultPlan> plan, base::HttpRequest request) {
    if (plan->IsRefusing()) {
        if (plan->IsSilent) co_await plan->NeverAnswered.Task();
        co_return base::HttpResponse{.Code = plan->Status};
    }
    switch (plan->NextFault()) {
    case FaultType::None: break;
    case FaultType::Dies: throw base::Exception("The site has failed.");
    case FaultType::Hangs: co_await plan->NeverAnswered.Task(); break;
    case FaultType::SendsRubbish: co_return base::HttpResponse{.Code = 200, .Body = base::Bytes(1000, 7)};
    }
    co_return co_await site(request);
}
inline GameServers::Gateway::Site MakeFaultySite(GameServers::Gateway::Site site, std::shared_ptr<FaultPlan> plan) {
    return [=](const base::HttpRequest& request) { return AnswerWithFault(site, plan, request); };
}
