#pragma once

#include "standin/program/Servers.h"

/// What a server does instead of answering.
ENUM(Trouble, uint8_t, None, Dies, Hangs, SendsRubbish)

/// Describes how a server fails, and with which of its answers this starts. It doesn't recover afterwards.
struct Plan {
    Trouble What{};
    int Answer = std::numeric_limits<int>::max();
    int64_t Status = 0;  ///< if set, it rejects all connections with this status
    bool IsDeaf = false; ///< it doesn't even reject them
    /// Never completes. Clients that wait for a silent server are released with the plan.
    Duskel::Async::TaskCompletionSource<std::optional<base::HttpResponse>> Never = {};

    bool HasBegun = false; ///< whether the server has started to fail

    /// Called for each answer.
    Trouble Next() {
        if (Answer-- > 0) return Trouble::None;
        HasBegun = true;
        return What;
    }
    /// Called for each new connection. Returns false if the real service should decide.
    bool Refuses() { return HasBegun |= Status || IsDeaf; }
};

/// A server's connection to a client.
class TrickyLine final : public BX::Network::INetTransport {
public:
    using Task = BX::Network::SendMessageTask;
    TrickyLine(base::Ref<INetTransport> line, std::shared_ptr<Plan> plan)
        : m_line(std::move(line)), m_plan(std::move(plan)) {}

    const std::string& Url() const noexcept override { return m_line->Url(); }
    BX::Network::NetTransportState State() const override { return m_line->State(); }
    base::CancellationToken OnAborted() const override { return m_line->OnAborted(); }
    uint64_t SentBytes() const noexcept override { return m_line->SentBytes(); }
    Duskel::Async::Channel<base::Ref<BX::Network::NetMessageRaw>>& ReceivedMessages() noexcept override {
        return m_line->ReceivedMessages();
    }
    Duskel::Async::Task<bool> PushSendMessageTaskAsync(base::Ref<Task> task) override {
        switch (m_plan->Next()) {
        case Trouble::None: break;
        case Trouble::Dies: Duskel::Async::Ignore(m_line->DisposeAsync()); break;
        case Trouble::Hangs:
            if (task->TryCapture()) task->Complete();
            return true;
        case Trouble::SendsRubbish:
            const auto message =
                std::exchange(task->Bytes, BX::Network::NetMessageRaw::Rent(task->Bytes->DeliveryMethod,
                                                                            task->Bytes->SequenceChannel));
            for (const uint8_t byte : message->Bytes.Written()) task->Bytes->Bytes.Write(uint8_t(byte * 7 + 3));
        }
        return m_line->PushSendMessageTaskAsync(std::move(task));
    }
    Duskel::Async::Task<bool> TryClose(BX::Network::NetTransportCloseStatus status,
                                       std::optional<std::string> description) override {
        return m_line->TryClose(status, std::move(description));
    }
    Duskel::Async::Task<> DisposeAsync() override { return m_line->DisposeAsync(); }

private:
    const base::Ref<INetTransport> m_line;
    const std::shared_ptr<Plan> m_plan;
};

class TrickyService final : public StandIn::IService {
public:
    TrickyService(base::Ref<IService> service, std::shared_ptr<Plan> plan)
        : m_service(std::move(service)), m_plan(std::move(plan)) {}

    Duskel::Async::Task<std::optional<base::HttpResponse>> Refuse(const base::HttpRequest& request) override {
        if (!m_plan->Refuses()) return m_service->Refuse(request);
        if (m_plan->IsDeaf) return m_plan->Never.Task();
        return std::optional(base::HttpResponse{.Code = m_plan->Status});
    }
    void Accept(base::Ref<BX::Network::INetTransport> client) override {
        m_service->Accept(base::Make<TrickyLine>(std::move(client), m_plan));
    }
    Duskel::Async::Task<> StopAsync() override { return m_service->StopAsync(); }

private:
    const base::Ref<IService> m_service;
    const std::shared_ptr<Plan> m_plan;
};

/// Returns the answer of a site that fails as planned. A site that dies throws instead of answering.
inline Duskel::Async::Task<base::HttpResponse> AnswerAsPlanned(StandIn::Gateway::Site site, std::shared_ptr<Plan> plan,
                                                               base::HttpRequest request) {
    if (plan->Refuses()) {
        if (plan->IsDeaf) co_await plan->Never.Task();
        co_return base::HttpResponse{.Code = plan->Status};
    }
    switch (plan->Next()) {
    case Trouble::None: break;
    case Trouble::Dies: throw base::Exception("The site has died.");
    case Trouble::Hangs: co_await plan->Never.Task(); break;
    case Trouble::SendsRubbish: co_return base::HttpResponse{.Code = 200, .Body = base::Bytes(1000, 7)};
    }
    co_return co_await site(request);
}
inline StandIn::Gateway::Site TrickySite(StandIn::Gateway::Site site, std::shared_ptr<Plan> plan) {
    return [=](const base::HttpRequest& request) { return AnswerAsPlanned(site, plan, request); };
}
