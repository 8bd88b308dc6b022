#include "app/device/BXInfoHelperCombo.h"
#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "base/ThreadPool.h"
#include "client/connection/BattleHost.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/connection/VillageHost.h"
#include "core/serialization/JsonSerializer.h"
#include "logging/AotLog.h"
#include "net/masterserver/MasterServerClient.h"
#include "protocol/metagame/VillageData.h"
#include "village/session/TrainingBattles.h"

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using BX::MasterServer::Client::MasterServerClient;
using Duskel::Async::FireAndForget;
using ZR_Core::LogEventData;

// ---- To the hosts

base::Ref<ClientNetworkConnection> MultiPlayerManager::HostConnection() const {
    return m_host ? m_host->Connection : nullptr;
}
int64_t MultiPlayerManager::HostPing() const { return m_host ? m_host->PingTime() : -1; }

std::exception_ptr MultiPlayerManager::NoHostConnection() {
    return std::make_exception_ptr(CommandRequestException("HostConnection == null. Command return to pool"));
}

void MultiPlayerManager::SendToHost(base::Ref<CmdDesc> message) {
    if (m_host) m_host->Connection->Send(std::move(message));
}

void MultiPlayerManager::SendToBattleHost(base::Ref<CmdDesc> message, DeliveryMethod deliveryMethod) {
    if (m_battleHost) m_battleHost->Send(std::move(message), deliveryMethod);
}

void MultiPlayerManager::SendSaveVillageCommand() { SendToHost(CmdDesc::Get<CmdSaveVillageDesc>()); }

void MultiPlayerManager::SendProblemReportMessage(ProblemReportType type, std::string message) {
    auto report = CmdDesc::Get<CmdProblemReportDesc>();
    report->ProblemType = type;
    report->Message = std::move(message);
    SendToHost(std::move(report));
}

// ---- Events for analytics

static base::Ref<CmdLogEventDesc> MakeLogMessage(LogEventData event) {
    auto message = CmdDesc::Get<CmdLogEventDesc>();
    message->LogEventData = std::move(event);
    return message;
}

void MultiPlayerManager::SendLogEventToMasterServer(LogEventData event) {
    MasterServerClient::Instance().Send(MakeLogMessage(std::move(event)));
}

void MultiPlayerManager::SendLogEventToHost(LogEventData event) { SendOrSaveAsync(std::move(event)); }

/// The message gets a copy of the event, because the event has to be saved if sending fails.
FireAndForget MultiPlayerManager::SendOrSaveAsync(LogEventData event) {
    try {
        co_await SendToHostRequestAsync<CmdResponseDesc>(MakeLogMessage(event), m_requests.Token());
        co_return;
    } catch (const CommandRequestException&) {
        // This happens in each online battle, since the village host isn't connected then. Another thread writes the
        // log, because creating the text of the stack trace takes several frames.
        base::ThreadPool::Post([error = std::current_exception()] {
            AotLog::Information(error, "Error on command SendLogEventToHost error = '{Error}'. Save to profile.",
                                base::ErrorMessage(error));
        });
    } catch (const base::OperationCanceledException&) {
    }
    Profile::Instance().AuthenticationSettings.LogEventsToSend.Add(
        JsonSerializer::ToJson(event, JsonSettingsType::PreserveDate));
}

static std::optional<LogEventData> ReadEvent(const std::string& json) {
    try {
        return JsonSerializer::FromJson<LogEventData>(json, JsonSettingsType::PreserveDate);
    } catch (const base::Exception& error) {
        AotLog::Warning("Failed to read a saved event: {Error}", error.Message());
        return {};
    }
}

/// Tries to send each saved event once more, and then deletes it. If the connection ends first, the rest is kept for
/// the next time.
FireAndForget MultiPlayerManager::SendSavedLogEventsToHost(base::CancellationToken token) {
    const auto savedEvents = []() -> auto& { return Profile::Instance().AuthenticationSettings.LogEventsToSend; };
    while (m_host && !savedEvents().empty()) {
        if (auto event = ReadEvent(savedEvents()[0])) {
            const bool isTraining = event->EventName == TrainingBattles::EndEventName;
            try {
                co_await SendToHostRequestAsync<CmdResponseDesc>(MakeLogMessage(std::move(*event)), token);
                if (isTraining && m_village)
                    TrainingBattles::CountBattle(*m_village->TutorialController); // as the host does
            } catch (const CommandRequestException&) {
            } catch (const base::OperationCanceledException&) {
                co_return;
            }
        }
        if (!savedEvents().empty()) savedEvents().RemoveAt(0);
    }
}
