/*
 * Builds one log entry from a failed WebSocket connection, adding the response's status and, for
 * plain text, its content.
 */
#include "net/masterserver/WsNetworkExtensions.h"

#include "base/Format.h"
#include "base/Text.h"

namespace BX::MasterServer::Client {

using base::Format;

static bool IsPlainText(const base::HttpResponse& response) {
    const std::string* type = response.Headers.Find("Content-Type");
    // Parameters are ignored: "text/plain; charset=utf-8" counts as plain text, a missing header
    // doesn't.
    return type && base::EqualsIgnoreCase(base::Trim(base::Split(*type, ";")[0]), "text/plain");
}

void WsNetworkExtensions::LogErrorMessage(const Network::WebSockets::WsNetworkConnectException& error,
                                          std::string_view serverName) {
    std::string text = Format("Failed to connect to {0}", serverName);
    if (const auto& response = error.Response) {
        text += Format("\nStatus code is {0}: {1}", response->Code, response->Error);
        if (IsPlainText(*response)) text += Format("\nWs connect response content: {0}", response->Text());
    }
    // The text is passed as an argument, so braces in it aren't taken for placeholders.
    Network::AotLog::Error("{Message}", text + Format("\nException:\n{0}", error.ToString()));
}

}
