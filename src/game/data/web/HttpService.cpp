/*
 * Asks the update server whether maintenance is in progress. The request goes through the
 * registered IWWWBridge, and the response through Utils::ParseAnswer and CheckError before the
 * flag is read. A failure at any of these steps is logged and thrown, so it can't be mistaken for
 * "no maintenance".
 */
#include "game/data/web/HttpService.h"

#include "base/Describe.h"
#include "core/serialization/JsonSerializer.h"
#include "core/utils/Singleton.h"
#include "game/data/web/HttpUtils.h"
#include "game/data/web/WWWBridge.h"
#include "logging/Logger.h"
#include "net/core/Uri.h"

namespace HTTP {

namespace {
struct MaintenanceData : Utils::ResponsePayload {
    bool MaintenanceCurrent = false;
    RECORD(MaintenanceData)
};
DESCRIBE(MaintenanceData, Base<Utils::ResponsePayload>, Named(MaintenanceCurrent, "maintenance_current"))
}

std::string Service::GetServiceUrl(std::string_view relativePath) {
    return BX::Network::UriFunctions::Append(Utils::GetUpdateServerUrl("service"), relativePath);
}

bool Service::IsMaintenanceServer() {
    const std::string url = GetServiceUrl("is_maintenance_server");
    try {
        const base::CancellationSource limit;
        // Set before the request starts, so that the limit covers all of the reading.
        limit.CancelAfter(MaintenanceRequestTimeout);
        const auto bridge = BX::Core::SingletonManual<ZR_Core::Utils::IWWWBridge>::Instance();
        const base::Bytes bytes = bridge->ReadAllBytes(url, limit.Token());
        const Answer answer = Utils::ParseAnswer(bytes, ZR_Core::DataType::Number); // Number: not signed or encrypted
        // Must come before the flag is read, as MaintenanceCurrent is false by default.
        answer.CheckError();
        return JsonSerializer::FromJson<MaintenanceData>(answer.m_json).MaintenanceCurrent;
    } catch (...) {
        const std::string failure = base::ErrorText(std::current_exception());
        BX::Core::Logger::Log("HTTPServer.Service. IsMaintenanceServer. Failed. GetServiceUrl: " +
                              base::Json(url).ToString() + ". Exception: " + failure);
        // Callers get one kind of exception for timeouts, network errors and bad answers; the
        // original is kept as the inner one.
        throw base::Exception("Error while maintenance getting. " + failure, std::current_exception());
    }
}

}
