#pragma once

#include "TempFolder.h"
#include "async/TaskFunctions.h"
#include "base/Text.h"
#include "base/ThreadPool.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/device/DeviceStore.h"
#include "net/core/NetExceptions.h"
#include "ui/boards/BoardTest.h"
#include "village/TestVillage.h"

/// A village host that the test controls: it records the messages that it receives, and answers what the test says.
class TestVillageHost final : public BX::Network::NetworkSession {
public:
    using CmdDesc = BX::Network::CmdDesc;

    TestVillageHost() { SetConnected(); }
    void CloseConnection() { SetDisconnected("The test has closed the connection."); }

    /// Returns each message once, such as "CmdBuyRingDesc {"RingType":2}".
    std::vector<std::string> PopMessages() { return std::exchange(m_messages, {}); }
    /// Called before a message is recorded.
    std::function<void()> OnMessage = [] {};

    template <class T, class F> void SendToClient(F fill) {
        const auto message = CmdDesc::Get<T>();
        fill(*message);
        SendToClient(message);
    }
    void SendToClient(const base::Ref<CmdDesc>& message) {
        if (auto* answer = message->AsRequestOrAnswer()) answer->SetRequestID(PopRequestID(message->TypeInfo().Name()));
        message->InitializeReceiveInfo(
            {.Connection = base::Weak<BX::Network::NetworkConnection>(this), .ConnectionId = Id});
        Duskel::Async::Ignore(HandleAsync(message));
    }
    template <class T> void SendToClient() {
        SendToClient<T>([](T&) {});
    }
    std::vector<std::string> Failures; ///< errors of the client's message handlers

    base::DateTime ConnectTimestamp() const override { return {}; }
    const std::string& Url() const override { return m_url; }
    void Disconnect(BX::Network::NetTransportCloseStatus, std::optional<std::string>) override { CloseConnection(); }

private:
    Duskel::Async::Task<> DoSendAsync(base::Ref<CmdDesc> message, base::CancellationToken, Outcome) override {
        if (!Connected())
            return Duskel::Async::FaultedValTask<>(
                std::make_exception_ptr(BX::Network::NetMessageSendException("The connection is closed.")));
        OnMessage();
        if (const auto* request = message->AsRequestOrAnswer())
            m_requests[std::string(message->TypeInfo().Name())].push_back(m_lastRequest = request->RequestID());
        std::string text = base::RecordText(*message);
        if (const size_t id = text.find(",\"RequestID\""); id != std::string::npos) text.replace(id, text.size(), "}");
        m_messages.push_back(std::string(message->TypeInfo().Name()) + " " + text);
        return {};
    }
    /// Returns the newest request that waits for an answer of this name, such as "CmdGetSeasonAnswerDesc". If there is
    /// none, returns the last request, since some answers are named differently.
    uint32_t PopRequestID(std::string_view answer) {
        std::vector<uint32_t>& pendingRequests = m_requests[base::Replace(answer, "AnswerDesc", "Desc")];
        if (pendingRequests.empty()) return m_lastRequest;
        const uint32_t request = pendingRequests.back();
        pendingRequests.pop_back();
        return request;
    }
    void OnNotHandled(const CmdDesc& message) override { Failures.push_back("no handler for " + message.ToString()); }
    bool OnHandleFailed(const CmdDesc&, std::exception_ptr error,
                        const BX::Network::HandleFailure::Rejected*) override {
        Failures.push_back(base::ErrorMessage(error));
        return true;
    }

    const std::string m_url = "test://host";
    std::vector<std::string> m_messages;
    std::map<std::string, std::vector<uint32_t>> m_requests; // pending requests, by name
    uint32_t m_lastRequest = 0;
};

struct DeviceStorage {
    TempFolder Folder;
    engine::DeviceStore Store{Folder.Path};
};

/// A player in the village from content/server/village/, and its host.
struct VillageSessionTest : DeviceStorage, BoardTest {
    explicit VillageSessionTest(const VillageSessionDesc& village = TestVillage::LoadStored());
    ~VillageSessionTest() override;
    /// Continues everything whose answer has arrived or whose time has come. Some of it runs on other threads, which
    /// may be slow on a busy machine.
    void RunPendingWork() {
        int idleCount = 0;
        for (int timeout = 1000; idleCount < 3 && timeout > 0; --timeout) {
            idleCount = base::ThreadPool::IsIdle() ? idleCount + 1 : 0;
            Await(Duskel::Async::Yield());
        }
    }
    /// Makes the trader offer a card for silver, of which the player has enough. Returns the offer's ID.
    int32_t AddCardOffer();
    static bool IsInputFree() { return !UISpin::Instance().IsUIBlock(); }
    VillageControllerClient& Village() const;

    const std::shared_ptr<TestEnvironment> Environment = std::make_shared<TestEnvironment>();
    const base::Ref<TestVillageHost> Host = base::Make<TestVillageHost>();
    const base::Ref<VillageSessionClient> Session;
};
