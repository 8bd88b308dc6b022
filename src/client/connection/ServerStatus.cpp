/*
 * Translates an HTTP status code into three separate meanings: how a web request ended, why an
 * attempt to connect failed, and which popup explains a failed lobby connection. The known codes
 * stand in a constant table, and FromCode searches it by code and returns a copy of the matching
 * row. A code without a row still gets a complete result, so callers need no special case for it.
 */
#include "client/connection/ServerStatus.h"

#include "base/HttpMessage.h"

using enum CompleteProcessPopupType;
using enum MultiPlayerAsync::NetworkConnectionResult;
using enum ServerStatus::Web;

// The last two columns are only used after connecting has failed, so even codes of success mean a failure there.
static constexpr ServerStatus Statuses[] = {
    {0, Lost, ConnectFailed, FailedConnectToLobbyServer}, // no answer
    {200, Done, ConnectFailed, FailedConnectToLobbyServer},
    {201, Done, ConnectFailed, FailedConnectToLobbyServer},
    {202, Done, ConnectFailed, FailedConnectToLobbyServer},
    {204, Done, ConnectFailed, FailedConnectToLobbyServer},
    {302, Lost, ConnectFailed, FailedConnectToLobbyServer},
    {400, Refused, ConnectFailed, FailedConnectToLobbyServer},
    {401, Lost, Unauthorized, FailedConnectToLobbyServerUnauthorized},
    {403, Refused, InternalServerError, FailedConnectToLobbyServer},
    {404, Refused, ConnectFailed, FailedConnectToLobbyServer},
    {409, Refused, ConnectFailed, FailedConnectToLobbyServer},
    {422, Refused, ConnectFailed, FailedConnectToLobbyServer},
    {426, Unknown, NeedUpdate, FailedConnectToLobbyServerNeedUpdate},
    {500, Lost, InternalServerError, FailedConnectToLobbyServer},
    {502, Lost, Maintenance, FailedConnectToLobbyServerMaintenance},
    {503, Lost, Maintenance, FailedConnectToLobbyServerMaintenance},
    {504, Lost, Maintenance, FailedConnectToLobbyServerMaintenance},
};

ServerStatus ServerStatus::FromCode(int64_t code) {
    const auto* const found = std::ranges::find(Statuses, code, &ServerStatus::Code);
    // An unlisted code keeps its number: 418 gives {418, Unknown, ConnectFailed,
    // FailedConnectToLobbyServer}. Because it counts as Unknown and not as Lost,
    // WebRequestControllerBase throws for it without disconnecting the player from the host.
    return found != std::end(Statuses) ? *found
                                       : ServerStatus{code, Unknown, ConnectFailed, FailedConnectToLobbyServer};
}
